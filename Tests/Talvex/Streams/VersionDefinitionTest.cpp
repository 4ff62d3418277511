/*
 * Checks how versions of streams are found by number and by label, and what their definitions
 * answer about object types. A type registered for one version is known to newer ones as well, so
 * the tests that register take a type of their own from UnusedType. Labels are changed through
 * settings in a new process, which leaves the definitions of this one as they are.
 */
#include "HyxQelStreamVersion.h"
#include "HyxQelVersions.h"
#include "HyxTalvexError.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"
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
  // Raised before it is returned, so the first answer is 811.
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

// A damaged byte of a stream must not turn its label into that of another version. At the eleventh byte the label of
// 1112 has a letter that changes, and so that byte doesn't count.
TEST(VersionDefinition, IsFoundByItsLabelWhichNoDamagedByteTurnsIntoAnother) {
  // Without room for the numbers the function just returns how many there are; the second call
  // fills a list of that size.
  std::vector<int> numbers(HyxQelStreamVersionsAvailable(0, nullptr));
  HyxQelStreamVersionsAvailable(static_cast<int>(numbers.size()), numbers.data());
  constexpr size_t letter = 10;
  for (const int number : numbers) {
    const std::string label = Version::QueryVersionDefinition(number)->GetIdentifier();
    EXPECT_EQ(Version::QueryVersionDefinition(label.c_str()), Version::QueryVersionDefinition(number)) << label;
    // Characters 8 to 10 read CSA for 1112 alone, and the last of them is the byte left out of the
    // comparison below.
    EXPECT_EQ(label.substr(8, 3) == "CSA", number == 1112) << label;
    for (const int other : numbers) {
      if (other == number) continue;
      const std::string_view another = Version::QueryVersionDefinition(other)->GetIdentifier();
      size_t differences = 0;
      for (size_t i = 0; i < std::min(label.size(), another.size()); ++i)
        differences += i != letter && label[i] != another[i];
      // With two differences, one damaged byte can remove one of them but not both. Just the
      // length that both labels share is compared.
      EXPECT_GE(differences, 2u) << label << " and " << another;
    }
  }
  // Version 1718 exists, but its number in this form is not the whole label.
  EXPECT_EQ(Version::QueryVersionDefinition("Qel-1718"), nullptr);
  EXPECT_EQ(HyxQelVersionEra50::GetDefinition(), Version::QueryVersionDefinition(1718));
  EXPECT_EQ(HyxQelVersionEra25::GetDefinition(), nullptr) << "streams have no version 1121";
}

TEST(VersionDefinition, TakesAnUnofficialLabelFromTheSettings) {
  const std::string longStart(200, 'x');
  InNewProcess({{"HyxQelDebug", "1"}, {"QelVersionUnofficialAuthorized", longStart.c_str()}}, [&] {
    const std::string end = " Qel-1720 Era51 prototype";
    // The start taken from the settings is cut and the rest is kept: end has 25 characters, so 94
    // - 25 = 69 of the 200 x remain.
    EXPECT_EQ(HyxQelVersionEra51::GetDefinition()->GetIdentifier(), longStart.substr(0, 94 - end.size()) + end);
  });
  // Naming a version moves the start to that one: 1700 gets it, while 1704 keeps its own label.
  InNewProcess({{"HyxQelDebug", "1"}, {"QelVersionUnofficialAuthorized", "HyxBackYbo"}, {"HyxQelVersion", "Qel-1700"}},
               [] {
                 EXPECT_STREQ(HyxQelVersionEra44::GetDefinition()->GetIdentifier(), "HyxBackYboQel-1700 prototype");
                 EXPECT_STREQ(HyxQelVersionEra45::GetDefinition()->GetIdentifier(), "Qel-1704 Era45");
               });
}

TEST(VersionDefinition, LoadsTheLibraryOfObjectTypesWhenItIsAskedForOne) {
  const Version* const oldest = Version::QueryVersionDefinition(Version::Oldest);
  for (const auto& [type, exists] : {std::pair<short, int>{10, 1}, {1, 1}, {0, 0}, {-1, 0}, {899, 0}, {902, 0}}) {
    // Begins as a function, so that a missing type is seen to set it to null.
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
  // Registered at 1668, the type is unknown to the oldest version. At 1700 the three queries
  // answer 1, but the functions come back null, so a caller has to look at the pointer as well as
  // at the answer.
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
  // The type already begins at 1700. An older version would hand it on to that one too, which is
  // the contradiction.
  EXPECT_EQ(KeyOf([&] { older->RegisterType(type); }), unknown);
  EXPECT_EQ(KeyOf([&] { newer->RegisterConstructor(type, CreateNothing); }), unknown);
  EXPECT_EQ(KeyOf([&] { newer->RegisterStreaming(Version::LastType + 1, WriteNothing); }), unknown);
  // Registering the same function again is refused just like a different one.
  EXPECT_EQ(KeyOf([&] { newer->RegisterStreaming(type, WriteNothing); }), 1516u)
      << "HyxQelTypeMigration::SecondFunctionError";
  EXPECT_EQ(KeyOf([&] { newer->RegisterUnstreaming(type, nullptr); }), 1515u)
      << "HyxQelTypeMigration::NullFunctionError";
}
