#pragma once
#include "HyxGeometryQel.h"
#include "HyxQelClassPool.h"
#include "HyxStreamedType.h"

// An object of a factory that stands for a client's geometry, and leaves bounding boxes and transformations to that
// geometry (HyxUserGeometry.h). The client's geometry is not saved with it.
class HyxUserGeometryQel final : public HyxGeometryQel {
  HyxDeclareClass(HyxUserGeometryQel, HyxGeometryQel)
  HyxDeclareClassPool(HyxUserGeometryQel, 20, hyxqelPoolGEOM)
  static constexpr short StreamType = HyxStreamedType::UserGeometry;
  // The library calls this once, at its start-up.
  static void RegisterInterface();

  explicit HyxUserGeometryQel(HyxQelContainer*);

  HyxGeometry* GetGeometry() const { return _geometry.get(); }
  // Does what HyxUserGeometry::SetGeometry does, but doesn't tell the factory's subscribers of the change.
  void SetGeometry(HyxGeometry*);

  HyxMathBox GetBoundingBox() const { return _geometry ? _geometry->GetBoundingBox() : HyxMathBox(); }
  void GetBoundingBox(HyxMathBox&) const override;
  void ApplyTransformation(const HyxMathTransformation&) override;

  int IsATypeOf(unsigned type) const override;
  unsigned GetVolatileType() const override { return HyxUserGeometryType; }
  short GetType() const override { return StreamType; }
  HyxQelObject* NewSameType(HyxQelContainer* container) const override { return new HyxUserGeometryQel(container); }
  size_t GetStaticMemoryBytes() const override { return sizeof(HyxUserGeometryQel); }
  void Clear() override;

  unsigned char _IsStreamable(int, unsigned char& mustStream) const override {
    mustStream = 1;
    return 1;
  }
  void Stream(HyxQelStream&) override;
  void UnStream(HyxQelStream&, HyxListPtrHyxIQelObject&) override {}

private:
  HyxKept<HyxGeometry> _geometry;
};

// Answers the interface that lies inside a HyxUserGeometryQel.
extern "C" HyxBaseUnknown* CreateTIEHyxUserGeometryHyxUserGeometryQel(HyxBaseUnknown* object);
