// Surfaces through the forms of a multi-form.
#include "../Forms/HyxRefuseInput.h"
#include "../Knots/HyxKnotDraft.h"
#include "HyxCrvEvalCommand.h"
#include "HyxFrFNurbsBipar.h"
#include "HyxFrFNurbsMultiForm.h"
#include "HyxFrFUtiPolynomialBasis.h"
#include "HyxGeoFactory.h"
#include "HyxMathPolynomX.h"
#include "HyxMathSetOfPoints.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxNurbsSurface.h"

namespace {

// Index, from 0, of the weight among the numbers of a control point, after x, y and z. So dim is 4
// when weights take part.
constexpr int weightAxis = 3;

// Whether each form has the weights of the first one times a factor of its own, which doesn't change its shape.
bool HasProportionalWeights(const HyxMathNurbsMultiForm& forms) {
  // The factor comes from the first control point. Weights 1, 2, 1 and 3, 6, 3 fit with the factor
  // 3; with 3, 5, 3 the second weight should be 6, and the forms don't fit.
  for (int form = 2; form <= forms.GetNumberOfForms(); ++form) {
    const double factor = forms.GetOneWeight(1, form) / forms.GetOneWeight(1, 1);
    for (int i = 2; i <= forms.GetNumberOfCPsByForm(); ++i) {
      const double expected = factor * forms.GetOneWeight(i, 1);
      // The tolerance is relative to the expected weight, so large and small factors are judged
      // alike. A weight that isn't a number fails the comparison and doesn't fit.
      const bool fits =
          std::abs(forms.GetOneWeight(i, form) - expected) <= HyxTolerance::DimensionlessEpsilon() * std::abs(expected);
      if (!fits) return false;
    }
  }
  return true;
}

// The control points of a surface, row after row. A row has one control point of the knots across the forms.
struct Net {
  // All rows get the weights of the first form, which must serve the others too.
  void TakeWeightsOfFirst(const HyxMathNurbsMultiForm& forms) {
    // The weights then stay empty, which is how the other methods recognize a net that isn't
    // rational.
    if (!forms.IsRational()) return;
    if (!HasProportionalWeights(forms)) HyxRefuseInput("HyxFrFNurbsMultiForm", "GeoObIntSectionWeights");
    const int columns = forms.GetNumberOfCPsByForm();
    // The points must be in place already, since their number decides how many weights are made.
    // With 4 columns, point 5 is in column 1 and gets the weight of control point 2.
    for (size_t i = 0; i < points.size(); ++i)
      weights.push_back(forms.GetOneWeight(static_cast<int>(i % columns) + 1, 1));
  }

  // A given surface gets the new definition and is returned, and the factory isn't used. It is
  // needed just when there is no surface.
  HyxNurbsSurface* MakeSurface(HyxGeoFactory* factory, HyxNurbsSurface* surface, const HyxKnotVector& across,
                               const HyxKnotVector& along) const {
    const HyxMathGridOfPoints grid(across.GetNumberOfControlPoints(), along.GetNumberOfControlPoints(), points.data());
    if (!surface)
      return factory->CreateNurbsSurface(across, along, !weights.empty(), grid, Weights(), HyxParameterizationNew);
    surface->SetDefinition(across, along, !weights.empty(), grid, Weights(), HyxParameterizationKept);
    return surface;
  }

  // The caller owns the new object. It takes its tolerance and its knots along the rows from the
  // forms.
  HyxFrFNurbsBipar* MakeBipar(const HyxMathNurbsMultiForm& forms, const HyxKnotVector& across) const {
    const HyxTolerance* tolerance;
    forms.GetTolerance(tolerance);
    const HyxMathSetOfPoints set(static_cast<int>(points.size()), points.data());
    return new HyxFrFNurbsBipar(forms.GetSoftwareConfiguration(), &set, !weights.empty(), &across,
                                forms.GetKnotVector(), across.GetNumberOfControlPoints(), forms.GetNumberOfCPsByForm(),
                                Weights(), *tolerance);
  }

