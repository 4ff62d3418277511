// Points and derivatives of a multi-form, read directly off its control points.
#include "../Knots/HyxKnotDraft.h"
#include "HyxArcBasis.h"
#include "HyxCrvEvalCommand.h"
#include "HyxMathNurbsMultiForm.h"
#include "HyxRefuseInput.h"

namespace {

struct Place {
  int arc;   // from 0, in the first period
  // The distance from the first knot of the arc.
  double local;
};

double LengthOf(const HyxKnotVector& knots, int arc) { return knots.Knots()[arc + 1] - knots.Knots()[arc]; }

// Finds the place for an arc of another period, or for a local parameter past the end of its arc. The knot vector
// refuses an arc that doesn't exist.
[[gnu::cold]] Place LocateElsewhere(const HyxKnotVector& knots, int arc, double local, double epsilon) {
  // Arcs count from 1 but fold from 0: of 4 arcs, arc 6 folds as 5 to index 1, which is arc 2. The
  // long long keeps the subtraction from overflowing.
  if (knots.IsPeriodic()) arc = HyxFoldedIndex(arc - 1LL, knots.GetNumberOfArcs()).index + 1;
  double global;
  // This conversion must come before LengthOf, which reads the knots without checking the arc.
  knots.ConvertLocalToGlobalParameter(local, arc, global);
  if (local >= LengthOf(knots, arc - 1) + epsilon) knots.ConvertGlobalToLocalParameter(global, local, arc);
  return {knots.VirtualToReal(arc - 1), local};
}

inline Place Locate(const HyxKnotVector& knots, int arc, double local, double epsilon) {
  // The arc is tested first, since LengthOf may be asked only about an arc that exists.
  const bool isOnArc = arc >= 1 && arc <= knots.GetNumberOfArcs() && local < LengthOf(knots, arc - 1) + epsilon;
  Place place = isOnArc ? Place{arc - 1, local} : LocateElsewhere(knots, arc, local, epsilon);
  const double length = LengthOf(knots, place.arc);
  // Snaps to the ends of the arc. With an epsilon of 0.001 and a length of 2, 1.9995 becomes 2,
  // while 0.0004 and -0.3 both become 0. The second condition decides for an arc so short that
  // both ends are within the epsilon: the nearer one wins.
  if (std::abs(length - place.local) < epsilon && 2 * place.local > length) place.local = length;
  else if (place.local < epsilon) place.local = 0;
  return place;
}

// Evaluates `count` neighbouring forms, from the one of the polygon on. Output k takes derivative k of each in turn,
// unless it is null.
template <int Order>
void EvalAtPlace(const HyxKnotVector& knots, Place place, HyxControlPolygon polygon, int count, int dimension,
                 double* const* outputs) {
  HyxWithDegree(knots.GetDegree(), [&](auto degree) {
    // The basis depends on the place alone, so it is computed once and serves all the forms.
    const HyxArcBasis basis(knots, degree, place.arc, place.local, HyxFixed<Order>());
    for (int form = 0; form < count; ++form) {
      HyxMathVector jet[Order + 1];
      HyxEvalArc(basis, polygon.Shifted(form), jet);
      // Values go out form after form, `dimension` numbers each: in two dimensions the third form
      // fills 4 and 5.
      for (int k = 0; k <= Order; ++k) {
        for (int axis = 0; axis < 3; ++axis)
          if (outputs[k] && axis < dimension) outputs[k][form * dimension + axis] = jet[k][axis];
      }
    }
  });
}

}

// Counts forms from 0, unlike the public Eval methods, which count from 1.
void HyxMathNurbsMultiForm::EvalForms(double local, int arc, int form, int count, const HyxCrvEvalCommand& command,
                                      double* point, double* first, double* second) const {
  // This has to precede GetPolygon, which uses the knot vector unchecked.
  const HyxKnotVector& knots = RequiredKnotVector();
  const Place place = Locate(knots, arc, local, _Tolerance->ParametricEpsilon());
  // An output that the command doesn't ask for is dropped here, even if the caller passed an array
  // for it.
  double* const outputs[] = {command.IsSetToEvalPoint() ? point : nullptr,
                             command.IsSetToEvalFirstDeriv() ? first : nullptr,
                             command.IsSetToEvalSecondDeriv() ? second : nullptr};
  // The highest derivative wanted sets the order. The lower ones come with it and are written if
  // their outputs aren't null.
  if (outputs[2]) EvalAtPlace<2>(knots, place, GetPolygon(form), count, _Dimension, outputs);
  else if (outputs[1]) EvalAtPlace<1>(knots, place, GetPolygon(form), count, _Dimension, outputs);
  else EvalAtPlace<0>(knots, place, GetPolygon(form), count, _Dimension, outputs);
}

// Counts forms from 0. The polygon points into the arrays of this object, so it must not outlive
// them or a change of them.
HyxControlPolygon HyxMathNurbsMultiForm::GetPolygon(int form) const {
  const double* const weights = _Weights.empty() ? nullptr : _Weights.data();
  const HyxControlPolygon first{_ControlPoints.data(), weights, _KnotVector->GetNumberOfControlPoints(),
                                _NumberOfForms};
  return first.Shifted(form);
}

// The form must lie between 1 and _NumberOfForms, and the arrays need _Dimension numbers each.
void HyxMathNurbsMultiForm::Eval(double local, int arc, int form, const HyxCrvEvalCommand& command, double* point,
                                 double* first, double* second) const {
  EvalForms(local, arc, form - 1, 1, command, point, first, second);
}

void HyxMathNurbsMultiForm::Eval(double local, int arc, const HyxCrvEvalCommand& command, double* point, double* first,
                                 double* second) const {
  Eval(local, arc, 1, command, point, first, second);
}

void HyxMathNurbsMultiForm::Eval(double local, int arc, int form, const HyxCrvEvalCommand& command, HyxMathPoint* point,
                                 HyxMathVector* first, HyxMathVector* second) const {
  if (form < 1 || form > _NumberOfForms)
    HyxRefuseInput("HyxMathNurbsMultiForm", "GeoObIntNoSuchForm", form, 1, _NumberOfForms);
  // The zeros matter for two-dimensional forms: just x and y are written, and z is to be 0.
  double values[3][3] = {};
  Eval(local, arc, form, command, values[0], values[1], values[2]);
  // What the command doesn't ask for leaves the caller's object as it was.
  if (point && command.IsSetToEvalPoint()) *point = {values[0][0], values[0][1], values[0][2]};
  if (first && command.IsSetToEvalFirstDeriv()) *first = {values[1][0], values[1][1], values[1][2]};
  if (second && command.IsSetToEvalSecondDeriv()) *second = {values[2][0], values[2][1], values[2][2]};
}

void HyxMathNurbsMultiForm::Eval(double local, int arc, const HyxCrvEvalCommand& command, HyxMathPoint* point,
                                 HyxMathVector* first, HyxMathVector* second) const {
  Eval(local, arc, 1, command, point, first, second);
}

// The arrays need _NumberOfForms * _Dimension numbers each.
void HyxMathNurbsMultiForm::EvalND(double local, int arc, const HyxCrvEvalCommand& command, double* points,
                                   double* first, double* second) const {
  EvalForms(local, arc, 0, _NumberOfForms, command, points, first, second);
}
