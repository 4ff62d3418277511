// The kernel's own attributes, as a save writes them and a load reads them.
#include "HyxCldAttributes.h"
#include "HyxFilletValueAttr.h"
#include "HyxGuards.h"
#include "HyxQelCleanerAttribute.h"
#include "HyxQelErrorLog.h"
#include "HyxQelImprintAttribute.h"
#include "HyxQelStream.h"
#include "HyxQelStreamList.h"
#include "HyxQelTare.h"
#include "HyxStoFadingEdge.h"
#include "HyxStoTagLinksAttr.h"
#include "HyxTopImprintAttributeServices.h"
#include "Talvex/Attributes/AttributeBytes.h"
#include "Talvex/Capture.h"
#include "Talvex/Linked.h"
#include "Talvex/WithSetting.h"
#include <gtest/gtest.h>

using namespace std::string_literals;

namespace {

// The smallest concrete imprint. Both stream methods are empty because the tests below attach it
// and compare pointers, so it has no data to save.
class Imprint : public HyxQelImprintAttribute {
  HyxDeclareAttribute(Imprint)
  void Stream(HyxQelStream&) const override {}
  void UnStream(HyxQelStream&) override {}
};
HyxImplementAttribute(Imprint, HyxQelImprintAttribute, "Prints", 1)

constexpr HyxGeoClnIDs::RuleID Rule(int number) { return HyxGeoClnIDs::RuleID(number); }

// Gives the raw memory of a value. The string is built from a pointer and a length, so zero bytes
// inside the value are kept. The bytes come in the machine's own order.
template <class Value> std::string BytesOfValue(const Value& value) {
  return {reinterpret_cast<const char*>(&value), sizeof value};
}

HyxStoFadingEdge FadingEdge() {
  constexpr int tags[] = {1, 2, 3};
  return {HyxRawCollint(tags, 3), 0.2, 0.7, /*isClosed=*/1};
}
// The string stream is declared before the output that points to it, so it is destroyed after that
// output.
std::string DumpOf(const HyxQelAttribute& attribute) {
  std::ostringstream text;
  HyxQelOutput out(&text);
  attribute.Dump(out);
  return text.str();
}

}

