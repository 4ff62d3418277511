// The library TestDrape.
#include "Talvex/Replay/Drape.h"
#include "HyxCompareContext.h"
#include "HyxCrvLimits.h"
#include "HyxExtGeoOperator.h"
#include "HyxExtQelReplay.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxGeometricType.h"
#include "HyxKnotVector.h"
#include "HyxMathSetOfPoints.h"
#include "HyxMathStreamError.h"
#include "HyxNurbsCurve.h"
#include "HyxOffsetSurface.h"
#include "HyxQelContainerFunctions.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamFactory.h"
#include "HyxSurLimits.h"
#include "HyxTalvexError.h"

// Ties a record to this library. IsRecordable hands one out for each recording, and it names the
// library and the operator by which a loader can be found again.
class DrapeReplay : public HyxExtQelReplay {
  HyxDeclareClass(DrapeReplay, HyxExtQelReplay)

  int GetSharedlibOfOperator(const char*, char*& library) override {
    // The size includes the closing zero, so 10 bytes are copied for the 9 letters. The array
    // comes from new[] and passes to the caller.
    constexpr char name[] = "TestDrape";
    library = new char[sizeof name];
    std::copy_n(name, sizeof name, library);
    return 0;
  }
  int GetAvailableOperators(HyxListValHyxString& names) override {
    names.Append(HyxString("Drape"));
    return 0;
  }
  bool IsTopological() override { return false; }
};
HyxImplementStreamFactory(DrapeReplay)

namespace {

typedef std::vector<HyxIQelObject*> Objects;

// Reads objects into a factory of their own.
Objects ReadObjects(HyxQelStream& stream) {
  // The smallest space that one object takes in the stream. The count is checked against it before
  // the vector is sized, so that a damaged count is met before it decides how much memory is asked
  // for.
  constexpr unsigned tagBytes = 4;
  unsigned count;
  stream.ReadULong(count);
  stream.CheckCount(count, tagBytes);
  Objects objects(count);
  stream.ReadGeometryKb(objects.data(), static_cast<int>(count));
  return objects;
}

// The counterpart of ReadObjects: the count has to come first, as the reader sizes its list by it.
void WriteObjects(HyxQelStream& stream, const Objects& objects) {
  const int count = static_cast<int>(objects.size());
  stream.WriteULong(static_cast<unsigned>(count));
  stream.WriteGeometryKb(objects.data(), count);
}

// Entries may be null, so the first real object answers for the whole list. Without one the result
// is null.
HyxGeoFactory* FactoryOf(const Objects& objects) {
  const auto object = std::ranges::find_if(objects, [](HyxIQelObject* object) { return object != nullptr; });
  return object == objects.end() ? nullptr : (*object)->GetContainer(0, HyxQelExplicit);
}

// Goes downhill from the middle of the surface.
HyxMathPoint Project(const HyxMathPoint& point, const HyxSurface& surface) {
  // Each round solves two linear equations for the step in both parameters that brings the surface
  // point closest, taking the surface as flat there. With perpendicular derivatives of length 1
  // the determinant is 1 and the step is simply (away * du, away * dv). A plane is thus reached in
  // the first round, and the second finds a step near zero and returns.
  constexpr int maxSteps = 50;
  constexpr double smallestStep = 1e-10;
  const HyxSurLimits limits = surface.GetLimits();
  HyxSurParam position(0.5, 0.5, limits);
  for (int i = 0; i < maxSteps; ++i) {
    HyxMathVector du, dv;
    surface.EvalFirstDeriv(position, du, dv);
    const HyxMathVector away = point - surface.EvalPoint(position);
    const double determinant = (du * du) * (dv * dv) - (du * dv) * (du * dv);
    const HyxMathVector2D step(((away * du) * (dv * dv) - (away * dv) * (du * dv)) / determinant,
                               ((away * dv) * (du * du) - (away * du) * (du * dv)) / determinant);
    position += step;
    // The position may leave the limits on the way and come back. If it settles outside, the steps
    // are tiny but the test still fails, so the rounds run out and the error below is raised. That
    // is how a curve that reaches beyond the surface is noticed.
    if (step.Norm() < smallestStep && limits.IsContaining(position)) return surface.EvalPoint(position);
  }
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::PointCurveProjectionFailed, point.x, point.y, point.z);
}

