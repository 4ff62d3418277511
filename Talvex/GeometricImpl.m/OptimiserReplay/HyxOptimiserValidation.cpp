/*
 * Compares the result of a replayed run with the recorded one and reports what differs.
 * ValidateOutputData compares the two numbers, then the curves, then the surface, and joins the
 * answers. Each form is checked in two stages: first its shape, such as degrees and counts, and
 * only if that agrees its points, weights and knots. The second stage relies on the first, because
 * it walks through both forms with the counts of the reference. Knots go through
 * ValidateKnotVector, which has the same two stages.
 */
#include "HyxOptimiserValidation.h"
#include "HyxOptimiseContinuityOutputData.h"
#include "HyxQelOutput.h"

namespace {

// NaN makes this comparison false and so counts as a difference. Turning it round into a test for
// "greater than" would let NaN pass.
bool IsWithin(double difference, double tolerance) { return std::abs(difference) <= tolerance; }

// Compares a length or a ratio, and tells the result on the standard trace in any case.
bool CompareNumbers(const char* what, double reference, double found, double tolerance, double scale) {
  // The comparison is made on the values as they are held; the scale only divides what is printed.
  const double difference = std::abs(found - reference);
  const bool isSame = IsWithin(difference, tolerance);
  HyxQelOutput::GetOut() << " comparing deformation " << what << " " << found / scale << " to reference "
                         << reference / scale << " delta =  " << difference / scale
                         << " with tol = " << tolerance / scale << " status: :" << (isSame ? " OK " : "-KO-")
                         << std::endl;
  return isSame;
}

// One property of a form under the name that the report gives it. Flags are compared as integers,
// like the counts.
struct Field {
  const char* name;
  int reference, found;
};

bool CompareFields(HyxQelOutput& output, const char* kind, std::initializer_list<Field> fields) {
  bool isSame = true;
  for (const auto& [name, reference, found] : fields) {
    // The loop goes on after a difference, so one run reports all the fields that disagree.
    if (reference == found) continue;
    output << " Validate " << kind << " KO output field " << name << " ref = " << reference << " new = " << found
           << std::endl;
    isSame = false;
  }
  return isSame;
}

// Compares control points one by one. `tellPlace` writes where the point lies.
class PointComparison {
public:
  // Null selects the default tolerance. Only a reference is kept, so the tolerance must outlive
  // the comparison.
  PointComparison(HyxQelOutput& output, const HyxTolerance* tolerance)
      : _output(output), _tolerance(tolerance ? *tolerance : HyxGetDefaultTolerance()) {}

  // tellPlace runs only when there is a difference. It writes the start of the line, and the text
  // that follows here ends it.
  void ComparePoints(const HyxMathPoint& reference, const HyxMathPoint& found, auto tellPlace) {
    const double distance = reference.DistanceTo(found);
    if (IsWithin(distance, _tolerance.Resolution())) return;
    tellPlace();
    _output << " Ref = " << reference << " New = " << found << " Dist = " << distance << std::endl;
    _isSame = false;
  }

  void CompareWeights(double reference, double found, auto tellPlace) {
    const double difference = std::abs(found - reference);
    // Weights are not lengths, so they get the dimensionless tolerance where points get the
    // resolution.
    if (IsWithin(difference, _tolerance.DimensionlessEpsilon())) return;
    tellPlace();
    _output << " Weight Ref = " << reference << " New = " << found << " Delta = " << difference << std::endl;
    _isSame = false;
  }

  void CompareKnots(const HyxKnotVector* reference, const HyxKnotVector* found) {
    // A difference only ever clears the flag. Knots that agree can't hide a point that has failed
    // before.
    if (!ValidateKnotVector(_output, _tolerance, reference, found)) _isSame = false;
  }

  bool IsSame() const { return _isSame; }

private:
  HyxQelOutput& _output;
  const HyxTolerance& _tolerance;
  bool _isSame = true;
};

}

bool ValidateOutputData(HyxQelOutput& output, const HyxTolerance& tolerance,
                        const HyxOptimiseContinuityOutputData& reference,
                        const HyxOptimiseContinuityOutputData& found) {
  // The results are gathered in a flag and not joined with &&, which would skip the later
  // comparisons after the first failure and leave their differences untold.
  bool isSame = CompareNumbers("     ", reference.deformation, found.deformation, tolerance.ParametricEpsilon(),
                               tolerance.Scale());
  // The ratio has no unit, so it is printed with a scale of 1.
  if (!CompareNumbers("ratio", reference.ratio, found.ratio, tolerance.DimensionlessEpsilon(), 1)) isSame = false;
  if (!ValidateMultiForm(output, reference.curves, found.curves)) isSame = false;
  if (!ValidateBipar(output, reference.surface, found.surface)) isSame = false;
  return isSame;
}

