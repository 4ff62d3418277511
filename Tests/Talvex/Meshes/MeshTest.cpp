/*
 * Builds meshes through the calls a client would make and checks what they tell, refuse and
 * stream. TextOf turns a mesh into one string and BytesOf into its record, so that two meshes can
 * be compared as a whole; Read fills a mesh from such a record. MakeCube supplies the richest
 * mesh, which several tests share. The stream tests write one mesh, read the bytes into another
 * and compare, or damage the bytes in between.
 */
#include "ErrorOf.h"
#include "HyxMathStream.h"
#include "HyxMathTransformation.h"
#include "HyxQelOrmModelImpl.h"
#include <gtest/gtest.h>
#include <limits>
#include <random>

namespace {

typedef HyxQelOrmModel Mesh;

// A mesh is given back through Mesh::Remove instead of delete. unique_ptr doesn't call its deleter
// for a null pointer, so a refused Create can be held as well.
struct MeshRemover {
  void operator()(Mesh* mesh) const { Mesh::Remove(mesh); }
};
typedef std::unique_ptr<Mesh, MeshRemover> MeshHolder;

HyxRawCollint List(std::initializer_list<int> values) {
  return {std::data(values), static_cast<int>(std::size(values))};
}
std::vector<int> Values(const HyxRawCollint& list) {
  std::vector<int> values;
  for (int i = 1; i <= list.Size(); ++i) values.push_back(list[i]);
  return values;
}

// All that a mesh tells of itself.
std::string TextOf(const Mesh& mesh) {
  std::ostringstream text;
  const auto writeList = [&](const HyxRawCollint& list) {
    for (const int value : Values(list)) text << ' ' << value;
    text << ';';
  };
  text << mesh.GetModelDimension() << mesh.IsOnlyTetrahedral() << mesh.IsOldCodeCalled() << '\n';
  for (int position = 1; position <= mesh.GetNbNodes(); ++position) {
    HyxMathPoint point;
    float density;
    // The result is printed beside the density because the density alone is ambiguous: node 11 of
    // the cube was given -1 and shows "0 -1" (S_OK), while node 14 was given none and shows "1 -1"
    // (S_FALSE).
    const HRESULT hasDensity = mesh.GetNodeDensity(position, density, nullptr);
    mesh.GetNodeCoordinates(position, point);
    text << mesh.GetNodeId(position) << ": " << static_cast<float>(point.x) << ' ' << static_cast<float>(point.y) << ' '
         << static_cast<float>(point.z) << ", " << hasDensity << ' ' << density << '\n';
  }
  for (int position = 1; position <= mesh.GetNbElements(); ++position) {
    HyxRawCollint nodes;
    float density;
    // Elements are read by position, since identifiers can repeat: the cube has two elements 7.
    // IsFrozenElement takes the identifier, so both of them are shown as frozen.
    mesh.GetIdElementWithDensity(position, density);
    const int id = mesh.GetIdElementWithNodes(position, nodes);
    text << id << (mesh.IsFrozenElement(id) ? " frozen " : " ") << density << ':';
    writeList(nodes);
  }
  writeList(mesh.GetOriginBodies());
  // The getters passed to writeOrigins fill these lists by reference. Those for cell tags fill
  // just the first one, so the second is emptied before each tag, and their entries end in an
  // empty list, as in "22: 8;;".
  HyxRawCollint first, second;
  const auto writeOrigins = [&](const HyxRawCollint& tags, auto get) {
    for (const int tag : Values(tags)) {
      second.RemoveAll();
      EXPECT_EQ(get(tag), S_OK);
      text << tag << ':';
      writeList(first);
      writeList(second);
    }
    text << '\n';
  };
  writeOrigins(mesh.GetListCellTagsForElements(), [&](int tag) { return mesh.GetElementsLinkedToCellTag(tag, first); });
  writeOrigins(mesh.GetListCellTagsForNodes(), [&](int tag) { return mesh.GetNodesLinkedToCellTag(tag, first); });
  writeOrigins(mesh.GetListFaceTagsForFacets(),
               [&](int tag) { return mesh.GetFacetsLinkedToFaceTag(tag, first, second); });
  writeOrigins(mesh.GetListEdgeTagsForBars(), [&](int tag) { return mesh.GetBarsLinkedToEdgeTag(tag, first, second); });
  return text.str();
}

std::string BytesOf(const Mesh& mesh) {
  HyxMathStream stream(new HyxMathStreamImpl);
  mesh.Stream(stream);
  std::string bytes(stream.GetLength(), '\0');
  unsigned long long copied;
  stream.GetMemoryCopy(bytes.size(), bytes.data(), copied);
  return bytes;
}

// An error of UnStream leaves this function before the position is checked. After a successful
// read the position must be at the end, which shows that reader and writer agree on the length.
void Read(Mesh& mesh, std::string bytes) {
  HyxMathStream stream(new HyxMathStreamImpl(bytes.data(), bytes.size()));
  mesh.UnStream(stream);
  EXPECT_EQ(stream.GetCurrentPosition(), bytes.size());
}

// A cube of the nodes 10 to 17, with an element of each type, all that a mesh can have besides, and what clients do by
// mistake.
MeshHolder MakeCube() {
  MeshHolder mesh(Mesh::Create(3));
  std::vector<float> corners;
  // Bit 0 of i gives x, bit 1 y and bit 2 z, so i = 5 puts node 15 at (1, 0, 1).
  for (int i = 0; i < 8; ++i)
    for (int axis = 0; axis < 3; ++axis) corners.push_back(static_cast<float>(i >> axis & 1));
  const float densities[] = {0.5F, -1, 2, 3};
  mesh->AddNodes(4, 10, corners.data(), densities);
  // Node 12 is the third corner, so its coordinates begin at index 2 * 3 = 6. Nodes 12 and 13 keep
  // their densities 2 and 3, although none are given here.
  mesh->AddNodes(6, 12, &corners[6], nullptr);   // two of them again
  const int nodes[] = {10, 11, 12, 13, 14, 15, 16, 17};
  // An entry without identifiers adds nothing, yet its call must succeed. Elements stay in the
  // order of the calls even when a type returns later, as tetrahedron 1 does, and a tetrahedron
  // and a hexahedron share identifier 7.
  const struct {
    Mesh::QelOrmModelElementType type;
    std::vector<int> ids;
  } elements[] = {{Mesh::Tetrahedron, {0}}, {Mesh::Tetrahedron, {7}}, {Mesh::Prism, {}},     {Mesh::Pyramid, {8}},
                  {Mesh::Prism, {9}},       {Mesh::Hexahedron, {7}},  {Mesh::Bar, {3}},      {Mesh::WithoutNodes, {4}},
                  {Mesh::Tetrahedron, {}},  {Mesh::Tetrahedron, {1}}, {Mesh::Hexahedron, {}}};
  for (const auto& [type, ids] : elements) {
    const float density = 0.25F;
    EXPECT_EQ(mesh->AddElements(static_cast<int>(ids.size()), type, ids.data(), nodes, &density), S_OK);
  }
  mesh->SetElementsFrozen(List({7, 3, 7, 1000}));
  mesh->SetOriginBody(List({5, 5}));
  mesh->SetElementsOriginCell(21, List({0, 7}));
  mesh->SetElementsOriginCell(22, List({8}));
  mesh->SetElementsOriginCell(21, List({9}));
  // Ends up in the same list as nodes given by SetNodesOriginCell, but doesn't make
  // IsOldCodeCalled true.
  mesh->SetNodesOriginVertex(31, List({10}));
  mesh->SetElementFacetsOriginFace(41, List({0, 8}), List({1, 2}));
  mesh->SetElementBarsOriginEdge(51, List({0}), List({6}));
  return mesh;
}

}