  const double* Weights() const { return weights.empty() ? nullptr : weights.data(); }

  // Has to stay the first member, because InterpolToNurbsSurface fills it by its place in the
  // braces.
  std::vector<HyxMathPoint> points;
  std::vector<double> weights{};   // none unless rational
};

// The forms that count as sections of a quintic surface: each that is far enough from the one before it. Parameters
// that decrease are refused.
struct Sections {
  Sections(const HyxMathSetOfPointsND& set, double leastGap) {
    std::vector<double> values(set.GetDimension());
    double previous = 0;
    for (int i = 0; i < set.GetNumberOfPoints(); ++i) {
      set.GetPoint(i, values.data());
      // Written as a negation, so that a parameter that isn't a number is refused too. A decrease
      // of up to leastGap passes, but such a form doesn't become a section.
      if (i > 0 && !(values[0] - previous >= -leastGap)) HyxRefuseInput("HyxFrFNurbsMultiForm", "GeoObIntSectionOrder");
      if (i == 0 || values[0] - previous > leastGap) {
        forms.push_back(i);
        parameters.push_back(values[0]);
      }
      // Updated for skipped forms too, so the gap is measured to the neighbour and not to the last
      // section kept. With a least gap of 1, the parameters 0, 0.6 and 1.2 leave just the first
      // form.
      previous = values[0];
    }
  }

  std::vector<int> forms;   // from 0
  std::vector<double> parameters;
};

// The quintic knots of the sections. Without continuities there are two continuous derivatives at each.
HyxKnotVector QuinticKnots(const std::vector<double>& parameters, const int* continuities,
                           const HyxTolerance& tolerance) {
  constexpr int degree = 5;
  std::vector<int> multiplicities(parameters.size(), degree + 1);
  // The ends keep multiplicity 6, and their continuities aren't read. Inside, 2 continuous
  // derivatives give multiplicity 5 - 2 = 3, and 4 give 1. Three sections with 6, 3 and 6 make 15
  // - 6 = 9 control points across. Comparing i + 1 avoids a size below zero when there are no
  // parameters.
  for (size_t i = 1; i + 1 < parameters.size(); ++i) multiplicities[i] = degree - (continuities ? continuities[i] : 2);
  return HyxMakeKnotVector(degree, false, parameters, multiplicities, tolerance);
}

// Whether a net passes through the sections, at the knots across them. Knots that a caller has chosen may ask for a
// smoother surface than the spline is, or for a closed one, and then it doesn't.
bool MeetsSections(const HyxMathPoint* net, const HyxKnotVector& across, const HyxMathNurbsMultiForm& sections) {
  // Each column of the net is taken as a curve over the knots across, and all columns are
  // evaluated in one call, with three numbers for each. The weights play no part, nor do the
  // tangents.
  const int columns = sections.GetNumberOfCPsByForm();
  const HyxTolerance* tolerance;
  sections.GetTolerance(tolerance);
  HyxMathNurbsMultiForm lines;
  lines.Set(net, false, &across, 3, columns, nullptr, nullptr);
  std::vector<double> reached(static_cast<size_t>(3) * columns);
  for (int i = 0; i < across.GetNumberOfKnots(); ++i) {
    // The last knot starts no arc, so it is evaluated at the end of the last one. With 3 arcs,
    // knot 3 uses arc 2 with its whole length as the local parameter. EvalND counts arcs from 1,
    // hence the + 1.
    const int arc = std::min(i, across.GetNumberOfArcs() - 1);
    lines.EvalND(across.Knots()[i] - across.Knots()[arc], arc + 1, HyxCrvEvalCommand::EvalPoint, reached.data(),
                 nullptr, nullptr);
    for (int column = 0; column < columns; ++column) {
      const HyxMathPoint point(reached[3 * column], reached[3 * column + 1], reached[3 * column + 2]);
      const bool isMet = point.DistanceTo(sections.GetOneControlPoint(column + 1, i + 1)) <= tolerance->Resolution();
      if (!isMet) return false;
    }
  }
  return true;
}

// Numbers that change from section to section: the coordinates of the control points of a form, rank by rank.
class SectionData {
public:
  // Keeps references, so the forms and both sets must outlive this object.
  SectionData(const HyxMathNurbsMultiForm& forms, int dim, const HyxMathSetOfPointsND& first,
              const HyxMathSetOfPointsND& second)
      : _forms(forms), _dim(dim), _first(first), _second(second) {}

