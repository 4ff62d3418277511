/*
 * Records a problem found on a master object, with an id, the other objects involved and some
 * values, and counts the references to itself. The comparisons answer 0 for a match and 1
 * otherwise, which the hash table relies on. They range from strict equality, through inclusion
 * and partial equality for objects of the same kind, to a weak form that looks at little more than
 * id and master type. Objects are compared by identity throughout.
 */
#include "HyxVd_Anomaly.h"
#include "HyxGeometricType.h"
#include "HyxQelName.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"
#include <algorithm>
#include <string>

namespace {

constexpr char confusion[] = "ConfusionOnGeometry";

// Whether anomalies on different objects of the kind may be one and the same, seen on a copy or on the next result.
bool IsComparedByItsObjects(const HyxQelObject& master) {
  return master.IsATypeOf(HyxTopologyType) || master.IsATypeOf(HyxEdgeCurveType) || master.IsATypeOf(HyxMacroPointType);
}

}

HyxVd_Anomaly* HyxVd_Anomaly::CreateAnomaly() { return new HyxVd_Anomaly; }

HyxVd_Anomaly* HyxVd_Anomaly::CreateAnomaly(const char* family, const char* name, HyxQelObject* master,
                                            HyxQelObject* const* objects, int objectCount,
                                            const HyxListValHyxUnicodeString& values, HyxVd_Anomaly_Type type) {
  // Held by a smart pointer while it is filled, so an exception does not leak it. release() then
  // hands the reference to the caller.
  HyxKeptAnomaly anomaly(CreateAnomaly());
  anomaly->_type = type;
  // Without master, family or name, the anomaly carries only its type.
  if (!master || !family || !name) return anomaly.release();
  anomaly->_master = HyxKeep(master);
  // Family Face and name Open give the id Face.Open.
  anomaly->_id = HyxUnicodeString(std::string(family) + "." + name);
  anomaly->_values = values;
  if (objects) anomaly->AddObjects(objects, objectCount);
  return anomaly.release();
}

// Adds to the objects already there. Null entries are skipped, so fewer than count may arrive;
// repeated ones are kept.
void HyxVd_Anomaly::AddObjects(HyxQelObject* const* objects, int count) {
  for (int i = 0; i < count; ++i)
    if (objects[i]) _objects.push_back(HyxKeep(objects[i]));
}

unsigned short HyxVd_Anomaly::AddRef() { return ++_referenceCount; }

unsigned short HyxVd_Anomaly::Release() {
  // The count is copied first, because the member is gone after the delete.
  const unsigned short left = --_referenceCount;
  if (left == 0) delete this;
  return left;
}

void HyxVd_Anomaly::SetAnomalyID(const char* id) {
  if (id) _id = id;
}

void HyxVd_Anomaly::SetMasterObject(HyxQelObject* master) {
  // The first master stays; later calls change nothing.
  if (!_master) _master = HyxKeep(master);
}

void HyxVd_Anomaly::GetListOfObjects(HyxListPtrHyxQelObject& objects) const {
  objects.RemoveAll();
  for (const auto& object : _objects) objects.Append(object.get());
}

// Extends the list and does not replace it, as SetListOfValues does too.
void HyxVd_Anomaly::SetListOfObjects(const HyxListPtrHyxQelObject& objects) {
  AddObjects(objects.Storage(), objects.Size());
}

void HyxVd_Anomaly::SetListOfValues(const HyxListValHyxUnicodeString& values) { _values.Append(values); }

