/*
 * Checks surfaces laid through the forms of a multi-form, cubic ones and quintic ones with given
 * derivatives. MovingCurve supplies a surface that is known in closed form: it hands out sections
 * and derivatives as input, and its own points are what the result is measured against. As its
 * degree across the sections does not exceed that of the loft, the result should agree between the
 * sections too, not just on them. The remaining tests cover sections that lie too close and input
 * that must be refused.
 */
#include "ErrorOf.h"
#include "HyxFrFNurbsBipar.h"
#include "HyxFrFNurbsMultiForm.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxNurbsSurface.h"
#include "TalvexMath/Bipars.h"
#include "TalvexMath/NurbsModel.h"
#include <gtest/gtest.h>

namespace {

// The numbers per control point: x, y, z and perhaps a weight. The smaller one is also the index
// of the weight within a group of four.
constexpr int withWeights = 4, withoutWeights = 3;

HyxMathPoint PointOn(HyxSurface* surface, double u, double v) { return surface->EvalPoint(surface->CreateParam(u, v)); }

// Sections of a surface that is a polynomial across them: each control point moves along its own polynomial. So may the
// weights, which stay above 0 up to u = 2; then the points are multiplied by them.
class MovingCurve {
public:
  MovingCurve(int degree, const HyxKnotVector& knots, int dim = withoutWeights)
      : _degree(degree), _dim(dim), _knots(knots) {
    std::mt19937 random(1);
    for (int k = 0; k <= degree; ++k) {
      for (int c = 0; c < Width(); ++c) {
        // Stored by power k and then by number c, which is the layout that At relies on. The
        // generator starts from a fixed seed, so the curve is the same in each run.
        const double random01 = std::uniform_real_distribution(0.0, 1.0)(random);
        const bool isWeight = c % dim == withoutWeights;
        // The constant part of a weight is at least 1 and its other coefficients are not negative,
        // so a weight never falls below 1 for u >= 0.
        _coefficients.push_back(isWeight ? (k == 0) + 0.01 * random01 : 2 * random01 - 1);
      }
    }
  }

  int Width() const { return _dim * _knots.GetNumberOfControlPoints(); }

  // The numbers of all control points, or a derivative of them.
  std::vector<double> At(double u, int order = 0) const {
    // Powers below `order` vanish in the derivative, so the sum starts there. The factor for k =
    // 3, order 2 and u = 2 is 2 * 3 * 2 = 12, the second derivative of u³. At u = 0 the first term
    // still counts, as std::pow(0, 0) is 1.
    std::vector<double> values(Width());
    for (int k = order; k <= _degree; ++k) {
      double factor = std::pow(u, k - order);
      for (int i = 0; i < order; ++i) factor *= k - i;
      for (int c = 0; c < Width(); ++c) values[c] += factor * _coefficients[k * Width() + c];
    }
    return values;
  }

  HyxFrFNurbsMultiForm Sections(const std::vector<double>& parameters) const {
    std::vector<HyxMathPoint> points;
    std::vector<double> weights;
    // By control point first and by section second, as a multi-form stores its points. The weights
    // go in beside points that already contain them as a factor.
    for (int i = 0; i < Width(); i += _dim) {
      for (const double u : parameters) {
        const std::vector<double> values = At(u);
        points.emplace_back(values[i], values[i + 1], values[i + 2]);
        if (_dim == withWeights) weights.push_back(values[i + 3]);
      }
    }
    return HyxFrFNurbsMultiForm(FormOf(_knots, points, weights));
  }

  HyxMathSetOfPointsND Derivatives(const std::vector<double>& parameters, int order) const {
    // One entry per parameter, holding the numbers of all control points in a row.
    HyxMathSetOfPointsND set(Width(), 0);
    for (const double u : parameters) set.AddPoint(At(u, order).data());
    return set;
  }

