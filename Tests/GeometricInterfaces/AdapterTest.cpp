/*
 * Checks that an adapter made by HYX_ADAPTER passes interface calls to an ordinary object, and
 * that its lifetime follows that object. Probe implements the functions without inheriting
 * HyxProbe; the adapter stands between them. One test keeps the adapter inside the object, the
 * other gives it a block of its own.
 */
#include "HyxAdapter.h"
#include "HyxGMAdapter.h"
#include "HyxTolerance.h"
#include <gtest/gtest.h>

constexpr GUID IID_HyxProbe = HyxNameToGuid("HyxProbe");

class HyxProbe : public HyxIQelUnknown {
  HyxDeclareInterface(HyxProbe, HyxIQelUnknown)

  virtual HyxMathPoint GetPoint(int i) const = 0;
  virtual void GetPoint(int i, HyxMathPoint&) const = 0;
  virtual double GetLength() const = 0;
  virtual void GetLength(double&) const = 0;
  virtual int Set(double) = 0;
  virtual int Set(double, const HyxMathPoint&) = 0;
};
HYX_ADAPTER(HyxProbe, HyxIQelUnknown,
            HYX_BOTH_FORMS(1, GetPoint) HYX_BOTH_FORMS(0, GetLength) HYX_NONCONST(1, Set) HYX_NONCONST(2, Set))

namespace {

// Carries its interface inside, as persistent objects do.
class Probe : public HyxGMAdapter {
  HyxDeclareClass(Probe, HyxGMAdapter)
  typedef HyxProbeAdapter<HyxProbe, Probe> Interface;

  Probe() { new (_room) Interface(this, true); }
  // An object made by placement new isn't destroyed with the array that holds it, so its
  // destructor is called here.
  ~Probe() override { GetInterface()->~Interface(); }
  Interface* GetInterface() { return std::launder(reinterpret_cast<Interface*>(_room)); }

  int IsATypeOf(unsigned type) const { return type == HyxPointType; }
  HyxQelObject* IsQelKb() const { return nullptr; }
  int IsSameTypeAs(HyxIQelUnknown* other) const { return other != nullptr; }
  const HyxTolerance& GetToleranceObject() const { return HyxGetDefaultTolerance(); }

  // The adapter makes the form that returns the point from this one.
  void GetPoint(int i, HyxMathPoint& point) const { point = {1. * i, length, 0}; }
  double GetLength() const { return length; }
  // Throws to show that GetLength() on the interface reaches the form that returns the value.
  void GetLength(double&) const { throw "not asked"; }
  int Set(double value) {
    length = value;
    return 1;
  }
  // The two overloads return 1 and 2, so a test can tell which one was reached.
  int Set(double value, const HyxMathPoint& point) {
    length = value + point.x;
    return 2;
  }

  double length = 0;

private:
  // The room has the size of the bare interface, so the adapter must add no data of its own.
  alignas(Interface) char _room[sizeof(HyxIQelUnknown)];
};

TEST(Adapter, ForwardsToTheFunctionWithTheSameArguments) {
  auto* const object = new Probe;
  HyxProbe* const probe = object->GetInterface();
  EXPECT_EQ(probe->Set(2), 1);
  EXPECT_EQ(probe->GetLength(), 2);
  EXPECT_EQ(probe->Set(2, {5, 0, 0}), 2);
  HyxMathPoint point;
  probe->GetPoint(3, point);
  // Set(2, {5, 0, 0}) made the length 2 + 5, and GetPoint hands it out as y.
  EXPECT_EQ(point.y, 7);
  EXPECT_EQ(probe->GetPoint(4).x, 4);
  EXPECT_TRUE(probe->IsATypeOf(HyxPointType));
  EXPECT_EQ(&probe->GetToleranceObject(), &HyxGetDefaultTolerance());
  EXPECT_TRUE(probe->IsAKindOf("HyxProbe") && probe->IsAKindOf("HyxIQelUnknown"));

  // The interface ends with its object, and says so.
  EXPECT_EQ(probe->Release(), 0u);
  EXPECT_TRUE(HyxWobMEM::HoldsReleasedWord(probe));
}

TEST(Adapter, LiesInThePoolOfPersistentObjects) {
  auto* const object = new Probe;
  void* const adapter = new HyxProbeAdapter<HyxProbe, Probe>(object);
  EXPECT_TRUE(HyxWobMEM::IsInsideMemoryPool(adapter));
  EXPECT_FALSE(HyxWobMEM::IsReleased(adapter));
  // Releasing the object also releases the separately allocated adapter, without a call on the
  // adapter itself.
  object->Release();
  EXPECT_TRUE(HyxWobMEM::IsReleased(adapter));
}

}
