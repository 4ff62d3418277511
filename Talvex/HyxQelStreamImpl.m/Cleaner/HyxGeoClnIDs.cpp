/*
 * Defines the table of geometry rules and answers questions about them by identifier, position or
 * code. Two lists of compact rows are expanded at compile time into full definitions, checked for
 * order and consistency, and reached through a parallel array of pointers. Nearly every lookup
 * first tests that the table has not been removed. Removal is a mark that cannot be undone, set on
 * request or by the function registered for the exit of the process. The definitions stay writable
 * because they also carry the run data of their rules.
 */
#include "HyxGeoClnIDs.h"
#include "HyxGeometricType.h"
#include "HyxQelError.h"
#include "HyxQelRuleDef.h"
#include "HyxQelnull.h"
#include "HyxWobMEM_AtExit.h"
#include <algorithm>
#include <array>
#include <cstring>

namespace {

using enum HyxGeoClnIDs::RuleID;
using RuleID = HyxGeoClnIDs::RuleID;

// One bit for each yes-or-no setting, so a row can combine them in one column. Define spreads them
// over separate members again.
enum Options : unsigned {
  NoOption = 0,
  Fixable = 1 << 0,
  FixIfKO = 1 << 1,
  CheckLoaded = 1 << 2,
  OnlyOnBRepLink = 1 << 3,
  OnlyFirstError = 1 << 4,
  Flag1 = 1 << 5,
  Flag4 = 1 << 6,
  Flag5 = 1 << 7,
  Flag6 = 1 << 8
};

// Each row reads: rule, code, description, target, the rule before it,
//                 class, level, severity, options, and if there are any, the anomaly of the checkup and the option.
struct Row {
  RuleID id;
  const char* code;
  const char* description;
  unsigned targetType;
  // NoRule, or a rule present in these tables with the same target type; the build fails
  // otherwise.
  RuleID previousRule;
  const char* ruleClass;
  int codeLevel;
  short severity;
  unsigned options;
  // When null, the authorization of failed checks falls back on the code of the rule.
  const char* checkupCode = nullptr;
  short option = 0;
};

// clang-format off
constexpr Row topologyRules[] = {
    {ResidualTouchedCells, "TRE_1", "Residual touched cells", HyxBodyType, NoRule,
     "HyxGeoClnTouchedResiduels", 51201, 4, Fixable | FixIfKO | Flag1 | Flag5},
    {AmbiguousEdgeSharpness, "ESH_1", "Ambiguous edge sharpness", HyxBodyType, NoRule,
     "HyxGeoClnEdgeSharpness", 51201, 4, Fixable | FixIfKO | Flag1 | Flag5},
    {FaceSelfIntersection, "FAI_1", "Face auto-intersection", HyxFaceType, NoRule,
     "HyxGeoClnFaceAutoIntersection", 50803, 1, CheckLoaded | Flag1 | Flag5},
    {FatGeometriesOfFactory, "FGM_1", "Fat Geometries for factory", HyxGeoFactoryType, NoRule,
     "HyxGeoClnFatGeometries", 51004, 3, Fixable | FixIfKO | CheckLoaded | Flag4 | Flag6},
    {FatGeometriesOfBody, "FGM_2", "Fat Geometries for body", HyxBodyType, NoRule,
     "HyxGeoClnFatGeometries", 51004, 3, Fixable | FixIfKO | OnlyOnBRepLink | OnlyFirstError | Flag5},
    {FatVerticesOfFactory, "FVX_1", "Fat Vertices for factory", HyxGeoFactoryType, FatEdgesOfFactory,
     "HyxGeoClnFatVertex", 51001, 3, Fixable | FixIfKO | CheckLoaded},
    {FatVerticesOfBody, "FVX_2", "Fat Vertices for body", HyxBodyType, FatEdgesOfBody,
     "HyxGeoClnFatVertex", 51001, 3, Fixable | FixIfKO | OnlyOnBRepLink | OnlyFirstError | Flag5},
    {FatEdgesOfFactory, "FED_1", "Fat Edges for factory", HyxGeoFactoryType, FatGeometriesOfFactory,
     "HyxGeoClnFatEdge", 51300, 3, Fixable | FixIfKO | CheckLoaded},
    {FatEdgesOfBody, "FED_2", "Fat Edges for body", HyxBodyType, FatGeometriesOfBody,
     "HyxGeoClnFatEdge", 51300, 3, Fixable | FixIfKO | OnlyOnBRepLink | OnlyFirstError | Flag5},
    {FatEdgesOfCompletedBody, "FED_3", "Fat Edges for body completed", HyxBodyType, NoRule,
     "HyxGeoClnFatEdgeCompleted", 51400, 5, Flag5},
    {FatExtrapolationOfFactory, "FEX_1", "Fat Extrapolation for factory", HyxGeoFactoryType, FatVerticesOfFactory,
     "HyxGeoClnFatExtrapol", 51004, 3, Fixable | FixIfKO | CheckLoaded},
    {FatExtrapolationOfBody, "FEX_2", "Fat Extrapolation for body", HyxBodyType, FatVerticesOfBody,
     "HyxGeoClnFatExtrapol", 51004, 3, Fixable | FixIfKO | OnlyOnBRepLink | OnlyFirstError | Flag5},
    {SurfaceClosure, "SCE_0", "Surface closure error", HyxLoopType, NoRule,
     "HyxGeoClnSurfaceClosureError", 51201, 4, FixIfKO | Flag1 | Flag5},
    {ClosedWireOfOneEdge, "CWE_1", "Closed wire without edgecount > 1", HyxWireType, NoRule,
     "HyxGeoClnClosedWireFewerEdges", 51201, 4, Flag1 | Flag5},
};

// These rows follow the topology rows in the final table, so their identifiers must all be higher.
// Codes need not be unique: INF_1 and INF_2 each serve two rules with different target types.
constexpr Row geometryRules[] = {
    {PCurveOutsideSupportMoved, "PSS_0", "PCurveOutSideSupport CloneAndMove", HyxPCurveType, NoRule,
     "HyxGeoClnPCurveOutSideSupport", 51201, 4, FixIfKO | Flag5, "MaxLimits.OutsideSupport", 1},
    {PCurveOutsideSupport, "PSS_1", "PCurveOutSideSupport SetSurface", HyxPCurveType, NoRule,
     "HyxGeoClnPCurveOutSideSupport", 51201, 4, FixIfKO | Flag5, "MaxLimits.OutsideSupport"},
    {PointOffEdgeCurve, "PCE_1", "POEC curve not in edge curve", HyxPointOnEdgeCurveType, NoRule,
     "HyxGeoClnPOECCurveInEC", 51201, 4, Flag1 | Flag5, "SpecCurve.NotInEdgeCurve", 1},
    {PointOutsideCurveLimits, "PPO_1", "POEC spec param outside spec curve", HyxPointOnEdgeCurveType, NoRule,
     "HyxGeoClnPOECSpecParamOutsideSpecCurve", 51201, 4, Flag1 | Flag5, "SPEC.OutsideMaxLimits"},
    {ParamOutsideCurveLimits, "CPO_1", "Curve param outside curve limits", HyxCurveType, NoRule,
     "HyxGeoClnCurveParamOutsideLimits", 51201, 4, Flag5},
    {EdgeCurveGap, "ICG_1", "IntCurve gap more than resolution", HyxIntCurveType, NoRule,
     "HyxGeoClnIntCurveGapExceedingResolution", 51201, 4, Flag5, "Mapping.GapXYZ"},
    {CurveContinuityC1, "CCC_0", "Curve continuity at least C1", HyxCurveType, NoRule,
     "HyxGeoClnCheckC1ContinuityCurve", 51301, 4, Flag1 | Flag4 | Flag5},
    {SurfaceContinuityC1, "CCC_1", "Surface continuity at least C1", HyxSurfaceType, NoRule,
     "HyxGeoClnCheckC1ContinuitySurface", 51301, 4, Flag1 | Flag4 | Flag5},
    {MappingLimits, "SPM_1", "EdgeCurve Check SetOfPointsMappingLimits", HyxEdgeCurveType, NoRule,
     "HyxGeoClnCheckSetOfPointsMappingLimits", 51301, 4, NoOption, "EdgeCurve.MappingLimits", 1},
    {MacroPointGap, "MPG_1", "Gap between internal points", HyxMacroPointType, NoRule,
     "HyxGeoClnMacroPointInternalGap", 51400, 4, Flag1 | Flag5, "Geometry.Gap", 1},
    {EdgeCurveOutsideMaxLimits, "ULO_1", "EdgeCurve-CurveLimitsUsefulOutsideMax", HyxEdgeCurveType, NoRule,
     "HyxGeoClnCurveLimitsUsefulOutsideMax", 51400, 4, NoOption, "EdgeCurve.OutsideMaxLimits"},
    {CurveContinuityC2, "CGC_0", "Curve continuity OK (at least C2)", HyxCurveType, NoRule,
     "HyxGeoClnCheckGeometryContinuityCurve", 51304, 4, Flag4},
    {SurfaceContinuityC2, "CGC_1", "Surface continuity OK (at least C2)", HyxSurfaceType, NoRule,
     "HyxGeoClnCheckGeometryContinuitySurface", 51304, 4, Flag4},
    {PlaneOriginOutsideModel, "INF_1", "Plane Origin is outside ModelSize", HyxPlaneType, NoRule,
     "HyxGeoClnINFCheckOriginInModelSize", 51401, 4, Flag5},
    {LineOriginOutsideModel, "INF_1", "Line Origin is outside ModelSize", HyxLineType, NoRule,
     "HyxGeoClnINFCheckOriginInModelSize", 51401, 4, Flag5},
    {CircleOutsideModel, "INF_2", "Circle MathRep is outside ModelInfinite", HyxCircleType, NoRule,
     "HyxGeoClnINFCheckMathRepInModelInfinite", 51401, 4, Flag5, "Circle.OutsideModelInfinite", 1},
    {EllipseOutsideModel, "INF_2", "Ellipse MathRep is outside ModelInfinite", HyxEllipseType, NoRule,
     "HyxGeoClnINFCheckMathRepInModelInfinite", 51401, 4, Flag5, "Ellipse.OutsideModelInfinite", 1},
    {IdenticalPCurves, "EIP_1", "EdgeCurves With Identical PCurves", HyxEdgeCurveType, NoRule,
     "HyxGeoClnCheckEdgeCurveIdenticalPCurves", 51401, 4, Flag1 | Flag5},
};
// clang-format on

constexpr HyxQelRuleDef Define(const Row& row, const char* library, const char* catalog) {
  // Turns a bit into 0 or 1. The options CheckLoaded | Flag1 | Flag5 of FAI_1 set
  // checksLoadedEntity, flag1 and flag5 and leave the other flags at 0.
  const auto has = [&](Options option) -> unsigned char { return (row.options & option) != 0; };
  // Designated initializers must follow the order in which HyxQelRuleDef declares its members. The
  // run data is not named and so starts with its default value.
  return {.id = row.id,
          .code = row.code,
          .checkupCode = row.checkupCode,
          .description = row.description,
          .targetType = row.targetType,
          .domain = HyxQelRuleDef::GeometryDomain,
          .previousRule = row.previousRule,
          .flag1 = has(Flag1),
          .isFixable = has(Fixable),
          .ruleClass = row.ruleClass,
          .ruleLibrary = library,
          .messageCatalog = catalog,
          .codeLevel = row.codeLevel,
          .fixesIfKO = has(FixIfKO),
          .severity = row.severity,
          .checksLoadedEntity = has(CheckLoaded),
          .isForBRepLinksOnly = has(OnlyOnBRepLink),
          .isFirstTimeErrorOnly = has(OnlyFirstError),
          .flag4 = has(Flag4),
          .flag5 = has(Flag5),
          .flag6 = has(Flag6),
          .option = row.option};
}

// Stands in for a rule that is not found, so lookups by identifier have a definition to answer
// instead of null.
constexpr HyxQelRuleDef undefinedRule = {.checkupCode = "Undefined Rule",
                                         .description = "Undefined Rule",
                                         .domain = HyxQelRuleDef::GeometryDomain,
                                         .codeLevel = 50803,
                                         .severity = 3,
                                         .flag5 = 1};

// With 14 topology rows and 18 geometry rows this is 32, and definitionCount is 34.
constexpr int ruleCount = std::size(topologyRules) + std::size(geometryRules);
constexpr int definitionCount = ruleCount + 2;   // with an undefined rule at both ends

// Lays out the table: position 0 is undefined, 1 to 14 are topology rules, 15 to 32 are geometry
// rules, and 33 is undefined again. A real rule therefore never has position 0, which is free to
// mean not found.
constexpr std::array<HyxQelRuleDef, definitionCount> DefineAll() {
  std::array<HyxQelRuleDef, definitionCount> all;
  auto next = all.begin();
  *next++ = undefinedRule;
  // The list a row stands in decides its library and its message catalog, so moving a row to the
  // other list changes both.
  for (const Row& row : topologyRules) *next++ = Define(row, "HyxQelGeoClnTopo", "QelCleanerGeoClnTopo");
  for (const Row& row : geometryRules) *next++ = Define(row, "HyxQelGeoClnGeom", "QelCleanerGeoClnGeo");
  *next = undefinedRule;
  return all;
}

// The numbers rise, so that a rule can be searched for, and each previous rule is for the same kind of objects.
constexpr bool IsConsistent(const std::array<HyxQelRuleDef, definitionCount>& all) {
  // Both undefined ends are left out, since they do not take part in the order.
  const auto first = all.begin() + 1, end = first + ruleCount;
  // Looks for a neighbouring pair that does not rise. Equal identifiers count as such a pair, so
  // duplicates are refused too.
  if (std::adjacent_find(first, end, [](const auto& a, const auto& b) { return a.id >= b.id; }) != end) return false;
  return std::all_of(first, end, [&](const HyxQelRuleDef& rule) {
    // FatVerticesOfFactory names FatEdgesOfFactory, for example, and both target
    // HyxGeoFactoryType. Naming FatEdgesOfBody there would fail because its target is HyxBodyType.
    if (rule.previousRule == NoRule) return true;
    const auto previous = std::find_if(first, end, [&](const auto& other) { return other.id == rule.previousRule; });
    return previous != end && previous->targetType == rule.targetType;
  });
}
// Checked by the compiler, so a misplaced row stops the build instead of making the binary search
// miss rules at run time.
static_assert(IsConsistent(DefineAll()));

// The one writable copy of the definitions. Pointers to its elements are handed out, so changes
// made through them are seen by all users.
constinit std::array<HyxQelRuleDef, definitionCount> definitions = DefineAll();

// Entry i points to definitions[i], so a rank found in one array is valid in the other. The array
// has one entry more than there are definitions, and it stays null to mark the end.
constinit std::array<HyxQelRuleDef*, definitionCount + 1> table = [] {
  std::array<HyxQelRuleDef*, definitionCount + 1> pointers = {};
  std::transform(definitions.begin(), definitions.end(), pointers.begin(), [](HyxQelRuleDef& rule) { return &rule; });
  return pointers;
}();

// Removal frees nothing, as the arrays are static; it only makes the lookups refuse to answer.
constinit bool isRemoved = false;
// Moves forward only, from NotRegistered to Registered to Done, so the exit function is registered
// once and does its work once.
constinit enum { NotRegistered, Registered, Done } removalAtExit = NotRegistered;

// Throws once the table has been removed. The lookups call it before they touch the arrays.
void CheckThatTableIsThere() {
  if (isRemoved) (new HyxQelNoMoreMemoryError(sizeof(HyxQelRuleDef)))->Throw(__FILE__, __LINE__);
}

}

