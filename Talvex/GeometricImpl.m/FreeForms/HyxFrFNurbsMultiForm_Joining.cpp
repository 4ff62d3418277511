// Several multi-forms become one: side by side, or end to start.
#include "../Forms/HyxRefuseInput.h"
#include "HyxFrFNurbsMultiForm.h"
#include "HyxPolynomialKnots.h"
#include <deque>

namespace {

// Entries up to `count` of the caller's array, as multi-forms of the base. No array, or no entries, is fatal.
template <class Form> std::vector<const HyxMathNurbsMultiForm*> Listed(const Form* const* sources, int count) {
  if (!sources || count < 1) HyxQelnull();
  // Only the pointers are copied. Null entries are left for Concatenate to refuse.
  return {sources, sources + count};
}

// Lets the knots go on with those of a curve, which keeps its length.
void AppendKnots(const HyxKnotVector& next, std::vector<double>& knots, std::vector<int>& multiplicities) {
  const double end = knots.back();
  for (int i = 1; i <= next.GetNumberOfArcs(); ++i) {
    // The first knot of the curve falls on the end so far and is left out. After an end of 5,
    // knots 2, 3, 6 go on as 6 and 9.
    knots.push_back(end + (next.Knots()[i] - next.Knots().front()));
    multiplicities.push_back(next.Multiplicities()[i]);
  }
}

}

HyxFrFNurbsMultiForm::HyxFrFNurbsMultiForm(HyxSoftwareConfiguration* configuration,
                                           const HyxFrFNurbsMultiForm** sources, int count, double gap,
                                           const HyxTolerance& tolerance)
    : HyxMathNurbsMultiForm(configuration, tolerance) {
  // With a flag of 0, two ends that don't quite meet are joined halfway.
  Concatenate(Listed(sources, count), gap, 0);
}

HyxFrFNurbsMultiForm::HyxFrFNurbsMultiForm(HyxSoftwareConfiguration* configuration,
                                           const HyxMathNurbsMultiForm** sources, int count, double gap, int flag,
                                           const HyxTolerance& tolerance)
    : HyxMathNurbsMultiForm(configuration, tolerance) {
  Concatenate(Listed(sources, count), gap, flag);
}

// Checks all sources before it builds anything. The list is passed by value, because its entries
// are redirected to prepared copies. Neighbours share one row of control points at each joint.
void HyxFrFNurbsMultiForm::Concatenate(std::vector<const HyxMathNurbsMultiForm*> sources, double gap, int flag) {
  int degree = 0;
  size_t pointCount = 0;
  bool isRational = false;
  for (const HyxMathNurbsMultiForm* source : sources) {
    // The first source is tested against itself, so sources[0] is known not to be null once the
    // others are compared with it.
    const bool fits = source && source->GetKnotVector() &&
                      source->GetNumberOfForms() == sources[0]->GetNumberOfForms() &&
                      source->GetDimension() == sources[0]->GetDimension();
    if (!fits) Refuse();
    degree = std::max<int>(degree, source->GetKnotVector()->GetDegree());
    pointCount += source->GetNumberOfCPs();
    isRational = isRational || source->IsRational();
  }

  // All curves end at their last control points, and have one degree.
  std::deque<HyxMathNurbsMultiForm> prepared;
  for (const HyxMathNurbsMultiForm*& source : sources) {
    const HyxKnotVector& knots = *source->GetKnotVector();
    if (knots.GetDegree() == degree && !knots.IsPeriodic()) continue;
    // A deque keeps its elements in place as it grows. In a vector, the pointers stored for
    // earlier copies could dangle.
    HyxMathNurbsMultiForm& copy = prepared.emplace_back(*source);
    copy.RemovePeriodicity();
    copy.IncreaseDegree(degree - knots.GetDegree());
    source = &copy;
  }

  _Dimension = sources[0]->GetDimension();
  _NumberOfForms = sources[0]->GetNumberOfForms();
  _ControlPoints.reserve(pointCount);
  _Weights.reserve(isRational ? pointCount : 0);
  std::vector<double> knots = {sources[0]->GetKnotVector()->Knots().front()};
  std::vector<int> multiplicities = {degree + 1};
  for (const HyxMathNurbsMultiForm* source : sources) {
    const bool isFirst = _ControlPoints.empty();
    if (!isFirst) CloseGap(*source, gap, flag);
    AppendPoints(*source, isFirst ? 0 : _NumberOfForms, isRational);
    AppendKnots(*source->GetKnotVector(), knots, multiplicities);
    // The joint has one shared row, so its multiplicity is the degree. Two cubics of 4 points make
    // 7 points and multiplicities 4, 3, 4, which sum to 7 + 3 + 1 = 11. The last knot gets its
    // extra one after the loop.
    multiplicities.back() = degree;
  }
  multiplicities.back() = degree + 1;
  _KnotVector = HyxMakeKnotVector(degree, false, knots, multiplicities, *_Tolerance);
}

