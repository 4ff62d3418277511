// The bits of the geometry utilities on their way through a file. Functions of the test stand for their library.
#include "HyxGetFunctionAddress.h"
#include "HyxQelStreamVersion.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/WholeModel.h"

namespace {

typedef unsigned long long u64;

// Holds the first byte that Check was last given, or 0xFF if the count was not 4. The test sets it
// to 0xEE beforehand, so a Check that was not called shows as well.
unsigned char checked = 0;
int Check(const unsigned char* bits, u64 count, u64) {
  checked = count == 4 ? bits[0] : 0xFF;
  return 0;
}

// Hands the caller a new one-byte block and keeps no pointer to it. The count goes back unchanged,
// and the 0x0B is what Check must see after the load.
int Renew(u64 count, u64& size, unsigned char*& bits, u64, int, u64& newCount) {
  size = 1;
  bits = new unsigned char[1]{0x0B};
  newCount = count;
  return 0;
}

// The library, while it lives.
struct Library {
  Library() { Offer(reinterpret_cast<LibraryFunction>(Renew), reinterpret_cast<LibraryFunction>(Check)); }
  ~Library() { Offer(nullptr, nullptr); }
  static void Offer(LibraryFunction renew, LibraryFunction check) {
    HyxDeclareFunction("QelGeometryUtilities", "QelGeometryUtilities", renew);
    HyxDeclareFunction("QelGeometryUtilities", "CheckQelGeometryUtilities", check);
  }
};

}

TEST(UtilityBits, AreRenewedByASaveAndCheckedByALoad) {
  const Library library;
  Model model;
  Creator::GetFactoryProtectedInterface(model.factory)
      ->CreateSimCurve(model.factory->CreateLine(HyxMathO, HyxMathPoint(1, 0, 0)));
  HyxQelStreamQelImpl::KeepExplicitObjects(*model.container);

  constexpr unsigned char notAsked = 0xEE;
  const std::pair<int, unsigned char> cases[] = {{HyxQelStreamVersionOfNQelSaved(), 0x0B}, {1704, notAsked}};
  for (const auto& [version, expected] : cases) {
    SCOPED_TRACE(version);
    // The variable outlives a round: without this, the 0x0B of the first version would still stand
    // there at 1704, where Check must not be called.
    checked = notAsked;
    HyxQelStream stream;
    stream.GetEngine().ActivateGeomUtil();
    stream.GetEngine().Serialize_QelGeom(stream, version, model.shared);
    stream.GetImpl()->Reset();
    Model loaded;
    stream.GetEngine().Unserialize_QelGeom(stream, Full, loaded.shared);
    EXPECT_EQ(checked, expected);
  }
}
