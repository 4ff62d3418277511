// Compares two factories by the dumps of their objects, such as a model and what a load has made of it.
#include "HyxDebuggerHooks.h"
#include "HyxMathDebug.h"
#include "HyxQelContainer.h"
#include "HyxQelName.h"
#include "HyxQelOutput.h"
#include "HyxQelTransaction.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"
#include <sstream>

namespace {

constexpr const char* stars = "************************************************* \n";
constexpr unsigned withEqualTexts = 2;   // of the bits StreamCheckMode

class Comparison {
public:
  Comparison(int version, bool isDetailed, bool showsEqual)
      : _version(version), _isDetailed(isDetailed), _showsEqual(showsEqual) {}

  void Compare(HyxQelObject& before, HyxQelObject& after) {
    ++count;
    HyxError* error = HyxErrorRaisedBy([&] { CompareTexts(before, after); });
    if (!error) return;
    HyxError::Flush(error);
    ++errors;
    if (_isDetailed) {
      _out << "\n"
           << stars << "***KO HyxQelContainer::Diff, HyxError::Throw \n***KO    on " << count
           << " th element of container \n"
           << stars;
    }
  }

  int count = 0, differences = 0, errors = 0;
  size_t bytes = 0;   // of the texts that are equal

private:
  std::string DumpOf(HyxQelObject& object) const {
    constexpr int allDigits = 30;
    std::ostringstream text;
    HyxQelOutput out(&text);
    out.SetDedicatedToPersistentData(true);
    out.SetVersionNumber(_version);
    out.precision(allDigits);
    object.DumpElem(out);
    return text.str();
  }

  void CompareTexts(HyxQelObject& before, HyxQelObject& after) {
    const std::string first = DumpOf(before), second = DumpOf(after);
    if (first == second) {
      bytes += first.size();
      if (_showsEqual) _out << "\"" << first << "\"\n";
      return;
    }
    ++differences;
    if (!_isDetailed) return;
    const auto [place, unused] = std::ranges::mismatch(first, second);
    _out << "***KO HyxQelContainer::Diff, different DumpElem on " << count << " th element of container \n";
    HyxVdName(&after, HyxVdName(&before, _out) << " ") << "\n";
    _out << "***KO    Size of DumpElem: " << first.size() << " afterA, " << second.size() << " beforeA. \n"
         << "***KO    first caracter difference on " << place - first.begin() << "\n"
         << stars << "Before = \"" << first << "\"\nAfter = \"" << second << "\"\n";
  }

  HyxQelOutput& _out = HyxQelOutput::GetYbo();
  const int _version;
  const bool _isDetailed, _showsEqual;
};

}

int HyxQelContainer::Diff(HyxQelContainer* other, int version, int verbose) {
  const HyxRootSharedDataQel& shared = RequireSharedData();
  const HyxRootSharedDataQel& otherShared = HyxRequired(other).RequireSharedData();
  hyxvdlistmembers(this, shared._ObjectCount);
  hyxvdlistmembers(other, otherShared._ObjectCount);
  const bool showsEqual = (shared._Status & HyxRootSharedDataQel::StreamCheckMode) == withEqualTexts;
  Comparison comparison(version, verbose && HyxQelDebugAvailable(), showsEqual);

  const bool onlyLoaded = HyxQelTransaction::TrueSearch(HyxQelTransaction::StreamedObjectsOnly);
  const auto firstWanted = [&](const HyxQelContainer& container, HyxQelObject* object) {
    while (object && onlyLoaded && !object->HasBeenLoaded()) object = container._chain.After(object);
    return object;
  };
  const HyxQelContainer &holder = Holder(), &otherHolder = other->Holder();
  HyxQelObject* before = firstWanted(holder, holder._chain.First());
  HyxQelObject* after = firstWanted(otherHolder, otherHolder._chain.First());
  comparison.Compare(*this, *other);
  while (before && after) {
    comparison.Compare(*before, *after);
    before = firstWanted(holder, holder._chain.After(before));
    after = firstWanted(otherHolder, otherHolder._chain.After(after));
  }

  HyxQelOutput& out = HyxQelOutput::GetYbo();
  int total = comparison.errors + comparison.differences;
  if (comparison.differences > 0) {
    if (verbose) {
      out << "***KO HyxQelContainer::Diff, on different DumpElem = " << comparison.differences
          << " elements of container \n";
    }
    out << "       set/export HyxDevelopmentStage=TRUE for more details. \n";
  }
  if (before || after) {
    ++total;
    if (verbose) {
      out << "\n"
          << stars
          << "***KO HyxQelContainer::Diff, different Size \n***KO   Number of objects saved : " << comparison.count
          << "\n"
          << (after ? "***KO much more objects have been saved than expected \n"
                    : "***KO some objects have been lost at saved\n")
          << stars;
    }
  }
  if (total > 0 && verbose) {
    out << " <--  Container::Diff **** KO=" << total << " on " << comparison.count << " objects saved with "
        << comparison.bytes << " bytes compared \n";
  }
  return total;
}
