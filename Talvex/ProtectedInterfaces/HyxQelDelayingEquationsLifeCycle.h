#pragma once
#include "HyxQelClassPool.h"
#include "HyxQelTransaction.h"
#include <memory>

class HyxCurve;
class HyxGeometry;
class HyxQelCountHashTable;
class HyxSurface;

// A scope in which curves and surfaces keep their equations, so that nobody computes them twice. It can be found as the
// transaction HyxQelTransaction::DelayedEquations.
class HyxQelDelayingEquationsLifeCycle : public HyxQelTransaction {
  HyxDeclareClassPool(HyxQelDelayingEquationsLifeCycle, 10, hyxqelPoolTEMP)

  // Opens a scope, which the caller deletes. `sizeHint` is how many geometries will come.
  static HyxQelDelayingEquationsLifeCycle* Create(int sizeHint) {
    return new HyxQelDelayingEquationsLifeCycle(sizeHint);
  }
  ~HyxQelDelayingEquationsLifeCycle() override;

  // Both lock the geometry, and hold a use of it, until the scope is over; a geometry that is added again is locked
  // once more. After that they do nothing. A geometry that is removed raises HyxGeoObInError, and null HyxFatalError.
  void AddDelayingCurve(HyxCurve*);
  void AddDelayingSurface(HyxSurface*);

  // Ends the scope, and lets go of all its geometry. When that raises for one of them, the others are let go all the
  // same.
  void Clean() override;

protected:
  explicit HyxQelDelayingEquationsLifeCycle(int sizeHint);

private:
  void Add(HyxGeometry*, unsigned type);

  const int _sizeHint;
  std::unique_ptr<HyxQelCountHashTable> _held;   // null until the first geometry comes
};

// Gives back one lock on the equations of the geometry and one use of it (HyxIQelObject::HyxAddRefFrom). When somebody
// else has unlocked the geometry once too often this raises, but the use goes all the same.
void HyxUnlockAndRelease(HyxGeometry&, void* holder);
