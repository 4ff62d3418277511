/*
 * Runs an optimiser on a copy of a curve or surface and hands back its status, result and
 * deformation for tests to judge. The runs go through OptimisedBy: a creator makes the optimiser
 * on the copy, the options are set, then Run is called and the result is taken over. Optimised and
 * Globally differ in the creator that they pass in. Below them are setters to pass as options,
 * builders of forms to thin, and measures of what came out.
 */
#pragma once
#include "HyxCrvEvalCommand.h"
#include "HyxFrFNurbsBipar.h"
#include "HyxFrFNurbsMultiForm.h"
#include "HyxOptimiseContinuity.h"
#include "Talvex/Capture.h"
#include "TalvexMath/Bipars.h"
#include "TalvexMath/PipeForms.h"
#include <gtest/gtest.h>
#include <memory>

// Runs of optimisers, which leave their originals as they were.

using Curves = HyxFrFNurbsMultiForm;
using Surface = HyxFrFNurbsBipar;
using Optimiser = HyxOptimiseContinuity;

constexpr int U = 0, V = 1;     // as optimisers name the directions
constexpr double Forced = -1;   // the tolerance that asks for the forced optimiser

// The form is null when the status isn't 0, so look at the status before using it.
template <class Form> struct Result {
  int status;
  std::unique_ptr<Form> form;
  double deformation, ratio;
};

// The creators, under one name for curves and surfaces.
inline Optimiser* CreateGeneral(Curves& curves, double tolerance) {
  return CreateMultiFormOptimiseContinuity(&curves, tolerance);
}
inline Optimiser* CreateGeneral(Surface& surface, double tolerance) {
  return CreateBiparOptimiseContinuity(&surface, tolerance);
}
inline Optimiser* CreateGlobal(Curves& curves, double tolerance, int maxDegree) {
  return CreateGlobalMultiFormOptimiseContinuity(&curves, tolerance, maxDegree);
}
inline Optimiser* CreateGlobal(Surface& surface, double tolerance, int maxDegree) {
  return CreateGlobalBiparOptimiseContinuity(&surface, tolerance, maxDegree);
}

const auto withoutOptions = [](Optimiser&) {};

template <class Form> Result<Form> OptimisedBy(auto create, const Form& original, auto setOptions) {
  const Capture quiet(HyxQelOutput::GetOut());
  // The optimiser holds this copy by pointer, so the copy is declared first and destroyed after
  // it.
  Form form(original);
  const std::unique_ptr<Optimiser> optimiser(create(form));
  setOptions(*optimiser);
  // Braces are evaluated from left to right, so Run has finished before the deformations are read.
  Result<Form> result{optimiser->Run(), nullptr, optimiser->GetDeformation(), optimiser->GetDeformationRatio()};
  if constexpr (std::is_same_v<Form, Surface>) result.form.reset(optimiser->GetResultBipar());
  else result.form.reset(optimiser->GetResultMultiForm());
  EXPECT_EQ(result.form != nullptr, result.status == 0);
  EXPECT_EQ(IsIdentical(form, original), IsIdentical(original, original));   // no NaN equals itself
  return result;
}

template <class Form> Result<Form> Optimised(const Form& original, double tolerance, auto setOptions) {
  return OptimisedBy([=](Form& form) { return CreateGeneral(form, tolerance); }, original, setOptions);
}
template <class Form> Result<Form> Optimised(const Form& original, double tolerance) {
  return Optimised(original, tolerance, withoutOptions);
}

// With the global optimiser.
template <class Form> Result<Form> Globally(const Form& original, double tolerance, int maxDegree, auto setOptions) {
  return OptimisedBy([=](Form& form) { return CreateGlobal(form, tolerance, maxDegree); }, original, setOptions);
}

template <class Form> Result<Form> Globally(const Form& original, double tolerance, int maxDegree) {
  return Globally(original, tolerance, maxDegree, withoutOptions);
}