unsigned HyxVd_Anomaly::GetFeaturesOfAnomaly(const HyxVd_Anomaly* anomaly, unsigned asked) {
  const HyxQelObject& master = HyxRequired(HyxRequired(anomaly)._master.get());
  // The two flags on objects start set and are cleared by the first object that contradicts them,
  // so they also hold for an anomaly without objects.
  unsigned holding = HyxObjectsAreLoaded | HyxObjectsAreTopology;
  if (master.HasBeenLoaded()) holding |= HyxMasterIsLoaded;
  if (master.IsATypeOf(HyxTopologyType)) holding |= HyxMasterIsTopology;
  if (master.GetTrueUseCount() == 0) holding |= HyxMasterIsRoot;
  for (const auto& object : anomaly->_objects) {
    if (!object->HasBeenLoaded()) holding &= ~HyxObjectsAreLoaded;
    if (!object->IsATypeOf(HyxTopologyType)) holding &= ~HyxObjectsAreTopology;
  }
  // Of the bits asked for, only those that hold come back.
  return asked & holding;
}

bool HyxVd_Anomaly::Involves(const HyxQelObject* object) const {
  return std::any_of(_objects.begin(), _objects.end(), [&](const auto& own) { return own.get() == object; });
}

// Repetitions do not count: a list with A and B involves all of A, A. An empty list is always
// included.
bool HyxVd_Anomaly::InvolvesAllOf(const HyxVd_Anomaly& other) const {
  return std::all_of(other._objects.begin(), other._objects.end(),
                     [&](const auto& object) { return Involves(object.get()); });
}

bool HyxVd_Anomaly::InvolvesTheSameAs(const HyxVd_Anomaly& other) const {
  // The order is free but repetitions count: A, A, B differs from A, B, B.
  return std::is_permutation(_objects.begin(), _objects.end(), other._objects.begin(), other._objects.end());
}

int HyxVd_Anomaly::IsEqual(const HyxVd_Anomaly& other) const {
  return !(_master == other._master && _id == other._id && InvolvesTheSameAs(other));
}

int HyxVd_Anomaly::IsEqualWithInclusion(const HyxVd_Anomaly& other) const {
  // The size test comes on top of the inclusion because InvolvesAllOf overlooks repetitions.
  const bool includes =
      _master == other._master && _objects.size() >= other._objects.size() && _id == other._id && InvolvesAllOf(other);
  return !includes;
}

int HyxVd_Anomaly::PartiallyEqualTo(const HyxVd_Anomaly& other, PartialMode mode) const {
  const HyxQelObject& master = HyxRequired(_master.get());
  const HyxQelObject& otherMaster = HyxRequired(other._master.get());
  // On the same master the objects are not compared.
  if (mode == OnSameMaster) return !(&master == &otherMaster && _id == other._id);
  // Only the type of this anomaly is tested, so LocatePartial calls the method on the stored one.
  if (mode == OnSameKindLeftOpen && _type != HyxAnomalyLeftOpen) return 1;
  // Different masters can match here, provided that their type is one compared by its objects.
  const bool isSameKind = master.GetType() == otherMaster.GetType() && _id == other._id &&
                          IsComparedByItsObjects(master) && InvolvesTheSameAs(other);
  return !isSameKind;
}

int HyxVd_Anomaly::WeaklyEqualTo(const HyxVd_Anomaly& other) const {
  const bool isConfusion = _id.SearchSubString(confusion) >= 0;
  // Two different ids still match if both contain the confusion text, and then neither masters nor
  // objects are looked at.
  if (_id != other._id) return !(isConfusion && other._id.SearchSubString(confusion) >= 0);
  if (HyxRequired(_master.get()).GetType() != HyxRequired(other._master.get()).GetType()) return 1;
  // With equal ids and master types the number of objects must agree, except for a confusion.
  return !(_objects.size() == other._objects.size() || isConfusion);
}

void HyxVd_Anomaly::Dump() const {
  const std::string rule(44, '~');
  HyxQelOutput& out = HyxQelOutput::GetOut();
  out << rule << "\n"
      << "Anomaly ID        : " << _id.CastToCharPtr() << "\n"
      << "Master Object      : ";
  HyxVdName(_master.get(), out) << "\n";
  // The label is written while the argument is evaluated, so it precedes the name.
  for (const auto& object : _objects) HyxVdName(object.get(), out << "\tObject      : ") << "\n";
  out << rule << "\n";
}
