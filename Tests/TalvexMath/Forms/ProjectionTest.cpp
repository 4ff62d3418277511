#include "TalvexMath/Forms.h"
#include <gtest/gtest.h>

namespace {

struct Projectable : HyxMathNurbsMultiForm {
  explicit Projectable(const HyxMathNurbsMultiForm& form) : HyxMathNurbsMultiForm(form) {}
  using HyxMathNurbsMultiForm::ChangeKnotValuesAndMultiplicities;
};

HyxMathNurbsMultiForm Projected(const HyxMathNurbsMultiForm& form, const HyxKnotVector& knots, int left = 0, int right = 0, int sameKnots = 0) {
  Projectable result(form);
  result.ChangeKnotValuesAndMultiplicities(&knots, sameKnots, left, right);
  return result;
}

// Holds every curve of the vector: a higher degree, and one more knot in each arc.
HyxKnotVector Richer(const HyxKnotVector& vector, int raise, double ratio = 0.4) {
  std::vector<double> knots;
  std::vector<int> multiplicities;
  for (int i = 0; i < vector.GetNumberOfKnots(); ++i) {
    if (i > 0) knots.push_back(std::lerp(vector.Knots()[i - 1], vector.Knots()[i], ratio)), multiplicities.push_back(1 + i % (vector.GetDegree() + 1));
    knots.push_back(vector.Knots()[i]), multiplicities.push_back(vector.Multiplicities()[i] + raise);
  }
  return KnotsOf(vector.GetDegree() + raise, knots, multiplicities, vector.IsPeriodic());
}

double PolygonDistance(const HyxMathNurbsMultiForm& a, const HyxMathNurbsMultiForm& b) {
  double largest = 0;
  for (int i = 0; i < a.GetNumberOfCPs(); ++i) largest = std::max(largest, a.GetControlPoints()[i].DistanceTo(b.GetControlPoints()[i]));
  return largest;
}

}

TEST(Projection, GivesBackACurveThatTheNewKnotsCanHold) {
  ForEachRandomForm([](HyxMathNurbsMultiForm& form, std::mt19937& random) {
    const HyxKnotVector& knots = *form.GetKnotVector();
    const int left = random() % 3, right = random() % 3;
    SCOPED_TRACE(testing::Message() << "continuities " << left << ", " << right);
    EXPECT_LT(PolygonDistance(form, Projected(form, knots, left, right, 1)), 1e-14);
    const HyxKnotVector richer = Richer(knots, random() % 3);
    const HyxMathNurbsMultiForm refined = Projected(form, richer, left, right);
    EXPECT_EQ(refined.GetNumberOfCPsByForm(), richer.GetNumberOfControlPoints());
    EXPECT_LT(DistanceBetween(refined, form), 1e-14);
    EXPECT_LT(DistanceBetween(form, Projected(refined, knots, left, right)), 1e-13);
  });
}
