/*
 * Puts pointers in every state the fixture offers through the checks of HyxQelValidObject: live,
 * removed, deleted, foreign, null and of another factory. One form of the check raises an error
 * and another writes a verdict, and the main table holds both to the same faults. The KbQel forms
 * start from the object behind an interface instead of the interface itself.
 */
#include "Foreign.h"
#include "HyxGeoDebug.h"
#include "HyxGuards.h"
#include "HyxQelName.h"
#include "HyxQelQuerySession.h"
#include "HyxQelValidObject.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>

namespace {

class ValidObject : public testing::Test {
protected:
  ValidObject() {
    // Both objects leave the factory, but the first is still held by a reference and lives on as a
    // removed object. Nothing holds the second, so its pointer is left without an object, which is
    // the state to be recognised.
    model.factory->Remove(removed.get());
    model.factory->Remove(deleted);
  }

  Model model, otherModel;
  // The order of the members matters: this is the first point of its model and the removed one the
  // second, and the expected texts name them CartesianPoint_1 and CartesianPoint_2.
  HyxPoint* const point = model.Point();
  HyxPoint* const stranger = otherModel.Point();
  const HyxKept<HyxCartesianPoint> removed = HyxKeep(model.Point());
  HyxPoint* const deleted = model.Point();
  Foreign foreign{"HyxOwnCurve"};
};

}

TEST_F(ValidObject, GivesItsImplicitFactory) {
  HyxGeoFactory* const implicit = model.factory->GetImplicitGeoFactory();
  for (HyxIQelUnknown* object :
       std::vector<HyxIQelUnknown*>{point, model.Add(HyxNonGeometryType)->Interface(), model.factory, implicit}) {
    EXPECT_EQ(HyxQelValidObject(object, 0, point, 1), implicit);
    // Starts as a fault, so the valid verdict below must really have been written.
    HyxQelObject_Invalidity verdict = HyxQelObject_Null;
    HyxGeoFactory* factory = nullptr;
    HyxQelValidObject(object, verdict, &factory, 0, model.factory);
    EXPECT_EQ(verdict, HyxQelObject_Valid);
    EXPECT_EQ(factory, implicit);
  }
  // The session has no factory, and without a second object to compare with that is no error, just
  // a null result. The table below shows verdict 8 once another object is given.
  EXPECT_EQ(HyxQelValidObject(HyxQelQuerySession()), nullptr);
}

TEST_F(ValidObject, EachFaultHasItsVerdictAndItsError) {
  // Rows with two faults fix which one is told. A removed point that is also no curve gives 5, so
  // the type comes before the removal, and a removed object beside a deleted one gives 6, so the
  // object comes before the other.
  const struct {
    const char* fault;
    HyxIQelUnknown* object;
    unsigned type;
    HyxIQelUnknown* other;
    bool checkPool;
    int verdict;   // a HyxQelObject_Invalidity, as a number so that a change of its value is noticed
    std::string error, text;
  } cases[] = {
      {"null", nullptr, 0, nullptr, false, 1, "HyxFatalError", ""},
      {"unreadable", reinterpret_cast<HyxIQelUnknown*>(0x18), 0, nullptr, true, 2, "InvalidAddress_ERR_1920", "0x18"},
      {"deleted", deleted, HyxCurveType, nullptr, true, 3, "InvalidAddress_ERR_1920", ""},
      {"a client's", &foreign, 0, nullptr, false, 4, "NotModelisation_ERR_1921", "OwnCurve is"},
      {"no curve", point, HyxCurveType, stranger, false, 5, "UnexpectedType_ERR_1922", "0x03000002"},
      {"removed, and no curve", removed.get(), HyxCurveType, nullptr, false, 5, "UnexpectedType_ERR_1922",
       "~CartesianPoint_2 is"},
      {"removed", removed.get(), HyxPointType, deleted, false, 6, "RemovedObject_ERR_1923", "~CartesianPoint_2 is"},
      {"two factories", point, 0, otherModel.factory, false, 7, "IncompatibleContainer_ERR_1924",
       "CartesianPoint_1 does not lie in the container of GeoFactory#"},
      {"other deleted", point, 0, deleted, false, 3, "InvalidAddress_ERR_1920", ""},
      {"other removed", point, 0, removed.get(), false, 6, "RemovedObject_ERR_1923", "~CartesianPoint_2 is"},
      {"other outside the pool", point, 0, &foreign, true, 4, "NotModelisation_ERR_1921", "OwnCurve is"},
      {"other without factory", point, 0, HyxQelQuerySession(), false, 8, "HyxFatalError", ""},
      {"without factory", HyxQelQuerySession(), 0, point, false, 8, "HyxFatalError", ""}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.fault);
    HyxQelObject_Invalidity verdict;
    HyxQelValidObject(c.object, verdict, nullptr, c.type, c.other, c.checkPool);
    EXPECT_EQ(verdict, c.verdict);

    // The same arguments now go through the form that raises, so verdict and error cannot drift
    // apart.
    const auto check = [&] { HyxQelValidObject(c.object, c.type, c.other, c.checkPool); };
    // Only the fatal error goes without the prefix of the message catalogue.
    EXPECT_EQ(MessageIdOf(check), c.error == "HyxFatalError" ? c.error : "GeoObIntValidObject_" + c.error);
    // An empty text is found in any message, so rows without a text check the identifier only.
    EXPECT_NE(MessageOf(check).find(c.text), std::string::npos) << MessageOf(check);
  }
}