TEST(StreamedAttributes, KeepTheirRecords) {
  HyxQelCleanerAttribute rules;
  EXPECT_FALSE(rules.IsRuleToSkip(Rule(5)) || rules.IsRuleStatusKO(Rule(5)));
  // Rule 5 gets both marks and is written as 0xF0. Rule 7 has the status alone and gives 0x70, so
  // the skip mark adds 0x80. Rule 0x103 is merely unset, yet it takes a record without bits. The
  // count is stored low byte first, the rule numbers high byte first, and the records follow the
  // order of the calls.
  rules.SetRuleToSkip(Rule(5));
  rules.SetRuleStatusKO(Rule(5));
  rules.UnsetRuleToSkip(Rule(0x103));
  rules.SetRuleStatusKO(Rule(7));

  HyxFilletValueAttr coloured(0.0, 2);
  coloured.PutColor(1, 2, 3);
  // Must be set before the tare is built and written: a four-byte count and 300 bytes of filler
  // make the 304 expected below.
  const HyxScopedValue tare(HyxVd_MEMORY::_HyxQelTare, 300);
  const HyxQelTare filler;
  const std::string fillerBytes = BytesOf(filler);
  EXPECT_EQ(fillerBytes.size(), 304u);

  // Written as version 3, a four-byte state, the closed flag, the count with its tags and the two
  // ratios. Each of the three end conditions then starts with a presence byte and has data only if
  // that byte is 1, which is why a default edge ends in three zeros. Side Left is stored as 0xFF.
  HyxStoFadingEdge fading = FadingEdge();
  fading.SetEndPointSlidingParams(HyxStoFE_Left, 0);
  fading.SetEndingDirection({1, 0, 0});
  fading.SetEndingTension(2.5);
  fading.SetState(HyxStoFE_Invalid_FreeEdge);
  const std::string zero(8, '\0'), one = BytesOfValue(1.0);
  HyxStoTagLinksAttr tag;
  tag.SetLinkTag(0xFFFFFFFE);

  const struct {
    const char* name;
    // A reference can bind to the temporaries in the table because aggregate initialization with
    // braces extends their life to that of the array. A constructor taking the reference would
    // leave it dangling.
    const HyxQelStreamAttribute& attribute;
    std::string bytes;
  } cases[] = {
      {"rules", rules, "\3\0\0\0"s + "\0\0\0\5\xF0\0"s + "\0\0\1\3\0\0"s + "\0\0\0\7\x70\0"s},
      {"fillet without value", HyxFilletValueAttr(), "\x9D\xFF"s + std::string(10, '\0')},
      {"coloured fillet", coloured, "\2\0"s + std::string(8, '\0') + "\1\0\1\0\2\0\3\0"s},
      {"tag", tag, "\xFE\xFF\xFF\xFF"s},
      {"tare", filler, fillerBytes},
      {"fading edge", HyxStoFadingEdge(), "\3\0\0\0\0\0\0\0\0\0"s + zero + one + "\0\0\0"s},
      {"fading edge with an end", fading,
       "\3\x09\0\0\x80\1\3\0\0\0\1\0\0\0\2\0\0\0\3\0\0\0"s + BytesOfValue(0.2) + BytesOfValue(0.7) + "\1\xFF"s + zero +
           "\1"s + one + zero + zero + "\1"s + BytesOfValue(2.5)},
      {"points of a cloud", HyxCldPointAttributes(), ""},
      {"triangles of a cloud", HyxCldTriangleAttributes(), ""},
  };
  for (const auto& [name, attribute, bytes] : cases) {
    SCOPED_TRACE(name);
    EXPECT_EQ(BytesOf(attribute), bytes);
    // The new object is made from the class id alone, so the test also shows that each class can
    // be created that way. The pointer is to the base class, hence the casts.
    const std::unique_ptr<HyxQelAttribute> loaded(HyxQelAttribute::CreateAttribute(attribute.GetQelAttrId()));
    ReadFrom(bytes, static_cast<HyxQelStreamAttribute&>(*loaded));
    // Writing the loaded attribute again compares all that is stored without a getter for each
    // field.
    EXPECT_EQ(BytesOf(static_cast<HyxQelStreamAttribute&>(*loaded)), bytes);
  }
}

TEST(StreamedAttributes, RefuseACountThatTheDataDoesNotHoldAndStayUsable) {
  HyxQelCleanerAttribute rules;
  HyxQelStreamList list;
  HyxQelTare tare;
  for (HyxQelStreamAttribute* attribute : std::initializer_list<HyxQelStreamAttribute*>{&rules, &list, &tare}) {
    // 0x7FFFFFFF is the largest signed count, 0xFFFFFFFF is -1 when read as signed, and 5 is one
    // more than the four bytes that follow. The same attribute is read again after each refusal,
    // and the four zero bytes show that it was left empty, not half filled.
    for (const std::string& count : {"\xFF\xFF\xFF\x7F"s, "\xFF\xFF\xFF\xFF"s, "\5\0\0\0"s}) {
      SCOPED_TRACE(attribute->GetQelAttrId()->GetAttributeClassName());
      EXPECT_EQ(ErrorOf([&] { ReadFrom(count + "1234", *attribute); }), "HyxMathStreamError");
      EXPECT_EQ(BytesOf(*attribute), "\0\0\0\0"s);
    }
    // In a load, the data of other attributes follows.
    const HyxScopedValue<HyxQelAttribute*> current(HyxMathStreamImpl::_CurrentAttribute, attribute);
    // The attribute owns five bytes: the count of 2 and one byte more. The stream itself holds 100
    // bytes after the count, so a test against the stream's size alone would accept the count and
    // read into the next attribute.
    const HyxScopedValue length(HyxMathStreamImpl::_CurrentAttributeLength, 5ull);
    std::string data = "\2\0\0\0"s + std::string(100, 'x');
    HyxQelStream stream(data.data(), data.size());
    const HyxScopedValue<const HyxMathStreamImpl*> loading(HyxMathStreamImpl::_CurrentAttributeStream,
                                                           stream.GetImpl());
    EXPECT_EQ(ErrorOf([&] { attribute->UnStream(stream); }), "HyxMathStreamError");
  }
}

