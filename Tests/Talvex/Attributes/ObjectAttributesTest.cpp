/*
 * Checks how an object holds its attributes, from PutAttribute to the end of the object or the
 * attribute. The two classes made here differ in one thing that much depends on: an Engraving is
 * saved and a Sticker isn't, which decides what marks the factory as modified, what is noted for
 * the next save and where sorting puts it. Objects share the ownership, so an attribute ends with
 * its last holder. Values under a key and names are attributes too, reached through calls of their
 * own, and so show up in the same list.
 */
#include "HyxCartesianPoint.h"
#include "HyxDebugBodyNameAttr.h"
#include "HyxIQelObjectName.h"
#include "HyxListOfHyxQelAttribute.h"
#include "HyxQelCompatibilityData.h"
#include "HyxQelIncrementalStreamGlobalData.h"
#include "HyxQelOutput.h"
#include "HyxQelSortableAttribute.h"
#include "HyxQelStream.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>
#include <sstream>

namespace {

class Sticker : public HyxQelAttribute {
  HyxDeclareAttribute(Sticker)
  explicit Sticker(std::function<void()> atEnd = {}) : _atEnd(std::move(atEnd)) {}
  ~Sticker() override {
    if (_atEnd) _atEnd();
  }
  void PutObject(HyxIQelObject* newObject) override { object = newObject; }

  HyxIQelObject* object = nullptr;

private:
  std::function<void()> _atEnd;
};

// An attribute that is saved as the bare bytes of its text.
class Engraving : public HyxQelStreamAttribute {
  HyxDeclareAttribute(Engraving)
  explicit Engraving(std::string text = {}) : _text(std::move(text)) {}
  void Stream(HyxQelStream& stream) const override {
    // Read as unsigned, so that a byte like 0xF0 is written as 240 and not as a negative number.
    for (const unsigned char byte : _text) stream.WriteUChar(byte);
  }
  void UnStream(HyxQelStream&) override {}

private:
  std::string _text;
};

HyxImplementAttribute(Sticker, HyxQelAttribute, "Labels", 1)
HyxImplementAttribute(Engraving, HyxQelStreamAttribute, "Labels", 1)

using Attributes = std::vector<HyxQelAttribute*>;

Attributes AttributesOf(HyxIQelObject* object) {
  Attributes attributes;
  HyxQelAttribute* attribute = nullptr;
  object->GetNextAttribute(nullptr, attribute);
  while (attribute) {
    attributes.push_back(attribute);
    // The current attribute goes in and its successor comes out through the same variable; after
    // the last it becomes null and ends the loop.
    object->GetNextAttribute(attribute, attribute);
  }
  return attributes;
}

template <class T> T* Put(HyxIQelObject* object, T* attribute) {
  EXPECT_EQ(object->PutAttribute(attribute), 1);
  return attribute;
}

int PutText(HyxIQelObject* object, int key, std::string text, int keepExisting = 0) {
  return object->PutAttribute(key, text.data(), int(text.size()), keepExisting);
}

std::string TextOf(const HyxIQelObject* object, int key) {
  // Starts at -1, so that a 0 below proves that GetAttribute has set it.
  int size = -1;
  const char* const bytes = static_cast<const char*>(object->GetAttribute(key, size));
  EXPECT_TRUE(bytes || size == 0);
  return bytes ? std::string(bytes, size) : "none";
}

std::string NameOf(HyxIQelObject* object) {
  HyxUnicodeString name = "former";
  const bool hasName = HyxIQelObjectGetName(object, name);
  EXPECT_TRUE(hasName || name.GetLengthInChar() == 0);
  return hasName ? name.CastToCharPtr() : "none";
}

struct ObjectAttributes : testing::Test {
  Model model;
  HyxCartesianPoint* const point = model.Point();
};
using KeyedAttributes = ObjectAttributes;
using ObjectName = ObjectAttributes;

}

TEST_F(ObjectAttributes, AreHeldOnceByEachObjectAndGoWithTheLast) {
  bool isGone = false;
  Sticker* const sticker = Put(point, new Sticker([&] { isGone = true; }));
  // A second put of the same attribute is answered with 0 and adds no holder.
  EXPECT_EQ(point->PutAttribute(sticker), 0);
  EXPECT_EQ(sticker->GetNbAttrRef(), 1u);
  EXPECT_EQ(sticker->object, point);

  HyxCartesianPoint* const other = model.Point();
  EXPECT_EQ(other->ReleaseAttribute(sticker), 0);
  Put(other, sticker);
  EXPECT_EQ(point->ReleaseAttribute(sticker), 1);
  // With the last attribute gone, nothing is left for RetrieveDynObject to answer.
  EXPECT_EQ(point->IsQelKb()->RetrieveDynObject(), nullptr);
  EXPECT_FALSE(isGone);
  model.factory->Remove(other);
  EXPECT_TRUE(isGone);
}

