/*
 * Compares the text dump of objects with literal expected text. The fixture sends a dump through
 * an output into a string stream, and the tests check the whole text or search it for a part.
 * Settings on the output steer what is printed, so they must be set before the dump: one dedicated
 * to persistent data leaves out neighbours, use counts and the name that a user gave, which a
 * session dump shows.
 */
#include "HyxIQelObjectName.h"
#include "HyxQelOutput.h"
#include "Talvex/Linked.h"
#include <gtest/gtest.h>
#include <sstream>

namespace {

const std::string doubleRule = std::string(56, '=') + "\n";
const std::string singleRule = std::string(56, '-') + "\n";
const std::string noDump = " NO DUMP for this Type of Element 311\n";

class Anchor : public Bookmark {
  HyxDeclareAttribute(Anchor)
  using Bookmark::Bookmark;
  void Dump(HyxQelOutput& out) const override { out << "<anchor>"; }
};

class Zigzag : public Bookmark {
  HyxDeclareAttribute(Zigzag)
  void Dump(HyxQelOutput& out) const override { out << "<zigzag>"; }
};

// Unlike the other two, this one isn't a Bookmark, and the dump of persistent data leaves it out.
class Dust : public HyxQelAttribute {
  HyxDeclareAttribute(Dust)
  void Dump(HyxQelOutput& out) const override { out << "<dust>"; }
};

// The library and the number come back in the dumps: a session dump prints "Archive.Zigzag.4", one
// of persistent data gives the library as App and drops the number.
HyxImplementAttribute(Anchor, Bookmark, "Library", 1)
HyxImplementAttribute(Zigzag, Bookmark, "Archive", 4)
HyxImplementAttribute(Dust, HyxQelAttribute, "Library", 1)

struct ObjectDump : testing::Test {
  std::string Of(HyxQelObject* object) {
    // Empties the stream first, so that a test can dump repeatedly and each result holds just the
    // latest dump.
    text.str("");
    object->DumpElem(out);
    return text.str();
  }
  bool Says(HyxQelObject* object, const std::string& part) { return Of(object).find(part) != std::string::npos; }

  Model model;
  std::ostringstream text;
  // Must stay declared after `text`, whose address it takes, as members are built in the order of
  // their declaration.
  HyxQelOutput out{&text};
};

}

TEST_F(ObjectDump, OfAPointShowsItsPlaceStateAndCoordinates) {
  model.Point();
  // Stands between two other points, so that both neighbours, 1 and 3, show up in the dump.
  HyxQelObject* const point = model.Point(1.5)->IsQelKb();
  model.Point();
  out.SetVersionNumber(0);
  EXPECT_EQ(Of(point), doubleRule +
                           "CartesianPoint_2 itp=10\n"
                           " Previous = 1 Next = 3\n"
                           " UseCount   = 0 Explicit  Show  Undefined Color\n"
                           " BoundingBox : \n" +
                           singleRule + "  (AddRef-Release)=2 Modifiable  Untouched \n" + singleRule +
                           " Coordinates = 1.5 0 0\n" + doubleRule);
  // By the end of the dump, the version set to 0 above has become the highest level.
  EXPECT_EQ(unsigned(out.GetVersionNumber()), model.shared->_HighestLevel);
}