  HyxMathPoint PointAt(double u, double v) const {
    const std::vector<long double> basis = BasisAt(_knots, v);
    const std::vector<double> values = At(u);
    HyxMathPoint sum;
    double weight = 0;
    for (size_t i = 0; i < basis.size(); ++i) {
      const double* const at = &values[i * _dim];
      const auto share = static_cast<double>(basis[i]);
      // The points contain their weights already, so they are summed as they are and divided once
      // at the end. Without weights the divisor is the sum of the basis functions.
      sum = sum + share * HyxMathPoint(at[0], at[1], at[2]);
      weight += share * (_dim == withWeights ? at[3] : 1);
    }
    return 1 / weight * sum;
  }

private:
  int _degree, _dim;
  // Just a reference: the knot vector passed to the constructor has to outlive this object.
  const HyxKnotVector& _knots;
  std::vector<double> _coefficients;
};

void ExpectSame(const MovingCurve& moving, HyxSurface* surface, double lastU, double firstV, double lastV) {
  // Fractions of the range, tried at both ends and between the sections in u, but slightly inside
  // the ends in v.
  for (const double u : {0.0, 0.13, 0.41, 0.77, 1.0})
    for (const double v : {0.001, 0.3, 0.62, 0.999})
      EXPECT_LT(PointOn(surface, u * lastU, std::lerp(firstV, lastV, v))
                    .DistanceTo(moving.PointAt(u * lastU, std::lerp(firstV, lastV, v))),
                1e-10)
          << u << ", " << v;
}

HyxMathSetOfPointsND SetOf(const std::vector<double>& parameters) {
  HyxMathSetOfPointsND set(1, 0);
  for (const double t : parameters) set.AddPoint(&t);
  return set;
}

}

TEST(Loft, PassesThroughEverySection) {
  NurbsModel model;
  std::mt19937 random(1);
  for (const bool isRational : {false, true}) {
    HyxFrFNurbsMultiForm forms(RandomForm(random, KnotsOf(3, {0, 1, 3, 4}, {4, 1, 2, 4}), isRational, 5));
    // Gives the sections 2 to 5 the weights of the first times 2/3 up to 5/3. A common factor does
    // not alter a curve, so weights that differ only in this way must not stop the cubic loft.
    for (int form = 2; isRational && form <= 5; ++form)
      for (int i = 1; i <= forms.GetNumberOfCPsByForm(); ++i)
        forms.SetOneWeight(i, form, form / 3.0 * forms.GetOneWeight(i, 1));
    HyxNurbsSurface* const surface = forms.InterpolToNurbsSurface(model.factory, nullptr, nullptr);
    const HyxMathNurbsBipar made(surface, nullptr, HyxGetDefaultTolerance());
    // No parameters were given for the sections, so they are read from the first five U knots of
    // the result.
    for (int form = 1; form <= 5; ++form)
      for (const double v : {0.0, 0.7, 2.2, 3.999})
        EXPECT_LT(PointOn(surface, made.GetKnotVectorU()->Knots()[form - 1], v).DistanceTo(PointAt(forms, v, form)),
                  1e-10);
  }
}

TEST(Loft, IsTheCubicSurfaceThatItsSectionsComeFrom) {
  NurbsModel model;
  const HyxKnotVector along = KnotsOf(2, {1, 2, 4}, {3, 1, 3});
  // Has 4 + 1 + 1 + 4 - 4 = 6 control points, just as many as four sections and two end tangents
  // determine. A cubic polynomial fits these knots, so the loft must reproduce it.
  HyxKnotVector across = KnotsOf(3, {0, 0.5, 2, 3}, {4, 1, 1, 4});
  const MovingCurve moving(3, along);
  const HyxFrFNurbsMultiForm forms = moving.Sections({0, 0.5, 2, 3});
  HyxMathSetOfPointsND tangents = moving.Derivatives({0, 3}, 1);
  HyxNurbsSurface* const surface = forms.InterpolToNurbsSurface(model.factory, &across, &tangents, nullptr);
  ExpectSame(moving, surface, 3, 1, 4);

  // A surface with quite different knots, which is to be overwritten and returned; no factory is
  // needed then. With neither a factory nor a surface the result is null.
  HyxNurbsSurface* const other = model.Surface(along, along);
  EXPECT_EQ(forms.InterpolToNurbsSurface(nullptr, &across, &tangents, other), other);
  ExpectSame(moving, other, 3, 1, 4);
  EXPECT_EQ(forms.InterpolToNurbsSurface(nullptr, &across, &tangents, nullptr), nullptr);
}

