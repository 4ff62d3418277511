/*
 * Writes a catalog file below a folder of the runtime view, loads it by name and checks how its
 * lines become messages, first directly and then through an error that names the catalog.
 */
#include "HyxError.h"
#include "HyxMsgCatalog.h"
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

namespace {

TEST(MsgCatalog, GivesTheTextsOfItsFile) {
  const auto view = std::filesystem::path(testing::TempDir()) / "MsgCatalogView";
  std::filesystem::create_directories(view / "msgcatalog");
  // The lines cover a skipped byte-order mark and comment, a key given twice, of which the last
  // counts, spaces and carriage returns around a value, and a value that itself contains "=".
  std::ofstream(view / "msgcatalog" / "Kernel.HyxNls") << "\xEF\xBB\xBF"
                                                          "First = behind a byte-order mark\n"
                                                          "# Kernel = comment\n"
                                                          "\n"
                                                          "Short = old\r\n"
                                                          "  Short=new  \r\n"
                                                          "Lines = one\\ntwo \\\\n = 2\n"
                                                          "TooLong = {2} of {1}, {3}{x} { 1}{\n"
                                                          "TooLong.Diagnostic = {1} is too long.\n"
                                                          "TooLong.Advice = Cut it.";
  setenv("HyxRuntimeView", view.c_str(), 1);

  const HyxMsgCatalog* const catalog = HyxMsgCatalog::LoadMsgCatalog("Kernel");
  ASSERT_TRUE(catalog);
  EXPECT_EQ(catalog->GetCatalogMsg("First"), "behind a byte-order mark");
  EXPECT_EQ(catalog->GetCatalogMsg("Short"), "new");
  EXPECT_EQ(catalog->GetCatalogMsg("Lines"), "one\ntwo \\n = 2");
  EXPECT_EQ(catalog->GetCatalogMsg("Absent"), "");
  const HyxUnicodeString parameters[] = {"{2}", "Length"};
  // The first parameter is itself "{2}" and is not expanded again. {3} has no parameter and
  // vanishes, while braces without a plain number stay.
  EXPECT_EQ(catalog->BuildMessage("TooLong", parameters, 2), "Length of {2}, {x} { 1}{");

  const auto error = new HyxError("TooLong", "Kernel");
  error->SetNLSParameters("Line", "Length");
  EXPECT_EQ(error->GetNLSMessage(), "Length of Line, {x} { 1}{\nLine is too long.\nCut it.");
  // This error was never thrown, so no handler ends it.
  error->Release();

  // The last name would lead to the existing file, but a path is not accepted as a name.
  for (const char* name : {"Absent", "", "../msgcatalog/Kernel"})
    EXPECT_EQ(HyxMsgCatalog::LoadMsgCatalog(name), nullptr) << name;
  std::filesystem::remove_all(view);
  // The file is gone, so the same pointer shows that a loaded catalog is kept.
  EXPECT_EQ(HyxMsgCatalog::LoadMsgCatalog("Kernel"), catalog);
  unsetenv("HyxRuntimeView");
}

}
