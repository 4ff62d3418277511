// Whether the counts of a factory agree with what is in it.
#include "HyxDebuggerHooks.h"
#include "HyxForEachStreamAttribute.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelContainer.h"
#include "HyxQelDebug.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSurface.h"
#include "HyxVd_CHECKUP.h"
#include <unordered_set>

namespace {

// Counts the internal references of the objects, and the links that account for them.
class References {
public:
  // Begins with the datums, which the factory itself refers to.
  explicit References(const HyxRootSharedDataQel& shared) : _shared(shared) {
    for (const HyxGeometry* datum : shared._Datums) links += datum != nullptr;
  }

  // The container comes here too, for the links of its attributes. Its own uses and links stay
  // out, as do those of the kind named here.
  void Add(HyxQelObject& object) {
    const bool isCounted = !object.IsContainer() && !object.IsAKindOf("HyxSubdConfusedLoop");
    if (isCounted) AddObject(object);
    AddAttributes(object);
  }

  // Equal when each counted use has a link behind it: a curve that two objects link to gives 2
  // uses and 2 links.
  unsigned uses = 0, links = 0;

private:
  void AddObject(HyxQelObject& object) {
    uses += object.GetTrueUseCount();
    // The number of protected pcurves comes off the surface's uses: 5 uses with 2 of them add 3.
    if (object.IsATypeOf(HyxSurfaceType))
      uses -= HyxQelDebug::GetNumberOfProtectedPCurves(static_cast<HyxSurface*>(object.GetInterface()));
    object.GetLinks(_links, HyxQelDirectLinks);
    links += _links.Size();
  }

  void AddAttributes(HyxQelObject& object) {
    HyxForEachStreamAttribute(object, [this](const HyxQelStreamAttribute& attribute) {
      attribute.GetLinks(_links);
      // An attribute with 3 links on two objects adds 3, not 6. The size is tested first, so
      // attributes without links don't go into the set.
      const bool isKnown = _links.Size() > 0 && !_linkingAttributes.insert(&attribute).second;
      if (isKnown) return;
      for (const HyxIQelObject* linked : _links) {
        const HyxQelObject* const other = HyxQelObject::GetImpl(linked);   // null if it was removed before a save
        // Only links to objects of this factory count, because the uses are summed over this
        // factory's objects alone.
        links += other && !other->IsRemoved() && other->GetSharedData() == &_shared;
      }
    });
  }

  const HyxRootSharedDataQel& _shared;
  HyxListPtrHyxIQelObject _links;
  std::unordered_set<const HyxQelStreamAttribute*> _linkingAttributes;   // one may belong to several objects
};

// Hands over what the container has found on itself, with its numbers.
class Findings {
public:
  Findings(HyxVd_CHECKUP& checkup, HyxQelObject& container) : _checkup(checkup), _container(container) {}

  // At least one number is needed, as the array can't be empty. The flag holds back the Respect on
  // tags and object count; PotDeVin leaves it as it is.
  template <class... Numbers> void Offense(const char* family, const char* name, Numbers... numbers) {
    const int values[] = {static_cast<int>(numbers)...};
    _checkup.Offense(HyxQelCheck::Consistency, &_container, family, name, 0, nullptr, sizeof...(numbers), values);
    hasOffense = true;
  }
  template <class... Numbers> void PotDeVin(const char* family, const char* name, Numbers... numbers) {
    const int values[] = {static_cast<int>(numbers)...};
    _checkup.PotDeVin(HyxQelCheck::Consistency, &_container, family, name, 0, nullptr, sizeof...(numbers), values);
  }
  template <class... Numbers> void Respect(const char* family, Numbers... numbers) {
    const int values[] = {static_cast<int>(numbers)...};
    _checkup.Respect(&_container, family, 0, nullptr, sizeof...(numbers), values);
  }

  bool hasOffense = false;

private:
  HyxVd_CHECKUP& _checkup;
  HyxQelObject& _container;
};

bool IsForeign(const HyxQelObject& object) {
  return object.IsATypeOf(HyxIForeignPCurveType) || object.IsATypeOf(HyxIForeignCurveType) ||
         object.IsATypeOf(HyxIForeignSurfaceType);
}

}

// Walks the chain twice: first to compare tags and object count with the stored numbers, and uses
// with links, then to have each object checked alone.
void HyxQelContainer::CheckUp(HyxVd_CHECKUP* checkup) {
  hyxvdnqel(this);
  if (!_shared || !checkup) return;
  const unsigned highestTag = _shared->_MaxTag;
  Findings findings(*checkup, *this);
  References references(*_shared);
  // The other objects are counted all the same when the links of one can't be read.
  const auto addReferences = [&](HyxQelObject& object) {
    // An error may come after the uses of an object were added and before its links, so a mismatch
    // reported below can follow from the interruption.
    HyxError* const error = HyxErrorRaisedBy([&] { references.Add(object); });
    if (error) checkup->ReportInterruption(object, "CheckUp", error);
  };
  addReferences(Holder());
  unsigned count = 0;
  hyxvdlistmembers(this, _shared->_ObjectCount);
  for (HyxQelObject* object : Holder()._chain) {
    ++count;
    if (object->IsRemoved()) HyxQelnull();
    const unsigned tag = object->_Tag;
    // With a _MaxTag of 40 the tags 1 to 40 pass, and 0 or 41 is an offense. A _MaxTag of 0 is
    // left to the single finding after the loop.
    if (highestTag != 0 && (tag == 0 || tag > highestTag))
      findings.Offense("MaxTag", "Incoherence", count, highestTag, tag);
    addReferences(*object);
  }

  if (count > 0 && highestTag == 0) findings.Offense("MaxTag", "Null", count);
  if (count != _shared->_ObjectCount) findings.Offense("ObjectsCount", "Incoherence", _shared->_ObjectCount, count);
  if (!findings.hasOffense) findings.Respect("MaxTag_ObjectsCount", highestTag, _shared->_ObjectCount);
  // This result does not depend on hasOffense, so it is reported even after wrong tags or a wrong
  // object count.
  if (references.uses == references.links) findings.Respect("UseCount_Dependancy", count, references.uses);
  else findings.PotDeVin("UseCount_Dependancy", "mismatch", count, references.uses, references.links);

  hyxvdlistmembers(this, _shared->_ObjectCount);
  for (HyxQelObject* object : Holder()._chain) checkup->CheckAlone(*object);
}

void HyxQelContainer::CheckUpStreamable(int version, HyxQelObject* main, HyxQelObject* object, HyxVd_CHECKUP* checkup) {
  if (!main || !object || !checkup) HyxQelnull();
  // Filled by the call and not read here; the returned answer alone decides.
  unsigned char mustStream;
  if (object->_IsStreamable(version, mustStream)) return;
  const HyxUnicodeString texts[] = {object->IsA(), HyxUnicodeString(std::to_string(version))};
  constexpr int textCount = std::size(texts);
  // A foreign pcurve, curve or surface that can't be streamed in this version gives only a
  // warning; another object gives an offense.
  if (IsForeign(*object)) checkup->Warning(main, "Streamable", "Failed", 1, &object, 0, nullptr, textCount, texts);
  else
    checkup->Offense(HyxQelCheck::Streamability, main, "Streamable", "Failed", 1, &object, 0, nullptr, textCount,
                     texts);
}
