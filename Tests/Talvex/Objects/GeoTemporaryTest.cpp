/*
 * Checks which temporaries a purge asks and which it ends. New temporaries join a ring that owns a
 * reference to each, and the purge goes through it in order of creation. The test class appends
 * its name to one static string when asked and to another when it ends, so both orders can be
 * compared. As the ring and the strings outlive a test, each test has to leave nothing behind. The
 * last test has temporaries created through the services for part documents.
 */
#include "HyxGeoTemporary.h"
#include "HyxMathTransformation.h"
#include "HyxQelExtensionsForPart.h"
#include "HyxSoftwareConfiguration.h"
#include "Talvex/Model.h"
#include "Talvex/WithSetting.h"
#include <gtest/gtest.h>

namespace {

// Writes its name when the purge asks whether it is unused, and may hold others.
struct Temporary : HyxGeoTemporary {
  explicit Temporary(std::string name, unsigned char isUnused = 1) : name(name), isUnused(isUnused) {}
  // Leaves `held` empty, so a copy never keeps alive what the original holds.
  Temporary(const Temporary& other) : HyxGeoTemporary(other), name(other.name), isUnused(other.isUnused) {}
  void operator=(const Temporary& other) { HyxGeoTemporary::operator=(other); }
  ~Temporary() override { ended += name; }
  unsigned char IsUnused() override {
    asked += name;
    return isUnused;
  }

  std::string name;
  unsigned char isUnused;
  std::vector<HyxKept<Temporary>> held;

  static inline std::string asked, ended;
};

// The objects that were asked and those that ended, in order.
std::pair<std::string, std::string> Purge() {
  Temporary::ended.clear();   // what has ended outside a purge, such as in an earlier test
  HyxGeoTemporary::RemoveAllUnusedGeoTemporary();
  // Takes both texts and empties them, so that the next purge starts anew.
  return {std::exchange(Temporary::asked, {}), std::exchange(Temporary::ended, {})};
}
using Purged = std::pair<std::string, std::string>;

struct IdleDocuments : HyxQelExtensionsForPart {
  HYX_PART_SERVICES(HYX_BRIDGE_NEUTRAL)
};
struct Documents : IdleDocuments {
  HRESULT DoCreate(HyxSoftwareConfiguration*, HyxBaseUnknown*, HyxGeometry* shown, const HyxMathTransformation&,
                   HyxGeoTemporary*& created, unsigned char option) override {
    geometry = shown;
    created = new Temporary("a");
    // Returning the option shows the test that it has arrived here.
    return option;
  }
  HyxGeometry* geometry = nullptr;
};

}

TEST(GeoTemporary, APurgeEndsWhatIsUnused) {
  EXPECT_EQ(Purge(), Purged());
  auto* const a = new Temporary("a");
  auto* const b = new Temporary("b", 0);
  const HyxKept<Temporary> c(new Temporary("c"));
  c->AddRef();   // for the ring, as `c` holds one itself
  EXPECT_EQ(b->GetTempoTag(), a->GetTempoTag() + 1);
  EXPECT_EQ(c->GetTemporaryTag(), b->GetTempoTag() + 1);
  // Only "a" ends: "b" is still in use, and "c" loses the ring's reference but is held by `c`. It
  // has left the ring, so the next purge asks just "b".
  EXPECT_EQ(Purge(), Purged("abc", "a"));
  b->isUnused = 1;
  EXPECT_EQ(Purge(), Purged("b", "b"));
}

TEST(GeoTemporary, APurgeAsksOnlyThoseThatOthersHaveNotTakenAlong) {
  const struct {
    const char* name;
    unsigned char isFirstUnused;
    size_t holder;
    std::vector<size_t> held;
    Purged due, rest;
  } cases[] = {
      {"those behind it", 0, 1, {2, 3}, {"abe", "bcde"}, {"a", "a"}},
      {"the last ones", 0, 2, {3, 4}, {"abc", "bcde"}, {"a", "a"}},
      {"one before it", 0, 2, {0}, {"abcde", "bcade"}, {}},
      {"the next, which has become the first", 1, 0, {1}, {"a", "ab"}, {"cde", "cde"}},
  };
  for (const auto& [name, isFirstUnused, holder, held, due, rest] : cases) {
    SCOPED_TRACE(name);
    std::vector<Temporary*> all;
    for (const char* letter : {"a", "b", "c", "d", "e"}) all.push_back(new Temporary(letter));
    all[0]->isUnused = isFirstUnused;
    // The holder takes over the temporary's only reference, so both end together. In the first
    // case "b" takes "c" and "d" along, and the purge must go on with "e" without touching them.
    for (const size_t i : held) all[holder]->held.emplace_back(all[i]);
    EXPECT_EQ(Purge(), due);
    // Only where the second purge is due to ask "a" does it still exist; elsewhere this pointer is
    // dangling.
    if (rest.first == "a") all[0]->isUnused = 1;
    EXPECT_EQ(Purge(), rest);
  }
}

TEST(GeoTemporary, ACopyHasItsOwnPlace) {
  const HyxKept<Temporary> original(new Temporary("a", 0));
  const HyxKept<Temporary> copy(new Temporary(*original));
  EXPECT_EQ(copy->GetTempoTag(), original->GetTempoTag() + 1);
  *copy = *original;
  // Assignment must not copy the tag, or two temporaries would share one.
  EXPECT_EQ(copy->GetTempoTag(), original->GetTempoTag() + 1);
  EXPECT_EQ(Purge(), Purged("aa", ""));
}

TEST(GeoTemporary, IsMadeByTheLibraryOfPartDocuments) {
  const Model model;
  const HyxKept<HyxSoftwareConfiguration> configuration(HyxCreateSoftwareConfiguration(HyxNewestRules));
  const auto create = [&](HyxGeometry* geometry, HyxGeoTemporary*& result) {
    return HyxGeoTemporary::Create(configuration.get(), nullptr, geometry, {{}, {1, 2, 3}}, result, 5);
  };
  HyxCartesianPoint* const point = model.factory->CreateCartesianPoint(1, 2, 3);
  HyxGeoTemporary* result = nullptr;
  EXPECT_EQ(create(point, result), E_FAIL);
  EXPECT_EQ(ErrorOf([&] { create(nullptr, result); }), "HyxFatalError");

  Documents documents;
  EXPECT_EQ(create(point, result), 5);
  EXPECT_EQ(documents.geometry, point);
  // It is unused, yet doesn't end, as the caller owns a reference of its own until the release
  // below.
  EXPECT_EQ(Purge(), Purged("a", ""));
  result->Release();
  EXPECT_EQ(std::exchange(Temporary::ended, {}), "a");

  // With the setting at 0 the caller gets no reference, so the purge ends the result and the
  // pointer must not be used afterwards.
  const WithSetting former(&HyxSettings::NEW_TEMPORARYGEO, 0);
  create(point, result);
  EXPECT_EQ(Purge(), Purged("a", "a"));
}
