/*
 * Checks the level of rules at which a record is replayed: the configuration read back from a
 * stream, the filter that leaves out old records, the level posted for deeper code, and the texts
 * that name a level. A configuration goes through one stream from a writer replay, which has the
 * mode, to a reader replay, which has the header level and the upper limit. Configurations are
 * counted by reference, so the tests check who still holds one as well as its level.
 */
#include "HyxExtGeoOperator.h"
#include "HyxQelReplayRecord.h"
#include "HyxQelStreamImpl.h"
#include "HyxSoftwareConfiguration.h"
#include "Talvex/Operators/Probe.h"
#include "Talvex/WithSetting.h"
#include "TestReplay.h"
#include <gtest/gtest.h>

namespace {

using enum HyxQelReplayRecord::ConfigurationMode;

constexpr int newest = GetNuvQelLevel();

// The result takes over the reference that the getter gives and adds none, which the count at the
// end of the posting test relies on.
HyxKept<HyxSoftwareConfiguration> AtLevel(int level) {
  return HyxKept<HyxSoftwareConfiguration>(GetQelSoftwareConfiguration(level));
}

}

TEST(RecordedConfiguration, IsReplayedAsItsModeSays) {
  // A limit is the first level that is not allowed: "6110" gives 6109. It acts only on a
  // configuration that ends up open, so the closed one recorded at 6200 stays there. It is ignored
  // with header level 5, and when it lies above the newest level. EqualConfig keeps the recorded
  // kind, open or closed, and the unknown mode 7 acts like OpenConfig.
  const struct {
    const char* name;
    short mode;
    int recorded;   // 0 for an open configuration
    const char* upperLimit;
    int headerLevel, level;
    bool isOpen;
  } cases[] = {
      {"closed", ClosedConfig, 5900, "0", 6, 5900, false},
      {"closed, recorded open", ClosedConfig, 0, "0", 6, newest, false},
      {"closed, with a limit", ClosedConfig, 6200, "6110", 6, 6200, false},
      {"open", OpenConfig, 5900, "0", 6, newest, true},
      {"open, with a limit", OpenConfig, 5900, "Transfo_OffsetSurface", 6, 6109, true},
      {"open, with a limit in an old header", OpenConfig, 5900, "6110", 5, newest, true},
      {"open, with a limit above this build", OpenConfig, 5900, "7000", 6, newest, true},
      {"equal, recorded closed", EqualConfig, 5900, "0", 6, 5900, false},
      {"equal, recorded open", EqualConfig, 0, "0", 6, newest, true},
      {"equal, with a limit", EqualConfig, 0, "6110", 6, 6109, true},
      {"equal, in an old header", EqualConfig, 0, "6110", 5, newest, true},
      {"a mode that is none", 7, 5900, "0", 6, newest, true},
  };
  for (const auto& [name, mode, recorded, upperLimit, headerLevel, level, isOpen] : cases) {
    SCOPED_TRACE(name);
    const HyxKept<TestReplay> writer(new TestReplay), reader(new TestReplay);
    writer->SetOpenConfig(mode);
    // These two are set by hand on the reader, as if the header of its record had been read before
    // the configuration.
    reader->GetRecordedRun().headerLevel = headerLevel;
    reader->GetRecordedRun().supLevelLimit = upperLimit;

    HyxQelStream stream;
    stream.GetQelImpl().SetAssociatedQelReplay(writer.get());
    const HyxKept<HyxSoftwareConfiguration> given(recorded ? GetQelSoftwareConfiguration(recorded)
                                                           : HyxCreateSoftwareConfiguration(HyxNewestRules));
    HyxExtQelReplay::StreamConfig(given.get(), stream);
    // From here on the same stream belongs to the reader, so what it knows of the writer can come
    // only from what was streamed.
    stream.GetQelImpl().SetAssociatedQelReplay(reader.get());
    stream.GetQelImpl().SetDedicatedToReplay(reader.get());
    HyxSoftwareConfiguration* read;
    HyxExtQelReplay::UnStreamConfig(stream, read);
    EXPECT_EQ(read->GetLevel(), level);
    EXPECT_EQ(read->IsOpen(), isOpen);
    EXPECT_EQ(read->Release(), 1u);   // the replay has a reference too
  }
}

