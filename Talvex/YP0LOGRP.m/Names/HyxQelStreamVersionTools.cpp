#include "HyxQelStreamVersionTools.h"

namespace {

struct TypeName {
  short type;
  const char* name;
};

// clang-format off
constexpr TypeName typeNames[] = {
  // Containers and references
  {1, "RootContainer"},               {9, "UserAttrRef"},
  // Points
  {10, "CartesianPoint"},             {11, "PointOnCurve"},               {12, "PointOnSurface"},
  {13, "MacroPoint"},                 {14, "PointOnEdgeCurve"},
  // Sets of points
  {20, "CloudOfPoints"},              {21, "SetOfPoints"},                {30, "SetOfSetOfPoints"},
  {35, "Cloud"},                      {36, "Scan"},                       {40, "TessCloud"},
  {41, "TessScan"},
  // Curves in space
  {100, "Line"},                      {101, "Circle"},                    {102, "Ellipse"},
  {103, "Parabola"},                  {104, "Hyperbola"},                 {105, "Helix"},
  {110, "ProcCurve"},                 {120, "SplineCurve"},               {130, "NurbsCurve"},
  {140, "ForeignCurve"},
  // Curves on surfaces
  {150, "PLine"},                     {151, "PCircle"},                   {152, "PEllipse"},
  {153, "PParabola"},                 {154, "PHyperbola"},                {155, "PCurveEquation"},
  {156, "NonLinearTransfoPCurve"},    {160, "PSpline"},                   {170, "PNurbs"},
  {180, "ForeignPCurve"},
  // Edge curves
  {191, "IntCurve"},                  {192, "SimCurve"},                  {193, "MergedCurve"},
  {194, "ContactCurve"},
  // Surfaces
  {200, "Plane"},                     {201, "Cylinder"},                  {202, "Cone"},
  {203, "Sphere"},                    {204, "Torus"},                     {210, "TabulatedCylinder"},
  {211, "RevolutionSurface"},         {212, "SweepSurface"},              {213, "CircularSweep"},
  {214, "OffsetSurface"},             {215, "ProcOffsetSurface"},         {216, "GenericFillet"},
  {220, "SplineSurface"},             {231, "NurbsSurface"},              {239, "DirectionalSurface"},
  {240, "RuledSurface"},              {241, "FilletSurface"},             {242, "DraftSurface"},
  {243, "GenericRuledSurface"},       {244, "ChamferSurface"},            {245, "NonLinearTransfoSurface"},
  {246, "LinearTransfoSurface"},      {247, "SweepSegmentSurface"},       {250, "ForeignSurface"},
  {251, "SpecSurface"},               {252, "ProcSurface"},
  // Laws
  {300, "ConstantLaw"},               {301, "LinearLaw"},                 {302, "STypeLaw"},
  {303, "SplineLaw"},                 {304, "CompositeLaw"},
  // Clouds
  {400, "CldBody"},                   {401, "CldCloud"},                  {402, "CldScan"},
  {403, "CldGrid"},                   {404, "CldPolygon"},                {405, "CldSetOfScans"},
  {406, "CldSetOfGrids"},             {407, "CldScanOnPolygon"},          {420, "CldSetOfPoints"},
  {421, "CldSetOfPoints"},
  // Topology
  {500, "Body"},                      {502, "Wire"},                      {510, "Vertex"},
  {511, "Edge"},                      {512, "Face"},                      {513, "Volume"},
  {520, "Shell"},                     {521, "Loop"},                      {523, "VertexInFace"},
  {524, "VertexInVolume"},            {525, "Lump"},                      {526, "ConfusedLoop"},
  // Geometry of clients, attributes, and data of topology
  {600, "UserGeometry"},              {700, "HeadAttributeDef"},          {701, "AttributeDef"},
  {702, "HeadAttribute"},             {703, "Attribute"},                 {800, "Sharpness"},
  {900, "LyingOn"},
};
// clang-format on

}

const char* HyxQelStreamVersionTools::ShowType(short type) {
  for (const TypeName& entry : typeNames)
    if (entry.type == type) return entry.name;
  return "?????";
}
