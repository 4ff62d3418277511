#pragma once
#include "HyxArcs.h"
#include "HyxConcreteQel.h"
#include "HyxForeignGeometryData.h"
#include "HyxGuards.h"
#include "HyxInputChecks.h"
#include "HyxMemoryReserve.h"
#include "HyxTalvexError.h"
#include "HyxTransfoManager.h"
#include <memory>

class HyxStoredValues;

// The arcs that foreign geometry has along one parameter, as its data has told them.
class HyxForeignArcs {
public:
  HyxArcs Get() const {
    return _knots ? HyxArcs::Of(_range, &*_knots) : HyxArcs{_range, /*knots=*/nullptr, _isPeriodic};
  }
  // The position as the data knows it: on an arc between its knots. An arc that doesn't exist raises.
  HyxParamData InFirstPeriod(const HyxParamData&) const;

  // The knots come first, since the range may have to be converted by them. They may be null.
  void SetKnots(const HyxGeometryQel&, const HyxKnotVector*);
  void SetRange(const HyxRange&, bool isPeriodic);
  void FitTo(const HyxGeometryQel&);   // after it has been copied to another one
  void Store(HyxStoredValues&, const HyxGeometryQel&);
  void Dump(HyxQelOutput&) const;
  size_t GetDynamicMemoryBytes() const { return _knots ? _knots->GetDynamicMemoryBytes() : 0; }

private:
  HyxRange _range{0, 1};
  std::optional<HyxKnotVector> _knots;   // keeps its place, since callers hold its address
  bool _isPeriodic = false;
};

// What the kinds of foreign geometry add to their base: the data of an application, which says all of their shape.
//
// The data is an attribute of the object, so a load may read it after the object, and after all that is defined on
// that. It may also stay away, when nobody knows its class. So an object keeps and stores what others need to know
// while they are read: its arcs.
template <class Base, class Data, class Limits> class HyxForeignQel : public Base {
public:
  ~HyxForeignQel() override { LetGoOfData(); }

  // The data is the caller's until the creation has succeeded.
  void File(HyxQelMode mode) {
    const HyxKept<Base> alive = HyxKeep<Base>(this);
    Base::File(mode);
    Base::PutAttribute(&GetData());
  }

  using Base::PutAttribute;
  int PutAttribute(HyxQelAttribute* attribute) override {
    if (attribute && attribute->IsATypeOf(Data::GetId())) TakeData(static_cast<Data*>(attribute));
    return Base::PutAttribute(attribute);
  }
  int ReleaseAttribute(HyxQelAttribute* attribute) override {
    if (attribute == _data) LetGoOfData();
    return Base::ReleaseAttribute(attribute);
  }
  void FreeAllAttributes() override {
    LetGoOfData();
    Base::FreeAllAttributes();
  }
  void Clear() override {
    LetGoOfData();
    Base::Clear();
  }

  // Without its data it is saved as it was loaded.
  unsigned char _IsStreamable(int version, unsigned char& mustStream) const override {
    unsigned char unused;
    mustStream = !_data || _data->IsStreamable(version, unused);
    return mustStream;
  }

  // The data may make an image of its own. What it does by default is to ask here again.
  HyxGeometry* CloneAndMove3D(HyxTransfoManager& manager) override {
    if (!_isAskingData) {
      const HyxScopedValue<bool> isAsking(_isAskingData, true);
      if (HyxGeometry* const image = GetData().CloneAndMove3D(manager)) return image;
    }
    return Base::CloneAndMove3D(manager);
  }

protected:
  using Change = typename Base::Change;
  using Base::Base;

  // For a constructor, once it has its interface. It notes the arcs that the data tells.
  void Define(Data* data) {
    TakeData(&HyxCheckPointer("Data", data));
    ReadArcs();
  }

  Data& GetData() const {
    if (_data) return *_data;
    if (this->IsRemoved()) this->RaiseRemoved();
    HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnsetObject, "data of a foreign geometry");
  }
  bool HasData() const { return _data != nullptr; }

  virtual void ReadArcs() = 0;   // from the data

  void Follow(Change change) override {
    if (_data && change == Change::Redefined) {
      ReadArcs();
      this->RenewEquations();
    } else if (_data && change == Change::Trimmed) {
      Limits limits;
      this->GetLimits(limits);
      _data->SetLimits(limits);
    }
    Base::Follow(change);
  }

  // The data may give maximal limits that only the model ends.
  bool ReachesThroughModel() const override { return HasData(); }
  void FitToModel() override { ReadArcs(); }

  bool IsComparable() const override { return false; }
  void ReportAnomalies(HyxVd_CHECKUP& checkup) const override {
    if (!_data) return;
    Base::ReportAnomalies(checkup);
    _data->CheckUp(&checkup);
  }

  void CloneDataOf(const HyxConcreteQel& source, HyxCloneManager& manager) override {
    std::unique_ptr<HyxForeignGeometryData> clone(static_cast<const HyxForeignQel&>(source).GetData().Clone(manager));
    if (!clone || !clone->IsATypeOf(Data::GetId()))
      HyxTalvexInternalError::Raise(HyxTalvexInternalError::ObjectCreationFailed, "HyxForeignGeometryData");
    PutAttribute(clone.release());
  }
  void TakeDataOf(HyxConcreteQel& moved) override {
    Data* const data = static_cast<HyxForeignQel&>(moved)._data;
    static_cast<HyxForeignQel&>(moved).LetGoOfData();
    ReleaseAttribute(_data);
    HyxMemoryReserve::Finish([&] { PutAttribute(data); });
  }

private:
  void TakeData(Data* data) {
    if (data == _data) return;
    if (_data || data->GetInterface()) {
      HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputObjectCannotBelongToSeveralObjects, "HyxGeometry",
                                 "HyxForeignGeometryData", "HyxGeometry");
    }
    data->SetOwningObject(static_cast<HyxGeometry*>(this->GetEmbeddedInterface()));
    _data = data;
  }
  void LetGoOfData() {
    if (_data) std::exchange(_data, nullptr)->SetOwningObject(nullptr);
  }

  Data* _data = nullptr;   // one of the attributes, but for an object that isn't filed yet
  bool _isAskingData = false;
};
