// Compares two factories by the dumps of their objects, such as a model and what a load has made of it.
#include "HyxDebuggerHooks.h"
#include "HyxFile.h"
#include "HyxHashDico.h"
#include "HyxMathDebug.h"
#include "HyxQelContainer.h"
#include "HyxQelName.h"
#include "HyxQelOutput.h"
#include "HyxQelStatisticsFile.h"
#include "HyxQelTransaction.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"
#include "HyxTextStream.h"
#include "HyxTime.h"
#include <atomic>
#include <errno.h>

namespace {

constexpr const char* stars = "************************************************* \n";

// Compares pairs of objects, counts the differences, and tells the test harness of them.
class Comparison {
public:
  // The kind sets how the callers pair objects and how results are worded. Only ByTag also changes
  // the dumps, which then hold partial persistent data.
  enum Kind { InOrder, Unordered, ByTag };

  // An InOrder comparison gives details only if debugging is available as well; the other kinds
  // need just `isVerbose`. Equal texts are shown whenever the StreamCheckMode bits have exactly
  // the value 2, even without `isVerbose`.
  Comparison(Kind kind, const HyxRootSharedDataQel& shared, int version, bool isVerbose)
      : _kind(kind), _version(version), _isVerbose(isVerbose),
        _isDetailed(isVerbose && (kind != InOrder || HyxQelDebugAvailable())),
        _showsEqual((shared._Status & HyxRootSharedDataQel::StreamCheckMode) == withEqualTexts) {}

  // Answers whether the dumps of both are the same. A null `after` stands for an object that is lost.
  bool Compare(HyxQelObject& before, HyxQelObject* after) {
    // Counting comes before dumping, so the messages number the pairs from 1, and a pair whose
    // dump raises an error is counted too.
    ++_count;
    // A dump may raise an error before its text is assigned. Without clearing, the caller would
    // then find the texts of the pair before.
    textBefore.clear();
    textAfter.clear();
    HyxError* error = HyxErrorRaisedBy([&] {
      textBefore = DumpOf(before);
      if (after) textAfter = DumpOf(*after);
    });
    if (error) {
      HyxError::Flush(error);
      ++_errors;
      if (_isDetailed) TellError();
      return false;
    }
    // A lost object needs its own test: its text stays empty, and would equal the dump of an
    // object that writes nothing.
    if (!after || textBefore != textAfter) {
      ++_differences;
      if (_isDetailed) TellDifference(before, after);
      return false;
    }
    _bytes += textBefore.size();
    if (_showsEqual) _out << "\"" << textBefore << "\"\n";
    return true;
  }

  // Counts as one difference that a factory has more objects than the other.
  void CompareSizes(bool hasMoreBefore, bool hasMoreAfter) {
    if (!hasMoreBefore && !hasMoreAfter) return;
    ++_errors;
    if (!_isVerbose) return;
    _out << "\n"
         << stars << "***KO HyxQelContainer::Diff, different Size \n***KO   Number of objects saved : " << _count
         << "\n"
         << (hasMoreBefore ? "***KO some objects have been lost at saved\n"
                           : "***KO much more objects have been saved than expected \n")
         << stars;
  }

  // Counts only pairs whose texts differ or whose second object is lost. Raised errors and
  // different sizes show up in Sum alone. The hint on the setting is written even when not
  // verbose.
  void TellDifferences() const {
    if (_differences == 0) return;
    if (_isVerbose)
      _out << "***KO HyxQelContainer::Diff, on different DumpElem = " << _differences << " elements of container \n";
    _out << "       set/export HyxDevelopmentStage=TRUE for more details. \n";
  }

  // Answers the number of differences.
  int Sum() const {
    // With 2 differing pairs and 1 raised error among 10 pairs, this gives 3, reported as KO=3 on
    // 10 objects. A result of 0 is written only for a verbose Unordered comparison.
    const int total = _errors + _differences;
    if (!_isVerbose || (total == 0 && _kind != Unordered)) return total;
    _out << " <--  Container::Diff ";
    if (total == 0) _out << " no differences found ";
    else _out << "**** KO=" << total;
    _out << " on " << _count << " objects saved with " << _bytes << " bytes compared \n";
    return total;
  }

  // They hold until the next call of Compare, so whoever wants to file them must do so before
  // that.
  std::string textBefore, textAfter;   // the dumps of the last pair

private:
  static constexpr unsigned withEqualTexts = 2;   // of the bits StreamCheckMode

