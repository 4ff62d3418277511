// Attributes of classes that can't be read, what a user may ask for them, and what the test harness hears of them.
#include "../../../Talvex/HyxQelStreamImpl.m/Attributes/HyxQelAttributePurify.h"
#include "HyxAttributeLastChance.h"
#include "HyxHashDico.h"
#include "HyxMathDebug.h"
#include "HyxQelAttributeBlackBox.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamList.h"
#include "HyxQelTare.h"
#include "HyxQelVersionDefinition.h"
#include "HyxStoTagLinksAttr.h"
#include "Talvex/Attributes/AttributeBytes.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/Model.h"
#include "Talvex/WithSetting.h"
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

namespace {

// Asking twice for the same domain, name and version answers the same definition, which needs no
// class behind it.
const HyxQelAttributeDef* Stored(const char* domain, const char* name, int version) {
  const HyxQelAttributeDef* definition;
  HyxQelAttributeBlackBox::SearchAttributeDef(domain, name, version, definition);
  return definition;
}

// The definition must be one without a readable class, as from Stored: for a class that can be
// created, CreateForDefinition answers null and UnstreamBox would have no object.
std::unique_ptr<HyxQelAttributeBlackBox> BoxOf(const HyxQelAttributeDef* stored, std::string bytes) {
  std::unique_ptr<HyxQelAttributeBlackBox> box(HyxQelAttributeBlackBox::CreateForDefinition(stored, {}));
  HyxQelStream stream(bytes.data(), bytes.size());
  box->UnstreamBox(stream, static_cast<unsigned>(bytes.size()));
  return box;
}

// A new, empty folder.
std::filesystem::path EmptyFolder(const char* name) {
  // Leftovers of an earlier run are removed first, since the folder's name is the same each time.
  const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / name;
  std::filesystem::remove_all(folder);
  std::filesystem::create_directories(folder);
  return folder;
}

}

TEST(BlackBox, StandsForTheStoredClassInItsVersion) {
  const HyxQelAttributeDef* const first = Stored("Attic", "Chest", 1);
  EXPECT_EQ(Stored("Attic", "Chest", 1), first);
  EXPECT_NE(Stored("Attic", "Chest", 2), first);
  // Without a creator no object of the class itself can be made, which is why a box stands in for
  // it.
  EXPECT_EQ(first->GetAttrId()->GetCreator(), nullptr);
  EXPECT_FALSE(first->IsPersistent());

  const auto box = BoxOf(first, "x");
  Capture dump(HyxQelOutput::GetOut());
  box->Dump(HyxQelOutput::GetOut());
  EXPECT_TRUE(dump.Take().ends_with("   Black box of Class=Chest App=Attic Version=1\n"));
  const HyxQelAttributeDef* found;
  box->FindDef(found);
  EXPECT_EQ(found, first);
  // A box that never got a definition writes null over the one found before.
  HyxQelAttributeBlackBox().FindDef(found);
  EXPECT_EQ(found, nullptr);
  // This class is linked in, so it is no case for a black box.
  EXPECT_EQ(HyxQelAttributeBlackBox::CreateForDefinition(HyxQelTare().GetAttributeDef(), {}), nullptr);
}

TEST(BlackBox, WritesItsBytesBackUnchanged) {
  const HyxQelAttributeDef* const stored = Stored("Attic", "Chest", 1);
  // The length of 3 keeps the zero byte, at which the plain literal would end.
  for (const std::string& bytes : {std::string(), std::string("\0a\xFF", 3), std::string(100000, 'x')}) {
    const auto box = BoxOf(stored, bytes);
    const HyxQelAttributeBlackBox copy(*box);
    EXPECT_EQ(BytesOf(*box), bytes);
    EXPECT_EQ(BytesOf(copy), bytes);
    EXPECT_TRUE(*box == copy);
  }
  HyxQelAttributeBlackBox empty;
  // No bytes read is not the same as zero bytes read: the box filled with an empty string above
  // can be streamed, while this one is fatal.
  EXPECT_EQ(ErrorOf([&] { BytesOf(empty); }), "HyxFatalError");
  HyxQelStream shortStream;
  // The stream has nothing in it, so the demand for 0xFFFFFFFF bytes must end in an error.
  EXPECT_EQ(ErrorOf([&] { empty.UnstreamBox(shortStream, 0xFFFFFFFF); }), "HyxMathStreamError");
}

