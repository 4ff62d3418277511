#pragma once
#include "HyxFrFNurbsBipar.h"
#include "HyxFrFNurbsMultiForm.h"
#include "HyxOptimiseContinuity.h"
#include "Talvex/Capture.h"
#include "TalvexMath/Bipars.h"
#include <gtest/gtest.h>
#include <memory>

// Runs of optimisers, which leave their originals as they were.

using Curves = HyxFrFNurbsMultiForm;
using Surface = HyxFrFNurbsBipar;
using Optimiser = HyxOptimiseContinuity;

constexpr int U = 0, V = 1;     // as optimisers name the directions
constexpr double Forced = -1;   // the tolerance that asks for the forced optimiser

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
  Form form(original);
  const std::unique_ptr<Optimiser> optimiser(create(form));
  setOptions(*optimiser);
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

inline HyxKept<HyxSoftwareConfiguration> Newest() {
  return HyxKept<HyxSoftwareConfiguration>(HyxCreateSoftwareConfiguration(1));
}
inline HyxKept<HyxSoftwareConfiguration> Old() {
  return HyxKept<HyxSoftwareConfiguration>(GetQelSoftwareConfiguration(5000));
}

inline std::vector<int> MultiplicitiesOf(const HyxKnotVector& knots) {
  return {knots.Multiplicities().begin(), knots.Multiplicities().end()};
}

inline int LargestInnerMultiplicity(const Curves& curves) {
  const auto multiplicities = curves.GetKnotVector()->Multiplicities();
  return *std::max_element(multiplicities.begin() + 1, multiplicities.end() - 1);
}