  std::string DumpOf(HyxQelObject& object) const {
    // Two different doubles may look the same with fewer than 17 significant digits, so the
    // precision is set well above that.
    constexpr int allDigits = 30;
    HyxTextStream text;
    HyxQelOutput out(&text);
    out.SetDedicatedToPersistentData(true);
    out.SetPartialPersistentData(_kind == ByTag);
    out.SetVersionNumber(_version);
    out.precision(allDigits);
    // A container's own dump would go on with all its objects, and each has its turn.
    if (object.IsContainer()) object.HyxQelObject::DumpElem(out);
    else object.DumpElem(out);
    return text.str();
  }

  void TellError() const {
    _out << "\n"
         << stars << "***KO HyxQelContainer::Diff, HyxError::Throw \n***KO    on " << _count
         << " th element of container \n"
         << stars;
  }

  void TellDifference(const HyxQelObject& before, const HyxQelObject* after) const {
    const char* const sides[2] = {_kind == Unordered ? " before, " : " afterA, ",
                                  _kind == Unordered ? " after. " : " beforeA. "};
    if (_kind == Unordered) _out << "\n" << stars;
    _out << "***KO HyxQelContainer::Diff, different DumpElem " << (_kind == Unordered ? "\n***KO    on " : "on ")
         << _count << " th element of container \n";
    if (_kind != Unordered) HyxVdName(after, HyxVdName(&before, _out) << " ") << "\n";
    // The place counts from 0. For "abcd" and "abXd" it is 2. If one text is the beginning of the
    // other, it is the length of the shorter one, and so 0 for a lost object.
    const auto place = std::ranges::mismatch(textBefore, textAfter).in1 - textBefore.begin();
    _out << "***KO    Size of DumpElem: " << textBefore.size() << sides[0] << textAfter.size() << sides[1] << "\n"
         << "***KO    first caracter difference on " << place << "\n"
         << stars << "Before = \"" << textBefore << "\"\nAfter = \"" << textAfter << "\"\n";
  }

  HyxQelOutput& _out = HyxQelOutput::GetYbo();
  const Kind _kind;
  const int _version;
  const bool _isVerbose, _isDetailed, _showsEqual;
  // `_errors` takes in both the errors raised by dumps and a difference in size.
  int _count = 0, _differences = 0, _errors = 0;
  size_t _bytes = 0;   // of the texts that are equal
};

// Null means that the other factory has no object with this tag. Compare takes that for a lost
// object, while DiffUnordered ends its loop on it.
HyxQelObject* CounterpartOf(const HyxQelObject& object, HyxQelContainer& other) {
  return HyxQelObject::GetImpl(other.FindObjectFromTag(object.GetPersistentTag(), HyxQelObject::AnyType));
}

void WriteText(const std::string& path, const std::string& text) {
  if (const HyxFile file = HyxFOpen(path.c_str(), "w")) std::fwrite(text.data(), 1, text.size(), file.get());
}

// Files a difference with the log of the test harness: a row in the table of the class, and both texts.
void FileDifference(const char* className, unsigned tag, const std::string& inSession, const std::string& restored) {
  const char* const log = HyxQelIsUnderYbo::GetHyxMathYboLOG();
  // The class name becomes part of file names and of the table's name, so nothing is filed under a
  // name that is not plain.
  if (!log || !HyxIsPlainName(className)) return;
  std::string folder = log;
  if (!HyxQelStatisticsFile::Enter(folder, "HyxQelReplay.Asynchronous")) return;
  if (!HyxQelStatisticsFile::Enter(folder, "CheckOutput_AsymetricDiff")) return;

  static std::atomic<int> count = 0;
  ++count;
  const HyxUnicodeString time = HyxTime::GetCurrentLocalTime().ConvertToString("%Y%m%d_%H%M%S");
  // The time is only exact to the second, so the running number sets apart successive differences
  // with the same tag. The table row carries the same suffix, which leads from the row to its two
  // text files.
  const std::string suffix =
      HyxUnicodeString::Format("_%u_%s_%d", tag, time.CastToCharPtr(), count.load()).CastToCharPtr();
  const std::string scenario = HyxMathYbo::GetScenarioOr("");

  const std::string path = HyxJoinPath(folder.c_str(), className).CastToCharPtr();
  HyxQelStatisticsFile table;
  table.Begin(folder, (className + std::string(".csv")).c_str(),
              " Framework, YboName,  Scenario, Executable, Tag, Suffix, \n");
  // The header has six columns and four are added here, so HarnessColumns has to supply the first
  // two, including the comma after them.
  table.Append(HyxQelStatisticsFile::HarnessColumns() + scenario + "," + program_invocation_short_name + "," +
               std::to_string(tag) + "," + suffix + ",\n");
  WriteText(path + suffix + "_InSession.txt", inSession);
  WriteText(path + suffix + "_Restored.txt", restored);
}

// The number is stored in the pointer itself, so nothing is allocated and the value must never be
// dereferenced. A null entry reads as 0 and becomes 1.
void CountOneMore(HyxHashDico& counts, const char* className) {
  const auto count = reinterpret_cast<std::uintptr_t>(counts.Locate(className));
  counts.Set(className, reinterpret_cast<void*>(count + 1));
}

}

