/*
 * Checks the text by which objects are named: the class without its prefixes, with a tag and the
 * number of the factory where the format asks for them. NameOf goes through the stream form, while
 * the later tests call the forms for a buffer, a string and an output, which differ in whether
 * they cut, replace or append.
 */
#include "Foreign.h"
#include "HyxQelName.h"
#include "HyxQelOutput.h"
#include "HyxString.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>
#include <sstream>

namespace {

std::string NameOf(const HyxIQelUnknown* object, short format) {
  std::ostringstream name;
  HyxQelName(object, name, format);
  return name.str();
}

}

TEST(Name, HasWhatItsFormatAsksFor) {
  Model model;
  const std::string number = '#' + std::to_string(model.shared->_FactoryNumber);
  const HyxPoint* const point = model.Point();
  // Kept by a reference, so that it can still be named after its removal.
  const auto removed = HyxKeep(model.Point());
  model.factory->Remove(removed.get());
  const HyxGeometry* const noGeometry = model.Add(HyxNonGeometryType)->Interface();

  // For a point, bit 2 asks for the tag and bit 8 for the factory number, so 3 gives "_1" and 15
  // gives both. A removed object gets "~" under 15, but no number. For a factory it is bit 2 that
  // brings the number: 13, which is 8 + 4 + 1, leaves it out.
  const std::tuple<const HyxIQelUnknown*, short, std::string> cases[] = {
      {point, 0, "CartesianPoint"},
      {point, 3, "CartesianPoint_1"},
      {point, 8, "CartesianPoint" + number},
      {point, 15, "CartesianPoint_1" + number},
      {removed.get(), 2, "CartesianPoint_2"},
      {removed.get(), 15, "~CartesianPoint_2"},
      {noGeometry, 15, "Geometry_3" + number},
      {model.factory, 13, "GeoFactory"},
      {model.factory, 2, "GeoFactory" + number},
      {model.factory->GetImplicitGeoFactory(), 15, "GeoFactory" + number},
  };
  for (const auto& [object, format, name] : cases) EXPECT_EQ(NameOf(object, format), name) << "format " << format;
}

TEST(Name, AbbreviatesTopology) {
  Model model;
  const std::tuple<unsigned, unsigned, const char*> cases[] = {
      {HyxVertexType, 0, "V"},
      {HyxEdgeType, 0, "E"},
      {HyxFaceType, 0, "F"},
      {HyxVolumeType, 0, "Geometry"},
      {HyxPointOnEdgeCurveType, 0, "POEC"},
      {HyxMacroPointType, 0, "MP"},
      {HyxSimCurveType, 0, "EC"},
      {HyxCellManifoldType, 0, "CM"},
      {HyxCellManifoldType, HyxVertexType, "VM"},
      {HyxCellManifoldType, HyxEdgeType, "EM"},
      {HyxCellManifoldType, HyxFaceType, "FM"},
      {HyxCellManifoldType, HyxVolumeType, "CM"},
  };
  for (const auto& [type, linkType, name] : cases) {
    Node* const node = model.Add(type);
    // A manifold is abbreviated by what it links to: with an edge it is "EM", with a volume or
    // nothing "CM".
    if (linkType) node->LinkTo(model.Add(linkType));
    EXPECT_EQ(NameOf(node->Interface(), HyxQelNameAbbreviate), name);
    EXPECT_EQ(NameOf(node->Interface(), 0), "Geometry");
  }
}

TEST(Name, IsTheClassWithoutItsPrefixes) {
  // TIEQel goes first and then Hyx, each at most once and only if something is left after it. So
  // "TIEQelHyx" stops at "Hyx", and "HyxTIEQelA" loses only its Hyx.
  const std::pair<const char*, const char*> cases[] = {
      {"TIEQelHyxLine", "Line"}, {"TIEQel", "TIEQel"}, {"TIEQelHyx", "Hyx"}, {"HyxA", "A"},
      {"HyxTIEQelA", "TIEQelA"}, {"", "????"},         {nullptr, "????"},
  };
  for (const auto& [className, name] : cases) {
    const Foreign object(className);
    EXPECT_EQ(NameOf(&object, 15), name);
  }
  const std::string tooLong(101, 'x');
  // Both names point into the same string, which must outlive them: the first skips one character
  // and has the longest length allowed, 100.
  const Foreign longest(tooLong.c_str() + 1), beyond(tooLong.c_str());
  EXPECT_EQ(NameOf(&longest, 0).size(), 100u);
  EXPECT_EQ(ErrorOf([&] { NameOf(&beyond, 0); }), "HyxFatalError");
}

TEST(Name, IsCutToTheBufferAndAnswersItsWholeLength) {
  const Foreign line("HyxLine"), nameless("");
  // The capacity counts the closing zero, so 4 leaves "Lin" while the answer is still 4. "NULL" is
  // never cut: where it doesn't fit, the text is empty and the answer 0. A capacity of 0 leaves
  // the buffer untouched.
  const std::tuple<const HyxIQelUnknown*, size_t, const char*, size_t> cases[] = {
      {&line, 5, "Line", 4},   {&line, 4, "Lin", 4}, {&line, 1, "", 4},     {&line, 0, "before", 0},
      {nullptr, 5, "NULL", 4}, {nullptr, 4, "", 0},  {&nameless, 4, "", 0},
  };
  for (const auto& [object, capacity, text, length] : cases) {
    char buffer[] = "before";
    EXPECT_EQ(HyxQelName(object, capacity, buffer), length) << text;
    EXPECT_STREQ(buffer, text);
  }
  EXPECT_EQ(ErrorOf([&] { HyxQelName(&line, 5, nullptr); }), "HyxFatalError");
}

TEST(Name, ReplacesAStringAndIsAppendedToAnOutput) {
  Model model;
  const HyxPoint* const point = model.Point();
  HyxString string = "before";
  HyxUnicodeString unicode = "before";
  EXPECT_EQ(HyxQelName(point, string), 16u);
  EXPECT_EQ(HyxVdName(point->IsQelKb(), unicode), 16u);
  EXPECT_STREQ(string.CastToCharPtr(), "CartesianPoint_1");
  EXPECT_STREQ(unicode.CastToCharPtr(), "CartesianPoint_1");

  std::ostringstream text;
  HyxQelOutput output(&text);
  // The inner call returns the output it wrote to, so calls can be chained; a null object is
  // written as NULL.
  HyxVdName(nullptr, HyxQelName(point, output) << " ");
  EXPECT_EQ(text.str(), "CartesianPoint_1 NULL");
}
