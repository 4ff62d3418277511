// Under the test harness, counts how often each body is activated. A factory whose bodies were activated more often
// than the harness allows is a defect. Ratios are in hundredths.
#include "HyxExtGeoOperator.h"
#include "HyxFile.h"
#include "HyxGetEnv.h"
#include "HyxMathDebug.h"
#include "HyxNeverDestroyed.h"
#include "HyxQelOutput.h"
#include "HyxQelStatisticsFile.h"
#include "HyxRootContainerQel.h"
#include "HyxSettings.h"
#include "HyxWobMEM_AtExit.h"
#include <filesystem>
#include <map>
#include <mutex>

namespace {

// The first stands for at least one defective factory, the second for an allowance that could be
// lower.
constexpr int defectCode = 88, tooLenientCode = 89;   // exit codes of the process

// The mutex guards the other fields. The counts of a factory stay until TakeMeasure erases them,
// while observations, defects and highestRatio add up over the process.
struct Activations {
  std::mutex mutex;
  std::map<const HyxGeoFactory*, std::map<unsigned, unsigned>> counts;   // by the body's tag
  unsigned observations = 0, defects = 0, highestRatio = 0;
};

Activations& OfProcess() {
  // Activate_RegressionStatus runs at the exit of the process, when ordinary static objects may be
  // gone, so this one is not destroyed.
  static HyxNeverDestroyed<Activations> activations;
  return *activations;
}

struct Measure {
  unsigned bodies = 0, sum = 0, highest = 0;
  unsigned Ratio() const { return 100 * highest; }   // the mean is never above it
  // An equal ratio passes: with an allowance of 300, a body activated 3 times is accepted, and one
  // activated 4 times gives 400, a defect. The cast needs an allowance that is not negative, which
  // UnderActivateManagement checks before it measures.
  bool IsDefect() const { return Ratio() > unsigned(HyxQelIsUnderYbo::IsUnderActivate()); }
};

const char* AllClosures() { return HyxSettings::Get().QelActivate_AllClosure; }
double AllowedRatio() { return HyxQelIsUnderYbo::IsUnderActivate() / 100.0; }
// Drops the upper half of a 64-bit address to fit %x, so the result serves to tell objects apart
// in the log and not to find them.
unsigned LowBits(const void* address) { return static_cast<unsigned>(reinterpret_cast<std::uintptr_t>(address)); }

// Sums up a factory and forgets it. Counts of 1, 1 and 4 give 3 bodies, a sum of 6 and a ratio of
// 400. A factory without activations gives zeros.
Measure TakeMeasure(const HyxGeoFactory* factory) {
  Activations& all = OfProcess();
  const std::lock_guard lock(all.mutex);
  Measure measure;
  for (const auto& [tag, count] : all.counts[factory]) {
    ++measure.bodies;
    measure.sum += count;
    measure.highest = std::max(measure.highest, count);
  }
  // A later factory may get the same address and must not inherit these counts.
  all.counts.erase(factory);
  // Adds 0 or 1, so this counts factories and not bodies.
  all.defects += measure.IsDefect();
  all.highestRatio = std::max(all.highestRatio, measure.Ratio());
  return measure;
}

// Answers the folder Log/EB2Wup beside that of the framework under test, which holds the test's input. The path is
// empty when there is no such folder.
std::filesystem::path LogFolder() {
  const char* const input = HyxGetEnv("Zud_Ybo_IN");
  const char* const framework = HyxQelIsUnderYbo::GetFwName();
  if (!AllClosures() || !input || !framework) return {};
  // Climbs towards the root until a folder bears the framework's name. For the input /w/Fw/in and
  // the framework Fw, the second step matches and the answer is /w/Log/EB2Wup. At the root
  // has_relative_path is false, which ends the climb.
  for (std::filesystem::path level = HyxNativePath(input); level.has_relative_path(); level = level.parent_path())
    if (level.filename() == framework) return level.parent_path() / "Log" / "EB2Wup";
  return {};
}

void AppendToTable(const Measure& measure, double scale) {
  const std::filesystem::path folder = LogFolder();
  if (folder.empty()) return;
  std::error_code ignored;
  // With the error code a failure does not raise, so closing the factory goes on.
  std::filesystem::create_directories(folder, ignored);
  HyxQelStatisticsFile table;
  table.Begin(folder, "ActivateDefects.csv",
              "Framework,YboName,NumCase,Scenario,scale,nbActivatedBodies,nbActivation,nbActivationMax,Activate_ratio,"
              "Authorized_ratio,Activate_Defects\n");
  // The order must follow the headings: HarnessColumns comes before these values and supplies
  // Framework and YboName, and the constant 0 fills NumCase.
  const HyxUnicodeString values = HyxUnicodeString::Format("0,%s,%f,%u,%u,%u,%f,%f,%d\n", HyxMathYbo::GetScenarioOr(""),
                                                           scale, measure.bodies, measure.sum, measure.highest,
                                                           measure.Ratio() / 100.0, AllowedRatio(), measure.IsDefect());
  table.Append(HyxQelStatisticsFile::HarnessColumns() + values.CastToCharPtr());
}

void EndLine() { HyxQelOutput::GetErr() << "YboName= " << HyxQelIsUnderYbo::GetYboName() << " \n"; }

}