TEST(BlackBox, EqualsOneWithTheSameBytesOfTheSameClass) {
  const auto box = BoxOf(Stored("Attic", "Chest", 1), "abc");
  // The version doesn't count for equality; the bytes, the class name and the domain do.
  EXPECT_TRUE(*box == *BoxOf(Stored("Attic", "Chest", 2), "abc"));
  EXPECT_FALSE(*box == *BoxOf(Stored("Attic", "Chest", 1), "abd"));
  EXPECT_FALSE(*box == *BoxOf(Stored("Attic", "Trunk", 1), "abc"));
  EXPECT_FALSE(*box == *BoxOf(Stored("Cellar", "Chest", 1), "abc"));
  // Turned into a box that has read nothing, it differs from one that has read zero bytes.
  HyxQelAttributeBlackBox unread(*box);
  unread = HyxQelAttributeBlackBox();
  unread.SetDef(1);
  EXPECT_FALSE(*BoxOf(Stored("Attic", "Chest", 1), "") == unread);
}

// A header is read, resolved and written again. An unknown code or label falls back to version
// 999, the same as a header that was never set, so the answer of ResolveVersion has to tell the
// two apart, and the bytes read must still be written back unchanged.
TEST(GreyBoxHeader, KeepsItsVersionAlsoWhenItIsUnknown) {
  const auto bytesOf = [](const HyxQelGreyBoxHeader& header) {
    HyxQelStream stream;
    header.Write(stream);
    return BytesOf(stream);
  };
  const auto read = [](std::string bytes) {
    HyxQelStream stream(bytes.data(), bytes.size());
    HyxQelGreyBoxHeader header;
    header.Read(stream);
    return header;
  };
  const std::string flags(8, '\5'), native("\6\0\0\0Era66", 9), newer("\6\0\0\0Era99", 9);
  const std::string current = bytesOf(HyxQelGreyBoxHeader({1718, 0x1000}));
  EXPECT_NE(current.find(HyxQelVersionDefinition::QueryVersionDefinition(1718)->GetIdentifier()), std::string::npos);
  const struct {
    const char* name;
    std::string bytes;
    bool isKnown;
    int version;
  } cases[] = {
      {"current", current, true, 1718},
      {"not set", bytesOf(HyxQelGreyBoxHeader()), true, 999},
      {"code", native + "\4" + flags, true, 1003},
      {"newer code", native + "\xC8" + flags, false, 999},
      {"newer label", newer + flags, false, 999},
  };
  for (const auto& [name, bytes, isKnown, version] : cases) {
    SCOPED_TRACE(name);
    HyxQelGreyBoxHeader header = read(bytes);
    EXPECT_EQ(header.ResolveVersion(), isKnown);
    EXPECT_EQ(header.version, version);
    EXPECT_EQ(bytesOf(header), bytes);
  }
  EXPECT_EQ(read(current).flags, 0x1000u);
}

TEST(AttributePolicy, ComesFromTheFileOnRead) {
  const std::filesystem::path folder = EmptyFolder("LastChance");
  // Three of the six lines enter the table. The first names two policies and counts as Delete, the
  // second has a space before its = and gives its class no policy, and the last counts although no
  // line end follows it.
  std::ofstream(folder / "OnRead.txt") << "HyxQelDefTareAttribute.HyxQelTare.1=BlackBox or Delete\n"
                                          "HyxQelDefStreamListAttribute.HyxQelStreamList.1 =Forbidden\n"
                                          "Attic.Chest.1=\n"
                                          "Attic.Chest.2=maybe\n"
                                          "no policy\n"
                                          "HyxStoTagLinksAttrId.HyxStoTagLinksAttr.1=BlackBox";
  InNewProcess({{"HyxQelStreamAttributeLastChance", folder.c_str()}}, [&] {
    HyxUnicodeString path;
    const HyxHashDico* table;
    EXPECT_TRUE(GetAttributeLastChancePolicy(&path, &table));
    EXPECT_EQ(path, folder.c_str());
    EXPECT_EQ(table->Size(), 3);
    EXPECT_EQ(GetAttributeLastChance(*HyxQelTare::GetId()), HyxAttributeDelete);
    EXPECT_EQ(GetAttributeLastChance(*HyxQelStreamList::GetId()), HyxAttributeNoPolicy);
    EXPECT_TRUE(HyxStoTagLinksAttr().GetAttributeDef()->IsForcedBlackBox());
    EXPECT_FALSE(HyxQelTare().GetAttributeDef()->IsForcedBlackBox());
    EXPECT_FALSE(IsAttributeLastChanceNoSave());
  });
  // The variable may hold this word in place of a folder; then there is no policy table to ask
  // for.
  InNewProcess({{"HyxQelStreamAttributeLastChance", "NoSave"}}, [] {
    EXPECT_TRUE(IsAttributeLastChanceNoSave());
    EXPECT_FALSE(GetAttributeLastChancePolicy(nullptr, nullptr));
  });
}

TEST(AttributePolicy, CreatesAMissingFolder) {
  const std::filesystem::path folder = EmptyFolder("NewLastChance") / "new";
  InNewProcess({{"HyxQelStreamAttributeLastChance", folder.c_str()}}, [&] {
    const HyxHashDico* table;
    EXPECT_TRUE(GetAttributeLastChancePolicy(nullptr, &table));
    // The new folder has no OnRead.txt, so the answer is true but there is no table.
    EXPECT_EQ(table, nullptr);
    EXPECT_TRUE(std::filesystem::is_directory(folder));
  });
}

