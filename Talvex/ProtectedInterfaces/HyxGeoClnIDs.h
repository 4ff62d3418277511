#pragma once

struct HyxQelRuleDef;

// The rules by which the cleaner checks and repairs objects, in one table for the process. Positions in the table count
// from 1, and position 0 holds an undefined rule, which stands for every unknown one.
//
// The table may be removed at the end of the process. A question after that raises HyxQelNoMoreMemoryError.
class HyxGeoClnIDs {
public:
  // The numbers are stored in models.
  enum RuleID : int {
    NoRule = 0,

    // Topology
    ResidualTouchedCells = 10,
    AmbiguousEdgeSharpness = 20,
    FaceSelfIntersection = 50,
    FatGeometriesOfFactory = 100,
    FatGeometriesOfBody = 101,
    FatVerticesOfFactory = 110,
    FatVerticesOfBody = 111,
    FatEdgesOfFactory = 120,
    FatEdgesOfBody = 121,
    FatEdgesOfCompletedBody = 122,
    FatExtrapolationOfFactory = 130,
    FatExtrapolationOfBody = 131,
    SurfaceClosure = 220,
    ClosedWireOfOneEdge = 230,

    // Geometry
    PCurveOutsideSupportMoved = 510,   // repaired by moving a copy of the p-curve
    PCurveOutsideSupport = 511,        // repaired by giving it another surface
    PointOffEdgeCurve = 520,
    PointOutsideCurveLimits = 530,
    ParamOutsideCurveLimits = 540,
    EdgeCurveGap = 550,
    CurveContinuityC1 = 560,
    SurfaceContinuityC1 = 561,
    MappingLimits = 570,
    MacroPointGap = 580,
    EdgeCurveOutsideMaxLimits = 590,
    CurveContinuityC2 = 600,
    SurfaceContinuityC2 = 601,
    PlaneOriginOutsideModel = 610,
    LineOriginOutsideModel = 611,
    CircleOutsideModel = 612,
    EllipseOutsideModel = 613,
    IdenticalPCurves = 640
  };

  // A program that makes one, with any argument, has the table removed at its end, unless _CleanMyselfCleanerTable is
  // 0.
  explicit HyxGeoClnIDs(unsigned char);
  static unsigned char _CleanMyselfCleanerTable;
  static int _CleanAtExit();

  // Answers the definitions from position 0 on, with null at the end, and null once they are removed. A `remove` that
  // is not 0 removes them. `count`, which may be null, gets the number of rules.
  static HyxQelRuleDef** GetTAB_GEOCLEAN_RULE_DEFS(short remove, int* count);

  // In the functions with a flag `check`, it has no effect: the table was checked when the library was built.
  static int GetNbRules(unsigned char check);
  static int GetRankInTab(RuleID);                            // its position, or 0
  static RuleID GetRule(int position, unsigned char check);   // NoRule outside the table
  static RuleID GetRule(const char* code);                    // the first rule whose code has the same 5 characters
  static HyxQelRuleDef* GetRuleDefinition(RuleID);
  static HyxQelRuleDef* GetRuleDefinitionInTab(int position, unsigned char check);   // null outside the table
  static void CheckTabDefIsOK();                                                     // raises if the table is removed

  // These answer a field of the definition (HyxQelRuleDef.h).
  static const char* GetCode(RuleID);
  static const char* GetCheckupCode(RuleID);
  static const char* GetDescription(RuleID);
  static unsigned GetTargetType(RuleID);
  static RuleID GetPreviousRule(RuleID);
  static const char* GetRuleDomainName(RuleID);   // "Spec", "Result", "Geometry" or "Unknown"

  // Forgets what the cleaner has kept in the definition for a run. Null raises HyxFatalError.
  static void InitOneRule(HyxQelRuleDef*);
};