void HyxRootContainerQel::UnderActivateObserver(HyxQelObject* body) {
  if (!body || HyxQelIsUnderYbo::IsUnderActivate() < 1) return;
  const HyxGeoFactory* const factory = body->GetContainer(/*throwIfNone*/ 0, HyxQelExplicit);
  const char* const className = body->IsA();
  Activations& all = OfProcess();
  const std::lock_guard lock(all.mutex);
  // The key is the persistent tag within the explicit factory, so repeated activations of a body
  // add up in one entry.
  unsigned& count = all.counts[factory][body->GetPersistentTag()];
  ++count;
  // Counting does not depend on this setting, only the trace does.
  if (!AllClosures()) return;
  ++all.observations;
  HyxQelOutput::GetErr() << HyxUnicodeString::Format(
      " HyxRootContainerQel::UnderActivateObserver[%u] pFactory= %x  pBody= %x  %s_%u ActivationIdx= %u \n",
      all.observations, LowBits(factory), LowBits(body), className, body->GetPersistentTag(), count);
}

void HyxRootContainerQel::UnderActivateManagement(HyxGeoFactory* factory) {
  if (!factory || HyxQelIsUnderYbo::IsUnderActivate() < 1) return;
  // The initialiser of a static runs once, so the exit check is registered by the first factory
  // that gets here and not again.
  [[maybe_unused]] static const bool isRegistered = [] {
    HyxWobMEM_AtExit(Activate_RegressionStatus);
    return true;
  }();

  // Measured before the early return, because this also adds to the totals and erases the counts.
  const Measure measure = TakeMeasure(factory);
  if (!measure.IsDefect() && !AllClosures()) return;
  const double scale = factory->GetToleranceObject().Scale();
  HyxQelOutput::GetErr() << HyxUnicodeString::Format(
      "UnderActivateManagement: Activated_Bodies= %u Activation_Number= %u Activation_MaxNumber= %u "
      "Activation_ratio= %f must not exceed %f  Activate_Defect= %u Scale= %f ",
      measure.bodies, measure.sum, measure.highest, measure.Ratio() / 100.0, AllowedRatio(),
      unsigned(measure.IsDefect()), scale);
  EndLine();
  AppendToTable(measure, scale);
}

int HyxRootContainerQel::Activate_RegressionStatus() {
  Activations& all = OfProcess();
  const std::lock_guard lock(all.mutex);
  all.counts.clear();
  if (!all.defects && !AllClosures()) return 0;
  HyxQelOutput::GetErr() << HyxUnicodeString::Format(
      "HyxRootContainerQel_Activate_Status Activate_ratio_max= %f must not exceed %f Overall_Activate_Defects= %u ",
      all.highestRatio / 100.0, AllowedRatio(), all.defects);
  EndLine();
  // A body that is activated once already gives 100, so no lower allowance is ever suggested. An
  // allowance of 400 with a highest ratio of 300 could be lower; one of 100 could not.
  const bool couldBeLower = HyxQelIsUnderYbo::IsUnderActivate() > int(std::max(100u, all.highestRatio));
  int code = 0;
  // Without defects the early return above has made sure that AllClosures() is not null, as
  // std::string_view requires.
  if (all.defects) code = defectCode;
  else if (couldBeLower && std::string_view(AllClosures()) == "RC89") code = tooLenientCode;
  // When warnings are forced on, a code that was found is only reported and the process gets 0.
  if (code == 0 || GetHyxQelWarningForceMode(HyxQelWarningOff) != HyxQelWarningOn) return code;
  HyxQelOutput::GetErr() << "HyxRootContainerQel_Activate_Status RC = " << code
                         << " deactivated due to WarningForceMode = WarningOn \n";
  return 0;
}
