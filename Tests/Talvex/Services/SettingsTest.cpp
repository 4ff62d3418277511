/*
 * Reads the settings from the environment in two ways and checks the constants of the cusp
 * cosines. The first two tests call FromEnvironment, which looks at the variables anew on each
 * call, within the running test process. The death test goes through Get and the exported
 * variables instead, so it needs a process of its own for each set of variables and compares what
 * that child prints.
 */
#include "HyxCuspCosines.h"
#include "HyxMathConstants.h"
#include "HyxSettings.h"
#include "Talvex/WithVariables.h"
#include <cmath>
#include <cstdlib>
#include <gtest/gtest.h>
#include <map>

TEST(Settings, NumbersHaveTheirDefaultOnlyWhileUndefined) {
  EXPECT_EQ(HyxSettings::FromEnvironment().HyxOptimise_Rational, 1);
  // A defined variable replaces the default even when it holds no number: "yes" and the empty text
  // give 0, not 1. Leading blanks and trailing text are tolerated, so " -12 mm" gives -12, and
  // 99999999999 is held at 2147483647.
  for (const auto& [value, number] :
       std::map<const char*, int>{{"0", 0}, {"", 0}, {"yes", 0}, {" -12 mm", -12}, {"99999999999", 2147483647}}) {
    const WithVariables variables{{"HyxOptimise_Rational", value}};
    EXPECT_EQ(HyxSettings::FromEnvironment().HyxOptimise_Rational, number) << value;
  }
}

TEST(Settings, TextsOutliveAChangeOfTheEnvironment) {
  char variable[] = "HyxMonitoredObject=MipMip_QelOperator_Level1Run";
  putenv(variable);   // the environment now holds this very text
  const HyxSettings settings = HyxSettings::FromEnvironment();
  // The array ends with a zero byte, so sizeof minus 2 is the last letter, and Level1Run becomes
  // Level1Rum in the environment itself. The settings taken before must hold a copy to still
  // answer true.
  variable[sizeof variable - 2] = 'm';
  EXPECT_TRUE(settings.MonitorsLevel1Run());
  EXPECT_FALSE(HyxSettings::FromEnvironment().MonitorsLevel1Run());
  // The array dies with this function, so the environment must not point to it any longer.
  unsetenv("HyxMonitoredObject");
}

// Each child is a new process, whose library is loaded with these variables.
TEST(SettingsDeathTest, AreReadAtLoadAndTheDebugOnesOnlyWithDebugging) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  for (const bool debugging : {false, true}) {
    const WithVariables variables({{"HyxQelDebug", debugging ? "1" : "0"},
                                   {"ActivateQelStreamTraces", "0"},
                                   {"HyxMonitoredObject", "MipMip_QelOperator_Level1TopoRun"},
                                   {"Qel_TrivialMapxCompose", "1"},
                                   {"HyxQel_Optimise_TestWithInitialCtrlPoints ", "3"},
                                   {"force_maxtag", "7"},
                                   {"HyxDisableBisectorDeformation", ""},
                                   {"HyxQel_WYSIWYG", "256"},
                                   {"HyxQelJournalGraphTraces", "0"}});
    const auto show = [] {
      // With the environment emptied first, the values printed below can only come from an earlier
      // reading.
      clearenv();
      const HyxSettings& s = HyxSettings::Get();
      std::cerr << s.ActivateQelStreamTraces << s.MonitorsLevel1Run() << s.MonitorsLevel1TopoRun() << " debug "
                << s.ComposesTrivialMaps() << s.HyxQel_Optimise_TestWithInitialCtrlPoints
                << s.HyxQel_Optimise_TestWithInitialCtrlPoints_ << (s.force_maxtag ? s.force_maxtag : "-")
                << " exported " << _HyxDisableBisectorDeformation << int(HyxQel_WYSIWYG) << " traces "
                << HyxTraces::HyxQelJTraces.active << HyxTraces::HyxQelJGraph.active;
      std::_Exit(0);
    };
    // With debugging, "1037" is 1 for the trivial maps, 0 for the plain control point setting, 3
    // for the one with the underscore, whose variable name ends in a blank, and 7 for
    // force_maxtag. The value 256 is shown as 1, so it is not cut down to its low byte.
    EXPECT_EXIT(show(), testing::ExitedWithCode(0),
                debugging ? "101 debug 1037 exported 11 traces 01" : "101 debug 000- exported 00 traces 00");
  }
}

TEST(CuspCosines, AreThoseOfTheirAngles) {
  using C = HyxCuspCosines;
  for (const auto& [degrees, cosine] :
       std::map<int, double>{{120, C::Cos120}, {135, C::Cos135}, {150, C::Cos150}, {175, C::Cos175}})
    EXPECT_NEAR(cosine, std::cos(HyxPI * degrees / 180), 1e-15) << degrees;
  EXPECT_NEAR(C::A, -0.80614, 1e-5);
  EXPECT_NEAR(C::B, -0.30307, 1e-5);
}
