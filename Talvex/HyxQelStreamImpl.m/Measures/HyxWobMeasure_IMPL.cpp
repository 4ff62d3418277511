// The hook that factories, saves, loads and operators report to while something is measured. What a factory reports
// becomes a row of the statistics. While factories are recorded (HyxechSetup::Factories), it is published to the
// session too.
#include "HyxFile.h"
#include "HyxGuards.h"
#include "HyxMeasuredSteps.h"
#include "HyxQelContainer.h"
#include "HyxQelDebug.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelVersionDefinition.h"
#include "HyxQel_STREAM.h"
#include "HyxReadableText.h"
#include "HyxRootSharedDataQel.h"
#include "HyxWobMEM_AtExit.h"
#include "HyxechSetup.h"

namespace {

typedef unsigned long long u64;

// What the rows call each HyxQelStep, each HyxQelWrite and the first of HyxQelUnserialize.
constexpr const char* saveSteps[] = {"BeginSave ", "EndSave(OK) ", "EndSave*KO* "};
constexpr const char* loadSteps[] = {"BeginLoad ", "EndLoad(OK) ", "EndLoad*KO* "};
constexpr const char* closingSteps[] = {"BeforeClose ", "AfterClose ", "AfterClose(*KO) "};
constexpr const char* waysToSave[] = {"All", "Pack", "OnlyPersistent", "Partial"};
constexpr const char* waysToLoad[] = {" Unset", " Nothing", " Full", " Partial", " Complementary"};

constexpr const char* heading =
    "History,FactoryId,Persistency Operation Step,#Objects,DiskBytes,Version,CPU(ms),ELS(ms),MEM(bytes),FileName\n";

// The number's digits, and nothing for 0.
std::string Cell(long long number) { return number == 0 ? "" : std::to_string(number); }

std::string TextOf(int version) {
  return version == HyxQelStreamVersion::NotSet ? std::string() : std::to_string(version);
}

int NumberOf(const HyxQelVersionDefinition* version) {
  return version ? version->GetVersionNumber() : HyxQelStreamVersion::NotSet;
}

// Takes the time from Start to Stop, and by how much the memory of the process has grown.
class Stopwatch {
public:
  void Start() {
    _workingSet = HyxWobGetCurrentWorkingSet();
    _timer.Start();
  }
  void Stop() {
    _timer.Stop();
    _grown = static_cast<long long>(HyxWobGetCurrentWorkingSet() - _workingSet);
  }
  // Answers three columns: milliseconds of the processor, milliseconds that have passed, and bytes.
  std::string Cells() const {
    constexpr double perSecond = 1000;
    double cpu, elapsed;
    _timer._GetStopped(cpu, elapsed);
    return Cell(static_cast<long long>(cpu * perSecond)) + "," + Cell(static_cast<long long>(elapsed * perSecond)) +
           "," + Cell(_grown);
  }

private:
  HyxWobTimer _timer;
  size_t _workingSet = 0;
  long long _grown = 0;
};

class HyxWobMeasure_IMPL final : public HyxQel_STREAM {
public:
  // Whether saves, loads and closings leave rows or snapshots.
  static bool IsOkay() { return HyxWobMeasure::_Monitored && !HyxWobMeasure::_Monitored->StatisticsOff; }
  unsigned char IsReportingActive() override { return IsOkay() && HyxWobMeasure::_Monitored->Reporting; }
  // Each answers whether there is such a version, and otherwise gives HyxQelStreamVersion::NotSet or an empty text.
  unsigned char GetVersionNumber(const HyxUnicodeString& text, int& number) override;
  unsigned char GetVersionString(const int& number, HyxUnicodeString& text) override;

  void AfterCreate(HyxQelContainer&) override;
  void BeginEndWriteFile(HyxQelStep, HyxQelContainer&, HyxQelStream&, const HyxQelVersionDefinition*,
                         HyxQelWrite) override;
  void BeginEndReadFile(HyxQelStep, HyxQelUnserialize, HyxQelContainer&, HyxQelStream&, const HyxQelVersionDefinition*,
                        u64 start) override;
  void AfterBeforeClose(HyxQelStep, HyxQelContainer&) override;
  void ClosingHyxPart(HyxGeoFactory*) override;