TEST_F(ObjectAttributes, AreFoundByClassOrBaseInTheOrderOfArrival) {
  EXPECT_EQ(point->GetAttribute(Sticker::GetId()), nullptr);
  const Attributes all = {Put(point, new Sticker), Put(point, new Engraving), Put(point, new Sticker)};
  EXPECT_EQ(AttributesOf(point), all);
  EXPECT_EQ(point->GetAttribute(Sticker::GetId()), all[0]);
  EXPECT_EQ(point->GetAttribute(HyxQelStreamAttribute::GetId()), all[1]);
  EXPECT_EQ(point->GetAttribute(HyxDebugBodyNameAttr::GetId()), nullptr);

  HyxListPtrHyxQelAttribute found;
  point->GetListAttribute(found, Sticker::GetId());
  point->GetListAttribute(found, nullptr);
  // GetListAttribute appends: the two stickers come from the first call, the next three from the
  // call with a null id, which takes attributes of both classes.
  EXPECT_EQ(Attributes(found.begin(), found.end()), (Attributes{all[0], all[2], all[0], all[1], all[2]}));
}

TEST_F(ObjectAttributes, MisuseIsFatal) {
  Sticker elsewhere;
  HyxQelAttribute* next;
  EXPECT_EQ(ErrorOf([&] { point->PutAttribute(nullptr); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { point->GetAttribute(nullptr); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { point->ReleaseAttribute(nullptr); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { point->GetNextAttribute(&elsewhere, next); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { HyxIQelObjectPutName(nullptr, "name"); }), "HyxFatalError");
}

TEST_F(ObjectAttributes, EndLastOneFirstAndMayUseTheirObjectMeanwhile) {
  const std::pair<const char*, std::function<void(HyxIQelObject*)>> cases[] = {
      {"all deleted", &HyxIQelObject::DeleteAllAttribute},
      {"cleared", [](HyxIQelObject* object) { object->IsQelKb()->Clear(); }},
      {"removed", [&](HyxIQelObject* object) { model.factory->Remove(object); }},
  };
  for (const auto& [name, end] : cases) {
    SCOPED_TRACE(name);
    HyxIQelObject* const object = model.Point();
    std::string order;
    Sticker* const first = Put(object, new Sticker([&] { order += '1'; }));
    // The hardest moment: while the attributes are being ended, this one releases the first and
    // calls FreeIfUselessDynObject on their object. The first must still end just once, after the
    // third and the second, hence "321".
    Put(object, new Sticker([&] {
          order += '2';
          object->ReleaseAttribute(first);
          object->IsQelKb()->FreeIfUselessDynObject();
        }));
    Put(object, new Sticker([&] { order += '3'; }));
    end(object);
    EXPECT_EQ(order, "321");
  }
}

TEST_F(ObjectAttributes, MayHoldTheLastReferenceToTheirOwnObject) {
  const int before = Node::alive;
  HyxGeometry* const object = model.Add()->Interface();
  Engraving* const engraving = Put(object, new Engraving);
  // The link closes a circle: the object holds the attribute, which holds the object. Remove
  // therefore leaves it alive, and ReleaseAttribute later ends the object in the middle of its own
  // call, which must still answer 1.
  engraving->AddLink(object);
  model.factory->Remove(object);
  EXPECT_EQ(Node::alive, before + 1);
  EXPECT_EQ(object->ReleaseAttribute(engraving), 1);
  EXPECT_EQ(Node::alive, before);
}

TEST_F(ObjectAttributes, ModifyTheFactoryOnlyWhenTheyAreSavedInADocument) {
  using Shared = HyxRootSharedDataQel;
  const auto statusAfter = [&](auto action) {
    constexpr unsigned watched = Shared::Modified | Shared::DirtyForMeasure | Shared::HasClonableAttributes;
    // Cleared first, so that the answer has just the bits that the action sets.
    model.shared->_Status &= ~watched;
    action();
    return model.shared->_Status & watched;
  };
  auto* const document = reinterpret_cast<HyxQelDocument*>(&model);   // never read
  const struct {
    const char* name;
    HyxQelDocument* document;
    HyxQelAttribute* attribute;
    unsigned status;
  } cases[] = {
      {"no document", nullptr, new Engraving, Shared::DirtyForMeasure},
      {"not saved", document, new Sticker, Shared::DirtyForMeasure},
      {"saved", document, new Engraving, Shared::Modified | Shared::DirtyForMeasure},
      {"clonable", nullptr, new HyxDebugBodyNameAttr, Shared::DirtyForMeasure | Shared::HasClonableAttributes},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    model.container->SetQelDocument(test.document);
    EXPECT_EQ(statusAfter([&] { point->PutAttribute(test.attribute); }), test.status);
    // The release marks the same as the put did, except that it doesn't report clonable
    // attributes.
    EXPECT_EQ(statusAfter([&] { point->ReleaseAttribute(test.attribute); }),
              test.status & ~Shared::HasClonableAttributes);
  }
  // Even a saved attribute in a document marks nothing while the container is being read.
  model.container->SetQelDocument(document);
  model.container->SetStartUnstream();
  EXPECT_EQ(statusAfter([&] { Put(point, new Engraving); }), 0u);
  model.container->SetFinishUnstream();
  // The pointer is no real document and mustn't be there when the model ends.
  model.container->SetQelDocument(nullptr);
}

TEST_F(ObjectAttributes, OfASavedObjectAreNotedForTheNextSave) {
  model.container->StartIncrementalStream();
  const HyxQelIncrementalStreamGlobalData& changes = *model.shared->_IncrementalData;
  // A change is noted for an object that was saved before, so the new point leaves the list empty;
  // so does the Sticker, which isn't saved itself.
  point->IsQelKb()->SetDifferentialSaved();
  Put(model.Point(), new Engraving);
  Put(point, new Sticker);
  EXPECT_EQ(changes._AttributeObjects.Size(), 0);
  Put(point, new Engraving);
  EXPECT_EQ(changes._AttributeObjects.Size(), 1);
  point->DeleteAllAttribute();
  EXPECT_EQ(changes._AttributeObjects.Size(), 0);
  // Taking the attributes away moves the object from the one list to the other.
  EXPECT_EQ(changes._ModifiedObjects.Size(), 1);
}

TEST_F(ObjectAttributes, SortingPutsTheSavedOnesLastInTheOrderOfTheirBytes) {
  HyxQelAttribute* const high = Put(point, new Engraving("\xF0"));
  HyxQelAttribute* const first = Put(point, new Sticker);
  HyxQelAttribute* const second = Put(point, new Sticker);
  point->IsQelKb()->SortAttributes();
  EXPECT_EQ(AttributesOf(point), (Attributes{high, first, second}));

  HyxQelAttribute* const abc = Put(point, new Engraving("abc"));
  HyxQelAttribute* const ab = Put(point, new Engraving("ab"));
  HyxQelAttribute* const empty = Put(point, new Engraving);
  point->IsQelKb()->SortAttributes();
  // First the unsaved ones as they arrived, then the saved ones: no bytes before "ab", "ab" before
  // the longer "abc", and 0xF0 last, as the bytes compare unsigned.
  EXPECT_EQ(AttributesOf(point), (Attributes{first, second, empty, ab, abc, high}));
}

TEST(SortableAttribute, ACopyHasBytesOfItsOwn) {
  Engraving engraving("ab");
  HyxQelSortableAttribute same(&engraving), assigned(nullptr);
  EXPECT_EQ(ErrorOf([&] { same.Compare(&assigned); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { same.Compare(nullptr); }), "HyxFatalError");
  {
    // Ends with the block, so the bytes read afterwards must belong to assigned.
    HyxQelSortableAttribute original(&engraving);
    original.SetBuffer();
    assigned = HyxQelSortableAttribute(original);
  }
  const unsigned char* bytes;
  int length;
  assigned.GetBuffer(bytes, length);
  EXPECT_EQ(std::string(bytes, bytes + length), "ab");
  EXPECT_EQ(HyxQelSortableAttributeCompareFunction(&assigned, &same), 0);
}

TEST_F(KeyedAttributes, AreCopiesThatAreKeptOrReplacedAsAsked) {
  EXPECT_EQ(PutText(point, 5, "first"), 1);
  EXPECT_EQ(PutText(point, 6, "a neighbour"), 1);
  // The last argument asks to keep what is there; the call still answers 1, though "second" is
  // dropped.
  EXPECT_EQ(PutText(point, 5, "second", 1), 1);
  EXPECT_EQ(TextOf(point, 5), "first");
  EXPECT_EQ(PutText(point, 5, "a third, long one"), 1);
  EXPECT_EQ(TextOf(point, 5), "a third, long one");
  EXPECT_EQ(AttributesOf(point).size(), 2u);

  EXPECT_EQ(point->DeleteAttribute(7), 0);
  // Answers 0 as for the missing key 7, so the answer doesn't tell whether something was deleted.
  EXPECT_EQ(point->DeleteAttribute(5), 0);
  EXPECT_EQ(TextOf(point, 5), "none");
  EXPECT_EQ(TextOf(point, 6), "a neighbour");
}

TEST_F(KeyedAttributes, TakeTheirOwnValueBack) {
  EXPECT_EQ(point->PutAttribute(5, nullptr, 0, 0), 1);
  // The stored value is null too, so this is the attribute's own pointer with another length,
  // which is refused with 0. Further down, with a real value stored, the same call brings a
  // foreign null and is fatal.
  EXPECT_EQ(point->PutAttribute(5, nullptr, 4, 0), 0);
  EXPECT_EQ(TextOf(point, 5), "none");

  PutText(point, 5, "long enough for the heap");
  int size;
  char* const stored = static_cast<char*>(const_cast<void*>(point->GetAttribute(5, size)));
  // The attribute's own pointer with its own length answers 1; with the length 4 it is refused and
  // the value stays.
  EXPECT_EQ(point->PutAttribute(5, stored, size, 0), 1);
  EXPECT_EQ(point->PutAttribute(5, stored, 4, 0), 0);
  EXPECT_EQ(ErrorOf([&] { point->PutAttribute(5, nullptr, 4, 0); }), "HyxFatalError");
  EXPECT_EQ(point->GetAttribute(5, size), stored);
  // Starts 5 bytes into the stored value, which drops "long ".
  EXPECT_EQ(point->PutAttribute(5, stored + 5, size - 5, 0), 1);
  EXPECT_EQ(TextOf(point, 5), "enough for the heap");
}

TEST_F(ObjectName, IsReplacedAndRemovedAmongOtherAttributes) {
  for (HyxIQelObject* object : std::vector<HyxIQelObject*>{point, model.factory}) {
    SCOPED_TRACE(object->IsA());
    Sticker* const sticker = Put(object, new Sticker);
    EXPECT_EQ(NameOf(object), "none");
    HyxIQelObjectPutName(object, "first");
    HyxIQelObjectPutName(object, "second");
    EXPECT_EQ(AttributesOf(object).size(), 2u);
    EXPECT_EQ(NameOf(object), "second");
    // Put directly and not through HyxIQelObjectPutName, it must be removed as a name all the
    // same.
    Put(object, new HyxDebugBodyNameAttr("third"));
    HyxIQelObjectRemoveName(object);
    EXPECT_EQ(AttributesOf(object), Attributes{sticker});
  }
}

TEST_F(ObjectName, OfSeveralOnlyTheLastStays) {
  for (const char* name : {"first", "second", "third"}) Put(point, new HyxDebugBodyNameAttr(name));
  EXPECT_EQ(NameOf(point), "third");
  EXPECT_EQ(AttributesOf(point).size(), 1u);
}

TEST_F(ObjectName, FollowsIntoACopyAndThroughAStream) {
  HyxDebugBodyNameAttr* const name = Put(point, new HyxDebugBodyNameAttr("Größe"));
  HyxCartesianPoint* const copy = model.Point();
  EXPECT_EQ(name->ReportClonableAttributes(nullptr, point, point), nullptr);
  EXPECT_NE(name->ReportClonableAttributes(nullptr, point, copy), name);
  EXPECT_EQ(NameOf(copy), "Größe");

  HyxQelStream written(10, HyxQelStreamMemory);
  name->Stream(written);
  std::vector<char> bytes(written.GetLength());
  HyxMathStream::u64 copied;
  written.GetMemoryCopy(bytes.size(), bytes.data(), copied);
  HyxQelStream read(bytes.data(), copied);
  HyxDebugBodyNameAttr loaded;
  std::ostringstream text;
  HyxQelOutput out(&text);
  // An attribute not yet filled dumps nothing, so the text has one line in the end.
  loaded.Dump(out);
  loaded.UnStream(read);
  loaded.Dump(out);
  EXPECT_EQ(text.str(), " Name= \"Größe\"\n");
}

TEST(CompatibilityData, NeitherNullsNorGroupingsMakeASaveIncompatible) {
  Model model;
  HyxQelCompatibilityData data;
  HyxListPtrHyxIQelObject objects;
  objects.Append(nullptr);
  objects.Append(model.Add(0x1000002u)->Interface());
  // Neither entry counts here, but the list of converted objects below keeps them: it answers 3
  // where this one answers 1.
  data.AppendIncompatibleObjects(objects);
  EXPECT_TRUE(data.IsBackSaveCompatible());
  EXPECT_FALSE(data.HasBeenConverted());

  HyxCartesianPoint* const point = model.Point();
  objects.Append(point);
  data.AppendIncompatibleObjects(objects);
  data.AppendConvertedObjects(objects);
  EXPECT_FALSE(data.IsBackSaveCompatible());
  data.GetIncompatibleObjects(objects);
  ASSERT_EQ(objects.Size(), 1);
  // These lists count from 1.
  EXPECT_EQ(objects[1], point);
  data.GetConvertedObjects(objects);
  EXPECT_EQ(objects.Size(), 3);
}