TEST(Mesh, HasADimensionThatDecidesWhichElementsItTakes) {
  const int nodes[8] = {}, id = 1;
  for (short dimension = 1; dimension <= 4; ++dimension) {
    SCOPED_TRACE(dimension);
    const MeshHolder mesh(Mesh::Create(dimension));
    const bool isPlane = dimension == 2;
    ASSERT_EQ(mesh != nullptr, isPlane || dimension == 3);
    if (!mesh) continue;
    EXPECT_EQ(mesh->IsOnlyTetrahedral(), !isPlane);
    for (int type = 0; type <= Mesh::WithoutNodes; ++type) {
      const bool isForPlane = type == Mesh::Triangle || type == Mesh::Quadrangle;
      const int count = mesh->GetNbElements();
      const HRESULT answer = mesh->AddElements(1, static_cast<Mesh::QelOrmModelElementType>(type), &id, nodes, nullptr);
      EXPECT_EQ(answer, isForPlane == isPlane ? S_OK : E_FAIL) << type;
      EXPECT_EQ(mesh->GetNbElements(), count + (answer == S_OK)) << type;
      // For the solid mesh this needs Tetrahedron to be the first type tried. A refused plane type
      // before it would leave the mesh empty and the answer true.
      EXPECT_EQ(mesh->IsOnlyTetrahedral(), !isPlane && type == Mesh::Tetrahedron) << type;
    }
  }
}

