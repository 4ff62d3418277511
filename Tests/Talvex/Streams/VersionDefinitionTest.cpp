#include "HyxQelStreamVersion.h"
#include "HyxQelVersionDefinition.h"
#include "HyxTalvexError.h"
#include "Talvex/Capture.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>

namespace {

typedef HyxQelVersionDefinition Version;

HyxBaseUnknown* CreateNothing(HyxQelContainer*) { return nullptr; }
void WriteNothing(HyxQelObject&, HyxQelStream&) {}
void ReadNothing(HyxQelObject&, HyxListPtrHyxIQelObject&, HyxQelStream&) {}
void CorrectNothing(HyxQelObject&) {}

// Registrations last as long as the process: each call answers another type, which no library has.
short UnusedType() {
  static short last = 810;
  ++last;
  return last;
}

}

TEST(VersionDefinition, ExistsForTheVersionsOfTheLayoutOnly) {
  EXPECT_EQ(Version::GetCurrent()->GetVersionNumber(), HyxQelStreamVersionOfHyxPartSaved());
  EXPECT_TRUE(Version::QueryVersionDefinition(HyxQelStreamVersionOfHyxPartSaved())->IsCurrent());
  EXPECT_FALSE(Version::QueryVersionDefinition(Version::Oldest)->IsCurrent());
  for (const int number : {-1, 999, 5000}) EXPECT_FALSE(Version::QueryVersionDefinition(number)) << number;
}

TEST(VersionDefinition, LoadsTheLibraryOfObjectTypesWhenItIsAskedForOne) {
  const Version* const oldest = Version::QueryVersionDefinition(Version::Oldest);
  for (const auto& [type, exists] : {std::pair<short, int>{10, 1}, {1, 1}, {0, 0}, {-1, 0}, {899, 0}, {902, 0}}) {
    Version::Creator creator = CreateNothing;
    EXPECT_EQ(oldest->GetConstructor(type, creator), exists) << type;
    EXPECT_EQ(creator != nullptr, exists) << type;
  }
}

TEST(VersionDefinition, HandsATypeAndItsCreatorOnToNewerOnesButNotItsFunctions) {
  const short type = UnusedType();
  Version* const first = Version::CreateIfNecessary(1668);
  first->RegisterConstructor(type, CreateNothing);
  first->RegisterStreaming(type, WriteNothing);
  first->RegisterUnstreaming(type, ReadNothing);
  first->RegisterCorrection(type, CorrectNothing);
  for (const auto& [number, exists, hasFunctions] :
       {std::tuple{Version::Oldest, 0, false}, {1668, 1, true}, {1700, 1, false}}) {
    SCOPED_TRACE(number);
    const Version* const version = Version::QueryVersionDefinition(number);
    Version::Creator create;
    Version::StreamFct write;
    Version::UnstreamFct read;
    int needsCorrection;
    EXPECT_EQ(version->GetConstructor(type, create), exists);
    EXPECT_EQ(version->GetStreaming(type, write), exists);
    EXPECT_EQ(version->GetUnstreaming(type, read, needsCorrection), exists);
    EXPECT_EQ(create, exists ? CreateNothing : nullptr);
    EXPECT_EQ(write, hasFunctions ? WriteNothing : nullptr);
    EXPECT_EQ(read, hasFunctions ? ReadNothing : nullptr);
    EXPECT_EQ(needsCorrection, hasFunctions);
  }
}

TEST(VersionDefinition, RefusesRegistrationsThatContradictEarlierOnes) {
  constexpr unsigned unknown = HyxTalvexInternalError::UnknownObjectType;
  const short type = UnusedType();
  Version* const older = Version::CreateIfNecessary(Version::Oldest);
  Version* const newer = Version::CreateIfNecessary(1700);
  newer->RegisterConstructor(type, CreateNothing);
  newer->RegisterStreaming(type, WriteNothing);
  const Capture quiet(HyxQelOutput::GetErr());
  EXPECT_EQ(KeyOf([&] { older->RegisterType(type); }), unknown);
  EXPECT_EQ(KeyOf([&] { newer->RegisterConstructor(type, CreateNothing); }), unknown);
  EXPECT_EQ(KeyOf([&] { newer->RegisterStreaming(Version::LastType + 1, WriteNothing); }), unknown);
  EXPECT_EQ(KeyOf([&] { newer->RegisterStreaming(type, WriteNothing); }), 1516u)
      << "HyxQelTypeMigration::SecondFunctionError";
  EXPECT_EQ(KeyOf([&] { newer->RegisterUnstreaming(type, nullptr); }), 1515u)
      << "HyxQelTypeMigration::NullFunctionError";
}
