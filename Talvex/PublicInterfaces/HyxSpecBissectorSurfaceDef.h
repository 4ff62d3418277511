#pragma once
#include "HyxGlobalCrvLimits.h"
#include "HyxKept.h"
#include "HyxMathPoint.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxRawColl.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxSpecSurfaceDef.h"
#include <memory>
#include <optional>

class HyxEdgeCurve;
class HyxPCurve;
class HyxBissectorSection;
class HyxMathInterval;
class HyxSpecBissectorSampler;
struct HyxBissectorNodes;

// The definition of a bisector: a surface of straight rulings, which stands on an edge and leaves it along the normals
// of the faces that meet there. It is made of one p-curve, or of two that belong to one edge curve.
//
// - On one p-curve, a ruling starts on the curve and leads along the normal N1 of its surface.
// - On two, it starts at the point a C1 + (1 - a) C2 between them, and leads along a N1 + (1 - a) N2. Here a is the
//   weight of the first side, which is called the *angle*. N2 is first turned to the side of N1. At a right angle it
//   lies on neither side: then the first other angle along the edge decides, and N2 is turned round if there is none.
//
// A ruling is as long as that sum times the *length*. The sum is no unit vector: with a = 0.5, on two planes at a right
// angle, rulings have 0.7 times the length.
//
//   const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));
//   auto* definition =
//       new HyxSpecBissectorSurfaceDef(newest.get(), edge, onFirst, onSecond, onFirst->GetLimits(), 0.5, 10);
//   HyxSurface* bisector = creator->CreateSpecSurface(definition);   // computes the surface, and owns the definition
//
// The computed surface is a HyxGenericRuledSurface, with u along the edge and v from 0 on it to 1 at the far ends. It
// follows the rulings within a fifth of the resolution. Only where they turn, or the first p-curve changes its speed,
// within a thousandth of the range (two thousandths for two p-curves), as at a crease of a face, may it lie farther
// off.
//
// The configuration says by which release the surface is computed. Null stands for the oldest one, which keeps to that
// tolerance only on the edge. Where one of two p-curves runs unevenly, its surface may even slide along the edge and
// leave it. Before HyxQelVersionLevel_BissectorSurface_KnowRightAngles, rounding chooses the side at a right angle, so
// that the image of a model may have other bisectors. A copy, and a definition that was read, has no configuration: it
// goes by the level of the running operator, or else by the newest one. Under an operator that is older than
// HyxQelVersionLevel_BissectorSurface_CopiesFollowOperator, it goes by the oldest one.
class HyxSpecBissectorSurfaceDef : public HyxSpecSurfaceDef {
public:
  // The limits are the range of the first p-curve over which the surface stands. Without a second p-curve, the edge
  // curve and the angle are not used. The curves must outlive the definition; the configuration is kept.
  HyxSpecBissectorSurfaceDef(HyxSoftwareConfiguration*, HyxEdgeCurve*, HyxPCurve* first, HyxPCurve* second,
                             const HyxCrvLimits&, double angle, double length);
  // Without curves, and with empty limits.
  HyxSpecBissectorSurfaceDef() = default;

  // The limits are on the arcs that the first p-curve has now, and empty without one.
  void GetBissectorData(HyxEdgeCurve*&, HyxPCurve*& first, HyxPCurve*& second, HyxCrvLimits&) const;
  // Replaces the curves. The limits keep their parameters. A definition that belongs to a bisector refuses others by
  // HyxGeoObInError.
  void SetBissectorData(HyxEdgeCurve*, HyxPCurve* first, HyxPCurve* second);
  int IsDirectional() const { return _second == nullptr; }   // 1 for a bisector on one p-curve
  double GetAngle() const { return _angle; }
  double GetLength() const { return _length; }
  // Both replace the limits, and leave the surface as it is. Unextrapolation takes an Extrapolation back.
  void SetLimitsOnPCrv1(const HyxCrvLimits& limits) {
    _limits = limits;
    NoteChange();
  }
  void Unextrapolation(const HyxCrvLimits& limits) { SetLimitsOnPCrv1(limits); }

  // What is set from here on must be set before the surface is computed.

