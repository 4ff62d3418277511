// The bits of the geometry utilities. A function of the test stands for their library.
#include "HyxGetFunctionAddress.h"
#include "HyxQelStreamQelImpl.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>

namespace {

typedef unsigned long long u64;
constexpr short bodyPart = HyxStreamedType::Vertex, edgeCurve = HyxStreamedType::IntCurve;

struct GeomUtil : testing::Test {
  GeomUtil() {
    engine.ActivateGeomUtil();
    // The vector is static because a plain library function has no fixture to write to. Without
    // this line the bytes of an earlier test could pass for new ones.
    checked = {};
  }
  ~GeomUtil() override {
    // Declared functions outlive the fixture, so a null pointer takes each one back. Otherwise the
    // test without the library would still find one.
    HyxDeclareFunction("QelGeometryUtilities", "CheckQelGeometryUtilities", nullptr);
    HyxDeclareFunction("QelGeometryUtilities", "QelGeometryUtilities", nullptr);
  }

  // Has the engine read three objects.
  void Load() {
    // The types have to agree with those registered below: tag 2 is the curve, tags 1 and 3 are
    // vertices.
    for (const unsigned tag : {1, 2, 3}) engine.MappingBufferIndexWithTag(tag == 2 ? edgeCurve : bodyPart, tag);
    engine.AllocateGeomUtilBuffer();
    engine.RegisterGeomUtil(bodyPart, 0xF2, 1);   // 0x2F in six bits
    engine.RegisterGeomUtil(edgeCurve, 0xB7, 2);
    engine.RegisterGeomUtil(bodyPart, 0x10, 3);
    engine.FinalizeGeomUtilBuffer(model.container);
  }

  static int Check(const unsigned char* bits, u64 count, u64) {
    // The count is in bits. Here 6 + 4 + 6 make 16, and (16 + 7) / 8 gives 2 bytes.
    checked.assign(bits, bits + (count + 7) / 8);
    return 0;
  }
  // Answers what it has been given.
  static int Renew(u64 count, u64&, unsigned char*&, u64, int, u64& newCount) {
    newCount = count;
    return 0;
  }

  static inline std::vector<unsigned char> checked;
  Model model;
  HyxQelStream stream;
  HyxQelStreamQelImpl& engine = stream.GetEngine();
};

}

TEST_F(GeomUtil, AreCollectedOneBehindTheOtherAndCheckedByTheirLibrary) {
  HyxDeclareFunction("QelGeometryUtilities", "CheckQelGeometryUtilities", reinterpret_cast<LibraryFunction>(Check));
  Load();
  EXPECT_EQ(checked, (std::vector<unsigned char>{0xEF, 0x06}));   // 101111, 1011, 000001, from the lowest bit up
  EXPECT_EQ(engine.GetAuthenticatedMode(), 1);
}

TEST_F(GeomUtil, WithoutTheirLibraryTheModelIsDoubtful) {
  Load();
  EXPECT_EQ(engine.GetAuthenticatedMode(), 128);
}

TEST_F(GeomUtil, ASavePutsThemIntoTheBytesOfItsObjects) {
  HyxDeclareFunction("QelGeometryUtilities", "QelGeometryUtilities", reinterpret_cast<LibraryFunction>(Renew));
  Load();
  for (const short type : {bodyPart, edgeCurve}) {
    engine.RegisterGeomUtil(type);
    // The curve owns only the upper half of its byte: 0x07 is written, its four bits 1011 are put
    // above the 7, and 0xB7 comes out.
    stream.WriteUChar(type == bodyPart ? 0x00 : 0x07);
  }
  engine.InitializeGeomUtilBuffer(model.container);
  unsigned char bytes[2];
  engine.ReadDataAt(0, bytes, 2);
  EXPECT_EQ(bytes[0], 0xF2);
  EXPECT_EQ(bytes[1], 0xB7);
}
