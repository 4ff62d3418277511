#pragma once
#include "HyxKept.h"
#include "HyxQelDefGeometry.h"
#include <vector>

class HyxGeometry;
class HyxQelOutput;
class HyxSurface;
struct HyxMathTransformation;
struct HyxMathTransformation1D;

// Base of the definitions that compute a surface once, from other geometry: their linked objects.
// HyxGeoFactoryProtected::CreateSpecSurface makes geometry of a definition, and takes it over. That geometry keeps the
// computed surface and the linked objects in the model, but doesn't follow later changes of the linked objects.
//
// A definition doesn't keep the surface or the linked objects in the model. A copy has the same ones, and steps through
// the linked objects on its own:
//
//   for (definition.BeginningLinkObjects(); definition.NextLinkObjects();) Use(definition.GetLinkObjects());
class HyxSpecSurfaceDef : public HyxQelDefSurface {
public:
  // The kinds of definition that this library knows. A Bissector is a HyxSpecBissectorSurfaceDef.
  enum Type { Bissector = 1 };

  explicit HyxSpecSurfaceDef(HyxSurface* surface = nullptr);
  HyxSpecSurfaceDef(const HyxSpecSurfaceDef&);
  HyxSpecSurfaceDef& operator=(const HyxSpecSurfaceDef&);   // refuses other linked objects like SetLinkObjects
  ~HyxSpecSurfaceDef() override;

  virtual Type GetType() = 0;
  // Creates a copy, which the caller deletes or hands to a creator.
  virtual HyxSpecSurfaceDef* Duplicate() const = 0;
  // Tells the definition that its geometry has been moved by this transformation, so that its own values can follow.
  // Parameters grow like lengths. The surface and the linked objects may not have moved yet, so they can't be asked.
  // The default does nothing.
  virtual void ApplyTransformation(const HyxMathTransformation&) {}
  // Tells the definition that a linked curve, counted from 0, has other parameters now, or runs the other way: what was
  // at t is at map.Apply(t). The default does nothing.
  virtual void MapParameters(int /*link*/, const HyxMathTransformation1D& /*map*/) {}

  // Computes the surface in the factory of the linked objects, and attaches it with SetSurface. If it attaches none,
  // the creator answers null. If the creation fails after that, the new surface is removed, and null is attached.
  virtual void CreateSurface() = 0;
  // The computed surface, or null until one is attached.
  virtual HyxSurface* GetSurface() const;
  virtual void SetSurface(HyxSurface*);
  // Writes the values of the definition as text, for the dump of its geometry.
  virtual void Dump(HyxQelOutput&) = 0;

  // Goes back to before the first linked object.
  virtual void BeginningLinkObjects() { _cursor = -1; }
  // Steps to the next linked object and answers 1. After the last one it answers 0, and stays there.
  virtual int NextLinkObjects();
  // The current linked object. Before the first step, and if that object is null, it raises a HyxFatalError.
  virtual HyxGeometry* GetLinkObjects();
  virtual int GetNumberOfLinkObjects() { return static_cast<int>(_links.size()); }
  // Replaces the linked objects by a copy of the array, and goes back to before the first. A negative count throws
  // std::bad_alloc. A definition that belongs to a geometry refuses other ones by HyxGeoObInError. When a geometry is
  // copied or moved, the copy of its definition gets the images of the linked objects by this: a class that keeps them
  // elsewhere too overrides it.
  virtual void SetLinkObjects(HyxGeometry* const* objects, int count);

  size_t GetDynamicMemoryBytes() const override { return _links.capacity() * sizeof(HyxGeometry*); }

private:
  HyxShared<HyxSurface> _surface;   // so that its memory stays, which tells when it has been removed
  std::vector<HyxGeometry*> _links;
  int _cursor = -1;   // the index of the current linked object; -1 before the first
};
