/*
 * Checks what the base class of cleaner rules does for each rule: options, naming its object,
 * reporting faults once, loading messages and accepting failures under a test harness. A minimal
 * rule stands for the real ones and opens the protected members to the tests. Tests that depend on
 * environment variables write their files first, run in a new process that is pointed to them, and
 * remove them afterwards. The last test covers a separate helper that recognises straight curves.
 */
#include "HyxGeoCln.h"
#include "HyxGeoClnCheckParameter.h"
#include "HyxQelHashTable.h"
#include "HyxQelRuleDef.h"
#include "HyxTalvex.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/Model.h"
#include <filesystem>
#include <fstream>

namespace {

using Ids = HyxGeoClnIDs;

// Passes its check as long as no faulty entity has been added, and never repairs anything, so a
// test controls the outcome through _faultyEntities.
struct Rule : HyxGeoCln {
  explicit Rule(const HyxQelRuleDef& definition, HyxIQelUnknown* host = nullptr)
      : HyxGeoCln(nullptr, host, &definition, 0) {}
  // Takes the definition from the rule table, so the number must be one that the table knows.
  explicit Rule(Ids::RuleID id, HyxIQelUnknown* host = nullptr) : Rule(*Ids::GetRuleDefinition(id), host) {}

  unsigned char Check() override { return _faultyEntities.Size() == 0; }
  unsigned char Clean() override { return 0; }

  using HyxGeoCln::_checkParameter;
  using HyxGeoCln::_faultyEntities;
  using HyxGeoCln::GetpExtendedCheckErrorMsg;
  using HyxGeoCln::UpdateLatestChkQelEntsKOWitns;
};

}

TEST(CleanerRule, TakesItsOptionsAndItsParameterAndIsCopiedWhole) {
  Rule rule(Ids::FatGeometriesOfFactory);
  EXPECT_TRUE(rule.IsFixable() && rule.GetFixIfKO() && rule.GetCheckLoadedEntity());
  EXPECT_FALSE(rule.GetOnlyCheckOnBRepLink());
  HyxGeoClnCheckParameter parameter;
  rule.SetCheckParameter(&parameter);
  // A parameter made for another rule is refused. Once its number matches, the rule keeps the
  // address, not a copy.
  EXPECT_EQ(rule._checkParameter, nullptr);
  parameter.rule = rule.GetID();
  rule.SetCheckParameter(&parameter);
  EXPECT_EQ(rule._checkParameter, &parameter);

  *rule.GetpExtendedCheckErrorMsg() = "too many points";
  // Asks for the configuration before copying, so that the copy can be seen to share the same one.
  rule.GetConfig();
  {
    Rule copy = rule;
    EXPECT_EQ(copy.GetConfig(), rule.GetConfig());
    // The message, unlike the configuration, belongs to each rule: clearing it in the copy must
    // leave the original's text.
    copy.ResetExtendedCheckErrorMsg();
  }
  HyxUnicodeString message;
  rule.GetExtendedCheckErrorMsg(message);
  EXPECT_EQ(message, "too many points");
  EXPECT_EQ(rule.GetConfig()->GetLevel(), HyxSoftwareConfiguration().GetLevel());
}

TEST(CleanerRule, NamesItsObject) {
  Model model;
  Rule rule(Ids::MacroPointGap);
  EXPECT_STREQ(rule.IQelEntityIsA(), "* * * ERROR * * * _pIQelEntity is NULL");
  EXPECT_EQ(rule.IQelEntityID(), 0u);
  rule._pIQelEntity = model.factory;
  // A factory has no number here and is not reported as its own factory; a point below gives both.
  EXPECT_EQ(rule.IQelEntityID(), 0u);
  EXPECT_EQ(rule.GetGeoFactory(), nullptr);
  HyxPoint* const point = model.Point();
  rule._pIQelEntity = point;
  EXPECT_STREQ(rule.IQelEntityIsA(), point->IsA());
  EXPECT_EQ(rule.IQelEntityID(), point->GetPersistentTag());
  EXPECT_EQ(rule.GetGeoFactory(), model.factory);
}

TEST(CleanerRule, ReportsEachObjectOnceWhereItsDefinitionWantsThat) {
  Model model;
  HyxQelHashTable witnesses, reported;
  // A copy, so that the tables set below do not end up in the shared definition.
  HyxQelRuleDef definition = *Ids::GetRuleDefinition(Ids::FatEdgesOfBody);
  // This definition needs its tables for witnesses and reported objects; without them the rule
  // cannot even be constructed.
  EXPECT_EQ(ErrorOf([&] { Rule{definition}; }), "HyxFatalError");
  definition.run.witnesses = &witnesses;
  definition.run.reported = &reported;
  Rule rule(definition);
  HyxPoint *const first = model.Point(), *const second = model.Point();
  for (HyxPoint* point : {first, first}) rule._faultyEntities.Append(point);
  // The same point was added twice but counts once.
  EXPECT_EQ(rule.UpdateLatestChkQelEntsKOWitns(), 1);
  rule._faultyEntities.Append(second);
  // Only second is new. The first point is already in the table of reported objects and is dropped
  // from the list, so second moves to position 1.
  EXPECT_EQ(rule.UpdateLatestChkQelEntsKOWitns(), 1);
  EXPECT_EQ(rule._faultyEntities[1], second);
  for (HyxPoint* point : {first, second}) point->Release();   // as the cleaner does for its table
}

