// The creators in front of a factory other than the library's own: what reaches its basic creations, and what they make
// of its answers.
#include "HyxAdapter.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxListOfHyxMathSetOfPointsND.h"
#include "HyxQelExtGeoFactoryImpl.h"
#include "HyxQelInternalTol.h"
#include "Talvex/Capture.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/Nurbs.h"
#include <cstdint>

// The table of basic creations names all parameters, and the factories here read few of them.
#pragma GCC diagnostic ignored "-Wunused-parameter"

namespace {

// A factory that has tolerances, and notes what is removed from it.
class Bare : public HyxQelExtGeoFactoryImpl {
public:
  HyxGeoMeshFactory* GetGeoMeshFactory() override { return meshes; }
  // The kind of resolution asked for is ignored, so every kind gets the one value of the tolerance
  // member.
  double GetResolution(HyxResolutionType) const override { return tolerance.Resolution(); }
  const HyxTolerance& GetToleranceObject() const override { return tolerance; }
  HyxGeoFactory* GetGeoFactory() const override { return nullptr; }
  HyxGeoFactory* GetImplicitGeoFactory() const override { return nullptr; }
  // Notes the object and leaves it alive, so a test may hand out objects on its stack and still
  // use them after their removal. The choice about dependencies is dropped.
  void Remove(HyxIQelObject* object, HyxIQelContainer::HyxRemovingDependancies) override { removed.push_back(object); }

  // Null until a test sets it. The tests of missing creations rely on the null, those of handing
  // on put a Meshes here, which must outlive its use by the factory.
  HyxGeoMeshFactory* meshes = nullptr;
  HyxTolerance tolerance;
  std::vector<HyxIQelObject*> removed;
};

// A pointer of any type that is only ever compared or printed, as its number.
struct P {
  // The number becomes an address that nothing may dereference. P{0} converts to a null pointer.
  std::uintptr_t number;
  template <class T> operator T*() const { return reinterpret_cast<T*>(number); }
};

// Writes down the last call, but for arguments that are objects, and answers P{99}.
struct Recorder {
  // Clears the stream first, so the text is that of a single call, then writes the arguments from
  // left to right, each after a blank. Record("CreateCldBody", P{1} as a pointer) leaves
  // "CreateCldBody 1".
  P Record(const char* name, const auto&... arguments) {
    last.str("");
    last << name;
    (Write(arguments), ...);
    return {99};
  }
  // The kind of argument is settled at compile time: pointers go down as numbers, and a bool as 0
  // or 1. Class objects and enumerations fall through both branches without a trace, so a wrong
  // one of those does not show in the text.
  template <class T> void Write(const T& argument) {
    if constexpr (std::is_pointer_v<T>) last << " " << reinterpret_cast<std::uintptr_t>(argument);
    else if constexpr (std::is_arithmetic_v<T>) last << " " << argument;
  }

  std::ostringstream last;
};

// The overrides below stand for the basic creations. A creator under test does its own work first,
// and what it passes down ends up in the text of the recorder.
class Recording : public Bare, public Recorder {
public:
// The parameters come in parentheses, so that their commas do not split the macro argument, and
// the rest of the list is what gets written. The noted name lacks "Create" and "Basic". The P that
// comes back turns into whatever pointer type the override returns.
#define RECORD(Kind, name, parameters, ...)                                                                            \
  Kind* Create##name##Basic parameters override { return Record(#name, __VA_ARGS__); }
  // clang-format off
  RECORD(HyxFilletSurface, FilletSurface, (HYX_SPINE_FILLET_PARAMETERS), HYX_SPINE_FILLET_ARGUMENTS)
  RECORD(HyxFilletSurface, FilletSurface,
         (HYX_FILLET_PARAMETERS, short a, double b, HYX_SIDES_PARAMETERS, int& c, bool d, bool e),
         HYX_FILLET_ARGUMENTS, a, b, HYX_SIDES_ARGUMENTS, c, d, e)
  RECORD(HyxFilletSurface, ChordalFilletSurface, (HYX_SPINE_FILLET_PARAMETERS), HYX_SPINE_FILLET_ARGUMENTS)
  RECORD(HyxFilletSurface, ChordalFilletSurface,
         (HYX_FILLET_PARAMETERS, short a, double b, HYX_SIDES_PARAMETERS, int& c),
         HYX_FILLET_ARGUMENTS, a, b, HYX_SIDES_ARGUMENTS, c)
  RECORD(HyxSurface, SweepCircleSurface,
         (HYX_FILLET_PARAMETERS, short a, double b, HyxCurve* c, HYX_SIDES_PARAMETERS, int& d),
         HYX_FILLET_ARGUMENTS, a, b, c, HYX_SIDES_ARGUMENTS, d)
  RECORD(HyxFilletSurface, TriTangentFilletSurface,
         (HYX_TRITANGENT_PARAMETERS),
         HYX_FILLET_ARGUMENTS, form, support1, support2, support3, side1, side2, side3, guide1, guide2, guide3, status)
  RECORD(HyxFilletSurface, BiTangentCircleFilletSurface,
         (HYX_BITANGENT_PARAMETERS),
         HYX_FILLET_ARGUMENTS, form, curve1, curve2, law1, law2, HYX_SIDES_ARGUMENTS, status)
  RECORD(HyxGenericFillet, GenericFillet,
         (HYX_FILLET_PARAMETERS, const HyxMathBox2D* a, bool b, bool c),
         HYX_FILLET_ARGUMENTS, a, b, c)
  RECORD(HyxChamferSurface, ChamferSurface,
         (HYX_CHAMFER_PARAMETERS),
         HYX_NODES_ARGUMENTS, offset1, offset2, form, mode, size1, size2, HYX_SIDES_ARGUMENTS)
  RECORD(HyxDraftSurface, DraftSurface,
         (const HyxCurve* a, const HyxMathDirection&, const double& b, const double& c, const double& d,
          HyxMathSetOfPointsND&, const HyxCrvLimits* e, const HyxListPtrHyxCrvParam* f),
         a, b, c, d, e, f)
  RECORD(HyxRuledSurface, RuledSurface,
         (const HyxCurve* a, const HyxMathDirection&, const double& b, const double& c, const double& d,
          const HyxCrvLimits* e, const HyxListPtrHyxCrvParam* f),
         a, b, c, d, e, f)
  RECORD(HyxDirectionalSurface, DirectionalSurface,
         (HyxPCurve* a, HyxCrvLimits* b, double c, double d, HyxMathSetOfPointsND&),
         a, b, c, d)
  RECORD(HyxOffsetSurface, OffsetSurface, (double a, HyxSurface* b, HyxSurface* c), a, b, c)
  RECORD(HyxPCurve, NonLinearTransfoPCurve,
         (HyxPCurve* a, double b, double c, HyxMathNonLinearTransformation2D* d, HyxSurface* e),
         a, b, c, d, e)
  RECORD(HyxPNurbs, PNurbs,
         (HyxKnotVector&, const int& a, const double* b, const double* c, HyxSurface* d, HyxParameterizationOption,
          int caller),
         a, b, c, d, caller)
  // clang-format on