  struct Section {
    std::vector<double> values, first, second;
  };
  // The form counts from 0, as in Sections, while the multi-form counts from 1. The values are
  // laid out control point by control point, dim numbers each, and the derivatives of the sets are
  // matched with them index by index.
  Section Read(int form) const {
    const size_t size = static_cast<size_t>(_dim) * _forms.GetNumberOfCPsByForm();
    Section section{{}, std::vector<double>(size), std::vector<double>(size)};
    for (int rank = 1; rank <= _forms.GetNumberOfCPsByForm(); ++rank) {
      const HyxMathPoint point = _forms.GetOneControlPoint(rank, form + 1);
      section.values.insert(section.values.end(), {point.x, point.y, point.z});
      if (_dim > weightAxis) section.values.push_back(_forms.GetOneWeight(rank, form + 1));
    }
    _first.GetPoint(form, section.first.data());
    _second.GetPoint(form, section.second.data());
    return section;
  }

private:
  const HyxMathNurbsMultiForm& _forms;
  int _dim;
  const HyxMathSetOfPointsND &_first, &_second;
};

}

HyxNurbsSurface* HyxFrFNurbsMultiForm::InterpolToNurbsSurface(HyxGeoFactory* factory, HyxKnotVector* knots,
                                                              HyxNurbsSurface* surface) const {
  const int width = 3 * RequiredKnotVector().GetNumberOfControlPoints();
  const std::vector<double> zero(width);
  HyxMathSetOfPointsND tangents(width, 2);
  // Two points, since the first is read as the tangent at the first form and the second as the one
  // at the last. These are explicit zero tangents; null tangents passed to the other overload set
  // none at all.
  tangents.AddPoint(zero.data());
  tangents.AddPoint(zero.data());
  return InterpolToNurbsSurface(factory, knots, &tangents, surface);
}