TEST(QuinticLoft, IsTheSurfaceThatItsSectionsComeFrom) {
  NurbsModel model;
  const HyxKnotVector along = KnotsOf(2, {1, 2, 4}, {3, 1, 3});
  const std::vector<double> parameters = {0, 0.001, 0.5, 2};
  for (const int dim : {withoutWeights, withWeights}) {
    const MovingCurve moving(5, along, dim);
    HyxFrFNurbsMultiForm forms = moving.Sections(parameters);
    HyxMathSetOfPointsND at = SetOf(parameters), first = moving.Derivatives(parameters, 1),
                         second = moving.Derivatives(parameters, 2);
    HyxMathSetOfPointsND *atSet = &at, *firstSet = &first, *secondSet = &second;
    HyxNurbsSurface* const surface =
        forms.QuinticInterpolToNurbsSurface(model.factory, atSet, firstSet, secondSet, nullptr, dim, nullptr);
    ExpectSame(moving, surface, 2, 1, 4);
    const HyxMathNurbsBipar made(surface, nullptr, HyxGetDefaultTolerance());
    // Point, first and second derivative at four sections make 12 conditions per coordinate, and 6
    // + 3 + 3 + 6 - 6 = 12 control points meet them.
    EXPECT_EQ(std::vector<int>(made.GetKnotVectorU()->Multiplicities().begin(),
                               made.GetKnotVectorU()->Multiplicities().end()),
              (std::vector<int>{6, 3, 3, 6}));

    HyxFrFNurbsBipar* bipar = nullptr;
    // The same loft, asked for as a bipar: no surface is returned, and the result comes through
    // the last argument and belongs to the caller.
    EXPECT_EQ(NurbsUtil_QuinticInterpolToBipar(model.factory, &forms, atSet, firstSet, secondSet, nullptr, dim, nullptr,
                                               true, &bipar),
              nullptr);
    const std::unique_ptr<HyxFrFNurbsBipar> owned(bipar);
    ASSERT_TRUE(bipar);
    EXPECT_LT(DistanceBetween(made, *bipar), 1e-14);
  }
}

TEST(QuinticLoft, SkipsSectionsThatLieTooClose) {
  NurbsModel model;
  const HyxKnotVector along = BezierKnots(3);
  const MovingCurve moving(5, along);
  const double close = model.factory->GetResolution() / 20;
  const std::vector<double> parameters = {0, 1, 1 + close, 2};
  HyxFrFNurbsMultiForm forms = moving.Sections(parameters);
  // Spoils the section that lies too close to the second one. If it were used after all, the
  // surface would run far away from the expected one.
  for (int i = 1; i <= 3; ++i) forms.SetOneControlPoint(i, 3, {99, 99, 99});
  HyxMathSetOfPointsND at = SetOf(parameters), first = moving.Derivatives(parameters, 1),
                       second = moving.Derivatives(parameters, 2);
  HyxMathSetOfPointsND *atSet = &at, *firstSet = &first, *secondSet = &second;
  // One entry per remaining knot. The 4 belongs to the knot at 1, where degree 5 with continuity 4
  // leaves multiplicity 5 - 4 = 1.
  int continuities[] = {0, 4};   // none for the last knot
  HyxNurbsSurface* const surface =
      forms.QuinticInterpolToNurbsSurface(model.factory, atSet, firstSet, secondSet, nullptr, 3, continuities);
  ExpectSame(moving, surface, 2, 0, 1);
  const HyxMathNurbsBipar made(surface, nullptr, HyxGetDefaultTolerance());
  EXPECT_EQ(made.GetKnotVectorU()->GetNumberOfKnots(), 3);
  EXPECT_EQ(made.GetKnotVectorU()->Multiplicities()[1], 1);

  // Makes all sections the same curve. Nothing is left to span a surface, and the answer is null,
  // not an error.
  for (int i = 1; i <= 3; ++i)
    for (int form = 2; form <= 4; ++form) forms.SetOneControlPoint(i, form, forms.GetOneControlPoint(i, 1));
  EXPECT_EQ(forms.QuinticInterpolToNurbsSurface(model.factory, atSet, firstSet, secondSet, nullptr, 3, nullptr),
            nullptr);
}