TEST_F(ObjectDump, ShowsEveryMarkAndAllAttributesInTheirOrder) {
  struct Cached : Node {
    // For the OBB it says yes only when asked whether a cache exists, so the expected line lists
    // AABB, OBBCloud and OBB2D but no OBB.
    unsigned char IsAdvancedBoundingBoxCache(HyxMathAdvancedBoxTypeEnum type,
                                             HyxMathAdvancedBox_IsCacheRequest request) const override {
      return type != HyxMathAdvancedBoxOBB || request == HyxMathAdvancedBoxCacheExists;
    }
  };
  Node* const node = model.Add<Cached>();
  // The link accounts for the use count of 1. The second node is also both neighbours of the
  // first, as the two close a ring.
  model.Add()->LinkTo(node);
  node->PutAttribute(new Zigzag);
  node->PutAttribute(new Dust);
  node->NoShow();
  node->SetInfinite(1);
  node->PutColor(1, 2, 3, 0);
  node->SetNQelVisible(1);
  node->SetRemovable(1);
  node->SetTouched(1);
  node->SetTemporaryModifiable(0);
  EXPECT_EQ(Of(node), doubleRule +
                          "Geometry_1 itp=311\n"
                          " Previous = 2 Next = 2\n"
                          " UseCount   = 1 Implicit  NoShow  Infinite  Color (R=1 V=2 B=3)\n"
                          " BoundingBox :  AABB(Cache)  OBBCloud(Cache)  OBB2D(Cache) \n"
                          "2 Attributes : \n\n"
                          "   Attribute[1] / \"Archive.Zigzag.4\"\n<zigzag>\n"
                          "   Attribute[2] / \"Library.Dust.1\"\n<dust>\n" +
                          singleRule + "  (AddRef-Release)=3 Visualization-Identified  Removable  Frozen  Touched \n" +
                          singleRule + noDump + doubleRule);
}

TEST_F(ObjectDump, OfTheSessionHasTheNameThatAUserGave) {
  Node* const node = model.Add();
  HyxIQelObjectPutName(node->Interface(), "corner");
  EXPECT_TRUE(Says(node, " itp=311 Name=\"corner\"\n"));
  out.SetDedicatedToPersistentData(true);
  EXPECT_TRUE(Says(node, " itp=311\n"));
}

TEST_F(ObjectDump, OfPersistentDataHasOnlyTheSavedAttributesSortedByClass) {
  Node *const node = model.Add(), *const first = model.Add(), *const second = model.Add();
  node->PutAttribute(new Zigzag);
  node->PutAttribute(new Dust);
  // Added last but printed first, since saved attributes are sorted by class. Its dependencies
  // keep the order given here: Geometry_3, then Geometry_2.
  node->PutAttribute(new Anchor{second, first});
  const auto expected = [](const char* dependencies) {
    return doubleRule +
           "Geometry_1 itp=311\n Implicit  Show  Undefined Color\n StreamableAttribute#1  Class=Anchor  App=Library\n" +
           dependencies + "<anchor> StreamableAttribute#2  Class=Zigzag  App=Archive\n<zigzag>" + noDump + doubleRule;
  };
  out.SetDedicatedToPersistentData(true);
  EXPECT_EQ(Of(node), expected("    NumberOfDependancies = 2\n      [ 1 ] = Geometry_3\n      [ 2 ] = Geometry_2\n"));
  out.SetPartialPersistentData(true);
  EXPECT_EQ(Of(node), expected(""));
}

TEST_F(ObjectDump, OfPersistentDataTellsPointsApartByTheLastBitButNotByTheirUses) {
  Model other;
  HyxQelObject* const point = model.Point(0.1)->IsQelKb();
  // The extra reference held here must not show, or the two dumps would differ.
  const auto twin = HyxKeep(other.Point(0.1));
  out.SetDedicatedToPersistentData(true);
  EXPECT_EQ(Of(point), Of(twin->IsQelKb()));
  // Moves x to the very next double, which the printed coordinates must still tell apart.
  twin->SetX(std::nextafter(0.1, 1));
  EXPECT_NE(Of(point), Of(twin->IsQelKb()));
}

TEST_F(ObjectDump, OfPersistentDataLeavesAContainerUnnamed) {
  EXPECT_FALSE(Says(model.container, "\n itp=1\n"));
  out.SetDedicatedToPersistentData(true);
  EXPECT_TRUE(Says(model.container, "\n itp=1\n"));
}

TEST_F(ObjectDump, OfTheSessionNeedsAFactoryUnlessItGoesNowhere) {
  const auto node = HyxKeep(model.Add());
  model.factory->Remove(node->Interface());
  EXPECT_EQ(ErrorOf([&] { Of(node.get()); }), "HyxFatalError");
  // Without a stream the same node, still without a factory, raises nothing.
  out.SetStream(nullptr);
  EXPECT_EQ(Of(node.get()), "");
}
