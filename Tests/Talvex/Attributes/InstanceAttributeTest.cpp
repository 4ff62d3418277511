/*
 * Checks the links that tie cells to a reference object, each with a record of its own. The links
 * of one reference object form a ring: its own link is the head, with no reference, and the others
 * follow in the order of linking until the last leads back to the head. The fixture has the model
 * and a first cell, and counts the living records, so that each test also shows at its end that no
 * record was left behind.
 */
#include "HyxQelAttrInstance.h"
#include "HyxQelInstance.h"
#include "Talvex/Capture.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>

namespace {

struct Record : HyxQelInstance {
  static inline int alive = 0;
  Record() { ++alive; }
  ~Record() override { --alive; }
};

struct Instances : testing::Test {
  // Close has to come first, as the links that hold the records go with the model.
  ~Instances() override {
    model.Close();
    EXPECT_EQ(Record::alive, 0) << "each record is released with its instance";
  }

  HyxIQelObject* Cell() { return model.Add(unsigned(HyxCellType))->Interface(); }
  // Links a new cell to the reference object.
  HyxQelAttrInstance* InstanceOf(HyxIQelObject* reference) {
    auto* const record = new Record;
    HyxQelAttrInstance* const link = HyxQelAttrInstance::Create(Cell(), reference, record);
    EXPECT_EQ(link->GetInstance(), record);
    // Gives up the reference from new; the link has its own, so the record now lives as long as
    // the link.
    record->Release(this);
    return link;
  }
  static HyxQelAttrInstance* LinkOf(HyxIQelObject* object) { return HyxQelAttrInstance::GetInstanceLink(object); }

  Model model;
  // Stays below model, which must exist when Cell adds to it.
  HyxIQelObject* const original = Cell();
};

TEST_F(Instances, FollowTheirReferenceObjectInTheOrderOfLinkingAndEndWithIt) {
  const HyxQelAttrInstance* const first = InstanceOf(original);
  const HyxQelAttrInstance* const second = InstanceOf(original);
  HyxIQelObject* const third = InstanceOf(original)->GetOwner();
  // Linked to an instance instead of the original, it still has to end with the original.
  const HyxQelAttrInstance* const ofSecond = InstanceOf(second->GetOwner());
  HyxIQelObject* const owners[] = {first->GetOwner(), second->GetOwner(), ofSecond->GetOwner()};

  const HyxQelAttrInstance* const head = LinkOf(original);
  EXPECT_EQ(head->GetReference(), nullptr);
  EXPECT_EQ(head->Get_Reference_Next(), first);
  EXPECT_EQ(second->GetReference(), original);
  model.factory->Remove(third);
  EXPECT_EQ(second->Get_Reference_Next(), head);

  model.factory->Remove(original);
  for (HyxIQelObject* owner : owners) EXPECT_EQ(LinkOf(owner), nullptr);
}

TEST_F(Instances, MayHaveAHolderThatOutlivesTheirOwnerAndReferenceObject) {
  HyxQelAttrInstance* const link = InstanceOf(original);
  link->AddAttrRef();
  model.factory->Remove(link->GetOwner());
  EXPECT_TRUE(link->GetOwner()->IsNull());
  EXPECT_EQ(link->GetReference(), original);
  model.factory->Remove(original);
  EXPECT_EQ(link->GetReference(), nullptr);
  // The link outlived both objects through this reference alone; giving it up lets the record go
  // before the count is checked.
  link->ReleaseAttrRef();
}

TEST_F(Instances, AreLinkedOnceAndCompletely) {
  Record record;
  EXPECT_EQ(HyxQelAttrInstance::Create(nullptr, original, &record), nullptr);
  EXPECT_EQ(HyxQelAttrInstance::Create(Cell(), original, nullptr), nullptr);
  HyxIQelObject* const cell = Cell();
  EXPECT_EQ(HyxQelAttrInstance::Create(cell, nullptr, &record), nullptr);
  EXPECT_EQ(LinkOf(cell), nullptr);

  // With neither reference nor record the cell gets the head of an empty ring, which leads to
  // itself.
  HyxQelAttrInstance* const alone = HyxQelAttrInstance::Create(cell, nullptr, nullptr);
  EXPECT_EQ(alone, LinkOf(cell));
  EXPECT_EQ(alone->Get_Reference_Next(), alone);
  EXPECT_EQ(HyxQelAttrInstance::Create(cell, original, &record), nullptr);
  EXPECT_EQ(LinkOf(model.Point()), nullptr);
}

TEST_F(Instances, StandWhereTheirTransformationPutsThem) {
  const HyxMathTransformation twiceAsLarge(HyxMathPoint(1, 2, 3), 2);
  HyxQelInstance* const placed = HyxQelInstance::Create(twiceAsLarge);
  const HyxQelAttrInstance* const link = HyxQelAttrInstance::Create(Cell(), original, placed);
  placed->Release(this);
  HyxMathTransformation found;
  EXPECT_EQ(link->GetInstance()->GetTransformation(found), S_OK);
  // Doubling about (1, 2, 3) takes x = 2 to 1 + 2 * (2 - 1) = 3.
  EXPECT_EQ((found * HyxMathPoint(2, 2, 3)).x, 3);
  EXPECT_EQ(InstanceOf(original)->GetInstance()->GetTransformation(found), E_FAIL);
}

TEST_F(Instances, AreDumpedFromTheReferenceObjectOn) {
  const HyxQelAttrInstance* const link = InstanceOf(original);
  // The chain is printed from its head, whichever of the two links is asked.
  for (const HyxQelAttrInstance* from : {static_cast<const HyxQelAttrInstance*>(LinkOf(original)), link}) {
    Capture trace(HyxQelOutput::GetOut());
    from->DumpChain();
    const std::string dump = trace.Take();
    EXPECT_TRUE(dump.starts_with(" Dump Chain for AttrInstance 0x"));
    EXPECT_NE(dump.find("\n     Owner HyxGeometry_1     Original \n"
                        "     Owner HyxGeometry_2     Reference HyxGeometry_1     Instance 0x"),
              std::string::npos)
        << dump;
  }
}

}
