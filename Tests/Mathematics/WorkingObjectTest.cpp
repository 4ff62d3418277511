/*
 * Checks the lifetimes of items held by an owner and of light interfaces on an object. Destructors
 * append names to one shared string, so the tests can compare the order in which things end; each
 * test clears it first. Interfaces made from one another form a group around one object, and each
 * counts its own references. The last of the group removes the object if that was asked for.
 */
#include "ErrorOf.h"
#include "HyxQelUnknown.h"
#include "HyxQelVirtual.h"
#include "HyxQelVirtualItf.h"
#include <gtest/gtest.h>

namespace {

std::string ended;   // names of the items and objects that ended

struct Item : HyxQelExclusive {
  Item(char name, void* meta) : name(name), meta(meta) {}
  ~Item() override { ended += name; }
  void* GetMeta() override { return meta; }
  char name;
  void* meta;
};

TEST(Owner, HoldsItemsByKeyAndReleasesTheLastFirst) {
  ended.clear();
  static HyxQelOwner key, otherKey;
  auto* const kept = new Item('k', &otherKey);
  // A second reference, held by nobody's owner, lets this item survive the end of the owner.
  kept->AddRef(nullptr);
  {
    HyxQelOwner owner;
    EXPECT_TRUE(owner.IsEmpty());
    Item* const items[] = {new Item('a', &key), new Item('b', &key), new Item('c', &key)};
    for (Item* item : items) HyxQelExclusive::SetOwner(item, &owner);
    HyxQelExclusive::SetOwner(kept, &owner);
    EXPECT_EQ(owner.SearchByMeta(&key), items[0]);
    EXPECT_EQ(owner.SearchByMeta(&otherKey), kept);
    EXPECT_EQ(owner.SearchByMeta(&owner), nullptr);
    // An item that has an owner can't be given to another one.
    EXPECT_EQ(ErrorOf([&] { HyxQelExclusive::SetOwner(kept, &key); }), "HyxFatalError");

    items[0]->Release(&owner);   // leaves its owner
    EXPECT_EQ(owner.SearchByMeta(&key), items[1]);
    EXPECT_EQ(ended, "a");
  }
  // The owner's end releases the last item first: kept survives by its other reference, then c and
  // b end.
  EXPECT_EQ(ended, "acb");
  // The survivor must not point to an owner that is gone.
  EXPECT_EQ(kept->GetOwner(), nullptr);
  kept->Release(nullptr);
  EXPECT_EQ(ended, "acbk");
}

// An operator-like object with two interfaces.

struct Object : HyxQelVirtual {
  ~Object() override { ended += "object"; }
  const HyxQelVirtualMetaClass& GetMetaClass() const override { return StaticMetaClass(); }
  static const HyxQelVirtualMetaClass& StaticMetaClass() {
    static const HyxQelVirtualMetaClass meta("Object", &HyxQelVirtual::StaticMetaClass());
    return meta;
  }
};

// The letter serves both as the trace in the shared string and as a part of the id, so two
// instances of the template have different ids.
template <class Base, const HyxQelItfMetaClass& (*BaseMeta)(), char name> struct Interface : Base {
  explicit Interface(HyxQelVirtual& object, HyxQelItfDestrBehavior behavior) : data(object, behavior, this) {}
  explicit Interface(HyxQelVirtualItf& other) : data(other, this) {}
  ~Interface() override {
    ended += name;
    // Remove tells what is left to delete: the object if this was the last interface and the
    // object is to end with it, otherwise null, which delete ignores. The letter is therefore
    // always noted before the object's end.
    delete data.Remove(this);
  }
  HRESULT QueryInterface(const GUID& id, void** out) override { return data.QueryInterface(id, out); }
  unsigned AddRef() override { return ++count; }
  unsigned Release() override {
    // The count is copied first, because after the deletion the member no longer exists.
    const unsigned left = --count;
    if (!left) delete this;
    return left;
  }
  const HyxQelItfMetaClass& GetItfMetaClass() const override { return meta; }
  HyxQelItfInternalData& GetInternalData() override { return data; }

  static constexpr GUID id{1, 2, 3, {static_cast<unsigned char>(name)}};
  static const HyxQelItfMetaClass meta;
  HyxQelItfInternalData data;
  unsigned count = 1;
};
template <class Base, const HyxQelItfMetaClass& (*BaseMeta)(), char name>
const HyxQelItfMetaClass Interface<Base, BaseMeta, name>::meta(
    id, BaseMeta(), Object::StaticMetaClass(),
    [](HyxQelVirtual& object, HyxQelItfDestrBehavior behavior) -> HyxQelVirtualItf* {
      return new Interface(object, behavior);
    },
    [](HyxQelVirtualItf& other) -> HyxQelVirtualItf* { return new Interface(other); });

typedef Interface<HyxIQelVirtual, HyxIQelVirtualImpl::HyxIQelVirtual_MetaClass, 'I'> Public;
typedef Interface<HyxIPrtVirtual, HyxIPrtVirtualImpl::HyxIPrtVirtual_MetaClass, 'P'> Protected;

TEST(LightInterface, FormsAGroupThatTheObjectEndsWith) {
  ended.clear();
  // A static member of a template is defined only if something uses it. Without this use, the
  // description would not be there for the queries below.
  Protected::meta.IsAKindOf(Protected::id);   // both descriptions exist
  auto* const object = new Object;
  const HyxQelItfMetaClass* const meta = HyxQelItfMetaClass::Find(Public::id, *object);
  ASSERT_EQ(meta, &Public::meta);
  // A plain object isn't of the class that the description was made for.
  EXPECT_EQ(HyxQelItfMetaClass::Find(Public::id, HyxQelVirtual()), nullptr);

  HyxQelVirtualItf* const root = meta->MakeRootItf(*object, HyxQelItfDeleteObject);
  void *linked, *again, *byBase;
  // Starts as something other than null, so that the failed query is seen to clear it.
  void* unknown = object;
  EXPECT_EQ(root->QueryInterface(Protected::id, &linked), S_OK);
  EXPECT_EQ(static_cast<Protected*>(linked)->QueryInterface(Public::id, &again), S_OK);
  EXPECT_EQ(again, root);
  EXPECT_EQ(root->QueryInterface(HyxNameToGuid("HyxIPrtVirtual"), &byBase), S_OK);
  EXPECT_EQ(byBase, linked);
  EXPECT_EQ(root->QueryInterface(GUID{}, &unknown), E_FAIL);
  EXPECT_EQ(unknown, nullptr);
  EXPECT_EQ(static_cast<Protected*>(linked)->GetInternalData().GetObject(), object);

  // The root has two references, its first and that of the query for it. The object outlives it,
  // because the linked interface is still there.
  root->Release();
  EXPECT_EQ(root->Release(), 0u);
  EXPECT_EQ(ended, "I");
  // The linked interface too was asked for twice, by its own id and by that of its base.
  static_cast<Protected*>(linked)->Release();
  static_cast<Protected*>(linked)->Release();
  EXPECT_EQ(ended, "IPobject");
}

TEST(LightInterface, LeavesAnObjectOnRequest) {
  ended.clear();
  Object object;
  // The object is on the stack, so the interface must not delete it.
  Public::meta.MakeRootItf(object, HyxQelItfKeepObject)->Release();
  EXPECT_EQ(ended, "I");
}

}
