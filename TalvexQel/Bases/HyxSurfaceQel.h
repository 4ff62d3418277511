#pragma once
#include "HyxParametricQel.h"
#include "HyxSurEvalLocal.h"
#include "HyxSurLimits.h"
#include "HyxSurface.h"
#include "HyxSurfaceShape.h"
#include <optional>

class HyxGeoFactoryProtected;
class HyxMovement;
struct HyxLimitedSurface;

// Base of all kinds of surfaces. No two kinds have the same mathematics, so a surface is its own shape: a kind gives
// its patches and its jet, and calls InitLimits once it has them. All of HyxSurface is answered here, and explained
// there.
//
// It reads only the patches and the local parameters of a position that it is given, never the reference. The positions
// that it answers carry its own reference.
class HyxSurfaceQel : public HyxParametricQel, public HyxSurfaceShape {
  HyxDeclareClass(HyxSurfaceQel, HyxParametricQel)

  // Positions.
  const HyxKnotVector* GetKnotVectorU() const override { return GetPatches().u.knots; }
  const HyxKnotVector* GetKnotVectorV() const override { return GetPatches().v.knots; }
  const HyxSurParamReference* GetParamReference() const { return ReferenceFor(GetPatches()); }
  HyxMathSetOfLongs* GetNumberOfComponent() const;
  void GetNumberOfComponent(int& countU, int& countV) const;
  HyxSurParam CreateParam(double u, double v) const;
  HyxSurParam CreateParam(double u, int patchU, double v, int patchV) const;
  void CreateParam(double u, double v, HyxSurParam& position) const { position = CreateParam(u, v); }
  void CreateParam(double u, int patchU, double v, int patchV, HyxSurParam& position) const {
    position = CreateParam(u, patchU, v, patchV);
  }
  virtual void GetMappingU(HyxMathTransformation1D&) const;   // the identity, unless a kind overrides it
  virtual void GetMappingV(HyxMathTransformation1D&) const;
  HyxSurface::HyxSolutionDiagnostic GetParam(const HyxMathPoint&, HyxSurParam&) const;
  HyxSurface::HyxSolutionDiagnostic GetParam(const HyxMathPoint&, HyxSurParam&, const HyxSurLimits&) const;
  HyxSurface::HyxSolutionDiagnostic GetParamOnIsopar(const HyxMathPoint&, HyxIsoParameter, const HyxSurParam& from,
                                                     const HyxSurParam& to, double& running) const;
  unsigned char Compare(const HyxSurParam&, const HyxSurParam&) const;

  // Limits.
  void GetLimits(HyxSurLimits&) const;
  void GetMaxLimits(HyxSurLimits&) const;
  void GetInternalLimits(int i, int j, HyxSurLimits&) const;
  void GetInternalMaxLimits(int i, int j, HyxSurLimits&) const;
  void GetStartLimit(HyxSurParam&) const;
  void GetEndLimit(HyxSurParam&) const;
  void SetLimits(const HyxSurLimits&);
  // Answers the limits, cut back to the maximal ones, which may have shrunk with a support. In a direction where
  // nothing is left of the limits, it answers the maximal ones.
  HyxUV<HyxRange> GetRanges() const;
  unsigned char IsClosedU() const;
  unsigned char IsClosedV() const;

  // Values.
  void EvalPoint(const HyxSurParam&, HyxMathPoint&) const;
  void EvalFirstDeriv(const HyxSurParam&, HyxMathVector& du, HyxMathVector& dv) const;
  void EvalSecondDeriv(const HyxSurParam&, HyxMathVector& duu, HyxMathVector& duv, HyxMathVector& dvv) const;
  void EvalThirdDeriv(const HyxSurParam&, HyxMathVector& duuu, HyxMathVector& duuv, HyxMathVector& duvv,
                      HyxMathVector& dvvv) const;
  void EvalNormal(const HyxSurParam&, HyxMathDirection&) const;
  void EvalLocal(const HyxSurParam&, const HyxSurEvalCommand&, HyxSurEvalLocal&) const;
  void EvalMultiple(const HyxSurLimits&, int countU, int countV, const HyxSurEvalCommand&, HyxSurEvalResult&) const;
  void Eval(const HyxSurLimits&, int request, HyxMathGridOfPoints*, HyxMathGridOfVectors* first,
            HyxMathGridOfVectors* second) const;
  void GetEquation(int i, int j, const HyxMathFunctionXY*& x, const HyxMathFunctionXY*& y,
                   const HyxMathFunctionXY*& z) const;
  void GetGlobalEquation(const HyxMathFunctionXY*& x, const HyxMathFunctionXY*& y, const HyxMathFunctionXY*& z) const;

