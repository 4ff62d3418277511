#pragma once
#include "HyxGeometryQel.h"
#include "HyxQelClassPool.h"

// An object of a factory that stands for a client's geometry, and asks that for its box and its moves. It holds a
// reference on it until it is given another one or is removed. The client's geometry is not saved with it.
class HyxUserGeometryQel final : public HyxGeometryQel {
  HyxDeclareClass(HyxUserGeometryQel, HyxGeometryQel)
  HyxDeclareClassPool(HyxUserGeometryQel, 20, hyxqelPoolGEOM)
  static constexpr short StreamType = 600;
  static void RegisterInterface();   // for the start-up

  explicit HyxUserGeometryQel(HyxQelContainer*);

  HyxGeometry* GetGeometry() const { return _geometry.get(); }
  // Null allowed. One that leads back to this object is input error 0x20015. Only the interface's SetGeometry tells of
  // the change.
  void SetGeometry(HyxGeometry*);

  HyxMathBox GetBoundingBox() const { return _geometry ? _geometry->GetBoundingBox() : HyxMathBox(); }
  void GetBoundingBox(HyxMathBox&) const override;
  void ApplyTransformation(const HyxMathTransformation&) override;

  int IsATypeOf(unsigned type) const override;
  unsigned GetVolatileType() const override { return HyxUserGeometryType; }
  short GetType() const override { return StreamType; }
  HyxQelObject* NewSameType(HyxQelContainer* container) const override { return new HyxUserGeometryQel(container); }
  size_t GetStaticMemoryBytes() const override { return sizeof(HyxUserGeometryQel); }
  using HyxGeometryQel::IsCreated;
  void Clear() override;

  unsigned char _IsStreamable(int, unsigned char& mustStream) const override { return mustStream = 1; }
  void Stream(HyxQelStream&) override;
  void UnStream(HyxQelStream&, HyxListPtrHyxIQelObject&) override {}

private:
  HyxKept<HyxGeometry> _geometry;
};

// the interface inside it
extern "C" HyxBaseUnknown* CreateTIEHyxUserGeometryHyxUserGeometryQel(HyxBaseUnknown* object);
