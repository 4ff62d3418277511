/*
 * Checks how attributes are identified, counted, created, compared and dumped. The classes
 * declared here are entered in a registry under a domain, a name and a version, and many tests
 * reach them through it: an id or a definition is looked up, and CreateAttribute makes the object
 * from the id. That registry is shared by the whole process, so the test that loads the library of
 * a domain runs in a new one, where it can't be loaded yet.
 */
#include "ErrorOf.h"
#include "HyxKept.h"
#include "HyxQelAttribute.h"
#include "HyxQelAttributeOld.h"
#include "HyxQelDomainBinder.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamAttribute.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/Linked.h"
#include "Talvex/WithSetting.h"
#include <gtest/gtest.h>
#include <sstream>

namespace {

class Weight : public HyxQelAttribute {
  HyxDeclareAttribute(Weight)
  Weight() = default;
  // The flag, set by the destructor, lets a test see the deletion, so it must outlive the object.
  explicit Weight(bool* isGone) : _isGone(isGone) {}
  ~Weight() override {
    if (_isGone) *_isGone = true;
  }

private:
  bool* _isGone = nullptr;
};

class Note : public HyxQelStreamClonableAttribute {
  HyxDeclareAttribute(Note)
  void Stream(HyxQelStream&) const override {}
  void UnStream(HyxQelStream&) override {}
};

class SignedNote : public Note {
  HyxDeclareAttribute(SignedNote)

private:
  SignedNote() = default;   // only CreateAttribute can make one
};

class HyxRufLiveManifoldAttribute : public HyxQelAttribute {
  HyxDeclareAttribute(HyxRufLiveManifoldAttribute)
};

// The last two arguments come back in the registry test as read mode 0 and compact mode -1.
HyxImplementAttribute(SignedNote, Note, "Office", 3, 0, -1)   // on purpose before its base
HyxImplementAttribute(Note, HyxQelStreamClonableAttribute, "Office", 2)
HyxImplementAttribute(Weight, HyxQelAttribute, "Scales", 1)
HyxImplementAttribute(HyxRufLiveManifoldAttribute, HyxQelAttribute, "RufLiveAttribute", 1)

std::unique_ptr<HyxQelAttribute> Create(const HyxQelAttrId* id) {
  return std::unique_ptr<HyxQelAttribute>(HyxQelAttribute::CreateAttribute(id));
}

// With noBind 1 this finds what is registered already; with 0 the library of the domain may be
// loaded first. The result has no starting value, so FindDefinition has to write it, as null when
// it finds nothing.
const HyxQelAttributeDef* Definition(const char* domain, const char* name, int noBind) {
  const HyxQelAttributeDef* definition;
  HyxQelAttributeDef::FindDefinition(domain, name, definition, noBind);
  return definition;
}

HyxQelAttributeOld Keyed(int key, const std::string& value) {
  HyxQelAttributeOld attribute;
  attribute.SetKey(key);
  attribute.SetValue(value.data(), int(value.size()));
  return attribute;
}

std::string ValueOf(const HyxQelAttributeOld& attribute) {
  int length;
  const char* const bytes = static_cast<const char*>(attribute.GetValue(length));
  return std::string(bytes, length);
}

}

// Both pairs of methods work on one count, but AddRef and Release answer one more than it while a
// holder is left. The holders here go 0, 1, 2, 3, 2, 1, 0, and the answers after the failed
// Release are 2, 2, 3, 2, 2, 0.
TEST(Attribute, GoesWithItsLastHolderWhicheverWayItIsCounted) {
  bool isGone = false;
  Weight* weight = new Weight(&isGone);
  EXPECT_EQ(ErrorOf([&] { weight->Release(); }), "HyxFatalError");
  EXPECT_EQ(weight->AddRef(), 2);
  EXPECT_EQ(weight->AddAttrRef(), 2u);
  EXPECT_EQ(weight->AddAttrRef(), 3u);
  EXPECT_EQ(weight->ReleaseAttrRef(), 2u);
  EXPECT_EQ(weight->Release(), 2);
  EXPECT_FALSE(isGone);
  EXPECT_EQ(weight->Release(), 0);
  EXPECT_TRUE(isGone);

  weight = new Weight;
  weight->AddAttrRef();
  // The last holder's ReleaseAttrRef answers this value, where Release answers 0.
  EXPECT_EQ(weight->ReleaseAttrRef(), 0xFFFFFFFFu);
}

TEST(Attribute, ACopyHasTheMarksButNotTheHolders) {
  Weight* const held = new Weight;
  held->AddAttrRef();
  held->SetReportedClonableAttributes();
  const Weight copy(*held);
  EXPECT_EQ(copy.GetNbAttrRef(), 0u);
  EXPECT_TRUE(copy.IsReportedAsClonableAttributes());
  *held = copy;
  // The assignment must have left the holder of held in place: with the copy's count of 0, this
  // Release would be fatal.
  EXPECT_EQ(held->Release(), 0);
}