// Runs the drape and also streams it. Read has to follow the order of WriteInput, and
// ValidateOutput that of WriteOutput, because the streams hold no names for the values.
class DrapeOperator : public Drape {
public:
  explicit DrapeOperator(HyxGeoFactory* factory) : Drape(factory) { SetOperatorId("Drape"); }

  // The inputs come into a factory of their own, in which the operator then works.
  static DrapeOperator* Read(HyxQelStream& stream) {
    double offset, reach;
    unsigned surfaceCount;
    stream.ReadDouble(offset);
    stream.ReadDouble(reach);
    stream.ReadULong(surfaceCount);
    const Objects inputs = ReadObjects(stream);
    // Held by a unique_ptr until everything is read, so an error raised by damaged inputs or by
    // the configuration deletes the operator. The caller owns what is released.
    auto op = std::make_unique<DrapeOperator>(FactoryOf(inputs));
    op->offset = offset;
    op->reach = reach;
    op->TakeInputs(inputs, surfaceCount, stream);
    op->ReadConfiguration(stream);
    return op.release();
  }

  void WriteInput(HyxQelStream& stream) override {
    stream.WriteDouble(offset);
    stream.WriteDouble(reach);
    // Marks where the surfaces end in the joint list: 2 surfaces and 3 curves give a 2 here and
    // then a list of 5 objects.
    stream.WriteULong(static_cast<unsigned>(surfaces.size()));
    Objects inputs(surfaces.begin(), surfaces.end());
    inputs.insert(inputs.end(), curves.begin(), curves.end());
    WriteObjects(stream, inputs);
    HyxExtQelReplay::StreamConfig(GetSoftwareConfiguration(), stream);
  }

  void WriteOutput(HyxQelStream& stream) override {
    WriteObjects(stream, Objects(results.begin(), results.end()));
    // The offset surfaces are the first results, one for each input surface, so the index of an
    // input also finds its result.
    for (size_t i = 0; i < surfaces.size(); ++i) stream.WriteSurLimits(SurfaceIn(results, i)->GetLimits());
  }

  // Content only with the same results to the last bit.
  bool ValidateOutput(HyxQelStream& stream, HyxQelOutput& output, int) override {
    const Objects recorded = ReadObjects(stream);
    // The sizes are compared first because the loops index both lists together. Each loop stops at
    // the first difference, and limits that are left unread then don't matter.
    bool isSame = recorded.size() == results.size();
    for (size_t i = 0; isSame && i < recorded.size(); ++i) isSame = IsSame(results[i], recorded[i]);
    for (size_t i = 0; isSame && i < surfaces.size(); ++i) {
      HyxSurLimits limits;
      stream.ReadSurLimits(limits, SurfaceIn(recorded, i));
      isSame = limits == SurfaceIn(results, i)->GetLimits();
    }
    // The recorded objects live in a factory that was opened just for this comparison, so it is
    // closed whether or not the results agree. Nothing may use them afterwards.
    HyxCloseQelContainer(FactoryOf(recorded));
    if (!isSame) output << "The drape has other results." << std::endl;
    return isSame;
  }

  HyxCheckDiagnostic CheckInput(HyxQelOutput&) override { return surfaces.empty() ? CheckError : CheckOK; }
  // Judges the last run by the farthest of all its sampled points. A distance equal to the reach
  // is still accepted.
  HyxCheckDiagnostic CheckOutput(HyxQelOutput&) override { return _farthest > reach ? CheckError : CheckOK; }

protected:
  HyxExtQelReplay* IsRecordable(short& version, short& subVersion) override {
    version = 1;
    subVersion = 0;
    return new DrapeReplay;
  }