  // Boxes.
  void GetBoundingBox(HyxMathBox&) const override;
  void GetBox(const HyxSurLimits&, HyxMathBox&) const;
  void GetInternalBoundingBox(int i, int j, HyxMathBox&) const;
  void GetInternalMaxBoundingBox(int i, int j, HyxMathBox&) const;
  int GetAdvancedBox(const HyxSurLimits&, HyxMathAdvancedBox&) const;
  int GetInternalMaxAdvancedBoundingBox(int i, int j, HyxMathAdvancedBox&) const;
  void GetDirBox(HyxMathDirBox&) const;
  void GetInternalDirBox(int i, int j, HyxMathDirBox&) const;

  // Other geometry.
  virtual HyxIsoParameter IsLinear() const { return HyxIsoNone; }
  virtual HyxIsoParameter IsCircular() const { return HyxIsoNone; }
  unsigned char IsInvariant(const HyxMathTransformation&, HyxMathTransformation2D* map) const;
  unsigned char IsConfused(const HyxMathTransformation&, const HyxSurface* other, HyxMathTransformation2D* map) const;
  // Unless a kind overrides it, this makes a line or a circle where the surface runs evenly along one. Otherwise it
  // fits a cubic, in the parameter of the surface.
  virtual HyxCurve* ExtractIsoParametricCurve(HyxIsoParameter, const HyxSurParam&, HyxGeoFactory*) const;
  // Unless a kind overrides it, this makes a HyxOffsetSurface.
  virtual HyxSurface* CreateOffset(HyxGeoFactory*, double offset, const HyxSurLimits&,
                                   HyxMathTransformation2D*& map) const;
  virtual const HyxSurface* GetGeometricRep() const;
  HyxMathCurve* GetMathCurve(HyxIsoParameter, const HyxSurParam&) const { return nullptr; }
  unsigned char HasMathCurve(HyxIsoParameter, const HyxSurParam&) const { return 0; }
  HyxMathFunctionRN* GetImplicitEquation() const { return nullptr; }
  unsigned char HasImplicitEquation() const { return 0; }
  void PropagateQuery(HyxIQelUnknown*, const HyxSurLimits&, HyxQelQueryManager&) {}

  short GetOrientation() const { return _orientation; }
  void SetOrientation(short orientation);

  // Creates an image that stands over a surface of any kind, for a movement that this can't follow.
  static HyxSurface* CreateSurfaceOver(HyxSurface& unmoved, HyxTransfoManager&);

protected:
  using HyxParametricQel::HyxParametricQel;

  // A constructor or a new definition sets the limits with these. Nothing is checked, and nobody is told.
  void InitLimits(const HyxUV<HyxRange>& ranges) { _ranges = ranges; }
  void InitLimits() { InitLimits(GetMaxRanges()); }

  void CutLimits() override { InitLimits(GetRanges()); }
  void MoveToMaximalEnds(unsigned ends) override;

  // A kind moves its own definition here, and answers how its parameters lead to those of the image. Unless it can do
  // that under any affine map, and says so in CanFollow, it is only asked to for similitudes.
  virtual HyxMathTransformation2D MoveDefinition(const HyxMovement&) = 0;
  void TakeValuesOf(const HyxConcreteQel& source) override;
  bool StaysInPlace(HyxTransfoManager&) const final;
  bool CanFollow(const HyxMovement&) const override;
  HyxGeometry* CreateImageOver(HyxTransfoManager&) final;
  // The map of parameters that grow with the lengths.
  static HyxMathTransformation2D ScalingOf(const HyxMovement&);
  // Raises unless the limits, in one direction that the model ends, still lie within the model once they are moved.
  // An end that is maximal stays so.
  void CheckMovedLengths(const HyxRange& limits, const HyxRange& maximal, const HyxMovement&) const;
  // The limits as they were set. The maximal ones may have shrunk since then.
  const HyxUV<HyxRange>& GetRangesAsSet() const { return _ranges; }

