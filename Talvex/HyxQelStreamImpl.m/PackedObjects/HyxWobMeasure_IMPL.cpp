#include "HyxQel_STREAM.h"

namespace {

// The hook that saves, loads and operators report to. It doesn't measure anything yet.
class HyxWobMeasure_IMPL final : public HyxQel_STREAM {
public:
  unsigned char IsReportingActive() override { return 0; }
  unsigned char GetVersionNumber(const HyxUnicodeString&, int&) override { return 0; }
  unsigned char GetVersionString(const int&, HyxUnicodeString&) override { return 0; }
  int PublishMeasure(int, const char*, const HyxUnicodeString&, void*, const HyxWobMeasureNode&) override { return 0; }
};

}

// HyxOGM_STREAM looks this function up by its name, and keeps the hook for good.
extern "C" HyxOGM_STREAM* HyxWobMeasure_CREATOR() { return new HyxWobMeasure_IMPL; }