  // These two fix the first ruling (with 0 as `extremity`) or the last one (with 1): where it starts, and the vector
  // along which it leads, which is multiplied by the length. First order constraints also fix the derivatives of both
  // by the parameter of the surface. The rulings between are bent smoothly. Any other extremity raises
  // HyxTalvexInternalError::ObjectCreationFailed.
  //
  // With SetConstraintsAtExtremities alone, the ruling leads to the side on which it lay, whatever the sign of the
  // vector. A vector at a right angle to that ruling is taken as it is.
  void SetConstraintsAtExtremities(const HyxMathPoint&, const HyxMathVector&, short extremity);
  void SetFirstOrderConstraints(short extremity, const HyxMathPoint&, const HyxMathVector&,
                                const HyxMathVector& pointDerivative, const HyxMathVector& vectorDerivative);
  // Fills in what is known of each extremity: type 0 is free, 1 has a point and a vector, and 2 has both derivatives
  // too. Other entries stay as they are.
  void GetConstraints(short types[2], HyxMathPoint points[2], HyxMathVector vectors[2],
                      HyxMathVector pointDerivatives[2], HyxMathVector vectorDerivatives[2]) const;

  // Has each ruling lie on a line through that point, with the length 1 and on the side of the surface's normal. The
  // constraints, the second p-curve and the length are then not used. A point on the curve raises
  // HyxTalvexInternalError::ObjectCreationFailed when the surface is computed, and one in the tangent plane at the
  // start a HyxFatalError.
  void ForceThroughPoint(const HyxMathPoint&);
  void GetForceThroughPoint(unsigned char& isForced, HyxMathPoint&) const;

  // The level is 2 at first. Level 0 has the surface computed from 20 even parameters, to which more are added where it
  // must be finer. Below 2, a bisector on a cylinder of less than 0.01 mm gets a longer parameter (GetLambda).
  void ForceLevel(short level);
  short GetLevel() const { return _level; }
  // The surface's parameter times lambda is the one on the first p-curve. Lambda is 1, or less below level 2.
  double GetLambda() const { return _lambda; }
  // Adds parameters of the surface at which a ruling is computed exactly. They must lie within its range.
  void AppendMandatorySamplingPoints(HyxRawColldouble& parameters) { _mandatoryParameters.Append(parameters); }

  // Computes the surface from the present values. A bisector that was made of the definition before keeps its own. The
  // new surface is implicit, so a whole save removes it unless a bisector has been made of the definition by then.
  void CreateSurface() override;
  // Gives the positions at which the surface was interpolated, as pairs of a parameter on the first p-curve and one of
  // the surface. The set stays the definition's, and is null before the surface is computed.
  void GetMapping(HyxMathSetOfPointsND*& mapping);
  // Bends a spline of six coordinates so that its ends meet the constraints. That is a step of CreateSurface.
  void DeformToMatchConstraints(HyxMathSetOfPointsND& parameters, HyxMathSetOfPointsND& values,
                                HyxMathSetOfPointsND& first, HyxMathSetOfPointsND& second) const;

  // Lengthens the computed surface to wider limits. One end is moved at a time: the low one, or the high one when the
  // low one lies within the limits already. What was there stays as it is. On one p-curve, the new part ends before its
  // rulings turn over, and the limits then end there too. On two that have other parameters, it may go beyond the edge
  // curve by a little only: the positions that correspond are estimated there. The mapping stays that of the old part.
  // A frozen surface, such as one that was loaded, refuses; a copy of it does not. HyxGeoObInError is raised when the
  // surface has been removed, and when the curves have moved without it, so that the new part would begin beside it.
  //
  // The configuration takes the place of the definition's own, unless it is null or too old to continue a mirrored
  // bisector.
  void Extrapolation(const HyxCrvLimits&, HyxSoftwareConfiguration*);

  // Scales the limits, the length and the mapping, as when the model is scaled. The reference is not used. A factor of
  // 0 changes nothing.
  void OperateOnCrvLimitsAndLengthParameter(const HyxCrvParamReference*, double factor);

  Type GetType() override { return Bissector; }
  // The copy has the curves, the limits, the values, the constraints, the surface and its mapping. It has no
  // configuration, no forced point and no mandatory parameters, and its level and its lambda are those of a new one.
  HyxSpecSurfaceDef* Duplicate() const override;
  void ApplyTransformation(const HyxMathTransformation&) override;
  void MapParameters(int link, const HyxMathTransformation1D& map) override;
  // The linked objects are the edge curve and its two p-curves, or one p-curve. Anything else raises
  // HyxTalvexInputError::InvalidInputType; CanLink answers whether it would.
  void SetLinkObjects(HyxGeometry* const* objects, int count) override;
  static bool CanLink(std::span<HyxGeometry* const> objects);

