#pragma once
#include "HyxNurbsMaxDistance.h"
#include "HyxWorkForm.h"

// Decides whether a thinned form may take the place of the original. It may if its weights are positive, if it lies
// within the tolerance, and if it keeps the points that the measure was given:
//
//   HyxNurbsMaxDistance measure(&original, 1);
//   HyxDeformationGate gate(measure, {.tolerance = 0.001, .factor = 5});
//   if (gate.Accepts(thinned)) original = thinned;
//
// The measure isn't owned.
class HyxDeformationGate {
public:
  struct Rules {
    double tolerance = HUGE_VAL;   // its sign doesn't matter
    // The next three are those of HyxNurbsMaxDistance::SetIsoparametricalMaxDistanceComputation.
    int factor = 1;
    bool deformedArcsOnly = false;
    bool resetsInitial = false;
    // Finds where a form that is refused lies too far away. Otherwise its measure may stop earlier.
    bool findsFarPlaces = false;
    // The angle by which the borders may turn, in radians. Without one they aren't checked.
    std::optional<double> borderTurn = std::nullopt;
  };

  HyxDeformationGate(HyxNurbsMaxDistance&, const Rules&);

  bool Accepts(HyxWorkForm&);
  // Counts as refused a form that couldn't even be made.
  void Refuse();
  // Lets a form in as it is, and only measures it. Answers what GetStatus does.
  int Admit(HyxWorkForm&);

  // That of the last run of the measure: 0, unless the form couldn't be measured.
  int GetStatus() const { return _Status; }
  // How far the form that was let in last lies from the original, and by which angle its borders have turned; 0 at
  // first.
  double GetDeformation() const { return _Deformation; }
  double GetBorderTurn() const { return _BorderTurn; }
  // The share of the tolerance that is used.
  double GetRatio() const { return _Deformation == 0 ? 0 : _Deformation / _Rules.tolerance; }
  double GetTolerance() const { return _Rules.tolerance; }
  bool FindsFarPlaces() const { return _Rules.findsFarPlaces; }
  // The parameters along a direction, in increasing order, where the form that was refused last lies too far away.
  // There are none if that isn't known.
  std::span<const double> GetFarPlaces(int direction) const {
    if (!_IsMeasured) return {};
    return _Measure._FarPlaces[direction];
  }

private:
  void Measure(HyxWorkForm&, bool isExact);
  void LetIn();

  HyxNurbsMaxDistance& _Measure;
  Rules _Rules;
  bool _IsMeasured = false;   // the last form
  int _Status = 0;
  double _Deformation = 0, _BorderTurn = 0;
};
