#include "HyxQelDb_Common.h"
#include "HyxechSet.h"
#include "HyxechSetup.h"
#include <string>

namespace {

HyxechMeta* MakeStep(std::string name) {
  const size_t first = name.find('_');
  if (first != std::string::npos) name[first] = '.';
  return new HyxechMeta(name.c_str());
}

}

#define HYX_DEFINE_STEP(Class, name)                                                                                   \
  const HyxechMeta& Class::name() {                                                                                    \
    static const HyxechMeta& key = *MakeStep(#name);                                                                   \
    return key;                                                                                                        \
  }
#define HYX_DEFINE_COMMON_STEP(name) HYX_DEFINE_STEP(HyxQelDb_Common, name)
#define HYX_DEFINE_EXTENDED_STEP(name) HYX_DEFINE_STEP(HyxQelDb_QelReplayExtended, name)
#define HYX_DEFINE_KEY(name, kind)                                                                                     \
  const HyxechMeta& HyxQelDb_Common::name() {                                                                          \
    static const HyxechMeta& key = *new HyxechMeta(#name, HyxechMeta::kind);                                           \
    return key;                                                                                                        \
  }
HYX_COMMON_REPLAY_STEPS(HYX_DEFINE_COMMON_STEP)
HYX_EXTENDED_REPLAY_STEPS(HYX_DEFINE_EXTENDED_STEP)
HYX_REPLAY_REPORT_KEYS(HYX_DEFINE_KEY)

bool HyxQelDb_Common::WithFeedReporting() { return HyxechSetup::GetPlackBackForRecording() != nullptr; }

void HyxQelDb_Common::FeedReporting(HyxechAttribute* report) {
  if (!report || !WithFeedReporting()) return;
  const std::lock_guard lock(HyxechSetup::_SetMutex);
  HyxechSetup::GetPlackBackForRecording()->AddAttribute(report);
}