TEST(Loft, SaysWhichCurvesItCannotMeet) {
  NurbsModel model;
  const HyxKnotVector along = BezierKnots(3);
  const MovingCurve moving(5, along, withWeights);
  const std::vector<double> parameters = {0, 1, 2}, decreasing = {0, 2, 1};
  HyxFrFNurbsMultiForm forms = moving.Sections(parameters);
  const auto quintic = [&](const std::vector<double>& at, int dim) {
    // Zero derivatives of the right size, dim numbers for each of the three control points, so
    // that nothing but the weights or the order of the parameters can be refused.
    HyxMathSetOfPointsND atSet = SetOf(at), zero(dim * 3, 0);
    for (size_t i = 0; i < at.size(); ++i) zero.AddPoint(std::vector<double>(dim * 3).data());
    HyxMathSetOfPointsND *atPointer = &atSet, *first = &zero, *second = &zero;
    forms.QuinticInterpolToNurbsSurface(model.factory, atPointer, first, second, nullptr, dim, nullptr);
  };
  const auto cubic = [&] { forms.InterpolToNurbsSurface(model.factory, nullptr, nullptr); };
  // These weights change from section to section by more than a common factor. The cubic loft and
  // the quintic one with three dimensions refuse that; with four dimensions the weights are
  // interpolated too, and "none" stands for no error.
  EXPECT_EQ(MessageIdOf(cubic), "GeoObIntSectionWeights");
  EXPECT_NE(MessageOf(cubic).find("with four dimensions"), std::string::npos) << MessageOf(cubic);
  EXPECT_EQ(MessageIdOf([&] { quintic(parameters, withoutWeights); }), "GeoObIntSectionWeights");
  EXPECT_EQ(MessageIdOf([&] { quintic(parameters, withWeights); }), "none");
  EXPECT_EQ(MessageIdOf([&] { quintic(decreasing, withWeights); }), "GeoObIntSectionOrder");
  const HyxFrFNurbsMultiForm single = moving.Sections({0});
  EXPECT_EQ(MessageIdOf([&] { single.InterpolToNurbsSurface(model.factory, nullptr, nullptr); }),
            "GeoObIntSingleSection");
}

TEST(Loft, RefusesDataThatDoesNotFit) {
  NurbsModel model;
  const HyxKnotVector along = BezierKnots(3);
  const MovingCurve moving(3, along);
  HyxFrFNurbsMultiForm forms = moving.Sections({0, 1, 2});
  const HyxFrFNurbsMultiForm single = moving.Sections({0}), four = moving.Sections({0, 1, 2, 3});
  // Four knots are one too many for three sections. Degree 5 with simple inner knots has 14 - 6 =
  // 8 control points, more than four sections and two end tangents determine.
  HyxKnotVector tooLong = KnotsOf(3, {0, 1, 2, 3}, {4, 1, 1, 4}), tooSmooth = KnotsOf(5, {0, 1, 2, 3}, {6, 1, 1, 6}),
                closed = KnotsOf(3, {0, 1, 2}, {1, 1, 1}, true);
  // `narrow` serves twice: as tangents it has 1 number per entry where 9 are needed, and as
  // parameters it has 2 entries for three sections.
  HyxMathSetOfPointsND one = moving.Derivatives({0}, 1), narrow = SetOf({0, 1}),
                       three = moving.Derivatives({0, 1, 2}, 1);
  HyxMathSetOfPointsND at = SetOf({0, 1, 2});
  const auto quintic = [&](HyxMathSetOfPointsND* parameters, HyxMathSetOfPointsND* first, int dim) {
    // The second derivatives fit the sections, which leaves the fault of a three-dimensional case
    // to the other arguments.
    HyxMathSetOfPointsND* second = &three;
    forms.QuinticInterpolToNurbsSurface(model.factory, parameters, first, second, nullptr, dim, nullptr);
  };
  const std::pair<const char*, std::function<void()>> cases[] = {
      {"one section", [&] { single.InterpolToNurbsSurface(model.factory, nullptr, nullptr); }},
      {"too many knots", [&] { forms.InterpolToNurbsSurface(model.factory, &tooLong, nullptr); }},
      {"too smooth knots", [&] { four.InterpolToNurbsSurface(model.factory, &tooSmooth, nullptr); }},
      {"closed knots", [&] { forms.InterpolToNurbsSurface(model.factory, &closed, nullptr); }},
      {"one tangent", [&] { forms.InterpolToNurbsSurface(model.factory, nullptr, &one, nullptr); }},
      {"narrow tangents", [&] { forms.InterpolToNurbsSurface(model.factory, nullptr, &narrow, nullptr); }},
      {"too few parameters", [&] { quintic(&narrow, &three, 3); }},
      {"too few derivatives", [&] { quintic(&at, &one, 3); }},
      {"no such dimension", [&] { quintic(&at, &three, 2); }},
      {"no weights", [&] { quintic(&at, &three, 4); }},
  };
  for (const auto& [name, action] : cases) {
    const HyxKept<HyxError> error = Caught(action);
    // Stops here if nothing was thrown, because the next line reads from the error.
    ASSERT_TRUE(error) << name;
    EXPECT_EQ(error->GetId(), 0x20002u) << name;
  }
}