inline auto AimAt(int objective) {
  return [=](Optimiser& optimiser) { optimiser.SetObjectiveContinuity(objective); };
}
// The ranks are copied into the setter, so a temporary list may be passed here.
inline auto Keep(const std::vector<int>& ranks, int direction) {
  return
      [=](Optimiser& optimiser) { optimiser.SetKnotsToKeep(static_cast<int>(ranks.size()), ranks.data(), direction); };
}

inline HyxKept<HyxSoftwareConfiguration> Newest() {
  return HyxKept<HyxSoftwareConfiguration>(HyxCreateSoftwareConfiguration(HyxNewestRules));
}
inline HyxKept<HyxSoftwareConfiguration> Old() {
  return HyxKept<HyxSoftwareConfiguration>(GetQelSoftwareConfiguration(5000));
}

// Cubic arcs with one continuous derivative. At 0.0001 mm some joints can't just lose their copies.
inline Curves RoughArcs(HyxSoftwareConfiguration* configuration) {
  constexpr int arcCount = 32;
  std::vector<double> knots;
  // 32 arcs need 33 knots, from 0 to a full turn in steps of about 0.196.
  for (int i = 0; i <= arcCount; ++i) knots.push_back(2 * std::numbers::pi * i / arcCount);
  return PipeArcs(knots, 3, configuration);
}

// The surface that a curve leaves behind when it is moved, with straight lines along U.
inline Surface RuledSurface(const Curves& curve, const HyxMathVector& move) {
  const int count = curve.GetNumberOfCPs();
  std::vector<HyxMathPoint> points;
  // The unmoved points come first as one row, then the moved ones: with 5 points on the curve,
  // places 0 to 4 hold the curve and 5 to 9 its copy.
  for (const double share : {0, 1})
    for (int i = 1; i <= count; ++i) points.push_back(curve.GetOneControlPoint(i, 1) + share * move);
  const HyxMathSetOfPoints set(2 * count, points.data());
  const HyxKnotVector straight(1);
  // There are two points along U, and the curve's own knots run along V, so the joints of the
  // curve are found along V.
  return {curve.GetSoftwareConfiguration(), &set, &straight, curve.GetKnotVector(), 2, count, HyxGetDefaultTolerance()};
}

inline std::vector<int> MultiplicitiesOf(const HyxKnotVector& knots) {
  return {knots.Multiplicities().begin(), knots.Multiplicities().end()};
}

inline int LargestInnerMultiplicity(const Curves& curves) {
  const auto multiplicities = curves.GetKnotVector()->Multiplicities();
  // The ends are left out, as their copies belong to the border. There has to be an inner knot:
  // otherwise the empty range yields its end, which is the last knot's entry.
  return *std::max_element(multiplicities.begin() + 1, multiplicities.end() - 1);
}

// DistanceBetween takes too long for curves of a thousand arcs.
inline double DistanceBetweenLong(const Curves& a, const Curves& b) {
  const auto pointOf = [](const Curves& curve, double t) {
    double local;
    int arc;
    // Each curve finds the arc in its own knots, so the two may have different numbers of arcs.
    curve.GetKnotVector()->ConvertGlobalToLocalParameter(t, local, arc);
    HyxMathPoint point;
    curve.Eval(local, arc, HyxCrvEvalCommand::EvalPoint, &point, nullptr, nullptr);
    return point;
  };
  const auto knots = a.GetKnotVector()->Knots();
  double largest = 0;
  for (size_t arc = 1; arc < knots.size(); ++arc) {
    // Both curves are sampled at the same parameters, four in each arc of a: between the knots 0
    // and 2 they are 0, 0.5, 1 and 1.5. The very last knot isn't sampled.
    for (const double ratio : {0.0, 0.25, 0.5, 0.75}) {
      const double t = std::lerp(knots[arc - 1], knots[arc], ratio);
      largest = std::max(largest, pointOf(a, t).DistanceTo(pointOf(b, t)));
    }
  }
  return largest;
}
