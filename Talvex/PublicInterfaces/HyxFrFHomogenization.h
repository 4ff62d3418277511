#pragma once
#include "HyxKept.h"
#include "HyxMathConstants.h"
#include "HyxQelVirtual.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxTolerance.h"
#include <optional>
#include <vector>

class HyxFrFNurbsBipar;
class HyxFrFNurbsMultiForm;
class HyxKnotVector;

// Brings multi-forms, and bipars along one direction each, to one degree and one knot vector, so that their control
// points can be compared and joined one by one. It changes the objects in place, and their shapes stay: degrees are
// raised, all parameters are mapped linearly onto one range, and knots are inserted. Limits and index offsets stay at
// the same points.
//
//   HyxFrFNurbsMultiForm* sections[] = {&first, &second, &third};
//   HyxFrFHomogenization(sections, 3, nullptr, 0, nullptr, HyxSkillRun);
//
// The objects are not owned. A null object, or one without knots, is fatal. An error leaves the objects that have been
// worked on changed, but not their shapes.
//
// A direction is HyxMathNurbsBipar::AlongU (1) or AlongV (2), one for each bipar; any other number is fatal. With
// HyxSkillRun the constructor calls Compute(1) itself. With HyxSkillWait it leaves the objects alone, so that the
// degree, the tolerance and the reference can be chosen first.
class HyxFrFHomogenization : public HyxQelVirtual {
public:
  HyxFrFHomogenization() = default;
  HyxFrFHomogenization(HyxFrFNurbsBipar& first, HyxFrFNurbsBipar& second, const int* directions, HyxSkillValue);
  HyxFrFHomogenization(HyxFrFNurbsMultiForm** multiForms, int multiFormCount, HyxFrFNurbsBipar** bipars, int biparCount,
                       const int* directions, HyxSkillValue);
  // Takes arrays of objects instead of pointers. The array of multi-forms must not be null.
  HyxFrFHomogenization(HyxFrFNurbsMultiForm* multiForms, int multiFormCount, HyxFrFNurbsBipar* bipars, int biparCount,
                       const int* directions, HyxSkillValue);

  HyxFrFHomogenization(const HyxFrFHomogenization&) = delete;
  HyxFrFHomogenization& operator=(const HyxFrFHomogenization&) = delete;

  // Raises all objects to the common degree, and unless the argument is 0 goes on with HomogenizeKnotVectors.
  void Compute(int homogenizeKnots);

  // Gives objects of the common degree the same knots with the same multiplicities.
  //
  // All of them take the range of the reference, or without one the range from the smallest first knot to the largest
  // last one. Inner knots of several objects within the tolerance of each other count as one: each keeps its value, and
  // all get the largest multiplicity. Periodic objects stay periodic only if all objects are.
  //
  // HyxTalvexInternalError::ObjectCreationFailed is raised where the multiplicities differ in the end, as they do if
  // the tolerance is wide enough to take two knots of one object for one. More knots than HyxMAXKnotsCount() raise
  // HyxTalvexInputError::InvalidInputValueLargerThanI.
  void HomogenizeKnotVectors();

  // The common degree is the largest one of the objects, unless another one is set. Lowering a degree changes shapes;
  // HyxMathNurbsMultiForm::DecreaseDegree has the rules.
  int GetDegree() const { return _Degree; }
  void SetDegree(int degree) { _Degree = degree; }

  // The largest distance between inner knots that count as one. It is the AbsoluteEpsilon of the objects' tolerance
  // unless another one is set. A smaller one has no effect, since no knot vector could hold both knots.
  double GetTolerance() const { return _KnotTolerance.value_or(Tolerance().AbsoluteEpsilon()); }
  void SetTolerance(double tolerance) { _KnotTolerance = tolerance; }

  // Chooses the object whose range of parameters all objects take; there is one reference at most. Indexes count from
  // 0, and an index that no object has means that there is none.
  void SetReferenceMultiForm(int index);
  void SetReferenceBipar(int index);

  // A configuration that is kept by a reference. The objects go by their own ones.
  void SetSoftwareConfiguration(HyxSoftwareConfiguration* configuration) {
    _SoftwareConfiguration = HyxKeep(configuration);
  }

private:
  // A bipar along its direction, or a multi-form.
  struct Member {
    const HyxKnotVector& Knots() const;
    void ChangeForms(auto change) const;
    void Insert(const double* knots, const int* multiplicities, int count) const;

    HyxFrFNurbsBipar* bipar;
    int direction;
    HyxFrFNurbsMultiForm* multiForm;
  };

  void AddBipar(HyxFrFNurbsBipar*, int direction);
  void AddMultiForm(HyxFrFNurbsMultiForm*);
  void Start(HyxSkillValue);
  void MapOntoOneRange() const;

  const HyxTolerance& Tolerance() const { return _Tolerance ? *_Tolerance : HyxGetDefaultTolerance(); }

  std::vector<Member> _Members;   // the bipars, then the multi-forms
  int _BiparCount = 0;
  int _Reference = -1;   // the index of a member, or -1
  int _Degree = 0;
  std::optional<double> _KnotTolerance;
  const HyxTolerance* _Tolerance = nullptr;   // that of the objects, not owned
  HyxKept<HyxSoftwareConfiguration> _SoftwareConfiguration;
};