TEST(StreamedAttributes, AFadingEdgeIsReadInEveryVersionAndRefusesALaterOne) {
  // The part that all versions share: closed flag, four-byte count, tags and two ratios. Version 0
  // puts nothing but the version byte before it, versions 1 and 2 add a two-byte state, and
  // version 2 also appends the end conditions.
  const std::string path = "\1\1\0\0\0\4\0\0\0"s + BytesOfValue(0.25) + BytesOfValue(0.75);   // closed, on vertex 4
  const struct {
    const char* name;
    std::string bytes, dump;
  } cases[] = {
      {"without state", "\0"s + path, "HyxStoFE_Valid / (0.25, 0.75) {4} \n"},
      {"with a short state", "\1\5\0"s + path, "HyxStoFE_Invalid / (0.25, 0.75) {4} \n"},
      {"with end conditions",
       "\2\0\0"s + path + "\1\1"s + BytesOfValue(1.5) + "\1"s + BytesOfValue(HyxMathVector(0, 0, 0.05)) + "\1"s +
           BytesOfValue(2.5),
       "HyxStoFE_Valid / (0.25, 0.75) {4} / End tension 2.5 \n"},   // the other two are none that a setter takes
  };
  for (const auto& [name, bytes, dump] : cases) {
    SCOPED_TRACE(name);
    HyxStoFadingEdge read;
    ReadFrom(bytes, read);
    EXPECT_EQ(DumpOf(read), dump);
    EXPECT_TRUE(read.IsClosed());
  }

  Capture complaint(HyxQelOutput::GetOut());
  HyxStoFadingEdge read;
  EXPECT_EQ(ErrorOf([&] { ReadFrom("\4"s + path, read); }), "HyxTalvexInternalError");
  EXPECT_EQ(complaint.Take(), "@@@@ Version inconnue de HyxStoFadingEdgeImpl (4), UnStream impossible\n");
  // Version 3, state 0, not closed, then a count of 0x7FFFFFFF that the bytes of the path cannot
  // satisfy.
  const std::string tooMany = "\3\0\0\0\0\0\xFF\xFF\xFF\x7F"s;
  EXPECT_EQ(ErrorOf([&] { ReadFrom(tooMany + path, read); }), "HyxMathStreamError");
}

TEST(StreamedAttributes, AFadingEdgeTurnsRoundAndDropsItsEnd) {
  HyxStoFadingEdge edge = FadingEdge();
  edge.SetEndPointSlidingParams(HyxStoFE_Right, 0.5);
  edge.SetEndingTension(3);
  // Turns the tags round and replaces each ratio by its complement without swapping the two: 0.2
  // becomes 0.8 and 0.7 becomes 0.3. The end conditions stay as they were.
  edge.Reverse();
  edge.SetEndPointSlidingParams(HyxStoFE_Left, 1.5);   // is no ratio
  EXPECT_EQ(DumpOf(edge),
            "HyxStoFE_Valid / (0.8, 0.3) {3  2  1} / Slide to side Right with ratio 0.5 / End tension 3 \n");
  edge.RemoveEndPointSliding();
  edge.RemoveEndingTension();
  HyxStoFE_Side side;
  double ratio, tension;
  // Both getters answer false but still fill their arguments with defaults, on which the next
  // check relies, since the variables start unset. The second getter runs only because the first
  // one answers false.
  EXPECT_FALSE(edge.GetEndPointSlidingParams(side, ratio) || edge.GetEndingTension(tension));
  EXPECT_EQ(std::tuple(side, ratio, tension), std::tuple(HyxStoFE_Undef, -1.0, 1.0));

  EXPECT_FALSE(IsValid(HyxStoFE_Invalid_SharpnessOnIncidentEdge));
  EXPECT_TRUE(IsTopologicallyValid(HyxStoFE_Invalid_SharpnessOnIncidentEdge));
  EXPECT_FALSE(IsTopologicallyValid(HyxStoFE_Invalid_NotExistingVertex));
}