HyxNurbsSurface* HyxFrFNurbsMultiForm::InterpolToNurbsSurface(HyxGeoFactory* factory, HyxKnotVector* knots,
                                                              HyxMathSetOfPointsND* endTangents,
                                                              HyxNurbsSurface* surface) const {
  // Also makes sure that there are knots along the forms, which the last line uses directly.
  const int width = 3 * RequiredKnotVector().GetNumberOfControlPoints();
  if (_NumberOfForms < 2) HyxRefuseInput("HyxFrFNurbsMultiForm", "GeoObIntSingleSection");
  // Knots chosen by the caller need one knot for each form: 5 forms take 5 knots, whatever their
  // multiplicities.
  if (knots && knots->GetNumberOfKnots() != _NumberOfForms) Refuse();
  if (endTangents && (endTangents->GetDimension() != width || endTangents->GetNumberOfPoints() < 2)) Refuse();
  // Comes after the checks, so unsuited input is refused even when there is nowhere to put a
  // surface.
  if (!factory && !surface) return nullptr;

  // Coordinate c of form j has the index c * (number of forms) + j.
  std::vector<double> values(static_cast<size_t>(width) * _NumberOfForms), derivatives(values.size()), section(width);
  HyxMathSetOfPointsNDTwoTangents sections(width, _NumberOfForms);
  for (int form = 0; form < _NumberOfForms; ++form) {
    for (int c = 0; c < width; ++c) {
      // The numbers are stored twice: form by form for the tangents, and coordinate by coordinate
      // for the interpolation. Coordinate 4 is the y of control point 2, and with 5 forms its
      // value for form 2 has the index 4 * 5 + 2 = 22.
      section[c] = _ControlPoints[Position(c / 3 + 1, form + 1)][c % 3];
      values[static_cast<size_t>(c) * _NumberOfForms + form] = section[c];
    }
    sections.AddPoint(section.data());
  }
  if (endTangents) {
    endTangents->GetPoint(0, section.data());
    sections.SetFirstTangent(section.data());
    endTangents->GetPoint(1, section.data());
    sections.SetLastTangent(section.data());
  }

  // Declared out here so that the reference across stays valid until the surface is made.
  std::optional<HyxKnotVector> made;
  if (!knots) {
    std::vector<double> parameters(_NumberOfForms);
    sections.InitializeParameters(parameters.data());
    constexpr int continuity = 2;   // cubic
    made.emplace(false, _NumberOfForms, parameters.data(), continuity);
  }
  const HyxKnotVector& across = knots ? *knots : *made;
  sections.ComputeTangents(across.GetKnots(), derivatives.data());
  const std::unique_ptr<HyxMathPoint[]> points(
      ComputeHermitInterpolation(values.data(), derivatives.data(), _NumberOfForms, &across, width));
  // Tested just for the caller's knots, and before a given surface is changed.
  if (knots && !MeetsSections(points.get(), across, *this)) Refuse();
  Net net{{points.get(), points.get() + static_cast<size_t>(across.GetNumberOfControlPoints()) * (width / 3)}};
  // Follows the filling of the points, whose number it needs. The interpolation itself ran on the
  // coordinates alone.
  net.TakeWeightsOfFirst(*this);
  return net.MakeSurface(factory, surface, across, *_KnotVector);
}

HyxNurbsSurface* HyxFrFNurbsMultiForm::QuinticInterpolToNurbsSurface(
    HyxGeoFactory* factory, HyxMathSetOfPointsND*& parameters, HyxMathSetOfPointsND*& firstDerivatives,
    HyxMathSetOfPointsND*& secondDerivatives, HyxNurbsSurface* surface, int dim, int* continuities) {
  return NurbsUtil_QuinticInterpolToBipar(factory, this, parameters, firstDerivatives, secondDerivatives, surface, dim,
                                          continuities, false, nullptr);
}