  int RunOperator() override {
    // Runs before the old results are cleared, so if it throws, the results and the distance of
    // the previous run remain.
    if (duringRun) duringRun();
    GetExtensible(true)->MustInterruptExecution(0, 1);
    results.clear();
    _farthest = 0;
    HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(GetFactory());
    // The surfaces must come first: the curves are projected onto results[0], which is the first
    // offset surface. This needs at least one surface, as CheckInput demands.
    for (HyxSurface* surface : surfaces) results.push_back(creator.CreateOffsetSurface(offset, surface));
    for (const HyxCurve* curve : curves) results.push_back(ProjectCurve(*curve, *SurfaceIn(results, 0)));
    return 0;
  }

private:
  // Takes inputs as surfaces until surfaceCount is reached and as curves from then on. Null or an
  // object of the wrong type raises an error before the casts, which check nothing themselves.
  void TakeInputs(const Objects& inputs, unsigned surfaceCount, const HyxQelStream& stream) {
    for (HyxIQelObject* input : inputs) {
      const bool isSurface = surfaces.size() < surfaceCount;
      if (!input || !input->IsATypeOf(isSurface ? HyxSurfaceType : HyxCurveType))
        HyxMathStreamError::Raise(HyxMathStreamError::Damaged, "input", stream.GetCurrentPosition());
      if (isSurface) surfaces.push_back(static_cast<HyxSurface*>(input));
      else curves.push_back(static_cast<HyxCurve*>(input));
    }
  }

  void ReadConfiguration(HyxQelStream& stream) {
    // The record may hold no configuration. The member is then null and the operator keeps the one
    // it has.
    HyxSoftwareConfiguration* configuration;
    HyxExtQelReplay::UnStreamConfig(stream, configuration);
    _configuration.reset(configuration);
    if (configuration) HyxExtGeoOperator::SetConfig(this, configuration, 0);
  }

  // A template because results and streamed objects are lists of different pointer types. The
  // caller must know that a surface stands at the index.
  template <class List> static HyxSurface* SurfaceIn(const List& objects, size_t i) {
    return static_cast<HyxSurface*>(objects[i]);
  }

  static bool IsSame(const HyxGeometry* result, HyxIQelObject* recorded) {
    HyxCompareContext context(nullptr, 0);
    HyxCompareResult comparison(false, false);
    static_cast<const HyxGeometryQel*>(result->IsQelKb())
        ->CompareGeometry(static_cast<HyxGeometry*>(recorded), context, comparison);
    return comparison.GetOutcome() == HyxCompareSame;
  }

  // Takes nine points at equal steps of the parameter, i = 4 being the middle, and joins their
  // projections. The farthest distance grows over all curves, since only RunOperator sets it back.
  HyxCurve* ProjectCurve(const HyxCurve& curve, const HyxSurface& surface) {
    constexpr int arcs = 8;
    std::vector<HyxMathPoint> points;
    for (int i = 0; i <= arcs; ++i) {
      const HyxMathPoint point = curve.EvalPoint(HyxCrvParam(double(i) / arcs, curve.GetLimits()));
      points.push_back(Project(point, surface));
      _farthest = std::max(_farthest, point.DistanceTo(points.back()));
    }
    // Eight arcs from 0 in steps of 10 give the knots 0, 10, up to 80. With degree 1 the curve
    // passes through its control points, so the nine projections serve as these directly.
    const HyxKnotVector knots(/*degree*/ 1, /*isPeriodic*/ 0, arcs, /*start*/ 0, /*step*/ 10);
    return GetFactory()->CreateNurbsCurve(knots, /*isRational*/ 0, HyxMathSetOfPoints(arcs + 1, points.data()), nullptr,
                                          HyxParameterizationNew);
  }

  double _farthest = 0;
  HyxKept<HyxSoftwareConfiguration> _configuration;   // that was read
};
}

// C linkage keeps the plain name, by which MakeDrape looks it up. The loader below is likewise
// found as "HyxLoad" followed by the operator's name.
extern "C" Drape* CreateDrape(HyxGeoFactory* factory) { return new DrapeOperator(factory); }
extern "C" HyxQelOperator* HyxLoadDrape(HyxQelStream& stream, short, short) { return DrapeOperator::Read(stream); }