// Setting this to 0 before the exit leaves the table in place when _CleanAtExit runs.
constinit unsigned char HyxGeoClnIDs::_CleanMyselfCleanerTable = 1;

// Creating an object serves to register the removal at exit. Further objects change nothing, even
// after the removal is done.
HyxGeoClnIDs::HyxGeoClnIDs(unsigned char) {
  if (removalAtExit != NotRegistered) return;
  removalAtExit = Registered;
  HyxWobMEM_AtExit(_CleanAtExit);
}

// The state becomes Done before the removal, so another call returns at once. Without a
// registration nothing is removed.
int HyxGeoClnIDs::_CleanAtExit() {
  if (removalAtExit != Registered) return 0;
  removalAtExit = Done;
  if (_CleanMyselfCleanerTable) GetTAB_GEOCLEAN_RULE_DEFS(1, nullptr);
  return 0;
}

// Gives the raw table, or null and a count of 0 once removed; unlike the other lookups it does not
// throw. The count of 32 leaves out the undefined ends, so the real rules are at positions 1 to
// count, not 0 to count - 1. A null count is allowed.
HyxQelRuleDef** HyxGeoClnIDs::GetTAB_GEOCLEAN_RULE_DEFS(short remove, int* count) {
  if (remove) isRemoved = true;
  if (count) *count = isRemoved ? 0 : ruleCount;
  return isRemoved ? nullptr : table.data();
}