TEST(RecordedConfiguration, TellsWhetherTheRecordIsOfTheNewestLevel) {
  // The newer rule asks the operator's configuration first and the one that was read only if there
  // is none; with neither, the record is left out. The old rule looks only at the one that was
  // read. So an operator at the newest level with 5900 read is kept by the first and left out by
  // the second.
  const struct {
    const char* name;
    int ofOperator;   // 0 for none, in both
    int read;
    bool isLeftOut, isLeftOutByOldRule;
  } cases[] = {
      {"no configuration", 0, 0, true, false},
      {"an old one was read", 0, 5900, true, true},
      {"a new one was read", 0, newest, false, false},
      {"the operator's is new", newest, 5900, false, true},
      {"the operator's is old", 5900, newest, true, false},
  };
  for (const auto& [name, ofOperator, read, isLeftOut, isLeftOutByOldRule] : cases) {
    SCOPED_TRACE(name);
    const HyxKept<HyxSoftwareConfiguration> own = AtLevel(ofOperator);
    const HyxKept<TestReplay> replay(new TestReplay);
    replay->SetQelOperator(new Probe);
    if (ofOperator) HyxExtGeoOperator::SetConfig(replay->GetQelOperator(), own.get(), 0);
    // The replay takes over this reference, hence the release.
    if (read) replay->AddSoftwareConfigToRelease(AtLevel(read).release());
    // Without the setting below, nothing is left out, however old it is.
    EXPECT_FALSE(replay->IsQelReplayToFilter());
    const WithSetting newestOnly(&HyxSettings::HyxQelLastVersionOnly, true);
    EXPECT_EQ(replay->IsQelReplayToFilter(), isLeftOut);
    // The setting above still holds here, since both last until the end of the loop body.
    const WithSetting oldRule(&HyxSettings::HyxExtQelReplay_IsQelReplayToFilter_Old, "");
    EXPECT_EQ(replay->IsQelReplayToFilter(), isLeftOutByOldRule);
  }
}

TEST(RecordedConfiguration, IsPostedForCodeDeepBelow) {
  const HyxKept<HyxSoftwareConfiguration> own = AtLevel(5900), other = AtLevel(5100);
  const HyxKept<TestReplay> replay(new TestReplay);
  {
    const HyxConfigMail withoutOperator(*replay);
    EXPECT_EQ(HyxMathDirtyQelLevel(), newest);
  }
  replay->SetQelOperator(new Probe);
  HyxExtGeoOperator::SetConfig(replay->GetQelOperator(), own.get(), 0);
  {
    const HyxConfigMail outer(*replay);
    // The outer mail took the configuration when it was made, so this change shows only in the
    // inner one: 5100 inside it, and 5900 again once it ends.
    HyxExtGeoOperator::SetConfig(replay->GetQelOperator(), other.get(), 0);
    {
      const HyxConfigMail inner(*replay);
      EXPECT_EQ(HyxMathDirtyQelLevel(), 5100);
    }
    EXPECT_EQ(HyxMathDirtyQelLevel(), 5900);
  }
  EXPECT_EQ(HyxMathDirtyQelLevel(), newest);
  // AddRef serves to read the count. Two means the test's own reference and this new one, so
  // neither the mails nor the operator have kept any.
  EXPECT_EQ(own->AddRef(), 2u);
  own->Release();
}

TEST(RecordingSettings, KnowLevelsByNumberAndByName) {
  // A number must fill the whole text and fit its type, so "12 mm" and "99999999999" give 0. A
  // name may have blanks after it and may leave out its prefix.
  const std::pair<const char*, int> levels[] = {{nullptr, 0},
                                                {"", 0},
                                                {"12", 12},
                                                {"99999999999", 0},
                                                {"FatEdgeFixed  ", HyxQelVersionLevel_FatEdgeFixed},
                                                {"HyxQelVersionLevel_FatEdgeFixed", HyxQelVersionLevel_FatEdgeFixed},
                                                {"   ", 0},
                                                {"12 mm", 0}};
  for (const auto& [text, level] : levels)
    EXPECT_EQ(HyxQelReplayRecord::GetLevelFromString(text), level) << (text ? text : "null");
  EXPECT_TRUE(HyxExtQelReplay::IsLevelVersActivated(std::to_string(newest).c_str()));
  EXPECT_FALSE(HyxExtQelReplay::IsLevelVersActivated(std::to_string(newest + 1).c_str()));
  EXPECT_FALSE(HyxExtQelReplay::IsLevelVersActivated("0"));
}