TEST(Attribute, IsOfItsClassAndOfEveryBase) {
  const auto note = Create(HyxQelAttrId::FindAttrId("SignedNote", "Office"));
  ASSERT_TRUE(note);
  const std::pair<const HyxQelAttrId*, int> cases[] = {
      {SignedNote::GetId(), 1},     {Note::GetId(), 1},   {HyxQelStreamAttribute::GetId(), 1},
      {&HyxQelAttribute::_UAID, 1}, {Weight::GetId(), 0},
  };
  for (const auto& [id, answer] : cases) {
    SCOPED_TRACE(id->GetAttributeClassName());
    EXPECT_EQ(note->IsATypeOf(id), answer);
    EXPECT_EQ(note->GetAttributeDef()->IsKindOf(id), answer);
  }
  EXPECT_FALSE(Note().IsATypeOf(SignedNote::GetId()));
  EXPECT_EQ(ErrorOf([&] { note->IsATypeOf(nullptr); }), "HyxFatalError");

  Weight weight;
  HyxQelStreamAttribute* streamed;
  CastTo(note.get(), streamed);
  EXPECT_EQ(streamed, note.get());
  CastTo(&weight, streamed);
  EXPECT_EQ(streamed, nullptr);
  EXPECT_TRUE(note->IsPersistent());
  EXPECT_FALSE(weight.IsPersistent());
  EXPECT_TRUE(*note != Note());
  EXPECT_TRUE(Note() == Note());
}

// A class that can't be created, like a null id, is answered with null rather than with an error.
TEST(Attribute, NoneIsCreatedOfAnAbstractOrUnregisteredClass) {
  const HyxQelAttrId unregistered;
  for (const HyxQelAttrId* id : {HyxQelAttribute::GetId(), HyxQelStreamAttribute::GetId(), &unregistered,
                                 static_cast<const HyxQelAttrId*>(nullptr)})
    EXPECT_EQ(Create(id), nullptr);
}

TEST(AttributeRegistry, KeepsNamesVersionAndModesOfTheFirstClassOfAName) {
  static HyxQelAttrId second;
  HyxQelAttributeDef* ofSecond;
  // The strings end with this statement, so the full name below can be right only if they were
  // copied.
  second.SecureInit(std::string("SignedNote").c_str(), std::string("Office").c_str(), HyxQelAttribute::GetId(), 9,
                    nullptr, 0, ofSecond);
  HyxUnicodeString name;
  second.GetFullName(name);
  EXPECT_STREQ(name.CastToCharPtr(), "Office.SignedNote.9");
  EXPECT_EQ(ofSecond->GetReadMode(), 1);
  EXPECT_EQ(ofSecond->GetStreamCompactMode(), 0);

  // The second class of the name has a definition of its own, but a lookup still answers the first
  // one, with its modes.
  const HyxQelAttributeDef* const first = Definition("Office", "SignedNote", 1);
  EXPECT_EQ(first->GetAttrId(), SignedNote::GetId());
  EXPECT_EQ(first->GetReadMode(), 0);
  EXPECT_EQ(first->GetStreamCompactMode(), -1);
  EXPECT_EQ(Definition("office", "SignedNote", 0), nullptr);
  // Registered above under RufLiveAttribute, the class is also found under this domain.
  EXPECT_EQ(Definition("Qel_DRep", "HyxRufLiveManifoldAttribute", 0), HyxRufLiveManifoldAttribute().GetAttributeDef());
}

TEST(AttributeRegistry, HasTheLibrarysOwnClassesAndBindersFromTheStart) {
  EXPECT_TRUE(Definition("InternalQelAttr", "HyxQelAttributeOld", 1));
  EXPECT_TRUE(Definition("InternalQelAttr", "HyxQelStreamAttribute", 1));
  EXPECT_TRUE(Definition("NoAppDef", "HyxQelAttrReframeDesignLimits", 1));
  EXPECT_TRUE(Definition("HyxDebugBodyNameAttrSchmurz", "HyxDebugBodyNameAttr", 1));
  EXPECT_TRUE(Definition("HyxQelDefAttrInstance", "HyxQelAttrInstance", 1));
  EXPECT_TRUE(Definition("HyxQelDefAttrIsopar", "HyxQelAttrIsopar", 1));
  EXPECT_TRUE(Definition("HyxQelDefAttrTangentCrvCrvWarning", "HyxQelAttrTangentCrvCrvWarning", 1));
  EXPECT_TRUE(Definition("HyxStoFadingEdgeId", "HyxStoFadingEdge", 1));
  EXPECT_TRUE(Definition("HyxCldAttributesOnTriangle", "HyxCldTriangleAttributes", 1));
  for (const char* domain : {"InternalQelAttr", "BlackBoxAttr", "HyxDebugBodyNameAttrSchmurz", "HyxQelDefAttrInstance",
                             "HyxQelDefAttrIsopar", "HyxQelDefAttrTangentCrvCrvWarning", "HyxCldAttributesOnPoint",
                             "HyxCldAttributesOnTriangle", "AIXCOMPACT"}) {
    const HyxKept<HyxBaseUnknown> binder(HyxBaseUnknown::QueryInterface("HyxIQelDomainBinder", domain));
    ASSERT_TRUE(binder);
    EXPECT_STREQ(static_cast<HyxIQelDomainBinder&>(*binder).GetDomainName(), domain);
  }
}