bool ValidateMultiForm(HyxQelOutput& output, const HyxFrFNurbsMultiForm* reference, const HyxFrFNurbsMultiForm* found) {
  // The two nulls are not treated alike: without a reference any result passes, but a reference
  // without a result fails before anything of the result is read.
  if (!reference) return true;
  if (!found) return false;
  const HyxKnotVector &knots = HyxRequired(reference->GetKnotVector()),
                      &foundKnots = HyxRequired(found->GetKnotVector());
  const bool hasSameShape =
      CompareFields(output, "MultiForm",
                    {{"IsRational()", reference->IsRational(), found->IsRational()},
                     {"GetDimension()", reference->GetDimension(), found->GetDimension()},
                     {"GetKnotVector()->GetDegree()", knots.GetDegree(), foundKnots.GetDegree()},
                     {"GetNumberOfForms()", reference->GetNumberOfForms(), found->GetNumberOfForms()},
                     {"GetNumberOfCPsByForm()", reference->GetNumberOfCPsByForm(), found->GetNumberOfCPsByForm()}});
  // The loops below take their limits from the reference alone. With 8 points in the reference and
  // 7 in the result they would ask the result for an eighth point.
  if (!hasSameShape) return false;

  const HyxTolerance* tolerance;
  reference->GetTolerance(tolerance);
  PointComparison comparison(output, tolerance);
  // Forms and points are counted from 1, and the getters take the point before the form.
  for (int form = 1; form <= reference->GetNumberOfForms(); ++form) {
    for (int i = 1; i <= reference->GetNumberOfCPsByForm(); ++i) {
      const auto tellPlace = [&] { output << " Validate MultiForm KO form N" << form << " Point N" << i; };
      comparison.ComparePoints(reference->GetOneControlPoint(i, form), found->GetOneControlPoint(i, form), tellPlace);
      comparison.CompareWeights(reference->GetOneWeight(i, form), found->GetOneWeight(i, form), tellPlace);
    }
  }
  comparison.CompareKnots(&knots, &foundKnots);
  return comparison.IsSame();
}

bool ValidateBipar(HyxQelOutput& output, const HyxFrFNurbsBipar* reference, const HyxFrFNurbsBipar* found) {
  if (!reference) return true;
  if (!found) return false;
  const bool hasSameShape =
      CompareFields(output, "MultiForm",
                    {{"IsRational()", reference->IsRational(), found->IsRational()},
                     {"GetDegreeU()", reference->GetDegreeU(), found->GetDegreeU()},
                     {"GetDegreeV()", reference->GetDegreeV(), found->GetDegreeV()},
                     {"IsLimitedU()", reference->IsLimitedU(), found->IsLimitedU()},
                     {"IsLimitedV()", reference->IsLimitedV(), found->IsLimitedV()},
                     {"GetIndexOffsetU()", reference->GetIndexOffsetU(), found->GetIndexOffsetU()},
                     {"GetIndexOffsetV()", reference->GetIndexOffsetV(), found->GetIndexOffsetV()},
                     {"GetNumberOfCPsU()", reference->GetNumberOfCPsU(), found->GetNumberOfCPsU()},
                     {"GetNumberOfCPsV()", reference->GetNumberOfCPsV(), found->GetNumberOfCPsV()}});
  // As with the curves, equal counts are needed before the loops may use the limits of the
  // reference for both surfaces.
  if (!hasSameShape) return false;

  const HyxTolerance* tolerance;
  reference->GetTolerance(tolerance);
  PointComparison comparison(output, tolerance);
  for (int u = 1; u <= reference->GetNumberOfCPsU(); ++u) {
    for (int v = 1; v <= reference->GetNumberOfCPsV(); ++v) {
      const auto tellPlace = [&] { output << " Validate Bipar     KO U" << u << " V" << v; };
      // The surface gives its points by pointer, unlike the curves, so they are dereferenced here.
      comparison.ComparePoints(*reference->GetOneControlPoint(u, v), *found->GetOneControlPoint(u, v), tellPlace);
      comparison.CompareWeights(reference->GetOneWeight(u, v), found->GetOneWeight(u, v), tellPlace);
    }
  }
  // Both directions are compared even if U has already failed, so the report covers V as well.
  comparison.CompareKnots(reference->GetKnotVectorU(), found->GetKnotVectorU());
  comparison.CompareKnots(reference->GetKnotVectorV(), found->GetKnotVectorV());
  return comparison.IsSame();
}

bool ValidateKnotVector(HyxQelOutput& output, const HyxTolerance& tolerance, const HyxKnotVector* reference,
                        const HyxKnotVector* found) {
  // The same rule for null as for the forms: nothing in the reference means nothing to compare.
  if (!reference) return true;
  if (!found) return false;
  const bool hasSameShape = CompareFields(
      output, "KnotVector",
      {{"IsPeriodic()", reference->IsPeriodic(), found->IsPeriodic()},
       {"IsUniform()", reference->IsUniform(), found->IsUniform()},
       {"GetDegree()", reference->GetDegree(), found->GetDegree()},
       {"GetNumberOfKnots()", reference->GetNumberOfKnots(), found->GetNumberOfKnots()},
       {"GetNumberOfControlPoints()", reference->GetNumberOfControlPoints(), found->GetNumberOfControlPoints()},
       {"GetNumberOfArcs()", reference->GetNumberOfArcs(), found->GetNumberOfArcs()},
       {"GetIndexOffset()", reference->GetIndexOffset(), found->GetIndexOffset()}});
  // Equal numbers of knots are needed here, because the loop reads both vectors at each index of
  // the reference.
  if (!hasSameShape) return false;

  bool isSame = true;
  for (int i = 0; i < reference->GetNumberOfKnots(); ++i) {
    const double knot = reference->Knots()[i], foundKnot = found->Knots()[i];
    const int multiplicity = reference->Multiplicities()[i], foundMultiplicity = found->Multiplicities()[i];
    // Value and multiplicity must both agree. A knot at the same place with multiplicity 3 instead
    // of 4 is a difference, since it changes the smoothness there.
    if (IsWithin(foundKnot - knot, tolerance.AbsoluteEpsilon()) && multiplicity == foundMultiplicity) continue;
    // The index starts at 0 but the report counts from 1, as it does for control points.
    output << " Validate KnotVector KO Knot N" << i + 1 << " :  Multiplicity ref = " << multiplicity
           << " new = " << foundMultiplicity << " Value ref = " << knot << " new = " << foundKnot
           << " delta = " << foundKnot - knot << std::endl;
    isSame = false;
  }
  return isSame;
}