int HyxGeoClnIDs::GetNbRules(unsigned char) {
  CheckThatTableIsThere();
  return ruleCount;
}

// Binary search over the real rules, which relies on their rising identifiers. The rank counts
// from the undefined entry: ResidualTouchedCells has rank 1 and PCurveOutsideSupportMoved has 15.
// An unknown rule gives 0.
int HyxGeoClnIDs::GetRankInTab(RuleID rule) {
  CheckThatTableIsThere();
  const auto first = definitions.begin() + 1, end = first + ruleCount;
  const auto found = std::ranges::lower_bound(first, end, rule, {}, &HyxQelRuleDef::id);
  return found != end && found->id == rule ? int(found - definitions.begin()) : 0;
}

// A position outside the table gives NoRule instead of an error.
HyxGeoClnIDs::RuleID HyxGeoClnIDs::GetRule(int position, unsigned char check) {
  const HyxQelRuleDef* const definition = GetRuleDefinitionInTab(position, check);
  return definition ? definition->id : NoRule;
}

// Codes are not sorted, so this searches from the front and the first match wins: "INF_1" gives
// PlaneOriginOutsideModel, never LineOriginOutsideModel. A null or unknown code gives NoRule.
HyxGeoClnIDs::RuleID HyxGeoClnIDs::GetRule(const char* code) {
  // Every code in the tables has five characters. Just these are compared, so a longer text such
  // as "FVX_1_CHK" still finds FVX_1, while a shorter one such as "FVX" finds nothing.
  constexpr size_t codeLength = 5;
  CheckThatTableIsThere();
  if (!code) return NoRule;
  const auto first = definitions.begin() + 1, end = first + ruleCount;
  const auto found =
      std::find_if(first, end, [&](const HyxQelRuleDef& rule) { return !std::strncmp(rule.code, code, codeLength); });
  return found != end ? found->id : NoRule;
}

