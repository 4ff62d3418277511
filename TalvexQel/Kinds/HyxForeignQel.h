#pragma once
#include "HyxArcs.h"
#include "HyxConcreteQel.h"
#include "HyxForeignGeometryData.h"
#include "HyxGuards.h"
#include "HyxInputChecks.h"
#include "HyxListOfHyxQelAttribute.h"
#include "HyxMemoryReserve.h"
#include "HyxQelContainer.h"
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

  // Whoever hears of the object may save it, so the data is on it by then. But the data is the caller's until the
  // creation has succeeded, and stays when the object is removed again.
  void File(HyxQelMode mode) {
    const HyxKept<Base> alive = HyxKeep<Base>(this);
    Data& data = GetData();
    data.AddAttrRef();
    try {
      this->_Container->Add(this, HyxQelContainer::WithNewTag);
      PutOnNewObject(data);
      if (this->IsRemoved()) this->RaiseRemoved();   // by the data's own code
      Base::File(mode);
    } catch (...) {
      HyxIgnoringErrors([&] { ReleaseAttribute(&data); });   // the object stays if others are defined on it
      HyxQelContainer* const container = this->_Container;
      if (container) HyxIgnoringErrors([&] { container->RemovingObject(this->GetEmbeddedInterface()); });
      data.GiveBackAttrRef();
      throw;
    }
    data.ReleaseAttrRef();
  }

  using Base::PutAttribute;
  // Data that can't be put on the object stays the caller's.
  int PutAttribute(HyxQelAttribute* attribute) override {
    if (!attribute || !attribute->IsATypeOf(Data::GetId())) return Base::PutAttribute(attribute);
    auto* const data = static_cast<Data*>(attribute);
    TakeData(data);
    try {
      return Base::PutAttribute(data);
    } catch (...) {
      LetGoOfData();
      HyxListPtrHyxQelAttribute* const attributes = this->RetrieveFirstAttribute(0);
      if (attributes && attributes->RemoveValue(data)) data->GiveBackAttrRef();
      throw;
    }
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
      if (!_hasArcsOfMove) ReadArcs();
      this->RenewEquations();
      _hasArcsOfMove = false;
    } else if (_data && change == Change::Trimmed) {
      Limits limits;
      this->GetLimits(limits);
      _data->SetLimits(limits);
    }
    Base::Follow(change);
  }

  // The data may give maximal limits that only the model ends.
  bool ReachesThroughModel() const override { return HasData(); }
  void FitToModel() override {
    if (!_hasArcsOfMove) ReadArcs();
  }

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
    PutAttribute(clone.get());
    clone.release();
  }
  // Goes on when the end of the former data, or the moved one, raises an error on being put here.
  void TakeDataOf(HyxConcreteQel& moved) override {
    Data* const data = static_cast<HyxForeignQel&>(moved)._data;
    static_cast<HyxForeignQel&>(moved).LetGoOfData();
    _hasArcsOfMove = true;
    HyxDoThenAlways([&] { ReleaseAttribute(_data); },
                    [&] {
                      TakeData(data);
                      HyxMemoryReserve::Finish([&] { Base::PutAttribute(data); });
                    });
  }
  // Moves the data, and asks it for its arcs. If it can't tell them, the move is refused: a move in place must not ask
  // any more once objects have begun to move.
  template <class Move> void MoveData(Move move) {
    move(GetData());
    ReadArcs();
  }

private:
  // The object is still implicit, and nothing uses it. A save in the data's own code would remove such an object, but
  // spares one that has ever been persistent.
  void PutOnNewObject(Data& data) {
    this->SetFlag(HyxQelObject::OncePersistentFlag, true);
    HyxDoThenAlways([&] { PutAttribute(&data); },
                    [&] { this->SetFlag(HyxQelObject::OncePersistentFlag, this->IsPersistent()); });
  }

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
  bool _hasArcsOfMove = false;   // while it moves in place: they have come with its draft
};