  // Answers its reference, given its patches.
  const HyxSurParamReference* ReferenceFor(const HyxUV<HyxArcs>& patches) const {
    if (_patchesReference) return &*_patchesReference;
    return patches.u.knots || patches.v.knots ? MakePatchesReference() : &_singlePatchReference;
  }

  // Answers the two ranges, each in order. Empty limits raise HyxTalvexInputError::InvalidInputObjectIsEmpty.
  static HyxUV<HyxRange> RangesOf(const HyxSurLimits&);
  // Checks limits against the maximal ranges as SetLimits does, and answers them brought within those.
  HyxUV<HyxRange> CheckedRanges(const HyxSurLimits&, const HyxUV<HyxRange>& maximal) const;
  HyxSurLimits LimitsOf(const HyxUV<HyxRange>&) const;
  HyxUV<double> GlobalOf(const HyxSurParam&) const;
  // Raises HyxTalvexInputError::InvalidInputValueBeetweenI for anything but HyxIsoU and HyxIsoV.
  static void CheckFamily(HyxIsoParameter);
  // A null factory raises HyxTalvexInputError::InvalidPointer.
  static HyxGeoFactoryProtected& CreatorOf(HyxGeoFactory*);

  bool HasDefinitionOf(const HyxConcreteQel& other, const HyxCompareContext&) const override;
  void CompareLimits(const HyxConcreteQel& other, const HyxCompareContext&, HyxCompareResult&) const final;

  // Puts the ordered values into the result, but for the normal. They stand there in the same order as in a jet, with
  // the normal among them.
  static void Put(const HyxSurfaceJet& jet, int order, const HyxSurEvalCommand& command, HyxSurEvalLocal& local) {
    local.SetCommand(command);
    for (int i = 0; i < (order + 1) * (order + 2) / 2; ++i) {
      const int index = i < HyxSurEvalCommand::Normal ? i : i + 1;
      const double coordinates[] = {jet.values[i].x, jet.values[i].y, jet.values[i].z};
      if (command.IsSetToEval(index)) local.SetValue(index, coordinates);
    }
  }
  void PutNormal(const HyxSurParam&, HyxSurEvalLocal&) const;

  // Makes the equations of a patch that exists. Unless a kind overrides it, they are functions that evaluate the jet.
  virtual Equations MakeEquations(int i, int j) const;

private:
  void MakeAdvancedBox(HyxMathAdvancedBox&) const final;
  const HyxSurParamReference* MakePatchesReference() const;
  bool Matches(const HyxMathTransformation&, const HyxLimitedSurface& other, const HyxGap&,
               HyxMathTransformation2D* map) const;
  void MoveValues(HyxMovement&) final;
  bool HasSlantedLimits(const HyxMathTransformation2D&, const HyxMovement&) const;
  void StoreLimits(HyxStoredValues&) final;   // with the orientation
  unsigned GetEndsOfModel(double infinite) const final;
  void BringLimitsIntoTurn(HyxMovement&) final;
  unsigned GetLostEnds(const HyxConcreteQel& source, const HyxMovement*) const final;
  void DumpLimits(HyxQelOutput&) const override;
  void CheckPatch(int i, int j) const;
  HyxSurLimits LimitsOnPatch(const HyxUV<HyxRange>&, int i, int j) const;   // empty off that patch
  HyxSurface::HyxSolutionDiagnostic Locate(const HyxMathPoint&, const HyxUV<HyxRange>&, HyxSurParam&) const;
  HyxSurfaceJet JetOf(const HyxSurParam&, int order) const;

  HyxUV<HyxRange> _ranges;
  HyxSurParamRefMonoPatch _singlePatchReference;
  // This one refers to the interface, which a constructor doesn't have yet. So it is made at the first request.
  mutable std::optional<HyxSurParamRefToSurface> _patchesReference;
  short _orientation = 1;
};