// Never null: an unknown rule has rank 0 and gets the undefined definition. Callers that must tell
// the two apart can test the rank.
HyxQelRuleDef* HyxGeoClnIDs::GetRuleDefinition(RuleID rule) { return table[GetRankInTab(rule)]; }

HyxQelRuleDef* HyxGeoClnIDs::GetRuleDefinitionInTab(int position, unsigned char) {
  CheckThatTableIsThere();
  // Position 0 is accepted and gives the undefined rule. The second undefined entry, at 33, and
  // the null behind it are out of reach here.
  return position >= 0 && position <= ruleCount ? table[position] : nullptr;
}

void HyxGeoClnIDs::CheckTabDefIsOK() { CheckThatTableIsThere(); }

// This accessor and the four after it use the definition without a null test, relying on
// GetRuleDefinition to answer the undefined rule for an unknown one.
const char* HyxGeoClnIDs::GetCode(RuleID rule) { return GetRuleDefinition(rule)->code; }
const char* HyxGeoClnIDs::GetCheckupCode(RuleID rule) { return GetRuleDefinition(rule)->checkupCode; }
const char* HyxGeoClnIDs::GetDescription(RuleID rule) { return GetRuleDefinition(rule)->description; }
unsigned HyxGeoClnIDs::GetTargetType(RuleID rule) { return GetRuleDefinition(rule)->targetType; }
HyxGeoClnIDs::RuleID HyxGeoClnIDs::GetPreviousRule(RuleID rule) { return GetRuleDefinition(rule)->previousRule; }

const char* HyxGeoClnIDs::GetRuleDomainName(RuleID rule) {
  // Define and undefinedRule both set GeometryDomain, so the answer is "Geometry" unless a
  // definition has been changed since.
  switch (GetRuleDefinition(rule)->domain) {
    case HyxQelRuleDef::SpecDomain: return "Spec";
    case HyxQelRuleDef::ResultDomain: return "Result";
    case HyxQelRuleDef::GeometryDomain: return "Geometry";
    default: return "Unknown";
  }
}

// Resets the run data of a rule to its defaults except for the lasting part. The static settings
// of the definition are not touched.
void HyxGeoClnIDs::InitOneRule(HyxQelRuleDef* definition) {
  HyxQelRuleDef::Run& run = HyxRequired(definition).run;
  HyxQelRuleDef::Run fresh;
  // The lasting values must be copied before the assignment below, which overwrites the old run
  // data as a whole.
  std::ranges::copy(run.lasting, fresh.lasting);
  run = std::move(fresh);
}
