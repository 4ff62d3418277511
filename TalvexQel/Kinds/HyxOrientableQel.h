/*
 * Declares a wrapper that owns nothing but a sign and one link to the geometry it orients.
 * Copying, comparing, storing and dumping handle the sign here, while the link is handed out
 * through Links().
 */
#pragma once
#include "HyxConcreteQel.h"

// Another geometry, together with an orientation: 1 or -1.
class HyxOrientableQel final : public HyxConcreteQel {
  HyxDeclareKind(HyxOrientableQel, HyxConcreteQel, HyxOrientableType, HyxStreamedType::Orientable)

  explicit HyxOrientableQel(HyxQelContainer*);
  HyxOrientableQel(HyxQelContainer*, HyxGeometry*, int orientation);

  HyxGeometry* GetGeometry() const { return &SupportOf<HyxGeometry>(_geometry); }
  int GetOrientation() const { return _orientation; }
  void GetBoundingBox(HyxMathBox&) const override;

private:
  std::span<Link> Links() override { return {&_geometry, 1}; }
  bool HasDefinitionOf(const HyxConcreteQel& other, const HyxCompareContext&) const override {
    // Only the sign is compared here. The cast is unchecked, so the caller must pass an object of
    // this same kind.
    return _orientation == static_cast<const HyxOrientableQel&>(other)._orientation;
  }
  void TakeValuesOf(const HyxConcreteQel& source) override { Take(source, &HyxOrientableQel::_orientation); }
  void MoveValues(HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput& output) const override { HyxDumpValue(output, "Orientation", _orientation); }

  Link _geometry{HyxGeometryType, HyxSubscribe};
  int _orientation = 1;
};
