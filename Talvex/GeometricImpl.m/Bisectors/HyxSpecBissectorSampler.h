#pragma once
#include "HyxBissectorSection.h"
#include "HyxBissectorSide.h"
#include "HyxMathFunctionX.h"
#include <memory>
#include <optional>
#include <vector>

class HyxSpecBissectorSurfaceDef;

// The rulings of a bisector (HyxSpecBissectorSurfaceDef.h). The position on the first p-curve is lambda * t.
class HyxSpecBissectorSampler : public HyxBissectorSection {
public:
  // Takes the curves and the values of the definition, for t from low to high. The configuration may be null, which
  // stands for the oldest level. When no function leads from the first p-curve to the second, it raises
  // HyxTalvexInternalError::ObjectCreationFailed.
  HyxSpecBissectorSampler(const HyxSpecBissectorSurfaceDef&, HyxSoftwareConfiguration*, double lambda, double low,
                          double high, const HyxTolerance&);

  Ruling EvalRuling(double t, int order) override;
  // The side of the first normal to which the second one is turned, 1 or -1, and the length, which may be negative.
  struct Course {
    int side;
    double length;
  };
  void SetCourse(const Course& course) {
    _orientation = course.side;
    _length = course.length;
  }
  // The course that the section has, and then the others that it may have had before a move: the image of a surface in
  // a mirror can have the opposite normals, and at a right angle these don't tell whether the second one was turned
  // round.
  std::vector<Course> GetCourses();
  // Takes the course by which the rulings go on from the given one at t, whatever sides the normals have there. Answers
  // the gap that is left.
  double ContinueFrom(double t, const HyxMathVector& ruling);

  // Goes from t towards the low end of the range when `sense` is -1, and else towards the high one. When the rulings
  // turn over on the way, `found` becomes 1, and `param` the last place before. Only a section on a single p-curve
  // finds that. Answers 0, or E_FAIL when t lies outside the range.
  int FindTwist(double t, int sense, int& found, double& param);

  // Takes the scalar product of the two normals at t, and decides whether the second one is turned round.
  void UPdateOrient(double t, double dot);

private:
  double GetParamOnCurve(double t) const { return _lambda * (t - _shrinking * (t - _low)) + _offset; }
  std::pair<HyxMathVector, HyxMathVector> GetNormals(double t) const;   // without a second curve, the second is null
  // The side of the first normal on which the second one lies: 1 or -1, and 0 at a right angle.
  int GetSide(double t) const;
  int GetFirstSide() const;   // along the edge, and -1 if the faces stand at a right angle all over it
  void KeepOffTwistedEnds();
  void CheckDerivatives(double t, int order, Ruling&);

  const int _level;
  const double _low, _high, _lambda;
  double _length;
  double _angle = 1;   // the weight of the first side
  std::optional<HyxBissectorSide> _first, _second;
  std::unique_ptr<HyxMathFunctionX> _toSecond;   // from the parameter of the first p-curve to that of the second

  // By its sign, whether the second normal stays as it is. 0 as long as that isn't decided.
  double _orientation = 0;
  // How the range is shortened when the normals change sides at its ends.
  double _offset = 0, _shrinking = 0;
};