TEST(Mesh, TellsWhatItWasGiven) {
  const MeshHolder mesh = MakeCube();
  EXPECT_EQ(TextOf(*mesh), "300\n"
                           "10: 0 0 0, 0 0.5\n11: 1 0 0, 0 -1\n12: 0 1 0, 0 2\n13: 1 1 0, 0 3\n"
                           "14: 0 0 1, 1 -1\n15: 1 0 1, 1 -1\n16: 0 1 1, 1 -1\n17: 1 1 1, 1 -1\n"
                           "0 0.25: 10 11 12 13;7 frozen 0.25: 10 11 12 13;8 0.25: 10 11 12 13 14;"
                           "9 0.25: 10 11 12 13 14 15;7 frozen 0.25: 10 11 12 13 14 15 16 17;3 frozen 0.25: 10 11;"
                           "4 0.25:;1 0.25: 10 11 12 13; 5 5;"
                           "21: 0 7 9;;22: 8;;\n31: 10;;\n41: 0 8; 1 2;\n51: 0; 6;\n");
  mesh->SetOriginBody(List({6, 5}));
  EXPECT_EQ(Values(mesh->GetOriginBodies()), std::vector({5, 6}));
  mesh->SetNodesOriginCell(31, List({12}));
  EXPECT_TRUE(mesh->IsOldCodeCalled());
  HyxRawCollint nodes = List({1, 2, 3});
  EXPECT_EQ(mesh->GetNodesLinkedToCellTag(31, nodes), S_OK);
  EXPECT_EQ(Values(nodes), std::vector({10, 12}));
  EXPECT_EQ(mesh->GetNodesLinkedToCellTag(32, nodes), E_FAIL);
  EXPECT_EQ(nodes.Size(), 0);

  HyxMathPoint centre;
  EXPECT_EQ(mesh->GetElementCOG(mesh->GetElementPosInList(8), centre), S_OK);
  // Pyramid 8 has the nodes 10 to 14, whose mean is (2/5, 2/5, 1/5). This isn't the centre of the
  // volume, which would have z = 0.25. The tolerance allows for rounding.
  EXPECT_LT(centre.DistanceTo({0.4, 0.4, 0.2}), 1e-15);
  // Scaling by 2 about (10, 0, 0) moves node 11, the second one of bar 3, from x = 1 to 10 + 2 *
  // (1 - 10) = -8.
  mesh->Transform(HyxMathTransformation({10, 0, 0}, 2));
  HyxListValHyxMathPoint points;
  EXPECT_EQ(mesh->GetElementNodeCoordinates(mesh->GetElementPosInList(3), points), S_OK);
  ASSERT_EQ(points.Size(), 2);
  EXPECT_EQ(points[2].DistanceTo({-8, 0, 0}), 0);
}