TEST_F(ValidObject, TheVerdictOnTheOtherCanBeHadApart) {
  HyxQelObject_Invalidity verdict, otherVerdict;
  // With a place for the second verdict, the fault of the other no longer shows in the first. In
  // the table the same pair gives 6 as its single verdict.
  HyxQelValidObjectKbDiag(point, verdict, nullptr, 0, removed.get(), &otherVerdict);
  EXPECT_EQ(std::pair(verdict, otherVerdict), std::pair(HyxQelObject_Valid, HyxQelObject_Removed));
}

TEST_F(ValidObject, TheObjectBehindIsCheckedAlike) {
  Node* const ended = model.Add();
  // Nothing holds the node's interface, so the node ends here and its old address is what the
  // checks below receive.
  model.factory->Remove(ended->Interface());
  EXPECT_EQ(MessageIdOf([&] { HyxQelValidObjectKbQel(ended); }), "GeoObIntValidObject_InvalidAddress_ERR_1920");
  EXPECT_EQ(MessageIdOf([&] { HyxQelValidObjectKbQel(point->IsQelKb(), HyxCurveType); }),
            "GeoObIntValidObject_UnexpectedType_ERR_1922");
  EXPECT_EQ(MessageIdOf([&] { HyxQelValidObjectKbQel(removed->IsQelKb()); }),
            "GeoObIntValidObject_RemovedObject_ERR_1923");
  EXPECT_EQ(MessageIdOf([&] { HyxQelValidObjectKbQel(nullptr); }), "HyxFatalError");
  // The container itself passes this check too.
  EXPECT_EQ(MessageIdOf([&] { HyxQelValidObjectKbQel(model.container); }), "none");

  // Starts at a live point, so the null expected for a destroyed node must have been written. A
  // removed object still has its interface and gives it back.
  HyxIQelUnknown* interface = point;
  HyxQelObject_Invalidity verdict;
  HyxQelValidObjectKbQelDiag(ended, interface, verdict);
  EXPECT_EQ(std::pair(verdict, interface), std::pair(HyxQelObject_Destroyed, (HyxIQelUnknown*)nullptr));
  HyxQelValidObjectKbQelDiag(removed->IsQelKb(), interface, verdict);
  EXPECT_EQ(std::pair(verdict, interface), std::pair(HyxQelObject_Removed, (HyxIQelUnknown*)removed.get()));
}

TEST_F(ValidObject, ARemovedObjectIsFollowedOnRequest) {
  // The tag is one value for the whole process, so it is set for this scope only and does not
  // reach other tests.
  const HyxScopedValue followed(HyxGeoDebug::HyxQelFollowTag_Tag, HyxGeoDebug::HyxQelFollowTag_Inactive);
  EXPECT_EQ(ErrorOf([&] { HyxQelValidObject(removed.get()); }), "HyxGeoObInError");
  EXPECT_EQ(HyxGeoDebug::HyxQelFollowTag_Tag, HyxGeoDebug::HyxQelFollowTag_Inactive);
  // The error is the same as that of the plain check, but the 1 also leaves the object's tag in
  // the debug value, which the plain check did not touch.
  EXPECT_EQ(ErrorOf([&] { HyxQelValidObject_RemovedObject(removed.get(), 1); }), "HyxGeoObInError");
  EXPECT_EQ(HyxGeoDebug::HyxQelFollowTag_Tag, removed->GetPersistentTag());
}
