/*
 * Checks nicknames, which are atomic, with a text and objects, or compound, made of other
 * nicknames. Compounds and sets hold the nicknames they are given, and the last holder to go ends
 * them; one that nobody holds is ended by Delete. An object has at most one nickname, and the two
 * must let go of each other whichever ends first. The last test lets nicknames replace the usual
 * names of geometry.
 */
#include "HyxGetFunctionAddress.h"
#include "HyxListOfHyxIQelUnknowns.h"
#include "HyxQelName.h"
#include "HyxQelNickName.h"
#include "HyxQelOutput.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/Model.h"
#include <sstream>

namespace {

// The caller must pass the result to a holder or delete it.
HyxQelNickName* Atomic(const char* name, HyxIQelUnknown* object = nullptr) {
  return new HyxQelNickNameAtomic(name, object);
}
HyxQelNickName* Compound(const std::vector<HyxQelNickName*>& parts) {
  return new HyxQelNickNameCompound(parts.size(), parts.data());
}

std::string DumpOf(const HyxQelNickName* nickName, bool persistentData = false) {
  std::ostringstream text;
  HyxQelOutput output(&text);
  output.SetDedicatedToPersistentData(persistentData);
  nickName->Dump(output);
  return text.str();
}

struct Naming : HyxQelNickNaming {
  // Has the signature of the creator that is declared below, and receives the value of the
  // variable.
  static HyxQelNickNaming* Create(const char* setting) {
    EXPECT_STREQ(setting, "short");
    return new Naming;
  }
  HyxQelNickName* GetNickName(const HyxIQelUnknown* object) override { return object->IsQelKb()->IsNickName(); }
};

}

TEST(NickNames, HoldOneOfThoseThatAreEqual) {
  HyxQelNickNames names;
  HyxQelNickName* const a = Atomic("a");
  HyxQelNickName* const b = Atomic("a name of more than fifteen letters");
  // A compound of one differs from its part, and both order and repetition count, so all six are
  // different.
  for (HyxQelNickName* different : {a, b, Compound({a}), Compound({a, b}), Compound({b, a}), Compound({a, b, a, b, a})})
    EXPECT_EQ(names.Insert(different), 1);
  EXPECT_EQ(names.Insert(a), 0);
  for (HyxQelNickName* equal : {Atomic("a name of more than fifteen letters"), Compound({b, a})}) {
    // Equality goes by content: the set refuses the twin, but removes its own member when given
    // the twin. The twin was never held, so the test deletes it. Two of the six are gone at the
    // end.
    EXPECT_EQ(names.Insert(equal), 0);
    EXPECT_EQ(names.Remove(equal), 1);
    EXPECT_EQ(names.Remove(equal), 0);
    equal->Delete();
  }
  EXPECT_EQ(names.Size(), 4);
}

TEST(NickName, LivesAsLongAsItsHoldersAndThenLeavesItsObjects) {
  Model model;
  HyxQelObject* const point = model.Point()->IsQelKb();
  HyxQelNickName* const part = Atomic("corner");
  point->SetNickName(part, 1);
  HyxQelNickName* whole = part;
  // Each compound holds the one before, so ending the last ends the whole chain. At this depth a
  // recursive deletion could exhaust the stack.
  for (int depth = 0; depth < 100000; ++depth) whole = Compound({whole});
  {
    HyxQelNickNames names;
    names.Insert(whole);
    const HyxQelNickNames copy = names;
    names = HyxQelNickNames();
    // The copy still holds the name after the first set was emptied, so deleting it is refused.
    EXPECT_EQ(ErrorOf([&] { whole->Delete(); }), "HyxFatalError");
    EXPECT_EQ(point->IsNickName(), part);
  }
  // The copy was the last holder. The chain ended with it, down to the part, which took itself off
  // the point.
  EXPECT_EQ(point->IsNickName(), nullptr);
  EXPECT_EQ(point->RetrieveDynObject(), nullptr);
  EXPECT_EQ(KeyOf([&] { point->Release(); }), 666u) << "its reference is given back";
}