  int PublishMeasure(int, const char* operation, const HyxUnicodeString& domain, void* op,
                     const HyxWobMeasureNode&) override;

private:
  // A save, a load or a closing, from its beginning to its end. Several may go on at once: one inside another, or the
  // loads of a chain of saves.
  struct Process {
    const void* subject;                         // its stream, or the container that closes
    u64 start = 0;                               // the place in the stream where a save has begun
    HyxechAttribute* outerAttribute = nullptr;   // the one that was current when a save has begun
    Stopwatch watch = {};
    HyxKept<HyxechAttribute> record = {};   // what is published of it; null when nothing is
  };
  struct Row {
    std::string label;
    const HyxQelContainer& container;
    const HyxQelStream* stream = nullptr;
    u64 bytes = 0;
    int version = HyxQelStreamVersion::NotSet;
    const Stopwatch* watch = nullptr;
  };

  Process Take(HyxQelStep, const void* subject);
  void Continue(Process);

  static bool OpenRecord(Process&, const char* name, const HyxQelContainer&);
  static void CloseRecord(const Process&, HyxQelStep, const Row&);
  static void FillStatistics(const Row&);
  static std::string SnapshotOfLastRow(const char* kind);
  static void KeepSnapshot(const HyxQelStream&, const char* kind);

  std::vector<Process> _running;   // the one that has begun last comes last
  HyxMeasuredSteps _steps;
};

// Answers null while the measure is busy with a save or a report of its own.
HyxWobMeasureGlobal* GetMeasure() {
  HyxWobMeasureGlobal* const measure = HyxWobMeasure::_Monitored;
  return measure && !measure->Muted ? measure : nullptr;
}

bool KeepsSnapshots(const HyxWobMeasureGlobal& measure) {
  return measure.Snapshots && !measure.StatisticsOff && !measure.HomeDirectory.empty();
}

void SetText(HyxechAttribute& record, const HyxechMeta& key, const std::string& text) {
  const HyxUnicodeString value = text.c_str();
  record.SetValue(key, &value);
}

}

// HyxOGM_STREAM looks this function up by its name, and keeps the hook for good.
extern "C" HyxOGM_STREAM* HyxWobMeasure_CREATOR() { return new HyxWobMeasure_IMPL; }

unsigned char HyxWobMeasure_IMPL::GetVersionNumber(const HyxUnicodeString& text, int& number) {
  number = NumberOf(HyxQelVersionDefinition::QueryVersionDefinition(text.CastToCharPtr()));
  return number != HyxQelStreamVersion::NotSet;
}

unsigned char HyxWobMeasure_IMPL::GetVersionString(const int& number, HyxUnicodeString& text) {
  const HyxQelVersionDefinition* const version = HyxQelVersionDefinition::QueryVersionDefinition(number);
  text = version ? version->GetIdentifier() : "";
  return version != nullptr;
}

// What factories report

void HyxWobMeasure_IMPL::AfterCreate(HyxQelContainer& container) {
  if (!GetMeasure()) return;
  Process process{&container};
  if (!OpenRecord(process, "GeoFactory_Create", container)) return;
  const Row row{"AfterCreate ", container};
  CloseRecord(process, StepHasEnded, row);
  FillStatistics(row);
}

void HyxWobMeasure_IMPL::AfterBeforeClose(HyxQelStep step, HyxQelContainer& container) {
  if (!GetMeasure()) return;
  Process process = Take(step, &container);
  if (!OpenRecord(process, "GeoFactory_Close", container)) return;
  const Row row{closingSteps[step], container};
  CloseRecord(process, step, row);
  FillStatistics(row);
  if (step == StepBegins) Continue(std::move(process));
}