// Later sources begin at their second row, since CloseGap has already merged their first one into
// the last row here. The points go in before the weights, because their number tells how many
// weights of 1 a source without weights needs.
void HyxFrFNurbsMultiForm::AppendPoints(const HyxMathNurbsMultiForm& source, int begin, bool isRational) {
  const int end = source.GetNumberOfCPs();
  _ControlPoints.insert(_ControlPoints.end(), source.GetControlPoints() + begin, source.GetControlPoints() + end);
  if (source.IsRational()) _Weights.insert(_Weights.end(), source.GetWeights() + begin, source.GetWeights() + end);
  else if (isRational) _Weights.resize(_ControlPoints.size(), 1);
}

// Must run before the points of the next source are appended, while the last row still belongs to
// the curve before the joint. Only that row moves; the next source stays unchanged.
void HyxFrFNurbsMultiForm::CloseGap(const HyxMathNurbsMultiForm& next, double gap, int flag) {
  // A gap of zero or less sets no limit.
  const double largestGap = gap <= 0 ? HUGE_VAL : gap;
  const size_t lastRow = _ControlPoints.size() - _NumberOfForms;
  for (int j = 0; j < _NumberOfForms; ++j) {
    HyxMathPoint& end = _ControlPoints[lastRow + j];
    const HyxMathPoint& start = next.GetControlPoints()[j];
    const double distance = end.DistanceTo(start);
    const bool isNear = distance <= largestGap;
    if (!isNear) HyxRefuseInput("HyxFrFNurbsMultiForm", "GeoObIntJointGap", distance, largestGap);
    if (!_Weights.empty()) {
      const double weight = next.IsRational() ? next.GetWeights()[j] : 1;
      // One shared point can carry only one weight, so the two must agree. A source without
      // weights counts as 1.
      const bool hasSameWeight = std::abs(weight - _Weights[lastRow + j]) <= HyxTolerance::RelativeEpsilon();
      if (!hasSameWeight) HyxRefuseInput("HyxFrFNurbsMultiForm", "GeoObIntJointWeights");
    }

    double share = 0.5;
    if (flag != 0) {
      const double legBefore = end.DistanceTo(_ControlPoints[lastRow + j - _NumberOfForms]);
      const double legAfter = start.DistanceTo(next.GetControlPoints()[j + _NumberOfForms]);
      // The end of the longer leg moves further. With legs of 1 and 3 and a gap of 0.4 the share
      // is 0.25: the end before moves by 0.1, the start after it by 0.3. If both legs vanish, the
      // joint stays halfway.
      if (legBefore + legAfter >= _Tolerance->AbsoluteEpsilon()) share = legBefore / (legBefore + legAfter);
    }
    end = end + (start - end) * share;
  }
}

// An empty object takes over everything from the other one. Otherwise it keeps its own knots, and
// the new forms follow the old ones within each row.
void HyxFrFNurbsMultiForm::AddForms(const HyxMathNurbsMultiForm& other) {
  if (_NumberOfForms == 0) {
    Set(other.GetControlPoints(), other.IsRational(), other.GetKnotVector(), other.GetDimension(),
        other.GetNumberOfForms(), other.GetWeights(), nullptr);
    return;
  }
  const int rowCount = PointCount();
  const int added = other.GetNumberOfForms();
  if (other.GetNumberOfCPsByForm() != rowCount)
    HyxRefuseInput("HyxFrFNurbsMultiForm", "GeoObIntUnlikeForms", rowCount, other.GetNumberOfCPsByForm());
  if (other.IsRational() != IsRational()) HyxRefuseInput("HyxFrFNurbsMultiForm", "GeoObIntSomeWeights");

  const auto interleaved = [&]<class T>(const std::vector<T>& own, const T* others) {
    std::vector<T> all;
    all.reserve(own.size() + other.GetNumberOfCPs());
    // Points are stored row by row, one for each form. Two own forms and one added give a1 a2 b1,
    // then the next row. Without own weights the loop doesn't run, and the other array isn't read.
    for (int i = 0; i < rowCount && !own.empty(); ++i) {
      all.insert(all.end(), &own[i * _NumberOfForms], &own[i * _NumberOfForms] + _NumberOfForms);
      all.insert(all.end(), others + i * added, others + (i + 1) * added);
    }
    return all;
  };
  std::vector<double> weights = interleaved(_Weights, other.GetWeights());
  _ControlPoints = interleaved(_ControlPoints, other.GetControlPoints());
  _Weights = std::move(weights);
  // Comes last, because interleaved steps through the old arrays with the old number of forms.
  _NumberOfForms += added;
}

void HyxFrFNurbsMultiForm::InvertForms() {
  const int rowCount = RequiredKnotVector().GetNumberOfControlPoints();
  // Reverses the order of the forms within each row, so 1 2 3 becomes 3 2 1. The rows keep their
  // order, and with it the direction of the curves. Weights move along with their points; without
  // any, there is no first element to point to.
  const auto invert = [&](auto& values) {
    if (values.empty()) return;
    for (int i = 0; i < rowCount; ++i)
      std::reverse(&values[i * _NumberOfForms], &values[i * _NumberOfForms] + _NumberOfForms);
  };
  invert(_ControlPoints);
  invert(_Weights);
}
