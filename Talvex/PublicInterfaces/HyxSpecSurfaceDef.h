#pragma once
#include "HyxQelDefGeometry.h"
#include <vector>

class HyxGeometry;
class HyxQelOutput;
class HyxSurface;
struct HyxMathTransformation;

// Base of the definitions that derive a surface, on request, from other geometry: their linked objects.
// CreateSpecSurface makes geometry of one.
//
// It holds no reference on the surface or on the linked objects. A copy shares them, and iterates on its own:
//
//   for (definition.BeginningLinkObjects(); definition.NextLinkObjects();) Use(definition.GetLinkObjects());
class HyxSpecSurfaceDef : public HyxQelDefSurface {
public:
  enum Type { Bissector = 1 };

  explicit HyxSpecSurfaceDef(HyxSurface* surface = nullptr) : _surface(surface) {}

  virtual Type GetType() = 0;
  virtual HyxSpecSurfaceDef* Duplicate() const = 0;   // new, the caller's
  virtual void ApplyTransformation(const HyxMathTransformation&) {}

  virtual void CreateSurface() = 0;                             // computes it, and attaches it with SetSurface
  virtual HyxSurface* GetSurface() const { return _surface; }   // null until one is attached
  virtual void SetSurface(HyxSurface* surface) { _surface = surface; }
  virtual void Dump(HyxQelOutput&) = 0;

  virtual void BeginningLinkObjects() { _cursor = -1; }
  virtual int NextLinkObjects();           // 0 when there is no further one; it then stays on the last
  virtual HyxGeometry* GetLinkObjects();   // the current one; fatal before the first, and for a null one
  virtual int GetNumberOfLinkObjects() { return static_cast<int>(_links.size()); }

  size_t GetDynamicMemoryBytes() const override { return _links.capacity() * sizeof(HyxGeometry*); }

protected:
  // copies the pointers, and begins the iteration anew. A negative count: std::bad_alloc
  void SetLinkObjects(HyxGeometry* const* objects, int count);

private:
  HyxSurface* _surface;
  std::vector<HyxGeometry*> _links;
  int _cursor = -1;
};