TEST(StreamedAttributes, AListGivesItsObjectsBackInOrder) {
  Model model;
  // The 0 in the middle becomes a null object, which must keep its place in the list.
  const Tags tags = {model.Point()->GetPersistentTag(), 0, model.Point()->GetPersistentTag()};
  HyxListPtrHyxIQelObject objects;
  for (const unsigned tag : tags) objects.Append(tag ? model.factory->FindObjectFromTag(tag) : nullptr);
  HyxQelStreamList loaded;
  ReadFrom(BytesOf(HyxQelStreamList(objects)), loaded);
  // The list still holds its three entries here and has three afterwards, so the call replaces the
  // content and doesn't append. Without a factory it leaves the list empty.
  loaded.GetObjects(model.factory, objects);
  EXPECT_EQ(TagsOf(objects), tags);
  loaded.GetObjects(nullptr, objects);
  EXPECT_EQ(objects.Size(), 0);

  unsigned char mustStream;
  EXPECT_EQ(loaded.IsStreamable(1667, mustStream), 0);
  EXPECT_EQ(loaded.IsStreamable(1668, mustStream), 1);
}

TEST(StreamedAttributes, AFilletDumpsItsValue) {
  HyxFilletValueAttr fillet;
  EXPECT_NE(DumpOf(fillet).find("---\n  _Value = No value record\n---"), std::string::npos);
  fillet.ModifyValue(2.5, 3);
  EXPECT_NE(DumpOf(fillet).find("---\n  _Value =2.5  _PrecisionValue = 3\n---"), std::string::npos);
}

TEST(Imprints, AreSharedWithTheCopyOfTheirObject) {
  Model model;
  HyxCartesianPoint *const source = model.Point(), *const copy = model.Point();
  auto* const imprint = new Imprint;
  source->PutAttribute(imprint);
  // An object is not its own copy, so nothing is handed over. For a different object the call
  // returns the same imprint and also attaches it, with no duplicate made.
  EXPECT_EQ(imprint->ReportClonableAttributes(nullptr, source, source), nullptr);
  EXPECT_EQ(imprint->ReportClonableAttributes(nullptr, source, copy), imprint);
  EXPECT_EQ(copy->GetAttribute(Imprint::GetId()), imprint);
}

TEST(Imprints, AreActiveOnceAFactoryIsSetToThemUnlessThatIsForbidden) {
  using Services = HyxTopImprintAttributeServices;
  Model model;
  {
    const WithSetting forbidden(&HyxSettings::HyxTopForceOldImprintInactivation, true);
    Services::SetActive(model.factory);
    EXPECT_FALSE(Services::IsActive(model.factory));
  }
  {
    const WithSetting forced(&HyxSettings::HyxTopForceImprintActivation, true);
    EXPECT_TRUE(Services::IsActive(model.factory));
    EXPECT_FALSE(Services::IsActive(nullptr));
  }
  // Comes after both blocks, because a factory that is already active would make their
  // expectations meaningless.
  Services::SetActive(model.factory);
  EXPECT_TRUE(Services::HasOldImprintAttribute(model.factory));
  EXPECT_TRUE(Services::IsOldImprintAttribute("HyxTopImprintAttribute"));
  EXPECT_FALSE(Services::IsOldImprintAttribute("HyxTopImprintCellAttribute"));
}