  // The record holds the limits, the angle, the length, and the constraints without their derivatives. An end that had
  // some is then bent as if it hadn't, until they are set again. The curves must be set before it is read.
  void Stream(HyxQelStream&) override;
  void UnStream(HyxQelStream&) override;
  unsigned char IsStreamable(int version, unsigned char& mustStream) const override {
    mustStream = version >= FirstStreamVersion;
    return mustStream;
  }
  void ForEachValue(const ValueAction&) const override;
  // A dump that is dedicated to persistent data shows only what the record holds.
  void Dump(HyxQelOutput&) override;
  size_t GetStaticMemoryBytes() const override { return sizeof(HyxSpecBissectorSurfaceDef); }

private:
  enum ConstraintType : short { Free = 0, Position = 1, FirstOrder = 2 };
  struct Constraint {
    // The type by which the surface is bent: derivatives may be missing.
    short GetEffectiveType() const { return type == FirstOrder && !hasDerivatives ? short(Position) : type; }

    short type = Free;
    bool hasDerivatives = false;
    HyxMathPoint point;
    HyxMathVector vector, pointDerivative, vectorDerivative;
  };

  Constraint& ConstraintAt(short extremity);
  short GetBendingType() const {   // by which both ends are bent
    return std::max(_constraints[0].GetEffectiveType(), _constraints[1].GetEffectiveType());
  }
  // The rules to follow; null stands for the oldest ones. Given rules take the place of its own, unless they are too
  // old to continue a mirrored bisector.
  HyxKept<HyxSoftwareConfiguration> GetRules(HyxSoftwareConfiguration* given = nullptr) const;
  void SetCurves(HyxEdgeCurve*, HyxPCurve* first, HyxPCurve* second);
  void MapLimits(const HyxMathTransformation1D&);
  void MapPairs(const HyxMathTransformation1D& onCurve, const HyxMathTransformation1D& onSurface);   // of the mapping
  // The ends of the range for which the surface was computed, each as a pair of a parameter on the first p-curve and
  // one of the surface. It may have been lengthened since.
  void GetComputedEnds(double (&start)[2], double (&end)[2]) const;
  // How the parameter of the surface leads to that of the first p-curve.
  HyxMathTransformation1D GetMapToCurve() const;
  // The rulings by which the surface goes on behind `ruling`, which is its last one. The end is moved before the place
  // where they turn over. All parameters are those of the first p-curve.
  std::unique_ptr<HyxBissectorSection> CreateExtension(HyxSoftwareConfiguration*, double joint,
                                                       const HyxMathVector& ruling, double& end) const;
  // How far the rulings of the computed surface lie from those of a section over the same range, when these are bent by
  // the constraints too. It is a share of their length.
  double GetMisfit(HyxBissectorSection&, const HyxMathInterval& range) const;
  void CheckJoint(HyxBissectorSection& extension, double joint, int extremity) const;
  // Has an extension go on to the same side behind a ruling that a constraint has bent, or left no length.
  void ContinueBent(HyxSpecBissectorSampler& extension, HyxSoftwareConfiguration*, double joint,
                    const HyxMathVector& ruling) const;
  void CreateSurface_ForceThroughPoint();
  // Bends a spline of six coordinates to these rulings, at each end that has a constraint.
  void BendEnds(HyxMathSetOfPointsND& parameters, HyxMathSetOfPointsND& values, HyxMathSetOfPointsND& first,
                HyxMathSetOfPointsND& second, const HyxMathVector (&rulings)[2]) const;
  // Makes the surface and its mapping. The parameters of the section times lambda are those of the first p-curve.
  void AttachSurface(const HyxBissectorNodes&, double lambda);

  HyxEdgeCurve* _edgeCurve = nullptr;
  HyxPCurve *_first = nullptr, *_second = nullptr;
  HyxGlobalCrvLimits _limits;
  double _angle = 0, _length = 0, _lambda = 1;
  std::optional<HyxMathSetOfPointsND> _mapping;
  Constraint _constraints[2];   // at the start and at the end
  std::optional<HyxMathPoint> _forcedPoint;
  HyxRawColldouble _mandatoryParameters;
  short _level = 2;
  std::optional<HyxShared<HyxSoftwareConfiguration>> _configuration;   // a copy, or one that was read, has none
};