void HyxWobMeasure_IMPL::BeginEndReadFile(HyxQelStep step, HyxQelUnserialize how, HyxQelContainer& container,
                                          HyxQelStream& stream, const HyxQelVersionDefinition* version, u64 start) {
  HyxWobMeasureGlobal* const measure = GetMeasure();
  if (!measure) return;
  Process process = Take(step, &stream);
  if (!OpenRecord(process, "Open", container)) return;
  const u64 end = step == StepBegins ? stream.GetLength() : stream.GetImpl()->GetReadPosition();
  const u64 bytes = step == StepHasFailed ? 0 : end - start;
  const std::string label = std::string(loadSteps[step]) + (how < std::size(waysToLoad) ? waysToLoad[how] : " ???");
  const Row row{label, container, &stream, bytes, NumberOf(version), &process.watch};
  if (process.record && step == StepBegins) SetText(*process.record, HyxechSetup::ModusOperandi(), label);
  CloseRecord(process, step, row);
  FillStatistics(row);
  if (step == StepHasEnded && IsOkay() && measure->CallAfterLoad && measure->AfterLoad)
    measure->AfterLoad(container.GetExplicitFactory(), measure);
  if (step != StepBegins) return;
  if (start == 0) KeepSnapshot(stream, "Load");
  Continue(std::move(process));
}

// The measure's current attribute is the record of the innermost save.
void HyxWobMeasure_IMPL::BeginEndWriteFile(HyxQelStep step, HyxQelContainer& container, HyxQelStream& stream,
                                           const HyxQelVersionDefinition* version, HyxQelWrite mode) {
  HyxWobMeasureGlobal* const measure = GetMeasure();
  if (!measure) return;
  Process process = Take(step, &stream);
  if (step == StepBegins) {
    process.start = stream.GetLength();
    const bool isInside = HyxechSetup::GetCurrentApplicativeStack();
    if (!isInside || HyxechSetup::IsRecording(HyxechSetup::WithoutEnclosingRecord))
      OpenRecord(process, "Save", container);
    if (process.record) SetText(*process.record, HyxechSetup::ModusOperandi(), waysToSave[mode]);
    process.outerAttribute = std::exchange(measure->CurrentAttribute, process.record.get());
  }
  const u64 bytes = step == StepHasEnded ? stream.GetLength() - process.start : 0;
  const Row row{
      std::string(saveSteps[step]) + waysToSave[mode], container, &stream, bytes, NumberOf(version), &process.watch};
  CloseRecord(process, step, row);
  FillStatistics(row);
  if (step == StepBegins) return Continue(std::move(process));
  measure->CurrentAttribute = process.outerAttribute;
  if (step == StepHasEnded && process.start == 0) KeepSnapshot(stream, "Save");
}

// The objects are written aside, so that the document closes as it is.
void HyxWobMeasure_IMPL::ClosingHyxPart(HyxGeoFactory* factory) {
  HyxWobMeasureGlobal* const measure = GetMeasure();
  if (!factory || !IsReportingActive() || !measure || !KeepsSnapshots(*measure)) return;
  const HyxRootSharedDataQel* const shared = HyxRootSharedDataQel::GetSharedData(factory);
  if (!shared || !shared->_Container) return;
  FillStatistics({"ClosingHyxPart", *shared->_Container});
  const HyxScopedValue muted(measure->Muted, true);
  HyxIgnoringErrors([&] {
    HyxListPtrHyxIQelObject federators;
    constexpr unsigned anyType = 0;
    HyxQelDebug::GetFederators(factory, federators, anyType, /*implicitToo*/ 1);
    if (federators.Size() == 0) return;
    HyxQelStream stream(SnapshotOfLastRow("ClosingHyxPart").c_str(), HyxQelStreamWrite);
    stream.GetEngine().Serialize_Aside(stream, federators, HyxQelStreamVersionOfNQelSaved());
  });
}

int HyxWobMeasure_IMPL::PublishMeasure(int, const char* operation, const HyxUnicodeString& domain, void* op,
                                       const HyxWobMeasureNode&) {
  HyxWobMeasureGlobal* const measure = HyxWobMeasure::_Monitored;
  if (!measure) return 1;
  const HyxScopedValue muted(measure->Muted, true);
  HyxIgnoringErrors([&] { _steps.Publish(*measure, operation ? operation : "", domain.CastToCharPtr(), op); });
  return 0;
}