TEST(Mesh, TellsWhatItDoesNotHave) {
  const MeshHolder empty(Mesh::Create(3)), cube = MakeCube();
  HyxMathPoint point;
  float density = 7;
  bool hasDensity = true;
  EXPECT_EQ(empty->GetNodeId(1), 0);
  EXPECT_EQ(cube->GetNodeId(9), -1);
  EXPECT_EQ(empty->GetNodeDensityFromId(10, density, &hasDensity), E_FAIL);
  EXPECT_EQ(density, 7);
  EXPECT_FALSE(hasDensity);
  EXPECT_EQ(cube->GetNodeDensityFromId(99, density, &hasDensity), S_FALSE);
  EXPECT_EQ(density, -1);
  EXPECT_EQ(cube->GetNodePosInList(99), 0);
  EXPECT_EQ(cube->GetElementPosInList(99), 0);
  EXPECT_FALSE(cube->IsFrozenElement(99));
  // The cube has 8 nodes and 8 elements, so 9 is the first position past the end for both.
  for (const int position : {-1, 0, 9}) {
    SCOPED_TRACE(position);
    HyxRawCollint nodes;
    HyxListValHyxMathPoint points;
    EXPECT_EQ(cube->GetNodeCoordinates(position, point), E_FAIL);
    EXPECT_EQ(cube->GetNodeDensity(position, density, nullptr), E_FAIL);
    EXPECT_EQ(cube->GetElementCOG(position, point), E_FAIL);
    EXPECT_EQ(cube->GetElementNodeCoordinates(position, points), E_FAIL);
    // An identifier of 0 doesn't prove by itself that there is no element, since the cube has an
    // element 0.
    EXPECT_EQ(cube->GetIdElementWithNodes(position, nodes), 0);
    EXPECT_EQ(cube->GetElementId(position), 0);
  }
}

TEST(Mesh, ComesBackFromAStream) {
  const MeshHolder cube = MakeCube(), plane(Mesh::Create(2)), empty(Mesh::Create(2));
  // A default-constructed engine has a fixed seed, and no call below takes two draws as separate
  // arguments, so each run builds the same mesh.
  std::mt19937 random;
  const auto below = [&](int bound) { return static_cast<int>(random() % bound); };
  for (int call = 0; call < 50; ++call) {
    const int count = below(5), start = below(400);
    const int ids[4] = {below(99), below(99), below(99), below(99)}, nodes[16] = {start, start + 1, below(400)};
    const float values[12] = {0.1F, static_cast<float>(below(1000))};
    plane->AddNodes(std::min(count, 4), start, values, below(2) ? values : nullptr);
    plane->AddElements(std::min(count, 4), below(3) ? Mesh::Triangle : Mesh::Quadrangle, ids, nodes, values);
    plane->SetElementsFrozen(List({below(99)}));
  }
  plane->SetNodesOriginCell(5, List({}));
  for (const Mesh* mesh : {cube.get(), plane.get(), empty.get()}) {
    const MeshHolder read(Mesh::Create(mesh->GetModelDimension()));
    Read(*read, BytesOf(*mesh));
    EXPECT_EQ(TextOf(*read), TextOf(*mesh));
    // The records are compared too, because they may differ in something that the text doesn't
    // show.
    EXPECT_EQ(BytesOf(*read), BytesOf(*mesh));
  }
}

TEST(Mesh, NodesMayHaveTheHighestIdentifierAndNoneBeyondIt) {
  constexpr int highest = std::numeric_limits<int>::max();
  const MeshHolder mesh(Mesh::Create(3)), read(Mesh::Create(3));
  const float coordinates[6] = {1, 2, 3, 4, 5, 6};
  // Takes the identifiers highest - 1 and highest. The next call would need highest + 1, which an
  // int can't hold.
  mesh->AddNodes(2, highest - 1, coordinates, nullptr);
  EXPECT_EQ(ErrorOf([&] { mesh->AddNodes(2, highest, coordinates, nullptr); }), "HyxTalvexInputError");
  EXPECT_EQ(mesh->GetNbNodes(), 2);
  Read(*read, BytesOf(*mesh));
  EXPECT_EQ(TextOf(*read), TextOf(*mesh));
}

