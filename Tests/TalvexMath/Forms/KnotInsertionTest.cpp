#include "ErrorOf.h"
#include "HyxQelVersionLevel.h"
#include "TalvexMath/Forms.h"
#include <gtest/gtest.h>

namespace {

using Multiplicities = std::vector<int>;

constexpr int oldLevel = HyxQelVersionLevel_NurbsMultiForm_InsertionViaMatrix - 1, newLevel = oldLevel + 1;

TEST(KnotInsertion, LeavesTheCurvesWhereTheyWere) {
  ForEachRandomForm([](HyxMathNurbsMultiForm& form, std::mt19937& random) {
    const HyxMathNurbsMultiForm before = form;
    const HyxKnotVector& vector = *before.GetKnotVector();
    std::vector<double> knots;
    for (int arc = 0; arc < vector.GetNumberOfArcs(); ++arc)
      for (const double ratio : {0.0, 1e-6, 0.6})
        if (random() % 2) knots.push_back(std::lerp(vector.Knots()[arc], vector.Knots()[arc + 1], ratio));
    Multiplicities multiplicities(knots.size());
    for (int& multiplicity : multiplicities) multiplicity = 1 + static_cast<int>(random() % (vector.GetDegree() + 1));

    form.MultipleKnotInsertion(knots.data(), multiplicities.data(), static_cast<int>(knots.size()), 0);
    EXPECT_LT(DistanceBetween(form, before), 1e-12);
    for (size_t i = 0; i < knots.size(); ++i) EXPECT_EQ(MultiplicityAt(form, knots[i]), std::max(multiplicities[i], MultiplicityAt(before, knots[i])));
  });
}

}