// Steps that go on

// Answers the process that a report is about. One that fails at its very beginning has not been reported before.
HyxWobMeasure_IMPL::Process HyxWobMeasure_IMPL::Take(HyxQelStep step, const void* subject) {
  const auto isOfSubject = [&](const Process& process) { return process.subject == subject; };
  const auto found = std::find_if(_running.rbegin(), _running.rend(), isOfSubject);
  if (step == StepBegins || found == _running.rend()) return {subject};
  Process process = std::move(*found);
  process.watch.Stop();
  _running.erase(std::prev(found.base()));
  return process;
}

void HyxWobMeasure_IMPL::Continue(Process process) {
  _running.push_back(std::move(process));
  _running.back().watch.Start();
}

// Opens a record for a process that has none. Answers false when factories are recorded, but no set takes the records:
// then they get no rows either.
bool HyxWobMeasure_IMPL::OpenRecord(Process& process, const char* name, const HyxQelContainer& container) {
  if (process.record || !HyxechSetup::IsRecording(HyxechSetup::Factories)) return true;
  process.record = HyxKeep(HyxGMayday::BeforePublishOperator(HyxechSetup::Factories, name));
  if (!process.record) return false;
  const unsigned factory = HyxRequired(container.GetSharedData())._FactoryNumber;
  process.record->SetInteger(HyxechSetup::GeoSessionIdOutput(), static_cast<int>(factory));
  return true;
}

// Adds what the row says of the stream, and closes the record unless the process goes on.
void HyxWobMeasure_IMPL::CloseRecord(const Process& process, HyxQelStep step, const Row& row) {
  if (!process.record) return;
  const auto bytes = static_cast<long long>(row.bytes);
  if (bytes != 0) process.record->SetValue(HyxechSetup::DiskSize(), &bytes);
  if (row.version != HyxQelStreamVersion::NotSet)
    SetText(*process.record, HyxechSetup::DataVersion(), TextOf(row.version));
  HyxGMayday::PublishOperator(process.record.get(), step, 0);
}

// Files

// Each report has a number, also while the table is off: snapshots are named after it. The first one gives the heading.
void HyxWobMeasure_IMPL::FillStatistics(const Row& row) {
  HyxWobMeasureGlobal& measure = *HyxWobMeasure::_Monitored;
  if (measure.StatisticsOff) return;
  const int number = measure.Row++;
  if (measure.TableOff) return;
  if (number == 0) return FillFile(heading);
  const HyxRootSharedDataQel& shared = HyxRequired(row.container.GetSharedData());
  const char* const file = row.stream ? row.stream->IsFilenamed() : nullptr;
  const std::string cells[] = {std::to_string(number),
                               std::to_string(shared._FactoryNumber),
                               row.label,
                               Cell(shared._ObjectCount),
                               Cell(static_cast<long long>(row.bytes)),
                               TextOf(row.version),
                               row.watch ? row.watch->Cells() : ",,",
                               HyxReadableText(file ? file : "")};
  std::string line;
  for (const std::string& cell : cells) line += (line.empty() ? "" : ",") + cell;
  FillFile((line + "\n").c_str());
}

std::string HyxWobMeasure_IMPL::SnapshotOfLastRow(const char* kind) {
  const HyxWobMeasureGlobal& measure = *HyxWobMeasure::_Monitored;
  const auto name = HyxUnicodeString::Format("HyxWobMeasureHistory_%08d_%s.NQel", measure.Row - 1, kind);
  return measure.HomeDirectory + name.CastToCharPtr();
}

// Stores the whole stream. Without room for the file there is none.
void HyxWobMeasure_IMPL::KeepSnapshot(const HyxQelStream& stream, const char* kind) {
  u64 length;
  const void* const bytes = stream.GetImpl()->GetBuffer(length);
  if (length > 0 && KeepsSnapshots(*HyxWobMeasure::_Monitored))
    HyxStoreFile(SnapshotOfLastRow(kind).c_str(), bytes, length);
}