TEST(NickName, IsTheOnlyOneOfItsObjectAndLetsGoOfItAtRemoval) {
  Model model;
  HyxPoint* const point = model.Point();
  HyxQelNickName* const name = Atomic("a");
  HyxQelNickName* const other = Atomic("b");
  point->IsQelKb()->SetNickName(name, 1);
  // Setting the same nickname again is accepted; only another one raises.
  point->IsQelKb()->SetNickName(name, 1);
  EXPECT_EQ(ErrorOf([&] { point->IsQelKb()->SetNickName(other, 1); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { name->Subscribe(point); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { other->Unsubscribe(point); }), "HyxFatalError");
  // The failed compound must leave no hold on its first part, or the deletion below would be
  // refused.
  EXPECT_EQ(ErrorOf([&] { Compound({name, nullptr}); }), "HyxFatalError");

  model.factory->Remove(point);
  EXPECT_TRUE(HyxQelNameBadAddressKb(point));
  // The point is gone from memory by now, so the nickname may not refer to it any more.
  EXPECT_EQ(DumpOf(name), " NickName  \"a\"{}\n");
  name->Delete();
  other->Delete();
}

TEST(NickName, DumpsItsNameAndItsObjects) {
  Model model;
  // Without a text the nickname goes by its object, abbreviated to "E_1".
  HyxQelNickName* const edge = Atomic(nullptr, model.Add(HyxEdgeType)->Interface());
  HyxPoint* const point = model.Point();
  edge->AddAssociated(point);
  // The second addition changes nothing: the dump lists the point once.
  edge->AddAssociated(point);
  HyxQelNickName* const nested = Compound({Compound({edge, Atomic("b")}), Atomic("c")});
  EXPECT_EQ(DumpOf(edge), " NickName  \"E_1\"{ E_1[ CartesianPoint_2]}\n");
  EXPECT_EQ(DumpOf(nested), " NickName  ( ( E_1 b )  c ) {}\n");
  EXPECT_EQ(DumpOf(edge, true), "");

  HyxListPtrHyxIQelUnknown objects;
  for (const int withAssociated : {1, 0}) {
    // The list is replaced, not extended: it holds 2 objects at first and 1 after the second pass.
    edge->GetQelObjects(objects, withAssociated);
    EXPECT_EQ(objects.Size(), 1 + withAssociated);
  }
  // Ends the inner nicknames too, edge included.
  nested->Delete();
}

TEST(NickName, ListsItsObjectsInTheOrderInWhichTheyCame) {
  Model model;
  HyxQelNickName* const name = Atomic("a");
  HyxPoint* const points[] = {model.Point(), model.Point(), model.Point(), model.Point()};
  for (HyxPoint* const point : points) name->Subscribe(point);
  name->Unsubscribe(points[1]);
  // Coming back puts the point at the end and not in its old place.
  name->Subscribe(points[1]);
  HyxListPtrHyxIQelUnknown objects;
  name->GetQelObjects(objects, 0);
  EXPECT_EQ(std::vector(objects.begin(), objects.end()),
            (std::vector<HyxIQelUnknown*>{points[0], points[2], points[3], points[1]}));
  name->Delete();
}

TEST(NickName, ReplacesTheNameOfAGeometryOnlyUnderItsVariable) {
  for (const bool isOn : {false, true}) {
    InNewProcess({{isOn ? "HyxQelNickNaming" : "Unrelated", "short"}}, [&] {
      // Declared in both runs, so that only the variable makes the difference.
      HyxDeclareFunction("HyxMorvane", "HyxQelNickNaming_CREATOR", reinterpret_cast<LibraryFunction>(Naming::Create));
      Model model;
      const HyxPoint* const named = model.Point();
      const HyxPoint* const plain = model.Point();
      named->IsQelKb()->SetNickName(Atomic(std::string(200, 'n').c_str()), 1);

      HyxUnicodeString name;
      // The answer is the whole length of 200, although the string holds just 163 characters.
      EXPECT_EQ(HyxQelName(named, name), isOn ? 200u : 16u);
      EXPECT_EQ(name.CastToCharPtr(), isOn ? std::string(163, 'n') : "CartesianPoint_1");
      // An object without a nickname keeps its usual name in both runs.
      HyxQelName(plain, name);
      EXPECT_STREQ(name.CastToCharPtr(), "CartesianPoint_2");
      named->IsQelKb()->IsNickName()->Delete();
    });
  }
}