int HyxQelContainer::Diff(HyxQelContainer* other, int version, int verbose) {
  const HyxRootSharedDataQel& shared = RequireSharedData();
  const HyxRootSharedDataQel& otherShared = HyxRequired(other).RequireSharedData();
  hyxvdlistmembers(this, shared._ObjectCount);
  hyxvdlistmembers(other, otherShared._ObjectCount);

  const bool onlyLoaded = HyxQelTransaction::TrueSearch(HyxQelTransaction::StreamedObjectsOnly);
  // Answers the object itself if it qualifies, otherwise the next one that does, or null at the
  // end. Both chains are filtered alike, since one object created in the session would otherwise
  // shift all later pairs.
  const auto firstWanted = [&](const HyxQelContainer& container, HyxQelObject* object) {
    while (object && onlyLoaded && !object->HasBeenLoaded()) object = container._chain.After(object);
    return object;
  };
  HyxQelContainer &holder = Holder(), &otherHolder = other->Holder();
  HyxQelObject* before = firstWanted(holder, holder._chain.First());
  HyxQelObject* after = firstWanted(otherHolder, otherHolder._chain.First());
  Comparison comparison(Comparison::InOrder, shared, version, verbose);
  // The containers themselves form the first pair, whatever the filter says, so the first object
  // of the chain is reported as number 2.
  comparison.Compare(holder, &otherHolder);
  // Pairs are formed by position alone. With A, B, C against A, C, the pairs are A with A and B
  // with C. C is then left over, which gives a sum of 2 if B and C have different dumps.
  while (before && after) {
    comparison.Compare(*before, after);
    before = firstWanted(holder, holder._chain.After(before));
    after = firstWanted(otherHolder, otherHolder._chain.After(after));
  }
  comparison.TellDifferences();
  comparison.CompareSizes(before, after);
  return comparison.Sum();
}

int HyxQelContainer::DiffUnordered(HyxQelContainer* other, int version, int verbose) {
  const HyxRootSharedDataQel& shared = RequireSharedData();
  const HyxRootSharedDataQel& otherShared = HyxRequired(other).RequireSharedData();
  const HyxQelTransaction lookUps(HyxQelTransaction::ManyLookUpsByTag);
  HyxQelContainer& holder = Holder();
  Comparison comparison(Comparison::Unordered, shared, version, verbose);
  comparison.Compare(holder, &other->Holder());
  unsigned found = 0;
  HyxQelObject* before = holder._chain.First();
  // The loop ends at the first object without a counterpart, and the objects after it are not
  // compared. `before` is then not null, which is how CompareSizes learns of the loss.
  while (HyxQelObject* const after = before ? CounterpartOf(*before, *other) : nullptr) {
    comparison.Compare(*before, after);
    ++found;
    before = holder._chain.After(before);
  }
  // `found` leaves out the pair of containers, as `_ObjectCount` counts only objects in the chain.
  // If all 3 objects here are found and the other factory has 5, one error is added.
  comparison.CompareSizes(before, otherShared._ObjectCount > found);
  return comparison.Sum();
}

// Looks from this factory only: objects that just the other one has go unnoticed, and neither the
// sizes nor the containers themselves are compared. A lost object does not end the loop.
int HyxQelContainer::AsymetricDiffByTag(HyxQelContainer* other, int version, HyxHashDico& counts, int verbose) {
  const HyxRootSharedDataQel& shared = RequireSharedData();
  HyxRequired(other).RequireSharedData();
  hyxvdlistmembers(this, shared._ObjectCount);
  const HyxQelTransaction lookUps(HyxQelTransaction::ManyLookUpsByTag);
  Comparison comparison(Comparison::ByTag, shared, version, verbose);
  for (HyxQelObject* object : Holder()._chain) {
    if (comparison.Compare(*object, CounterpartOf(*object, *other))) continue;
    const HyxIQelUnknown* const interface = object->GetInterface();
    const char* const className = interface ? interface->IsA() : "NULL";
    CountOneMore(counts, className);
    // This has to come before the next Compare, which clears both texts. For a lost object the
    // restored text is empty.
    FileDifference(className, object->GetPersistentTag(), comparison.textBefore, comparison.textAfter);
    hyxvdko(object);
  }
  comparison.TellDifferences();
  return comparison.Sum();
}
