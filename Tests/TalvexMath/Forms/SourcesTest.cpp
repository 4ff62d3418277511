// Multi-forms made from curves, surfaces, bipars and point sets.
#include "HyxMathNurbsBipar.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxQelVersionLevel.h"
#include "HyxTalvexError.h"
#include "TalvexMath/Forms.h"
#include "TalvexMath/NurbsModel.h"
#include <gtest/gtest.h>

namespace {

typedef HyxMathNurbsMultiForm Form;
const HyxTolerance& Tolerance = HyxGetDefaultTolerance();
constexpr unsigned Refused = HyxTalvexInternalError::ObjectCreationFailed;

// Takes the vector by value, so the caller's stays as it was and constants can be set up in one
// expression.
HyxKnotVector WithOffset(HyxKnotVector knots, int offset) {
  knots.SetIndexOffset(offset);
  return knots;
}

// The offsets differ from 0 and from each other, so a source that loses or swaps them fails the
// comparison.
const HyxKnotVector Parabola = WithOffset(KnotsOf(2, {0, 2}, {3, 3}), 4);
const HyxKnotVector Segment = WithOffset(KnotsOf(1, {1, 5}, {2, 2}), 1);
const std::vector<HyxMathPoint> Polygon = {{0.2, 0.4, 0}, {0.6, 0.8, 0}, {1, 0, 0}};

// Three by two points, with V inner and with U inner.
const std::vector<HyxMathPoint> Grid = {{1, 1, 0}, {1, 2, 0}, {2, 1, 0}, {2, 2, 0}, {3, 1, 0}, {3, 2, 0}};
// As control points the first list reads as two forms of three points, this one as three forms of
// two. It copies from Grid and so has to come after it.
const std::vector<HyxMathPoint> TurnedGrid = {Grid[0], Grid[2], Grid[4], Grid[1], Grid[3], Grid[5]};
const std::vector<double> GridWeights = {1, 2, 3, 4, 5, 6}, TurnedWeights = {1, 3, 5, 2, 4, 6};

// Coordinate c is a polynomial of this degree; its derivative of that order at t.
double Polynomial(int c, int degree, int order, double t) {
  double value = 0;
  // Powers below the order vanish in the derivative. For the others the inner loop multiplies by
  // the falling factors: power 3 and order 2 give 3 * 2 * t.
  for (int power = order; power <= degree; ++power) {
    double term = std::sin(1 + c + 3 * power) * std::pow(t, power - order);
    for (int i = 0; i < order; ++i) term *= power - i;
    value += term;
  }
  return value;
}

HyxMathSetOfPointsND Samples(std::span<const double> parameters, int dimension, int degree, int order = 0) {
  HyxMathSetOfPointsND set(dimension, 0);
  for (const double t : parameters) {
    std::vector<double> point;
    for (int c = 0; c < dimension; ++c) point.push_back(Polynomial(c, degree, order, t));
    set.AddPoint(point.data());
  }
  return set;
}

void ExpectPolynomials(const Form& form, int dimension, int degree, std::span<const double> parameters) {
  // Six coordinates make two forms, up to three make one. The ASSERT leaves only this helper, not
  // the test that calls it.
  ASSERT_EQ(form.GetNumberOfForms(), std::max(dimension / 3, 1));
  for (const double t : parameters) {
    for (int c = 0; c < 3 * form.GetNumberOfForms(); ++c) {
      // Coordinate 4, for instance, is y of form 2. Those a point set lacks, such as z in the
      // plane, must be filled with 0.
      EXPECT_NEAR(PointAt(form, t, 1 + c / 3)[c % 3], c < dimension ? Polynomial(c, degree, 0, t) : 0, 1e-11)
          << "coordinate " << c << " at " << t;
    }
  }
}

const std::vector<double> Knots = {-1, -0.5, 0.5, 1.25}, Between = {-1, -0.8, -0.1, 0.5, 0.9, 1.2};

HyxKnotVector SimpleKnots(int degree, bool isPeriodic = false) {
  const int atEnds = isPeriodic ? 1 : degree + 1;
  return KnotsOf(degree, Knots, {atEnds, 1, 1, atEnds}, isPeriodic);
}

TEST(FormSources, ACurveGivesItsDefinition) {
  NurbsModel model;
  for (const std::vector<double>& weights : {std::vector<double>(), {1, 2, 3}}) {
    Form expected = FormOf(Parabola, Polygon, weights);
    EXPECT_TRUE(IsIdentical(Form(model.Curve(Parabola, Polygon, weights), nullptr, Tolerance), expected));

    // A curve on a surface gives its points in the parameter plane, so the same polygon is
    // expected with dimension 2.
    expected.Set(Polygon.data(), !weights.empty(), &Parabola, 2, 1, weights.data(), nullptr);
    HyxSurface* const surface = model.Plane();
    EXPECT_TRUE(IsIdentical(Form(model.CurveOn(surface, Parabola, Polygon, weights), nullptr, Tolerance), expected));
  }
  EXPECT_EQ(KeyOf([&] { Form(model.Line(), nullptr, Tolerance); }), Refused);
}

TEST(FormSources, ACurveIsCutToTheLimitsGiven) {
  NurbsModel model;
  const HyxCurve* const curve = model.Curve(Parabola, Polygon, std::vector{1., 2., 3.});
  const HyxCrvLimits limits(0.5, 1.25, curve->GetParamReference());
  const Form form(curve, &limits, Tolerance);
  // The cut moves the ends of the knots to 0.5 and 1.25, which leaves no limits to keep.
  EXPECT_EQ(form.IsLimited(), 0);
  EXPECT_EQ(form.GetKnotVector()->Knots().front(), 0.5);
  EXPECT_EQ(form.GetKnotVector()->Knots().back(), 1.25);
  EXPECT_LT(DistanceBetween(form, FormOf(Parabola, Polygon, {1, 2, 3})), 1e-14);
}

TEST(FormSources, ASurfaceGivesItsPolygonsAlongOneDirection) {
  NurbsModel model;
  const HyxNurbsSurface* const surface = model.Surface(Parabola, Segment, Grid, GridWeights);
  // 1 takes the polygons along U, one form for each of the two V positions; 0 takes them along V
  // and gives three forms.
  EXPECT_TRUE(IsIdentical(Form(1, surface, nullptr, Tolerance), FormOf(Parabola, Grid, GridWeights)));
  EXPECT_TRUE(IsIdentical(Form(0, surface, nullptr, Tolerance), FormOf(Segment, TurnedGrid, TurnedWeights)));
}

TEST(FormSources, ABiparGivesItsLimitsAndOffsetToo) {
  const HyxMathSetOfPoints points(6, Grid.data());
  HyxMathNurbsBipar bipar(nullptr, &points, 1, &Parabola, &Segment, 3, 2, GridWeights.data(), Tolerance);
  bipar.SetIndexOffsetU(4);
  bipar.SetIndexOffsetV(1);
  // Limits on V must show up only in the form along V. That direction is number 2 here, but 0 in
  // the constructor from a surface.
  bipar.SetLimitsV(2, 3);
  Form alongV = FormOf(Segment, TurnedGrid, TurnedWeights);
  alongV.SetLimits(2, 3);
  EXPECT_TRUE(IsIdentical(Form(&bipar, 1, Tolerance), FormOf(Parabola, Grid, GridWeights)));
  EXPECT_TRUE(IsIdentical(Form(&bipar, 2, Tolerance), alongV));

  // One level below the named one the configuration of the bipar is dropped; at that level the
  // form takes it over.
  for (const int above : {-1, 0}) {
    const HyxKept<HyxSoftwareConfiguration> configuration(
        GetQelSoftwareConfiguration(HyxQelVersionLevel_NurbsMultiForm_UseBiparConfig + above));
    const HyxMathNurbsBipar configured(configuration.get(), &points, 0, &Parabola, &Segment, 3, 2, nullptr, Tolerance);
    EXPECT_EQ(Form(&configured, 1, Tolerance).GetSoftwareConfiguration(), above < 0 ? nullptr : configuration.get());
  }
}

TEST(FormSources, PointSetsAndTheirWeightsComeFormByForm) {
  // Each set is a whole form, and the weights follow the same order, 1, 3, 5 and then 2, 4, 6. The
  // result interleaves both, which gives Grid again.
  const HyxMathSetOfPoints first(3, TurnedGrid.data()), second(3, TurnedGrid.data() + 3), shorter(2, Grid.data());
  const auto formOf = [](std::vector<const HyxMathSetOfPoints*> sets, const double* weights = TurnedWeights.data()) {
    return Form(sets.data(), 1, &Parabola, 3, static_cast<int>(sets.size()), weights, Tolerance);
  };
  EXPECT_TRUE(IsIdentical(formOf({&first, &second}), FormOf(Parabola, Grid, GridWeights)));
  // The sets must agree with each other and with the three points that the knots call for.
  EXPECT_EQ(KeyOf([&] { formOf({&first, &shorter}); }), Refused);
  EXPECT_EQ(KeyOf([&] { formOf({&shorter}); }), Refused);
  EXPECT_EQ(ErrorOf([&] { formOf({&first}, nullptr); }), "HyxFatalError");
}

TEST(FormSources, DerivativesAtTheKnotsGiveBackAPolynomial) {
  struct Case {
    const char* name;
    int degree, dimension;
    bool hasSecond, smooth, isPeriodic;
    int innerMultiplicity;
  };
  // The inner multiplicity expected is the degree, or the degree less 2 when smooth: 7 gives 5,
  // which leaves two continuous derivatives.
  const std::vector<Case> cases = {
      {"cubic", 3, 3, false, false, false, 3},
      {"in the plane", 3, 2, false, false, false, 3},
      {"one coordinate", 3, 1, false, false, false, 3},
      {"two quintics", 5, 6, true, false, false, 5},
      {"periodic knots", 3, 3, false, false, true, 3},
      {"smooth cubic", 3, 2, false, true, false, 1},
      {"smooth from periodic knots", 3, 3, false, true, true, 1},
      {"smooth quintics", 5, 6, true, true, false, 3},
      {"cubic, raised", 4, 3, false, false, true, 4},
      {"smooth cubic, raised", 7, 2, false, true, false, 5},
      {"quintics, raised", 8, 6, true, false, false, 8},
  };
  for (const Case& test : cases) {
    SCOPED_TRACE(test.name);
    HyxKnotVector knots = WithOffset(SimpleKnots(test.degree, test.isPeriodic), 2);
    knots.SetRightIndexOffset(1);
    knots.SetOriginalDegree(2);
    const int decided = std::min(test.degree, test.hasSecond ? 5 : 3);   // the degree that the derivatives fit
    // Point and first derivative at both ends make four conditions for an arc, enough for a cubic;
    // second derivatives make six, for a quintic. Samples of that degree must come back, also when
    // a higher one is asked for.
    const auto samples = [&](int order) { return Samples(Knots, test.dimension, decided, order); };
    const HyxMathSetOfPointsND points = samples(0), first = samples(1), second = samples(2);
    const Form form(&knots, &points, &first, test.hasSecond ? &second : nullptr, test.smooth, Tolerance);

    ExpectPolynomials(form, test.dimension, decided, Between);
    EXPECT_EQ(form.GetDimension(), std::min(test.dimension, 3));
    EXPECT_EQ(form.GetKnotVector()->Multiplicities()[1], test.innerMultiplicity);
    // The offset passes from the vector to the form, whose own vector keeps 0; the right offset
    // and the original degree stay with the vector.
    EXPECT_EQ(form.GetIndexOffset(), 2);
    EXPECT_EQ(form.GetKnotVector()->GetIndexOffset(), 0);
    EXPECT_EQ(form.GetKnotVector()->GetRightIndexOffset(), 1);
    EXPECT_EQ(form.GetKnotVector()->GetOriginalDegree(), 2);
  }
}

TEST(FormSources, LowDegreesPassThroughThePointsWhateverTheDerivatives) {
  const HyxMathSetOfPointsND points = Samples(Knots, 3, 4);
  const HyxMathSetOfPointsND first = Samples(Knots, 3, 4, 1);
  const HyxMathSetOfPointsND second = Samples(Knots, 3, 4, 2);
  for (const int degree : {1, 2, 3, 4}) {
    SCOPED_TRACE(degree);
    const HyxKnotVector knots = SimpleKnots(degree);
    // The quartic is checked at the knots only: these degrees are too low for two derivatives at
    // each knot, and the curve between may differ.
    ExpectPolynomials(Form(&knots, &points, &first, &second, 0, Tolerance), 3, 4, Knots);
  }
}

TEST(FormSources, DerivativesThatDoNotFitAreRefused) {
  const HyxKnotVector cubic = SimpleKnots(3), quadratic = SimpleKnots(2);
  const HyxMathSetOfPointsND points = Samples(Knots, 3, 3);
  const HyxMathSetOfPointsND fewer = Samples(std::span(Knots).first(3), 3, 3);
  const HyxMathSetOfPointsND flat = Samples(Knots, 2, 3);
  EXPECT_EQ(KeyOf([&] { Form(&cubic, &points, &fewer, nullptr, 0, Tolerance); }), Refused);
  EXPECT_EQ(KeyOf([&] { Form(&cubic, &points, &points, &flat, 0, Tolerance); }), Refused);
  EXPECT_EQ(ErrorOf([&] { Form(&cubic, &points, nullptr, nullptr, 0, Tolerance); }), "HyxFatalError");
  // A quadratic with inner knots can't have two continuous derivatives.
  EXPECT_EQ(ErrorOf([&] { Form(&quadratic, &points, &points, nullptr, 1, Tolerance); }), "HyxTalvexInputError");
}

TEST(FormSources, TheSplineThroughPointsOfAParabolaIsThatParabola) {
  for (const int dimension : {1, 2, 3, 6}) {
    SCOPED_TRACE(dimension);
    // Four points alone don't fix a spline. Ends with a second derivative of zero would bend away
    // from the parabola, so the end conditions have to reproduce it.
    const HyxMathSetOfPointsND points = Samples(Knots, dimension, 2);
    const Form form(&points, Knots.data(), Tolerance);
    ExpectPolynomials(form, dimension, 2, Between);
    EXPECT_EQ(form.GetDimension(), std::min(dimension, 3));
  }
}

TEST(FormSources, AClosedSetGivesAPeriodicSplineByChordLength) {
  const std::vector<HyxMathPoint> rectangle = {{0, 0, 0}, {3, 0, 0}, {3, 4, 0}, {0, 4, 0}, {0, 2, 0}};
  for (const int count : {5, 3, 2}) {
    SCOPED_TRACE(count);
    HyxMathSetOfPointsND points(3, 0);
    // The modulo repeats the first point at the end: for a count of 3 the corners 0, 1, 2, 0 go
    // in.
    for (int i = 0; i <= count; ++i)
      points.AddPoint(std::array{rectangle[i % count].x, rectangle[i % count].y, 0.}.data());
    points.SetPeriodic(1);
    const Form form(&points, nullptr, Tolerance);
    EXPECT_TRUE(form.GetKnotVector()->IsPeriodic());
    double length = 0;
    // Without parameters given, the chords set them: for a count of 5 the points lie at 0, 3, 7,
    // 10 and 12, and the period is 14.
    for (int i = 0; i < count; ++i) {
      EXPECT_LT(PointAt(form, length).DistanceTo(rectangle[i]), 1e-13) << i;
      length += rectangle[i].DistanceTo(rectangle[(i + 1) % count]);
    }
  }
}

}