// A tetrahedron and a bar as each version has written them.
TEST(Mesh, ReadsTheRecordsOfAllVersions) {
  for (unsigned version = 0; version <= 7; ++version) {
    SCOPED_TRACE(version);
    HyxMathStream stream(new HyxMathStreamImpl);
    const auto write = [&](std::initializer_list<int> numbers) {
      stream.WriteLong(std::data(numbers), static_cast<int>(numbers.size()));
    };
    stream.WriteULong(version);
    if (version >= 3) stream.WriteShort(short(3));
    // Nodes 6 - 1 = 5 and 9 - 1 = 8 are the ones with a density. This tells a given -1 from none:
    // nodes 6 and 8 both hold -1, but just node 8 answers S_OK. In versions 1 to 3, -1 itself
    // means none.
    if (version >= 4) write({2, /* identifiers + 1 */ 6, 9});
    // The two groups start at 5 and 8 and have 3 and 1 nodes, which makes the nodes 5, 6, 7 and 8.
    write({4, 5, /* groups */ 2, 5, 8, 3, 1});
    const float coordinates[] = {0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1};
    stream.WriteFloat(coordinates, 12);
    const float densities[] = {2, -1, -1, version < 4 ? 3.0F : -1};
    if (version >= 1) stream.WriteFloat(densities, 4);
    write({2, /* frozen */ 1, /* groups */ 2, 1, 1, /* nodes of each */ 4, 2});
    const float density = 0.5F;
    write({40, 5, 6, 7, 8});
    stream.WriteFloat(density);
    write({41, 5, 6});
    stream.WriteFloat(density);
    write({41});
    if (version >= 2) write({1, 60, /* cells of elements */ 1, 61, 1, 40, /* of nodes */ 1, 62, 2, 5, 6});
    if (version >= 5) write({/* faces */ 1, 63, 1, 40, 1, 2, /* edges */ 0});
    if (version >= 6) stream.WriteBoolean(0);

    const MeshHolder mesh(Mesh::Create(3));
    stream.Reset();
    if (version == 7) {
      EXPECT_EQ(ErrorOf([&] { mesh->UnStream(stream); }), "HyxTalvexInternalError");
      continue;
    }
    mesh->UnStream(stream);
    EXPECT_EQ(stream.GetCurrentPosition(), stream.GetLength());
    const std::string first = version >= 1 ? "0 2" : "1 -1", last = version == 0  ? "1 -1"
                                                                    : version < 4 ? "0 3"
                                                                                  : "0 -1";
    // Versions 2 to 5 have cells of nodes but no boolean, and are read as if old code had been
    // called. In version 6 the boolean decides.
    const bool isOldCodeCalled = version >= 2 && version < 6;
    EXPECT_EQ(TextOf(*mesh),
              (isOldCodeCalled ? "301\n" : "300\n") + ("5: 0 0 0, " + first) +
                  "\n6: 1 0 0, 1 -1\n7: 0 1 0, 1 -1\n8: 0 0 1, " + last + "\n40 0.5: 5 6 7 8;41 frozen 0.5: 5 6;" +
                  (version >= 2 ? " 60;61: 40;;\n62: 5 6;;\n" : ";\n\n") + (version >= 5 ? "63: 40; 2;\n\n" : "\n\n"));
  }
}

TEST(Mesh, SurvivesDamagedRecords) {
  const MeshHolder mesh = MakeCube(), read = MakeCube();
  const std::string before = TextOf(*read), bytes = BytesOf(*mesh);
  // Cuts the record at each length from 0 to one byte less than whole. A read that fails must
  // leave the former content of the mesh as it was.
  for (size_t length = 0; length < bytes.size(); ++length) {
    EXPECT_EQ(ErrorOf([&] { Read(*read, bytes.substr(0, length)); }), "HyxMathStreamError") << length;
    ASSERT_EQ(TextOf(*read), before) << length;
  }
  int refused = 0;
  // The version takes the first 4 bytes and is left alone, since a wrong one can raise another
  // error, as version 7 does. The step is one byte, so the value also lands across the borders of
  // fields; memcpy needs no alignment.
  for (size_t place = 4; place + sizeof(int) <= bytes.size(); ++place) {
    for (const int value : {-1, 0, 1, 5, 1 << 20, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()}) {
      std::string damaged = bytes;
      std::memcpy(&damaged[place], &value, sizeof value);
      const MeshHolder target(Mesh::Create(3));
      HyxMathStream stream(new HyxMathStreamImpl(damaged.data(), damaged.size()));
      const std::string error = ErrorOf([&] { target->UnStream(stream); });
      // Some damage yields another readable record, for instance one with a changed coordinate.
      if (error == "none") continue;
      ++refused;
      ASSERT_EQ(error, "HyxMathStreamError") << place << ' ' << value;
      ASSERT_EQ(target->GetNbNodes(), 0) << place << ' ' << value;
    }
  }
  EXPECT_GT(refused, 100);
}