// Interpolates values and two derivatives at each section with a polynomial of degree 5 per arc,
// then changes the basis to control points. With makeBipar the result goes to bipar and the return
// value is null. It is also null when the sections hardly differ; bipar is left untouched then.
HyxNurbsSurface* NurbsUtil_QuinticInterpolToBipar(HyxGeoFactory* factory, HyxFrFNurbsMultiForm* forms,
                                                  HyxMathSetOfPointsND*& parameters,
                                                  HyxMathSetOfPointsND*& firstDerivatives,
                                                  HyxMathSetOfPointsND*& secondDerivatives, HyxNurbsSurface* surface,
                                                  int dim, int* continuities, unsigned char makeBipar,
                                                  HyxFrFNurbsBipar** bipar) {
  if (!factory || !forms || !forms->GetKnotVector() || !parameters || !firstDerivatives || !secondDerivatives)
    HyxQelnull();
  const HyxKnotVector& along = *forms->GetKnotVector();
  const int formCount = forms->GetNumberOfForms(), columns = along.GetNumberOfControlPoints();
  const bool hasWeights = dim == weightAxis + 1;
  // Rational forms may come with dim 3 too. Their weights are then left out of the interpolation
  // and taken from the first form at the end.
  bool fits = dim == 3 || (hasWeights && forms->IsRational());
  fits = fits && parameters->GetNumberOfPoints() == formCount;
  for (const HyxMathSetOfPointsND* const set : {firstDerivatives, secondDerivatives})
    fits = fits && set->GetNumberOfPoints() == formCount && set->GetDimension() == dim * columns;
  if (!fits) HyxRefuseUnsuited("HyxFrFNurbsMultiForm");

  const double resolution = factory->GetResolution();
  constexpr double mergedShare = 0.1;   // of the resolution: parameters and sections that are closer count as one
  // Without continuities the least gap is 0: just equal parameters are merged, and each decrease
  // is refused. With them and a resolution of 0.001 the gap is 0.0001.
  const Sections sections(*parameters, continuities ? mergedShare * resolution : 0);
  const HyxTolerance* tolerance;
  forms->GetTolerance(tolerance);
  const HyxKnotVector across = QuinticKnots(sections.parameters, continuities, *tolerance);

  // A row of numbers is filled up with zeros, so that it makes whole points.
  const int size = dim * columns, width = (size + 2) / 3 * 3;
  // A polynomial of degree 5 has six coefficients. As for the width above: 5 control points with
  // weights make 20 numbers, filled up to 21; without weights nothing is added.
  constexpr int coefficientCount = 6;
  // Starts as zeros, and the loop below doesn't write the added columns, so they stay zero.
  std::vector<double> coefficients(static_cast<size_t>(across.GetNumberOfArcs()) * width * coefficientCount);
  const SectionData data(*forms, dim, *firstDerivatives, *secondDerivatives);
  // Each section is read once: the end of an arc is moved on to be the start of the next.
  SectionData::Section start = data.Read(sections.forms[0]);
  double largestChange = 0;
  for (int arc = 0; arc < across.GetNumberOfArcs(); ++arc) {
    SectionData::Section end = data.Read(sections.forms[arc + 1]);
    const double length = across.Knots()[arc + 1] - across.Knots()[arc];
    for (int c = 0; c < size; ++c) {
      HyxMathHermiteQuintic(start.values[c], start.first[c], start.second[c], end.values[c], end.first[c],
                            end.second[c], length,
                            &coefficients[(static_cast<size_t>(arc) * width + c) * coefficientCount]);
      largestChange = std::max(largestChange, std::abs(end.values[c] - start.values[c]));
    }
    start = std::move(end);
  }
  // Sections that repeat the same control points span no surface. Just the values count here, not
  // the derivatives.
  if (!(largestChange > mergedShare * resolution)) return nullptr;

  const std::unique_ptr<HyxMathPoint[]> rows(
      FromPolynomialBasisToNurbsBasis(&across, width, coefficients.data(), false));
  Net net;
  for (int row = 0; row < across.GetNumberOfControlPoints(); ++row) {
    // The rows are stored as points of three numbers, so with weights a control point straddles
    // them: numbers 4 to 7, the second control point, are y and z of stored point 1 and x and y of
    // stored point 2.
    const auto numberAt = [&](int c) { return rows[static_cast<size_t>(row) * (width / 3) + c / 3][c % 3]; };
    for (int c = 0; c < size; c += dim) {
      const HyxMathPoint point(numberAt(c), numberAt(c + 1), numberAt(c + 2));
      const double weight = hasWeights ? numberAt(c + weightAxis) : 1;
      // Needed before the division below. The negation also refuses a weight that isn't a number.
      if (!(weight > 0)) HyxRefuseUnsuited("HyxFrFNurbsMultiForm");
      // The interpolated numbers are taken as coordinates times weight: (4, 2, 0) with the weight
      // 2 gives the point (2, 1, 0).
      net.points.push_back(hasWeights ? 1 / weight * point : point);
      if (hasWeights) net.weights.push_back(weight);
    }
  }
  if (!hasWeights) net.TakeWeightsOfFirst(*forms);
  if (!makeBipar) return net.MakeSurface(factory, surface, across, along);
  if (bipar) *bipar = net.MakeBipar(*forms, across);
  return nullptr;
}
