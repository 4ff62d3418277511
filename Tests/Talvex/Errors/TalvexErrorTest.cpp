/*
 * Checks what an error object tells about itself: class, key or message id, place of origin and
 * the texts for the user. Errors come either from Make, which only creates them, or from Raise and
 * Throw, after which Caught hands them over for inspection. Numeric keys are looked up in a table
 * that belongs to the error class, and message ids in a catalog. The last tests cover the fatal
 * report, which writes to the error output before it raises.
 */
#include "ErrorOf.h"
#include "HyxGeoObInErrorDataQel.h"
#include "HyxKept.h"
#include "HyxMsgCatalog.h"
#include "HyxQelBackSaveError.h"
#include "Talvex/Capture.h"
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

namespace {

using Input = HyxTalvexInputError;
using Internal = HyxTalvexInternalError;

TEST(TalvexError, IsRaisedWithItsKeyFromTheCallersPlace) {
  // The next three statements must stay on consecutive lines, directly above the one that computes
  // line. It subtracts 3 from its own number to get the line of this statement, and the loop then
  // adds one for each error.
  const auto input = Caught([] { Input::Raise(Input::InvalidInputOrientation); });
  const auto internal = Caught([] { HyxGeoObIntError::Raise({16, "GeoObInOpenEquation"}); });
  const HyxKept<HyxError> unraised(HyxGeoObInError::Make("GeoObInNotSimilitude_ERR_1003"));
  int line = __LINE__ - 3;
  // An error has either a key or a message id as its source, or both: without an id the pointer is
  // null, and without a key the number is 0.
  const std::tuple<HyxError*, const char*, const char*, unsigned, const char*> cases[] = {
      {input.get(), "HyxTalvexInputError", "HyxQelInputError", 0x20017, nullptr},
      {internal.get(), "HyxGeoObIntError", "HyxQelInternalError", 16, "GeoObInOpenEquation"},
      {unraised.get(), "HyxGeoObInError", "HyxQelInputError", 0, "GeoObInNotSimilitude_ERR_1003"},
  };
  for (const auto& [error, name, base, key, messageId] : cases) {
    SCOPED_TRACE(name);
    EXPECT_STREQ(error->IsA(), name);
    EXPECT_TRUE(error->IsAKindOf(base));
    EXPECT_EQ(error->GetId(), key);
    EXPECT_STREQ(error->GetMsgId(), messageId);
    EXPECT_STREQ(error->GetSourceFileName(), __FILE__);
    EXPECT_EQ(error->GetSourceLineNumber(), line);
    ++line;
  }
}

// The keys stand here as numbers, so that the test also notices a key that changes its value.
TEST(TalvexError, ComposesItsTextsFromTheTable) {
  // The arguments of Make fill the gaps of the texts in order, and the parts of a message are
  // joined by line breaks. The last case has a key just past the 21 records of its table, which
  // end at 0x20015, so class name and key stand in for a text.
  const std::pair<HyxError*, const char*> cases[] = {
      {Input::Make(0x20001, "The curve"), "Invalid pointer.\nThe curve is NULL."},
      {Input::Make(0x2001c, "torus", "minor radius", 2.5),
       "Surface would be self-intersecting.\nThis torus surface cannot have minor radius 2.5."},
      {Input::Make(0x20019),
       "It\x92s a severely corrupted model. The specified Curve does not belong to the EdgeCurve.\n"
       "The specified Curve must belong to the EdgeCurve. Check EdgeCurve's contents with Next method."},
      {Input::Make(0x20022, 4), "Invalid multiplicities for KnotVector.\n"
                                "The first and last multiplicity of a non-periodic KnotVector must be equal to 4."},
      {Internal::Make(0x2000f, "A", "B", 12, 3),
       "Error while A an object, linked objects processing is not completed.\n"
       "A B method cannot be called while A an object (tag 12, type 3), as far as linked objects processing is "
       "not completed."},
      {Internal::Make(0x20015, "Save"),
       "The factory is only partly loaded.\nThe method Save has to wait until all of it is loaded."},
      {Internal::Make(0x20016), "HyxTalvexInternalError 0x20016"},
  };
  for (const auto& [made, message] : cases) {
    // Takes charge of the error that Make has created, so that each one is released at the end of
    // its round.
    const HyxKept<HyxError> error(made);
    EXPECT_STREQ(error->GetNLSMessage().CastToCharPtr(), message);
  }
}

TEST(TalvexError, TablesHoldOneRecordForEachKey) {
  const std::pair<HyxError*, unsigned> cases[] = {
      {Input::Make(1), 34},
      {Internal::Make(1), 21},
      {HyxGeoObInError::Make(1), 0},
  };
  for (const auto& [made, count] : cases) {
    const HyxKept<HyxError> error(made);
    unsigned length;
    const HyxErrDsc* table;
    error->GetErrorTable(&length, &table);
    // The length has to be right before the records are read, hence ASSERT. Keys run without a gap
    // from 0x20001, so a record's index is its key less 0x20001; the last of 34 records has the
    // key 0x20022.
    ASSERT_EQ(length, count);
    for (unsigned i = 0; i < length; ++i) EXPECT_EQ(table[i].key, 0x20001 + i);
  }

  // This text is longer than a single code can copy.
  const HyxErrDsc& longText = Internal::errorTable[8];
  EXPECT_STREQ(longText.messageId, "NotValuableParameter");
  EXPECT_EQ(std::strlen(longText.diagnosticText), 157u);
  EXPECT_EQ(std::vector<int>(longText.diagnosticCodes, longText.diagnosticCodes + longText.diagnosticCodeCount),
            (std::vector{0xFF, 0x9D, 0x31, 0x81}));
}

TEST(TalvexError, CatalogTextsNeedNoSetting) {
  // The arguments may be of different types, here a HyxUnicodeString and a plain literal; one
  // fills the request and the other appears in the diagnostic.
  const HyxKept<HyxError> error(
      HyxGeoObIntError::Make("GeoObIntFrozen_ERR_1966", HyxUnicodeString("Line_3"), "SetLimits"));
  EXPECT_STREQ(error->GetNLSRequest().CastToCharPtr(), "The geometry Line_3 is frozen and cannot be changed.");
  EXPECT_EQ(error->GetNLSDiagnostic().SearchSubString("SetLimits"), 0);
  EXPECT_NE(error->GetNLSAdvice(), "");
}

TEST(TalvexError, ACatalogOfTheRuntimeViewComesFirst) {
  // Runs in a process of its own, because it changes the environment and leaves through _Exit. The
  // setting has to be made before the first LoadMsgCatalog.
  const auto translate = [] {
    // The process number keeps test runs that go on at the same time out of each other's
    // directory.
    const auto view = std::filesystem::path(testing::TempDir()) / ("TranslatedView" + std::to_string(getpid()));
    std::filesystem::create_directories(view / "msgcatalog");
    // The temporary stream is closed at the end of this statement, so the catalog is complete
    // before it is loaded.
    std::ofstream(view / "msgcatalog" / "HyxTalvex.HyxNls") << "GeoObIntBadGeometry = Translated";
    setenv("HyxRuntimeView", view.c_str(), 1);
    const bool translated =
        HyxMsgCatalog::LoadMsgCatalog("HyxTalvex")->GetCatalogMsg("GeoObIntBadGeometry") == "Translated";
    std::filesystem::remove_all(view);
    // The exit code is the result itself: 1 means that the translated text was found, which is why
    // the expectation below asks for 1 and not for 0.
    std::_Exit(translated);
  };
  // In this style the child starts the test program afresh instead of continuing a fork, so no
  // catalog read by an earlier test is in its memory.
  GTEST_FLAG_SET(death_test_style, "threadsafe");   // a catalog is read once
  EXPECT_EXIT(translate(), testing::ExitedWithCode(1), "");
}

TEST(TalvexError, WithDataIsToldFromAPlainOne) {
  const auto caught = Caught([] {
    HyxGeoObInErrorDataQel* const error =
        HyxGeoObInErrorDataQel::Make("GeoObIntIncompatibleScale_SmallScaleContainer_ERR_1925");
    error->SetSessionIncompatibility(0.01);
    error->Throw();
  });
  // Has to hold before the cast below, which does not check the type itself.
  ASSERT_TRUE(caught->IsAKindOf("HyxGeoObInError"));
  const HyxGeoObInErrorDataQel* const data = static_cast<HyxGeoObInError&>(*caught).IsDataQel();
  // IsDataQel gives back the same object under its derived type, whereas a plain HyxGeoObInError
  // answers null.
  ASSERT_EQ(data, caught.get());
  EXPECT_EQ(data->GetIncompatibleValue(), 0.01);
  EXPECT_FALSE(data->IsCompatibilityError());
  EXPECT_EQ(HyxKept<HyxGeoObInError>(HyxGeoObInError::Make(1))->IsDataQel(), nullptr);
}

TEST(TalvexError, OfARefusedOlderVersionKeepsItsNumbersInACopy) {
  const HyxKept<HyxQelBackSaveError> error(HyxQelBackSaveError::Make(7));
  // Starting from 1 shows that the zeros below are written by the call and are not left over.
  int first = 1, second = 1;
  error->GetCompatibilityInformation(first, second);
  EXPECT_EQ(std::pair(first, second), std::pair(0, 0));

  error->SetCompatibilityInformation(3, 5);
  // Copies the error object itself, so both the two numbers and the id of the base class have to
  // come along.
  const HyxKept<HyxQelBackSaveError> copy(new HyxQelBackSaveError(*error));
  copy->GetCompatibilityInformation(first, second);
  EXPECT_EQ(std::pair(first, second), std::pair(3, 5));
  EXPECT_EQ(copy->GetId(), 7u);
  EXPECT_TRUE(copy->IsAKindOf("HyxQelInputError"));
}

TEST(TalvexError, TheFatalReportHasATextForEachCodeOfTheLibrary) {
  // Catches the reports, which would otherwise mix with the output of the tests.
  Capture errors(HyxQelOutput::GetErr());
  for (const unsigned code : {66, 666, 667, 1515, 1516, 1999, 6666, 66668, 66669}) {
    const auto error = Caught([&] { qelier(code, nullptr); });
    // A code without a text of its own would show in the request being no more than the message
    // id.
    EXPECT_NE(error->GetNLSRequest(), error->GetMsgId()) << code;
  }
}

TEST(TalvexError, TheFatalReportWritesThenRaisesItsCode) {
  Capture errors(HyxQelOutput::GetErr());
  const auto error = Caught([] { qelier(667, nullptr); });
  EXPECT_STREQ(error->IsA(), "HyxTalvexInternalError");
  EXPECT_EQ(error->GetId(), 667u);
  EXPECT_STREQ(error->GetSourceFileName(), __FILE__);
  EXPECT_EQ(errors.Take(), "\n<*** HyxQelFusion::INTERNAL ERROR(667) ****> : \n");
  // Take has emptied the capture, so the next comparison sees this report alone. It differs in
  // having a text after the colon, and a negative code is written with its sign.
  Caught([] { qelier(-1, nullptr, "why"); });
  EXPECT_EQ(errors.Take(), "\n<*** HyxQelFusion::INTERNAL ERROR(-1) ****> : why\n");
}

}