TEST(AttributeRegistry, KnowsWhichClassesMustBeAloneOnTheirObject) {
  const std::filesystem::path view = EmptyFolder("View");
  const std::filesystem::path listed = view / "code/HyxQelAttribute/SingleExclusiveOwnership";
  std::filesystem::create_directories(listed);
  // The name of the file is what counts: domain, class and version. Its content is empty.
  std::ofstream(listed / "Attic.Lamp.2.txt") << "";
  // A trap for the last case below. Domain ".", class "/Lamp" and version 2, joined in the same
  // way, give "../Lamp.2.txt", which leads from the listed folder to this file.
  std::ofstream(view / "code/HyxQelAttribute/Lamp.2.txt") << "";
  const WithVariables variables{{"HyxRuntimeView", view.c_str()}};

  const HyxQelAttributeDef* foreign;
  HyxQelAttributeDef::FindDefinition("InternalQelAttr", "HyxForeignGeometryData", foreign);
  const std::pair<const HyxQelAttributeDef*, bool> cases[] = {
      {foreign, true},
      {Stored("HyxQelBODY", "HyxQelCoordSystemBodyAttr", 1), true},
      {HyxQelStreamList().GetAttributeDef(), true},
      {HyxQelTare().GetAttributeDef(), false},
      {Stored("Attic", "Lamp", 2), true},
      {Stored("Attic", "Lamp", 3), false},
      {Stored(".", "/Lamp", 2), false},   // finds no file in another folder
  };
  for (const auto& [definition, isAlone] : cases)
    EXPECT_EQ(definition->IsSingleExclusiveOwnership(), isAlone) << definition->GetAttrId()->GetAttributeClassName();

  // The setting takes back the answer for a class that had to be alone in the table above.
  const WithSetting off(&HyxSettings::HyxQelSingleOwnershipSingleAttribute, "NULL");
  EXPECT_FALSE(Stored("HyxQelDefStreamListAttribute", "HyxQelStreamList", 1)->IsSingleExclusiveOwnership());
}

TEST(AttributeLog, GetsALineForEachFaultyRead) {
  const std::filesystem::path folder = EmptyFolder("HarnessOutput");
  const auto textOf = [&](const char* name) {
    std::ifstream file(folder / "Model" / name);
    return std::string(std::istreambuf_iterator<char>(file), {});
  };
  Capture trace(HyxQelOutput::GetOut());
  HyxFollowUpAttributePurify(-4, HyxQelTare::GetId());   // without a harness there is only the trace
  {
    const WithVariables harness{{"Ybo_LOG_NAME", "Case"}, {"Ybo_FW_NAME", "Frame"}, {"Zud_Ybo_OUT", folder.c_str()}};
    // The harness state is kept between calls, so it has to be read again once the variables are
    // set, and again after they are gone; otherwise later tests would still count as run under the
    // harness.
    HyxQelIsUnderYbo::Reread();
    HyxFollowUpAttributePurify(2, HyxQelTare::GetId());
    // A count of 0 is no fault and leaves neither a trace nor a row.
    HyxFollowUpAttributePurify(0, HyxQelTare::GetId());
    HyxFollowUpAttributePurify(-1, HyxQelTare::GetId());
    HyxWriteAttributeLog(7, HyxAttributeGarbageLog);
  }
  HyxQelIsUnderYbo::Reread();
  // A negative count is traced as UMR, a positive one as IPR.
  EXPECT_EQ(trace.Take(), "[UMR HyxQelDefTareAttribute-HyxQelTare-1 -4 bytes] : PurifyAttribute FOLLOW-UP STARTING "
                          "(see QA)\n"
                          "[IPR HyxQelDefTareAttribute-HyxQelTare-1 2 bytes] : PurifyAttribute FOLLOW-UP STARTING "
                          "(see QA)\n"
                          "[UMR HyxQelDefTareAttribute-HyxQelTare-1 -1 bytes] : PurifyAttribute FOLLOW-UP STARTING "
                          "(see QA)\n");
  // The heading comes once, before the first row, and the call from before the harness has no row.
  EXPECT_EQ(textOf("HyxQelStreamAttributePurify.csv"),
            " Framework, YboName,  Scenario,  Class, Application,# leaks bytes.\n"
            "Frame,Case,,HyxQelTare,HyxQelDefTareAttribute, 2, \n"
            "Frame,Case,,HyxQelTare,HyxQelDefTareAttribute, -1, \n");
  EXPECT_EQ(textOf("HyxQelStreamAttributeGarbage.csv"),
            " Framework, YboName,  Scenario,  Class, Application,#GarbageAttributes.\n"
            "Frame,Case,,,, 7, \n");
}
