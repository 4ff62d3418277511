/*
 * Checks the interfaces through which an operator is run, named and queried, and above all who
 * ends it. An operator handed over for deletion lives until the last of its interfaces is
 * released, whereas one that is merely asked for an interface stays with its owner. Watched counts
 * destructions to tell the two apart.
 */
#include "ErrorOf.h"
#include "HyxOperatorAdapter.h"
#include "HyxQelItfProtectedServices.h"
#include "Probe.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>

namespace {

struct Watched : Probe {
  using Probe::Probe;
  ~Watched() override { ++ended; }
  // Shared by all Watched objects, so each test sets it to 0 before it starts.
  static inline int ended = 0;
};

// An operator that answers what a test gives it.
struct Topological : Probe {
  HyxTopOperator* IsTopological() override { return static_cast<HyxTopOperator*>(answer); }
  void* answer = nullptr;
};

template <class Interface> Interface* Query(HyxQelVirtualItf& itf, const GUID& id) {
  void* found = nullptr;
  EXPECT_EQ(itf.QueryInterface(id, &found), S_OK);
  // Goes through HyxQelVirtualItf because a void pointer has to be cast back to the type it was
  // made from before moving on to a derived one.
  return static_cast<Interface*>(static_cast<HyxQelVirtualItf*>(found));
}

HyxIPrtOperator* ProtectedInterfaceOf(HyxQelOperator& op) {
  return static_cast<HyxIPrtOperator*>(HyxQelItfProtectedServices::QueryInterface(&op, IID_HyxIPrtOperator));
}

}

TEST(OperatorInterfaces, RunTheOperatorAndEndItWithTheLastOfThem) {
  for (const bool firstEndsFirst : {true, false}) {
    Watched::ended = 0;
    int runs = 0;
    // Allocated with new because HyxQelItfDeleteObject leaves its deletion to the interfaces.
    auto* const op = new Watched([&] { return ++runs; }, "cut");
    HyxIQelOperator* const first = new HyxIQelOperatorImpl(*op, HyxQelItfDeleteObject);
    auto* const second = Query<HyxIPrtOperator>(*first, IID_HyxIPrtOperator);
    EXPECT_EQ(first->Run(), 1);
    EXPECT_EQ(second->Run(), 2);
    first->SetOperatorId("split");
    EXPECT_EQ(*second->GetOperatorId(), "split");

    EXPECT_EQ(Query<HyxIQelOperator>(*second, IID_HyxIQelOperator), first);
    // The query above took a second reference to first, and this gives it back. Each interface
    // keeps its own count, so second does not matter here.
    EXPECT_EQ(first->Release(), 1u);
    HyxQelVirtualItf* order[] = {first, second};
    if (!firstEndsFirst) std::swap(order[0], order[1]);
    // One interface at 0 must not end the operator while the other is held, whichever goes first.
    EXPECT_EQ(order[0]->Release(), 0u);
    EXPECT_EQ(Watched::ended, 0);
    EXPECT_EQ(order[1]->Release(), 0u);
    EXPECT_EQ(Watched::ended, 1);
  }
}

TEST(OperatorInterfaces, LeaveAnOperatorAliveThatIsAskedForThem) {
  Model model;
  Watched::ended = 0;
  {
    Watched op;
    HyxIPrtOperator* const itf = ProtectedInterfaceOf(op);
    ASSERT_TRUE(itf);
    itf->DefineFactory(model.factory);
    itf->SetResultStatus(0, 1);
    itf->SetWarningMode(HyxQelWarningOn);
    // The operator is a local variable here, so releasing its only interface must leave it alive.
    itf->Release();
    EXPECT_EQ(Watched::ended, 0);
    EXPECT_EQ(op.GetFactory(), model.factory);
    EXPECT_EQ(op.GetWarningMode(), HyxQelWarningOn);
  }
  HyxQelVirtual noOperator;
  for (HyxQelVirtual* object : {&noOperator, static_cast<HyxQelVirtual*>(nullptr)})
    EXPECT_EQ(HyxQelItfProtectedServices::QueryInterface(object, IID_HyxIPrtOperator), nullptr);
}

TEST(OperatorInterfaces, TellWhetherTheOperatorIsTopologicalAndExtended) {
  Topological op;
  HyxIPrtOperator* const itf = ProtectedInterfaceOf(op);
  EXPECT_EQ(itf->IsTopological(), nullptr);
  op.answer = static_cast<HyxQelOperator*>(&op);
  // When the operator names itself as the topological one, the caller gets the interface it
  // already holds. Any other address, as below, is an error.
  EXPECT_EQ(static_cast<void*>(itf->IsTopological()), itf);
  op.answer = &op.answer;
  EXPECT_EQ(ErrorOf([&] { itf->IsTopological(); }), "HyxFatalError");

  // false only looks for an extension, while true makes one, which the operator then also finds
  // with false.
  EXPECT_EQ(itf->GetExtensible(false), nullptr);
  const HyxExtGeoOperator* const extension = itf->GetExtensible(true);
  EXPECT_TRUE(extension);
  EXPECT_EQ(op.GetExtensible(false), extension);
  itf->Release();
}
