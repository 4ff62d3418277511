/*
 * Checks how an error object travels, which texts it yields and what it remembers of the places
 * where it was thrown. Errors are thrown as pointers, so a handler gets the object itself, may
 * keep it or throw it again, and ends it with Flush. TableError supplies the records from which
 * the request and the diagnostic are built, and counts its destructor calls to show when an object
 * ends.
 */
#include "HyxError.h"
#include <gtest/gtest.h>

namespace {

// 0x80 + n copies n bytes of the text. 0x1n, 0x2n and 0x3n insert the nth integer, double and text.
// clang-format off
const HyxErrDsc table[] = {
    {1, "Plain",
     "Invalid pointer.", 1, {0x80 + 16},
     " is NULL.", 2, {0x31, 0x80 + 9}},
    {2, "AnyOrder",
     "", 0, {},
     "The  value,  and  to ", 8, {0x80 + 4, 0x32, 0x80 + 8, 0x31, 0x80 + 5, 0x11, 0x80 + 4, 0x21}},
    {3, "Damaged",
     "abc", 99, {0x80 + 2, 0x1F, 0x00, 0x7F, 0xFF, 0xFF},
     nullptr, 3, {0x80 + 5, 0x31, 0x13}},
};
// clang-format on

class TableError : public HyxError {
  HyxDeclareClass(TableError, HyxError)
  using HyxError::HyxError;
  ~TableError() override { ++ended; }
  void GetErrorTable(unsigned* length, const HyxErrDsc** records) const override {
    *length = std::size(table);
    *records = table;
  }
  static inline int ended = 0;
};

TEST(Error, ArrivesThroughNestedScopesAsTheSameObject) {
  TableError::ended = 0;
  auto* const raised = new TableError(1);
  HyxError* kept = nullptr;
  try {
    try {
      raised->Throw("Inner.cpp", 10);
    } catch (HyxError* error) {
      EXPECT_TRUE(error->IsAKindOf("TableError"));
      EXPECT_TRUE(error->IsAKindOf(HyxError::ClassId()));
      EXPECT_FALSE(error->IsAKindOf("HyxFatalError"));
      // Thrown without a place, the error adds no entry to its history, which later shows only
      // Inner.cpp and Outer.cpp.
      error->Throw();
    }
  } catch (HyxError* error) {
    kept = error;   // thrown again after the scope
  }
  try {
    kept->Throw("Outer.cpp", 20);
  } catch (HyxError* error) {
    EXPECT_EQ(error, raised);
    EXPECT_STREQ(error->GetSourceFileName(), "Outer.cpp");
    EXPECT_EQ(error->GetSourceLineNumber(), 20);
    testing::internal::CaptureStderr();
    error->PrintHistory();
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "TableError 0x1 Inner.cpp:10\nTableError 0x1 Outer.cpp:20\n");
    // Flush also sets the caller's pointer to null. The count after it shows that the object ended
    // just once, despite three throws.
    HyxError::Flush(error);
    EXPECT_EQ(error, nullptr);
  }
  EXPECT_EQ(TableError::ended, 1);
}

TEST(Error, PrintsThePlaceOfItsSetupWhenItIsThrownWithoutOne) {
  // The place given to Setup stands in for the missing one and is printed once, though the error
  // is thrown twice.
  HyxError* error = (new TableError(1))->Setup("Made.cpp", 30);
  for (int i = 0; i < 2; ++i) EXPECT_EQ(HyxErrorRaisedBy([&] { error->Throw(); }), error);
  testing::internal::CaptureStderr();
  error->PrintHistory();
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "TableError 0x1 Made.cpp:30\n");
  HyxError::Flush(error);
}

TEST(Error, TakesItsTextsFromTheTableOfItsClass) {
  TableError plain(1), anyOrder(2), damaged(3), unknown(0x20), catalogued(4, "Message_ERR_4", "NoSuchCatalog");
  plain.SetParameters("Curve");
  // Parameters are numbered within their kind, so "second" is text 2 although a double stands
  // between the texts. The next call adds -7 as integer 1 and keeps the earlier ones.
  anyOrder.SetParameters("first", 0.5, HyxUnicodeString("second"));
  anyOrder.SetParameters(-7);
  catalogued.SetNLSParameters("Line", "Plane");

  // In the damaged record the first code copies "ab" and a later one asks for 127 bytes but gets
  // only the "c" that is left. Codes for parameters that were not set add nothing, and a null text
  // gives an empty diagnostic.
  struct Case {
    const char* name;
    const HyxError& error;
    const char *request, *diagnostic;
  };
  for (const Case& c : {
           Case{"plain", plain, "Invalid pointer.", "Curve is NULL."},
           Case{"parameters in any order", anyOrder, "TableError 0x2", "The second value, first and -7 to 0.5"},
           Case{"codes beyond the text", damaged, "abc", ""},
           Case{"no record", unknown, "TableError 0x20", ""},
           Case{"no catalog", catalogued, "Message_ERR_4 Line Plane", ""},
       }) {
    SCOPED_TRACE(c.name);
    EXPECT_EQ(c.error.GetNLSRequest(), c.request);
    EXPECT_EQ(c.error.GetNLSDiagnostic(), c.diagnostic);
  }
  // The parts are joined by a line break, which is left out when the diagnostic is empty, as the
  // next check shows.
  EXPECT_EQ(plain.GetNLSMessage(), "Invalid pointer.\nCurve is NULL.");
  EXPECT_EQ(unknown.GetNLSMessage(), "TableError 0x20");
}

TEST(Error, NeverReturnsTheCodeOfSuccess) {
  TableError error(1);
  error.SetReturnCode(S_OK);
  EXPECT_EQ(error.GetReturnCode(), E_FAIL);
  // S_FALSE is kept, although it also counts as success for an HRESULT; only S_OK gives way to
  // E_FAIL.
  error.SetReturnCode(S_FALSE);
  EXPECT_EQ(error.GetReturnCode(), S_FALSE);
}

TEST(Error, ABrokenInvariantTellsItsTextAndThePlaceOfTheCaller) {
  // The call of Stop must stay exactly two lines below this one, or the expected place is wrong.
  const int line = __LINE__ + 2;
  try {
    HyxFatalError::Stop("AssertionFailed:count > 0");
  } catch (HyxError* error) {
    EXPECT_TRUE(error->IsAKindOf("HyxFatalError"));
    EXPECT_EQ(error->GetNLSMessage(), "AssertionFailed:count > 0");
    EXPECT_EQ(error->GetId(), 0u);
    EXPECT_STREQ(error->GetSourceFileName(), __FILE__);
    EXPECT_EQ(error->GetSourceLineNumber(), line);
    HyxError::Flush(error);
  }
}

}