TEST(CleanerRule, TakesItsMessagesFromItsCatalog) {
  // The catalog deliberately lacks Gap_CLN_OK.Short, to show what comes in place of a missing
  // message.
  const auto view = std::filesystem::path(testing::TempDir()) / "CleanerRuleView";
  std::filesystem::create_directories(view / "msgcatalog");
  std::ofstream(view / "msgcatalog" / "QelCleanerGeoClnGeo.HyxNls") << "Gap_CHK.Error = {1} has a gap\n"
                                                                       "Gap_CHK.Short = gap\n"
                                                                       "Gap_CLN_OK.Error = {1} is closed\n";
  InNewProcess({{"HyxRuntimeView", view.c_str()}}, [] {
    Model model;
    Rule rule(Ids::MacroPointGap, model.factory);
    HyxUnicodeString error, shortText;
    rule.LoadErrorMsgChkFromCatalog(error, shortText, "Gap");
    // The key is built from "Gap", the suffix _CHK and the kind of text; {1} becomes the name of
    // the rule's object.
    EXPECT_EQ(error, "GeoFactory#1 has a gap");
    EXPECT_EQ(shortText, "gap");
    // The final 1 stands for a successful repair and selects the _CLN_OK messages.
    rule.LoadErrorMsgClnFromCatalog(error, shortText, "Gap", 1);
    EXPECT_EQ(error, "GeoFactory#1 is closed");
    EXPECT_EQ(shortText,
              "The message Gap_CLN_OK.Short could not be loaded from the catalog QelCleanerGeoClnGeo.HyxNls");
    // Without a catalog name and a key the text is still filled: the key reads UNKNOWN and only
    // the ending of the file name is left.
    rule.SetMsgCatalogName(nullptr);
    rule.LoadErrorMsgClnFromCatalog(error, shortText, nullptr, 0);
    EXPECT_EQ(error, "The message UNKNOWN could not be loaded from the catalog .HyxNls");
  });
  std::filesystem::remove_all(view);
}

TEST(CleanerRule, FailsUnderAHarnessThatTreatsItHardUnlessThatIsAuthorised) {
  const auto input = std::filesystem::path(testing::TempDir()) / "CleanerRuleInput";
  std::filesystem::create_directories(input / "Authorized");
  // An empty file is enough: its name, the rule's checkup code with .txt, authorises the failure.
  std::ofstream(input / "Authorized" / "Geometry.Gap.txt");
  for (const bool isHard : {false, true}) {
    InNewProcess({{"Ybo_LOG_NAME", "case"},
                  {"Zud_Ybo_IN", input.c_str()},
                  {"Ybo_HardTreatment", isHard ? "HyxVd_Qel_CHECK_CLEAN" : ""}},
                 [&] {
                   Model model;
                   Capture text(HyxQelOutput::GetOut());
                   // Returns the status after authorisation, where 1 means passed. Each call has a
                   // rule and a point of its own.
                   const auto isAccepted = [&](Ids::RuleID id, unsigned char status) {
                     Rule rule(id);
                     rule._pIQelEntity = model.Point();
                     return rule.AuthorizationCheckFailure(status);
                   };
                   EXPECT_EQ(isAccepted(Ids::MacroPointGap, 1), 1);
                   // No file authorises this rule, so its failure stands in both rounds, and
                   // nothing is written.
                   EXPECT_EQ(isAccepted(Ids::SurfaceClosure, 0), 0);
                   EXPECT_EQ(text.Take(), "");
                   // Status 0 becomes 1 only under hard treatment, and the output then says which
                   // rule was let through.
                   EXPECT_EQ(isAccepted(Ids::MacroPointGap, 0), isHard);
                   EXPECT_EQ(text.Take().starts_with("!Qel_CHECK_RULE: Geometry.Gap: Authorizing Ybo/Case Passage: "
                                                     "Check failed for: "),
                             isHard);
                 });
  }
  std::filesystem::remove_all(input);
}

TEST(StraightCurves, AreToldFromThoseThatOnlyTheirSurfaceBends) {
  Model model;
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(model.factory);
  // Both parameters change from (1, 1) to (2, 2), so the line is straight on its surface but winds
  // around the cylinder in space.
  const auto lineOn = [&](HyxSurface* surface) {
    return model.factory->CreatePLine(surface->CreateParam(1, 1), surface->CreateParam(2, 2), surface);
  };
  HyxCurve* const onCylinder = lineOn(creator.CreateCylinder(HyxMathAxis(), 5, 0, 3, 0, 10));
  HyxCurve* const onPlane = lineOn(model.factory->CreatePlane(HyxMathPlane()));
  // The last column is the strict answer, asked for with 1, which also looks at the surface. Only
  // the line on the cylinder separates the two; no curve at all counts as not straight.
  const struct {
    const char* name;
    const HyxCurve* curve;
    bool isStraight, isStrictlyStraight;
  } cases[] = {{"line", model.factory->CreateLine(HyxMathPoint(), HyxMathPoint(1, 0, 0)), true, true},
               {"on a cylinder", onCylinder, true, false},
               {"on a plane", onPlane, true, true},
               {"edge curve", creator.CreateSimCurve(onPlane), true, true},
               {"circle", creator.CreateCircle(1, HyxMathPlane()), false, false},
               {"none", nullptr, false, false}};
  for (const auto& [name, curve, isStraight, isStrictlyStraight] : cases) {
    EXPECT_EQ(IsCurveALineType(curve, 0), isStraight) << name;
    EXPECT_EQ(IsCurveALineType(curve, 1), isStrictlyStraight) << name;
  }
}