  // Writes down each curve with its local parameter: the edge curve as "edge", any other by its number.
  HyxPointOnEdgeCurve* CreatePointOnEdgeCurveBasic(int count, const HyxCurve* const* curves, const HyxCrvParam* params,
                                                   const HyxEdgeCurve* edgeCurve) override {
    // Written by hand instead of through Record, because each curve has to stand beside its own
    // parameter. The text has no name in front, and a count of 0 leaves it empty.
    last.str("");
    for (int i = 0; i < count; ++i) {
      // Compares with the edge curve that came in the same call. Any other real edge curve would
      // show up as its address, which lets a test see that the right one was put in the list.
      if (curves[i] == edgeCurve) last << " edge";
      else Write(curves[i]);
      last << "@" << params[i].GetLocalParam();
    }
    // Kept apart from the text, since the address of a real object is different from run to run.
    lastEdgeCurve = edgeCurve;
    return P{99};
  }

  const HyxEdgeCurve* lastEdgeCurve = nullptr;
};

// A mesh factory that makes nothing and notes what it is asked for. The first three creations are
// spelled out, the others come from the included list by way of the macro.
struct Meshes : HyxGeoMeshFactory, Recorder {
  HyxCldSubPolygon* CreateCldSubPolygon(const HyxCldPolygon* polygon) override {
    return Record("CreateCldSubPolygon", polygon);
  }
  HyxCldBody* CreateCldBody(const HyxCldGenEntity* entity) override { return Record("CreateCldBody", entity); }
  HyxCldBody* CreateCldBody(const HyxCldSetOfPoints* set) override { return Record("CreateCldBody", set); }
// The arguments arrive as a list already in parentheses, so they can only be put behind something
// callable. The lambda is that callable, and it adds the name in front of them.
#define HYX_MESH(Kind, name, parameters, arguments)                                                                    \
  Kind* name parameters override {                                                                                     \
    const auto record = [&](const auto&... given) { return Record(#name, given...); };                                 \
    return record arguments;                                                                                           \
  }
#include "HyxMeshCreations.inc"
};

// The text that Record makes of arguments numbered by their place: CountingTo(3) is " 1 2 3", with
// the leading blank that Write puts before each argument. A count of 0 gives an empty text.
std::string CountingTo(int count) {
  std::string text;
  for (int i = 1; i <= count; ++i) text += " " + std::to_string(i);
  return text;
}

// All parameters made here share the default reference, and GetLocalParam gives back the number
// put in.
HyxCrvParam At(double local) { return {HyxParamData{local, 1}, &HyxDefaultCrvParamReference}; }

// An edge curve of the curves with odd numbers, and a point on it that carries the curves 1 to count, each at ten times
// its number.
struct OddEdgeCurve : HyxEdgeCurveAdapter<HyxEdgeCurve, HyxEdgeCurve> {
  OddEdgeCurve() : HyxEdgeCurveAdapter(nullptr) {}
  // Curves 1 and 3 are contained, curve 2 is not. A real curve has an even address because of its
  // alignment, so one edge curve of the tests never contains another.
  unsigned char IsContaining(const HyxCurve* curve) const override {
    return reinterpret_cast<std::uintptr_t>(curve) % 2;
  }
};
// The type is chosen by the test, so that the same object can pass for a point on an edge curve or
// for one on a plain curve. The edge curve is held by reference and must outlive the carrier.
struct Carrier : HyxPointOnEdgeCurveAdapter<HyxPointOnEdgeCurve, HyxPointOnEdgeCurve> {
  Carrier(HyxEdgeCurve& edgeCurve, int count, unsigned type)
      : HyxPointOnEdgeCurveAdapter(nullptr), edgeCurve(edgeCurve), count(count), type(type) {}
  int IsATypeOf(unsigned asked) const override { return asked == type; }
  HyxEdgeCurve* GetEdgeCurve() const override { return &edgeCurve; }
  HyxCurve* GetCurve() const override { return &edgeCurve; }
  int GetNumberOfCurves() const override { return count; }
  // The index starts at 0: for i = 1 the answer is curve 2 at 20. The unsigned 1u makes the sum
  // unsigned, as an int in these braces would be a narrowing conversion.
  void GetCurveAndParam(int i, HyxCurve*& curve, HyxCrvParam& param) const override {
    curve = P{i + 1u};
    param = At(10 * (i + 1));
  }
  // The parameter on the edge curve itself. As 7 is no multiple of ten, it cannot be taken for the
  // parameter of a carried curve.
  void GetParam(HyxCrvParam& param) const override { param = At(7); }
  using HyxPointOnEdgeCurveAdapter::GetParam;

  HyxEdgeCurve& edgeCurve;
  int count;
  unsigned type;
};

// Each argument has its place in the list as its value, so two that are swapped, dropped or
// doubled on the way down break the count in the text.
TEST(FrontEnd, HandsLongListsOnInOrder) {
  Recording factory;
  HyxMathSetOfPointsND samples(1, 1);
  HyxKnotVector knots(1);
  int status = 0;
  // The status is an int&, to which a number cannot bind. This sets the shared variable and lends
  // it for the call, so the number recorded shows which value came through.
  const auto out = [&](int value) -> int& {
    status = value;
    return status;
  };
  // The creator runs while the arguments of this lambda are evaluated, so the recorder holds that
  // very call by the time the body reads it. The answer must be the P{99} of the recorder, handed
  // back unchanged.
  const auto expect = [&](const void* answer, const std::string& call) {
    EXPECT_EQ(factory.last.str(), call);
    EXPECT_EQ(answer, static_cast<const void*>(P{99})) << call;
  };
// Plain numbers and P values are not interchangeable in these lists: a P converts to pointers
// alone, which also helps to pick the overload.
#define NODES P{1}, P{2}, P{3}, P{4}
#define FILLET NODES, 5, 6, 7, 8, 9
  // The two flags at the end are left out here and arrive as 0 0. The next call gives them as true
  // and false, and they arrive as 1 0.
  expect(factory.CreateFilletSurface(FILLET, 10, P{11}, P{12}, 13, 14, P{15}, P{16}, out(17)),
         "FilletSurface" + CountingTo(17) + " 0 0");
  expect(factory.CreateFilletSurface(FILLET, 10, P{11}, P{12}, 13, 14, P{15}, P{16}, out(17), true, false),
         "FilletSurface" + CountingTo(17) + " 1 0");
  // A pointer in the tenth place instead of a number selects the overload with a spine. Its list
  // ends at 20, with no flags filled in behind it.
  expect(factory.CreateFilletSurface(FILLET, P{10}, P{11}, P{12}, P{13}, P{14}, 15, 16, P{17}, P{18}, out(19), 20),
         "FilletSurface" + CountingTo(20));
  expect(factory.CreateChordalFilletSurface(FILLET, 10, P{11}, P{12}, 13, 14, P{15}, P{16}, out(17)),
         "ChordalFilletSurface" + CountingTo(17));
  expect(
      factory.CreateChordalFilletSurface(FILLET, P{10}, P{11}, P{12}, P{13}, P{14}, 15, 16, P{17}, P{18}, out(19), 20),
      "ChordalFilletSurface" + CountingTo(20));
  expect(factory.CreateSweepCircleSurface(FILLET, 10, P{11}, P{12}, P{13}, 14, 15, P{16}, P{17}, out(18)),
         "SweepCircleSurface" + CountingTo(18));
  expect(factory.CreateTriTangentFilletSurface(FILLET, P{10}, P{11}, P{12}, 13, 14, 15, P{16}, P{17}, P{18}, out(19)),
         "TriTangentFilletSurface" + CountingTo(19));
  expect(factory.CreateBiTangentCircleFilletSurface(FILLET, P{10}, P{11}, P{12}, P{13}, P{14}, P{15}, 16, 17, P{18},
                                                    P{19}, out(20)),
         "BiTangentCircleFilletSurface" + CountingTo(20));
  // Two flags left out arrive as false. In the next call only the second is true, which shows that
  // they keep their order.
  expect(factory.CreateGenericFillet(NODES, 5, 6, 7, 8, P{9}), "GenericFillet" + CountingTo(9) + " 0 0");
  expect(factory.CreateGenericFillet(NODES, 5, 6, 7, 8, P{9}, false, true), "GenericFillet" + CountingTo(9) + " 0 1");
  expect(factory.CreateChamferSurface(NODES, 5, 6, 7, 8, 9, 10, P{11}, P{12}, 13, 14, P{15}, P{16}),
         "ChamferSurface" + CountingTo(16));
  // The direction and the set of samples are objects and leave no trace, so the numbering of the
  // others runs on past them: 1, then 2, 3, 4, then 5 and 6.
  expect(factory.CreateDraftSurface(P{1}, HyxMathK, 2, 3, 4, samples, P{5}, P{6}), "DraftSurface" + CountingTo(6));
  expect(factory.CreateRuledSurface(P{1}, HyxMathK, 2, 3, 4, P{5}, P{6}), "RuledSurface" + CountingTo(6));
  expect(factory.CreateDirectionalSurface(P{1}, P{2}, 3, 4, samples), "DirectionalSurface" + CountingTo(4));
  // A P would fit any pointer type, so the cast fixes the type of the third argument.
  expect(factory.CreateOffsetSurface(1, P{2}, static_cast<HyxSurface*>(P{3})), "OffsetSurface" + CountingTo(3));
  expect(factory.CreateNonLinearTransfoPCurve(P{1}, 2, 3, P{4}, P{5}), "NonLinearTransfoPCurve" + CountingTo(5));
  // Both creators end in the same basic creation. The last number, caller, is what tells them
  // apart: 0 from this one and 1 from the next.
  expect(factory.CreatePNurbs(knots, 1, P{2}, P{3}, P{4}, HyxParameterizationNew), "PNurbs 1 2 3 4 0");
  expect(factory.HyxCreatePNurbs(knots, 1, P{2}, P{3}, P{4}, HyxParameterizationNew), "PNurbs 1 2 3 4 1");
}

TEST(FrontEnd, PointsOnEdgeCurvesGetTheCurvesThatBelongThere) {
  Recording factory;
  OddEdgeCurve edge, other;
  // The answer is not looked at, so its parameter has no name. It is there to have the creator run
  // before the text and the edge curve are compared.
  const auto expect = [&](const HyxPointOnEdgeCurve*, const char* curves, const HyxEdgeCurve& edgeCurve) {
    EXPECT_EQ(factory.last.str(), curves);
    EXPECT_EQ(factory.lastEdgeCurve, &edgeCurve) << curves;
  };
  expect(factory.CreatePointOnEdgeCurve(P{1}, At(2), &edge), " 1@2", edge);
  expect(factory.CreatePointOnEdgeCurve(P{1}, At(2), P{3}, At(4), &edge), " 1@2 3@4", edge);

  // Three points that differ in what can be read from them: one with curves 1 to 3, one with no
  // curves beside its edge curve, and one that does not pass for a point on an edge curve.
  Carrier ofThree(edge, 3, HyxPointOnEdgeCurveType);
  Carrier ofNone(edge, 0, HyxPointOnEdgeCurveType);
  Carrier onPlainCurve(edge, 3, HyxPointOnCurveType);
  // Without an edge curve in the call, that of the point is used, and all its curves go along
  // behind it, curve 2 included.
  expect(factory.CreatePointOnEdgeCurve(&ofThree), " edge@7 1@10 2@20 3@30", edge);
  // With another edge curve, the curves are sifted by its IsContaining: the old edge curve and
  // curve 2 drop out, while 1 and 3 stay with their parameters.
  expect(factory.CreatePointOnEdgeCurve(&ofThree, &other), " 1@10 3@30", other);
  expect(factory.CreatePointOnEdgeCurve(&ofNone), " edge@7", edge);
  // The three curves of this point are not taken over, as its type is another. The edge curve
  // given in the call gets the parameter 7 of the point.
  expect(factory.CreatePointOnEdgeCurve(&onPlainCurve, &other), " edge@7", other);

  // An edge curve that contains nothing. The basic creation is still called, with an empty list:
  // the text is empty, yet the edge curve noted last is the stranger.
  struct : OddEdgeCurve {
    unsigned char IsContaining(const HyxCurve*) const override { return 0; }
  } stranger;
  expect(factory.CreatePointOnEdgeCurve(&ofThree, &stranger), "", stranger);
}

// Two sets of one point each, and the value 0.5.
struct Cloud : HyxCloudOfPointsAdapter<HyxCloudOfPoints, HyxCloudOfPoints> {
  // The sets are members and exist before this body runs, so it can fill them: (1, 2) goes to the
  // first and (3, 4) to the second.
  Cloud() : HyxCloudOfPointsAdapter(nullptr) {
    const double points[][2] = {{1, 2}, {3, 4}};
    sets[0].AddPoint(points[0]);
    sets[1].AddPoint(points[1]);
  }
  int IsATypeOf(unsigned type) const override { return type == HyxCloudOfPointsType; }
  int GetNumberOfSets() const override { return 2; }
  // Lends a member. The set stays with the cloud, and nobody else may delete it.
  const HyxMathSetOfPointsND* GetSet(int index) const override { return &sets[index]; }
  double GetValue() const override { return 0.5; }

  HyxMathSetOfPointsND sets[2] = {{2, 1}, {2, 1}};
};

TEST(FrontEnd, SaysWhatItsFactoryLacks) {
  Bare factory;
  const Cloud cloud;
  // The name is the one the error has to report, which need not be the creator called: a point on
  // a surface fails at "GetDatum", and several others at their basic creation. CreateBody is
  // called with its class name, because the extension factory has an answer of its own for it.
  const std::pair<const char*, std::function<void()>> rows[] = {
      {"GetDatum", [&] { factory.CreatePointOnSurface(HyxMathPoint2D()); }},
      {"CreateBody", [&] { factory.Creator::CreateBody(0, "", "", 0); }},
      {"CreateCldSubPolygon", [&] { factory.CreateCldSubPolygon(nullptr); }},
      {"CreateCldBody", [&] { factory.CreateCldBody(static_cast<const HyxCldGenEntity*>(nullptr)); }},
      {"CreateCldSetOfPointsDBasic", [&] { factory.CreateCldSetOfPointsD(); }},
      {"CreateSubdivMeshBasic", [&] { factory.CreateSubdivMesh(); }},
      {"CreateCloudOfPointsBasic", [&] { factory.Clone(&cloud); }},
      {"Anything", [&] { factory.NoDefaultImplemention("Anything"); }},
  };
  // Builds the error that is expected and compares the message texts. The class named is
  // HyxQelExtGeoFactoryImpl, though the object is a Bare.
  for (const auto& [method, action] : rows) {
    const HyxKept<HyxError> expected(
        HyxTalvexInternalError::Make(HyxTalvexInternalError::UnavailableMethod, method, "HyxQelExtGeoFactoryImpl"));
    EXPECT_EQ(MessageOf(action), expected->GetNLSMessage().CastToCharPtr());
  }

  // From here on the missing methods do not raise, they print. The capture has to stand before the
  // calls whose output it is to take.
  Capture trace(HyxQelOutput::GetOut());
  const unsigned tags[] = {1, 2};
  HyxListPtrHyxIQelObject found;
  factory.FindObjectsFromTag(2, tags, found);
  factory.Tass();
  // Each tag adds a null to the list, so two tags give two entries, and each also prints a line of
  // its own.
  EXPECT_EQ(std::vector(found.begin(), found.end()), std::vector<HyxIQelObject*>(2));
  const std::string lacking = " not implemented on this kind of container.\n";
  EXPECT_EQ(trace.Take(), "HyxGeoFactory::FindObjectFromTag" + lacking + "HyxGeoFactory::FindObjectFromTag" + lacking +
                              "HyxGeoFactory::Tass" + lacking);
}

TEST(FrontEnd, HandsCloudsAndMeshesOnToTheirFactory) {
  Meshes meshes;
  Bare factory;
  factory.meshes = &meshes;
  const auto expect = [&](const void* answer, const std::string& call) {
    EXPECT_EQ(meshes.last.str(), call);
    EXPECT_EQ(answer, static_cast<const void*>(P{99})) << call;
  };
  const P noMesh{0};
  // CreateSubdivMesh takes either of these types, and a bare P would fit both. The typed pointers
  // choose the overload.
  HyxSobMesh* const mesh = P{1};
  HyxSubdivMeshGeo* const geometry = P{1};
  expect(factory.CreateCldSubPolygon(P{1}), "CreateCldSubPolygon" + CountingTo(1));
  expect(factory.CreateCldSetOfScans(P{1}), "CreateCldSetOfScans" + CountingTo(1));
  expect(factory.CreateCloud(1, P{2}, P{3}, P{4}, 5), "CreateCloud" + CountingTo(5));
  expect(factory.CreateScan(1, P{2}, P{3}, P{4}, 5, P{6}, 7), "CreateScan" + CountingTo(7));
  expect(factory.CreateTessCloud(P{1}, 2, P{3}, P{4}, P{5}), "CreateTessCloud" + CountingTo(5));
  expect(factory.CreateTessScan(P{1}, 2, P{3}, P{4}, P{5}), "CreateTessScan" + CountingTo(5));
  expect(factory.CreateSubdivCellSurface(P{1}, P{2}, 3), "CreateSubdivCellSurface" + CountingTo(3));
  // Arguments left out arrive as null and 0, and that is accepted. A null given for just one of
  // the two meshes is refused further down.
  expect(factory.CreateSubdivCellSurface(), "CreateSubdivCellSurface 0 0 0");
  expect(factory.CreateSubdivGridSurface(P{1}, 2, 3, P{4}), "CreateSubdivGridSurface" + CountingTo(4));
  expect(factory.CreateSubdivGridSurface(P{1}, 2, 3, P{4}, 5, 6), "CreateSubdivGridSurface" + CountingTo(6));
  // This call and the one with a geometry below leave the same text, as the types of pointers are
  // not written. Only the typed argument says which overload ran.
  expect(factory.CreateSubdivMesh(mesh), "CreateSubdivMesh" + CountingTo(1));
  expect(factory.CreateSubdivMesh(), "CreateSubdivMesh 0");
  expect(factory.CreateSubdivMesh(geometry), "CreateSubdivMesh" + CountingTo(1));

  // Each row has a single null among otherwise usable arguments, so the error can come from no
  // other argument. The last row needs the cast, as nullptr fits both overloads.
  const std::function<void()> withNull[] = {[&] { factory.CreateSubdivCellSurface(P{1}, noMesh, 3); },
                                            [&] { factory.CreateSubdivCellSurface(noMesh, P{1}, 3); },
                                            [&] { factory.CreateSubdivGridSurface(noMesh, 2, 3, P{4}); },
                                            [&] { factory.CreateSubdivGridSurface(P{1}, 2, 3, noMesh, 5, 6); },
                                            [&] { factory.CreateSubdivMesh(static_cast<HyxSubdivMeshGeo*>(nullptr)); }};
  // The index of the row is printed on failure, since the actions have no names.
  for (const auto& action : withNull) EXPECT_EQ(ErrorOf(action), "HyxFatalError") << &action - withNull;
}

TEST(FrontEnd, ACopiedCloudGetsSetsOfItsOwn) {
  struct : Meshes {
    // Takes over the sets it is handed: the unique_ptrs delete them at the end of the test. The
    // sets must therefore have been made with new for this call.
    HyxCloudOfPoints* CreateCloudOfPoints(HyxListPtrHyxMathSetOfPointsND& sets, double given) override {
      value = given;
      for (HyxMathSetOfPointsND* set : sets) taken.emplace_back(set);
      return P{96};
    }
    double value = 0;
    std::vector<std::unique_ptr<HyxMathSetOfPointsND>> taken;
  } meshes;
  Bare factory;
  factory.meshes = &meshes;
  const Cloud cloud;
  EXPECT_EQ(factory.Clone(&cloud), static_cast<HyxGeometry*>(P{96}));
  EXPECT_EQ(meshes.value, 0.5);
  ASSERT_EQ(meshes.taken.size(), 2u);
  double point[2];
  // The second set is read to show that the order was kept and that the coordinates were copied.
  meshes.taken[1]->GetPoint(0, point);
  EXPECT_EQ(std::pair(point[0], point[1]), std::pair(3.0, 4.0));
  // Were it the set of the cloud itself, a member of that object would be deleted through the
  // unique_ptr.
  EXPECT_NE(meshes.taken[1].get(), cloud.GetSet(1));
}

TEST(ExtensionFactory, RaisesOneErrorForAllThatItDoesNotAnswer) {
  HyxQelExtGeoFactoryImpl factory;
  HyxCrvLimits limits;
  // Two distinct points are valid input for a line, so the first row gets past the checks of the
  // creator and fails at the factory.
  const std::function<void()> refused[] = {
      [&] { factory.CreateLine(HyxMathO, HyxMathPoint(1, 0, 0), limits); },
      [&] { factory.CreateUserGeometry(nullptr); },
      [&] { factory.CreateCldSubPolygon(nullptr); },
      [&] { factory.SetUnit(1); },
      [&] { factory.GetResolution(HyxResolutionC0); },
      [&] { factory.GetOldestElem(nullptr, nullptr); },
      [&] { factory.Next(nullptr); },
  };
  for (const auto& action : refused) {
    EXPECT_EQ(Refusal(action), std::pair(std::string("HyxGeoObIntError"), 13u)) << &action - refused;
    EXPECT_EQ(MessageIdOf(action), "GeoObIntBadGeometry") << &action - refused;
  }
  // Equal points are refused by the creator before it turns to the factory, so the error is one
  // about the input and not the common one above.
  EXPECT_EQ(Refusal([&] { factory.CreateLine(HyxMathO, HyxMathO, limits); }),
            InputError(HyxTalvexInputError::InvalidInputValueLargerThanR));

  // Unlike GetResolution above, this one is answered, with the shared default object itself and
  // not a copy.
  EXPECT_EQ(&factory.GetToleranceObject(), &HyxGetDefaultTolerance());
  EXPECT_EQ(factory.CompareTolerances(nullptr, true), HyxQelTolerancesNotComparable);
  EXPECT_EQ(factory.GetScaleCategory(), HyxQelScaleNone);
  EXPECT_EQ(factory.CreateBody(0, "", "", 0), nullptr);
  EXPECT_EQ(factory.IsQelKb(), nullptr);
  EXPECT_TRUE(factory.IsAKindOf("HyxQelExtGeoFactoryImpl"));
}

TEST(FrontEnd, PointsDifferFromBeyondTheResolutionOn) {
  const Bare factory;
  EXPECT_FALSE(factory.Compare(HyxMathO, {0, 1e-3, 0}));
  // The distance is the root of 1e-6 + 1e-12, about 1.0000005e-3, just beyond the resolution of
  // 1e-3. The line above has a distance of exactly 1e-3, which still counts as the same point.
  EXPECT_TRUE(factory.Compare(HyxMathO, {0, 1e-3, 1e-6}));

  Capture trace(HyxQelOutput::GetOut());
  // The value is still returned, and the advice is printed beside it, so the capture must be in
  // place first.
  EXPECT_EQ(factory.GetIdenticalPointTolerance(), 1e-3);
  EXPECT_EQ(trace.Take(), "HyxGeoFactory::GetIdenticalPointTolerance() should no longer be called. You'd rather use "
                          "HyxGeoFactory::GetResolution(). Thanks.\n");
}

TEST(FrontEnd, IsAFactoryThatCountsItsHolders) {
  Bare factory;
  EXPECT_TRUE(factory.IsATypeOf(0) && factory.IsATypeOf(HyxGeoFactoryType));
  EXPECT_FALSE(factory.IsATypeOf(HyxGeometryType));
  // A null holder is refused without being counted: the next valid call answers 2, one more than
  // the factory starts with.
  EXPECT_EQ(ErrorOf([&] { factory.HyxAddRefFrom(nullptr, false); }), "HyxFatalError");
  EXPECT_EQ(factory.HyxAddRefFrom(this, false), 2u);
  EXPECT_EQ(ErrorOf([&] { factory.HyxReleaseFrom(nullptr, false); }), "HyxFatalError");
  // Brings the count back to 1, so the factory on the stack is never released down to 0.
  EXPECT_EQ(factory.HyxReleaseFrom(this, false), 1u);
}

using FrontEndWithGeometry = WithFactory;

TEST_F(FrontEndWithGeometry, TheOneInternalToleranceIsThatOfTheFactoryAskedLast) {
  const HyxQelInternalTol* const record = HyxGetQelInternalTol(factory);
  // Reads through the pointer again at each call, since the record behind it is rewritten when
  // another factory is asked.
  const auto values = [&] { return std::vector{record->GetFirstTol(), record->GetSecondTol(), record->GetThirdTol()}; };
  EXPECT_EQ(values(), (std::vector{0.04, 1e-4, 1e-4}));

  Bare large;
  large.tolerance.SetScaleInternal(HyxQelScaleLarge, 10);
  // The call changes the record as well as returning it. With a scale of 10, the second and third
  // values grow from 1e-4 to 1e-3, and the first stays at 0.04.
  EXPECT_EQ(large.GetQelInternalTol(), record);
  EXPECT_EQ(values(), (std::vector{0.04, 1e-3, 1e-3}));

  large.tolerance.SetModelSize(-1);
  EXPECT_EQ(ErrorOf([&] { large.GetQelInternalTol(); }), "HyxQelInternalError");
  EXPECT_EQ(ErrorOf([] { HyxGetQelInternalTol(nullptr); }), "HyxFatalError");
}

// Geometry that takes no limits.
template <class Adapter, class Limits> struct Stubborn : Adapter {
  using Adapter::Adapter;
  // Stands for a failure in the last step of a copy, when the geometry has been made and its
  // limits are to be set.
  void SetLimits(const Limits&) override { HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidSurface); }
};

TEST_F(FrontEndWithGeometry, ACopyThatMissesItsEndsOrRefusesItsLimitsIsRemoved) {
  struct : Bare {
    // Hands out whatever the test has put in the member, whatever geometry was asked for. A null
    // stands for a creation that failed, a line elsewhere for a copy that misses its source.
    HyxLine* CreateLineBasic(const HyxMathPoint&, const HyxMathDirection&) override { return line; }
    HyxPlane* CreatePlaneBasic(const HyxMathPlane&) override { return plane; }
    HyxLine* line = nullptr;
    HyxPlane* plane = nullptr;
  } given;
  HyxLine* const line = factory->CreateLine(HyxMathO, HyxMathPoint(2, 0, 0));
  HyxPlane* const plane = factory->CreatePlane(HyxMathOIJ);
  const auto copyLine = [&] { given.CreateLine(line); };
  const auto copyPlane = [&] { given.CreatePlane(plane); };
  EXPECT_EQ(ErrorOf(copyLine), "HyxFatalError");
  EXPECT_EQ(ErrorOf(copyPlane), "HyxFatalError");
  // Unlike a copy, a plane created without arguments passes the null of the basic creation on and
  // raises nothing.
  EXPECT_EQ(given.CreatePlane(), nullptr);

  // The source line ends at (2, 0, 0), which does not lie on a line through the origin along J. So
  // the creation succeeds, and finding the ends on the copy fails.
  given.line = factory->CreateLine(HyxMathO, HyxMathJ);
  given.plane = factory->CreatePlane(HyxMathOJK);
  HyxCrvLimits limits;
  EXPECT_EQ(Refusal(copyLine), InternalError(HyxTalvexInternalError::PointCurveProjectionFailed));
  EXPECT_EQ(Refusal([&] { given.CreateLine(HyxMathO, HyxMathPoint(2, 0, 0), limits); }),
            InternalError(HyxTalvexInternalError::PointCurveProjectionFailed));
  EXPECT_EQ(Refusal(copyPlane), InternalError(HyxTalvexInternalError::PointSurfaceProjectionFailed));
  // The limits of the caller are left untouched when the projection fails.
  EXPECT_TRUE(limits.IsEmpty());
  // The three refusals above leave two removals, the line once and the plane once, in the order of
  // the calls.
  EXPECT_EQ(given.removed, (std::vector<HyxIQelObject*>{given.line, given.plane}));
  given.removed.clear();

  plane->SetLimits({plane->CreateParam(0.0, 0.0), plane->CreateParam(1.0, 1.0), HyxVerificationOn});
  // These lie where their sources do, so the ends are found this time and the copy gets as far as
  // SetLimits.
  Stubborn<HyxLineAdapter<HyxLine, HyxLine>, HyxCrvLimits> stubbornLine(factory->CreateLine(HyxMathO, HyxMathI), true);
  Stubborn<HyxPlaneAdapter<HyxPlane, HyxPlane>, HyxSurLimits> stubbornPlane(factory->CreatePlane(HyxMathOIJ), true);
  given.line = &stubbornLine;
  given.plane = &stubbornPlane;
  // The error raised by SetLimits reaches the caller as it is, and the copy is removed before
  // that.
  EXPECT_EQ(Refusal(copyLine), InputError(HyxTalvexInputError::InvalidSurface));
  EXPECT_EQ(Refusal(copyPlane), InputError(HyxTalvexInputError::InvalidSurface));
  EXPECT_EQ(given.removed, (std::vector<HyxIQelObject*>{given.line, given.plane}));
}

// Surfaces of kinds that only other libraries make. They have the shape and the limits of a NURBS surface.
struct Sweep : HyxSurfaceAdapter<HyxSweepSurface, HyxSurface> {
  explicit Sweep(HyxNurbsSurface* shape) : HyxSurfaceAdapter(shape, true), shape(shape) {}
  HyxNurbsSurface* GetNurbsSurface() const override { return shape; }
  HyxNurbsSurface* shape;
};
struct CircularSweep : HyxSurfaceAdapter<HyxCircularSweep, HyxSurface> {
  using HyxSurfaceAdapter::HyxSurfaceAdapter;
  // Makes a new set at each call and keeps no hold on it, so the caller has to delete it. The
  // dimension of 7 is the mark by which the test knows it again.
  HyxMathSetOfPointsNDWithVectors* CreateSetOfPoints() const override {
    return new HyxMathSetOfPointsNDWithVectors(7, 0);
  }
};
struct Fillet : HyxSurfaceAdapter<HyxGenericFillet, HyxSurface> {
  using HyxSurfaceAdapter::HyxSurfaceAdapter;
  // Fills the first set alone and leaves the other three as they came in.
  void GetData(HyxMathSetOfPointsND& params, HyxMathSetOfPointsND&, HyxMathSetOfPointsND&,
               HyxMathSetOfPointsND&) const override {
    constexpr double param = 5;
    params.AddPoint(&param);
  }
};

TEST_F(FrontEndWithGeometry, CopiesOfSweepsAndFilletsAreCreatedFromTheirData) {
  struct : Bare {
    HyxSweepSurface* CreateSweepSurfaceBasic(HyxNurbsSurface* surface) override {
      shape = surface;
      return sweep;
    }
    HyxCircularSweep* CreateCircularSweepBasic(const HyxMathSetOfPointsNDWithVectors* points,
                                               const double* params) override {
      // Copies the numbers out at once, so nothing depends on how long the points and parameters
      // live after the call.
      data = {double(points->GetDimension()), params[0], params[1]};
      return circularSweep;
    }
    HyxGenericFillet* CreateGenericFilletBasic(HYX_FILLET_PARAMETERS, const HyxMathBox2D*, bool, bool) override {
      // The last 0 makes room for the parameter, which GetPoint then writes over. Without it,
      // data.back() would be the fourth offset.
      data = {double(values->GetDimension()), double(offset1), double(offset2), double(offset3), double(offset4), 0};
      params->GetPoint(0, &data.back());
      return nullptr;
    }
    HyxSweepSurface* sweep = nullptr;
    HyxCircularSweep* circularSweep = nullptr;
    HyxNurbsSurface* shape = nullptr;
    std::vector<double> data;
  } given;
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxNurbsSurface* const hills = Hills.MakeSurface(creator);   // u from 2 to 9
  const HyxSurLimits limits(hills->CreateParam(3, 1), hills->CreateParam(8, 2), HyxVerificationOn);
  hills->SetLimits(limits);
  // The new surfaces stand on shapes of their own, which did not get the limits set above. So
  // limits found on them later must come from the copying.
  Sweep sweep(hills), newSweep(Hills.MakeSurface(creator));
  CircularSweep circularSweep(hills, true), newCircularSweep(Hills.MakeSurface(creator), true);
  Fillet fillet(hills, true);
  // The basic creation still answers null here, which a copied sweep turns into an error. A copied
  // generic fillet passes its null on, as the end of this test shows.
  EXPECT_EQ(ErrorOf([&] { given.CreateSweepSurface(&sweep); }), "HyxFatalError");

  given.sweep = &newSweep;
  given.circularSweep = &newCircularSweep;
  EXPECT_EQ(given.CreateSweepSurface(&sweep), &newSweep);
  // The creation is given the very NURBS surface of the source, not a copy of it.
  EXPECT_EQ(given.shape, hills);
  EXPECT_EQ(newSweep.GetLimits(), limits);
  EXPECT_EQ(given.CreateCircularSweep(&circularSweep), &newCircularSweep);
  // The parameters are the knots in u and begin at 2, the start of the whole surface, though its
  // limits begin at 3. The limits are put on the copy separately.
  EXPECT_EQ(given.data, (std::vector<double>{7, 2, hills->GetKnotVectorU()->Knots()[1]}));
  EXPECT_EQ(newCircularSweep.GetLimits(), limits);
  EXPECT_EQ(given.CreateGenericFillet(&fillet), nullptr);
  // The dimension of the values, the four offsets 0, 3, 6 and 9, and the parameter 5 that the
  // fillet gave out.
  EXPECT_EQ(given.data, (std::vector<double>{10, 0, 3, 6, 9, 5}));
}

// A curve on a surface whose image is the given one, with the parameters turned round.
struct Backwards : HyxPCurveAdapter<HyxPCurve, HyxPCurve> {
  Backwards(HyxPCurve* curve, HyxCurve* image) : HyxPCurveAdapter(curve, true), image(image) {}
  // Without an image it answers null and leaves the parameters alone. Otherwise it expects two of
  // them and negates each, so that 0 and 3 become 0 and -3, in falling order.
  HyxCurve* Create3DCurve(HyxGeoFactory*, const HyxSetOfCrvParams* in, HyxSetOfCrvParams* out) const override {
    if (!image) return nullptr;
    *out = HyxSetOfCrvParams(2, image->GetParamReference());
    for (int i : {0, 1}) out->SetPoint(i, image->CreateParam(-in->GetPoint(i)));
    return image;
  }
  HyxCurve* image;
};

TEST_F(FrontEndWithGeometry, AProfileOnASurfaceIsSweptAsItsImageWithOrderedLimits) {
  struct : Bare {
    HyxRevolutionSurface* CreateRevolutionSurfaceBasic(HyxCurve* curve, const HyxCrvLimits& part, const HyxMathAxis&,
                                                       const double&, const double&) override {
      profile = curve;
      // Read out here, because the limits arrive by reference and belong to the call.
      limits = {part.GetLowParam(), part.GetHighParam()};
      return nullptr;
    }
    // Lends the implicit factory a test has set, while the explicit one stays null as in Bare. The
    // two creators called below differ in which of them they need.
    HyxGeoFactory* GetImplicitGeoFactory() const override { return implicit; }
    HyxGeoFactory* implicit = nullptr;
    HyxCurve* profile = nullptr;
    std::pair<double, double> limits;
  } given;
  given.implicit = factory->GetImplicitGeoFactory();
  // The line runs from (1, 0) to (4, 0), so its length of 3 gives the parameters 0 to 3 that both
  // sweeps start from.
  HyxPLine* const pLine =
      Creator::GetFactoryProtectedInterface(factory)->CreatePLine(HyxMathPoint2D(1, 0), HyxMathPoint2D(4, 0));
  HyxLine* const image = factory->CreateLine(HyxMathO, HyxMathI);
  Backwards backwards(pLine, image);
  Backwards withoutImage(pLine, nullptr);

  bool reversed = false;
  given.CreateRevolutionSurface(&backwards, HyxMathOIJK, 0, 1, reversed);
  // The image has 0 and -3 as its ends. They are put in order as -3 and 0, and the flag tells the
  // caller that the direction was turned.
  EXPECT_EQ(std::tuple(reversed, given.profile, given.limits), std::tuple(true, image, std::pair(-3.0, 0.0)));
  given.CreateRevolutionSurface(&withoutImage, HyxMathOIJK, 0, 1, reversed);
  // With no image, the curve on the surface is swept itself with its own limits. The flag still
  // holds true from the call before, so the false shows that it is written each time.
  EXPECT_EQ(std::tuple(reversed, given.profile, given.limits), std::tuple(false, &withoutImage, std::pair(0.0, 3.0)));

  // The image of an extrusion goes to the explicit factory, which this one lacks.
  EXPECT_EQ(Refusal([&] { given.CreateTabulatedCylinder(&backwards, HyxMathK, 0, 1, reversed); }),
            InputError(HyxTalvexInputError::InvalidInputType));
}

}
