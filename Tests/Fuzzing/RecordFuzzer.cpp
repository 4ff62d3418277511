// Feeds damaged records to a replay. libFuzzer changes the records that this program puts into the folder it is given:
//
//   apt-get install clang-16 libclang-rt-16-dev
//   cmake --preset fuzz && cmake --build build/fuzz --target RecordFuzzer
//   mkdir -p /tmp/records && build/fuzz/bin/RecordFuzzer -max_total_time=60 -max_len=20000 /tmp/records
#include "HyxQelSession.h"
#include "HyxQelStreamFactory.h"
#include "KeptOnPurpose.h"
#include "Talvex/Replay/RecordedOperators.h"
#include "Talvex/Replay/Records.h"

HyxImplementStreamFactory(DoublerReplay)

static void Record(HyxQelOperator& op, const std::string& path) {
  HyxQelStream file(path.c_str(), HyxQelStreamWrite);
  RecordedRun(op, file);
}

extern "C" int LLVMFuzzerInitialize(int* count, char*** arguments) {
  static const Loader loader("HyxLoadRepeatedDoubler", RepeatedDoubler::Load);
  {
    const KeptOnPurpose toTheEnd;
    HyxQelQuerySession();
  }
  const std::string last = (*arguments)[*count - 1];
  if (*count > 1 && !last.starts_with("-")) {
    DrapedLine model;
    RepeatedDoubler repeated(3);
    Record(*model.op, last + "/geometry");
    Record(repeated, last + "/variations");
  }
  for (HyxQelOutput* output : {&HyxQelOutput::GetErr(), &HyxQelOutput::GetOut(), &HyxQelOutput::GetYbo()})
    output->SetStream(nullptr);
  return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* bytes, size_t length) {
  HyxQelStream stream(const_cast<unsigned char*>(bytes), length);
  HyxIgnoringErrors([&] { ReplayAndClose(stream); });
  return 0;
}