TEST(AttributeRegistry, LoadsTheLibraryOfADomainOnlyWhenItMay) {
  InNewProcess({}, [] {   // which hasn't loaded it yet
    HyxFillDictionary::DeclareLibrary("HyxIQelDomainBinder", "Workshop", "TestWorkshop");
    // The library is declared but not loaded, and noBind 1 keeps it so.
    EXPECT_EQ(Definition("Workshop", "Finish", 1), nullptr);
    {
      // While this setting is in force, looking for a definition that would need the library is
      // fatal. The block ends it before the lookup that loads the library.
      const WithSetting forbidden(&HyxSettings::UnStreamAttibute_NoDefinitionTest, "1");
      EXPECT_EQ(ErrorOf([] { Definition("Workshop", "Finish", 0); }), "HyxFatalError");
    }
    const auto finish = Create(HyxQelAttrId::FindAttrId("Finish", "Workshop"));
    ASSERT_TRUE(finish);
    EXPECT_EQ(finish->GetQelAttrId()->GetVersion(), 4);
  });
}

// Set on one temporary and read from another, the mode must be kept by the class. The 3 comes back
// as -1, and 0 as 0.
TEST(StreamAttribute, TheCompactModeBelongsToTheClass) {
  Note().SetMustStreamForStreamCompact(3);
  EXPECT_EQ(Note().MustStreamForStreamCompact(), -1);
  Note().SetMustStreamForStreamCompact(0);
  EXPECT_EQ(Note().MustStreamForStreamCompact(), 0);
}

TEST(StreamAttribute, TakesTheLinksOfAnotherAlsoWhenThatHasNone) {
  Model model;
  const Bookmark source{model.Add(), model.Add()};
  HyxListPtrHyxIQelObject links;
  Bookmark copy(source);
  copy.GetLinks(links);
  EXPECT_EQ(TagsOf(links), (Tags{1, 2}));
  copy = Bookmark();
  copy.GetLinks(links);
  // The list still had two entries, so GetLinks must also empty what it is given.
  EXPECT_EQ(links.Size(), 0);
}

TEST(KeyedAttribute, KeepsItsOwnCopyOfAnyLengthEvenOfItsOwnValue) {
  HyxQelAttributeOld attribute;
  int length = -1;
  EXPECT_EQ(attribute.GetValue(length), nullptr);
  EXPECT_EQ(length, 0);
  std::string value = "a value that is far too long for the inside";
  attribute = Keyed(1, value);
  while (!value.empty()) {
    // The new value starts one byte into the attribute's own bytes, so those must not be given up
    // before they are copied. Each round drops the first byte, from 43 bytes down to none, so that
    // long and short values are tried.
    attribute.SetValue(static_cast<const char*>(attribute.GetValue(length)) + 1, int(value.size()) - 1);
    value.erase(0, 1);
    ASSERT_EQ(ValueOf(attribute), value);
  }
  attribute = Keyed(1, "stays");
  EXPECT_EQ(ErrorOf([&] { attribute.SetValue(nullptr, 1); }), "HyxFatalError");
  EXPECT_EQ(ValueOf(attribute), "stays");
}

TEST(KeyedAttribute, EqualsOneWithTheSameKeyAndBytes) {
  const HyxQelAttributeOld attribute = Keyed(7, "123456789");
  EXPECT_TRUE(attribute == Keyed(7, "123456789"));
  // One differs in the key, one in the length, one in the last byte.
  for (const auto& other : {Keyed(8, "123456789"), Keyed(7, "12345678"), Keyed(7, "123456780")})
    EXPECT_TRUE(attribute != other) << ValueOf(other);
  EXPECT_FALSE(attribute == Weight());
  // Compare is fatal between two classes, where == just answers no.
  EXPECT_EQ(ErrorOf([&] { attribute.Compare(Weight()); }), "HyxFatalError");
}

TEST(KeyedAttribute, DumpsWithoutVersionAndCountForPersistentData) {
  std::ostringstream text;
  HyxQelOutput out(&text);
  Keyed(7, "\x0A\xFF").Dump(out);
  EXPECT_EQ(text.str(),
            "   Class=HyxQelAttributeOld\n   App=InternalQelAttr\n   Version=1\n"
            "    with current Number Of AddRef() (session pending Release()) = 0\n Key=7 Length=2 Value=0x0aff");
  text.str("");
  out.SetDedicatedToPersistentData(true);
  Keyed(17, "").Dump(out);
  EXPECT_EQ(text.str(), "   Class=HyxQelAttributeOld\n   App=InternalQelAttr\n Key=17 Length=0");
}
