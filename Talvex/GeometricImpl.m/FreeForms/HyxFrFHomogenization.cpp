/*
 * Brings multi-forms, and bipars along one direction each, to the same degree and the same knot
 * multiplicities. The constructors collect them as members, bipars first, and may compute at once,
 * so a reference chosen later counts only for a further computation. Compute evens out the
 * degrees; then the members are mapped onto one range, their inner knots are pooled and grouped,
 * and each member gets the knots that it lacks. The objects themselves are changed, so a refusal
 * midway leaves earlier changes in place.
 */
#include "HyxFrFHomogenization.h"
#include "../Forms/HyxRefuseInput.h"
#include "HyxFrFNurbsBipar.h"
#include "HyxFrFNurbsMultiForm.h"
#include <algorithm>

namespace {

struct InnerKnot {
  double value;
  int owner, multiplicity;
  double reach;   // how far away a knot of another owner may lie that counts as this one
};

// Neighbouring inner knots that count as one, and the largest of their multiplicities.
struct KnotGroup {
  std::vector<InnerKnot>::const_iterator begin, end;
  int multiplicity;
};

// Knots for one vector, as MultipleKnotInsertion takes them.
struct Insertions {
  void Add(double knot, int multiplicity) {
    knots.push_back(knot);
    multiplicities.push_back(multiplicity);
  }
  int Count() const { return static_cast<int>(knots.size()); }

  std::vector<double> knots;
  std::vector<int> multiplicities;
};

void AddInnerKnots(const HyxKnotVector& vector, int owner, double tolerance, double epsilon,
                   std::vector<InnerKnot>& all) {
  const auto knots = vector.Knots();
  for (size_t i = 1; i + 1 < knots.size(); ++i) {
    // One vector can't hold two knots nearer to each other than epsilon, so these always count as one.
    const double widest = std::min({knots[i + 1] - knots[i], std::abs(knots[i]), tolerance});
    all.push_back({knots[i], owner, vector.Multiplicities()[i], std::max(widest - epsilon, epsilon)});
  }
}

// The knots are sorted, and must outlive the groups. A group reaches as far from its first knot as the knots allow. It
// also goes on from knot to knot as long as an insertion would take the next one for the one before it.
std::vector<KnotGroup> Grouped(const std::vector<InnerKnot>& knots, const HyxTolerance& tolerance) {
  std::vector<KnotGroup> groups;
  for (auto knot = knots.begin(); knot != knots.end(); ++knot) {
    // The test for an empty list must come first, since the first knot has no knot[-1] to read.
    const bool continues =
        !groups.empty() && (knot->value - groups.back().begin->value <= std::min(knot->reach, knot[-1].reach) ||
                            knot->value - knot[-1].value <= tolerance.KnotEpsilon(knot->value));
    if (!continues) groups.push_back({knot, knot, 0});
    groups.back().end = knot + 1;
    groups.back().multiplicity = std::max(groups.back().multiplicity, knot->multiplicity);
  }
  return groups;
}

// What the vector of an owner lacks of the groups, and of the multiplicity at the ends.
Insertions MissingKnots(const HyxKnotVector& vector, int owner, const std::vector<KnotGroup>& groups,
                        int endMultiplicity) {
  Insertions missing;
  if (vector.Multiplicities().front() < endMultiplicity) missing.Add(vector.Knots().front(), endMultiplicity);
  for (const KnotGroup& group : groups) {
    // A knot of the owner is raised where there is one, rather than another added close beside it.
    // Say a group holds 1 with multiplicity 1 from owner 0, and 1.01 with 3 from owner 1. Then
    // owner 0 raises its knot to 3, owner 1 needs nothing, and an owner without a knot there gets
    // 1 with 3. The number passed on is the multiplicity to reach, not the increase.
    double value = group.begin->value;
    int multiplicity = 0;
    for (auto knot = group.begin; knot != group.end; ++knot) {
      if (knot->owner != owner) continue;
      value = knot->value;
      multiplicity = knot->multiplicity;
    }
    if (multiplicity < group.multiplicity) missing.Add(value, group.multiplicity);
  }
  return missing;
}

void MapOnto(double low, double high, HyxMathNurbsMultiForm& forms) {
  forms.ChangeParametricSpace(low, high);
  const auto knots = forms.GetKnotVector()->Knots();
  if (knots.front() == low && knots.back() == high) return;
  // A range that is right but for an epsilon has been left alone.
  forms.ChangeParametricSpace(low, high + (high - low));
  forms.ChangeParametricSpace(low, high);
}

}

const HyxKnotVector& HyxFrFHomogenization::Member::Knots() const {
  if (multiForm) return HyxRequired(multiForm->GetKnotVector());
  return HyxRequired(direction == HyxMathNurbsBipar::AlongU ? bipar->GetKnotVectorU() : bipar->GetKnotVectorV());
}

// Lets one change serve both kinds of member. For a bipar it works on a multi-form made along the
// direction, and the result is written back only after the change has succeeded.
void HyxFrFHomogenization::Member::ChangeForms(auto change) const {
  if (multiForm) {
    change(*multiForm);
    return;
  }
  const HyxTolerance* tolerance = nullptr;
  bipar->GetTolerance(tolerance);
  HyxMathNurbsMultiForm forms(bipar->GetSoftwareConfiguration(), bipar, direction, HyxRequired(tolerance));
  change(forms);
  bipar->SetGlobal(&forms, direction);
}

void HyxFrFHomogenization::Member::Insert(const double* knots, const int* multiplicities, int count) const {
  if (multiForm) multiForm->MultipleKnotInsertion(knots, multiplicities, count, 0);
  else bipar->MultipleKnotInsertion(knots, multiplicities, count, direction, nullptr);
}

HyxFrFHomogenization::HyxFrFHomogenization(HyxFrFNurbsBipar& first, HyxFrFNurbsBipar& second, const int* directions,
                                           HyxSkillValue skill) {
  if (!directions) HyxQelnull();
  AddBipar(&first, directions[0]);
  AddBipar(&second, directions[1]);
  Start(skill);
}

HyxFrFHomogenization::HyxFrFHomogenization(HyxFrFNurbsMultiForm** multiForms, int multiFormCount,
                                           HyxFrFNurbsBipar** bipars, int biparCount, const int* directions,
                                           HyxSkillValue skill) {
  if ((biparCount > 0 && (!bipars || !directions)) || (multiFormCount > 0 && !multiForms)) HyxQelnull();
  for (int i = 0; i < biparCount; ++i) AddBipar(bipars[i], directions[i]);
  for (int i = 0; i < multiFormCount; ++i) AddMultiForm(multiForms[i]);
  Start(skill);
}

HyxFrFHomogenization::HyxFrFHomogenization(HyxFrFNurbsMultiForm* multiForms, int multiFormCount,
                                           HyxFrFNurbsBipar* bipars, int biparCount, const int* directions,
                                           HyxSkillValue skill) {
  if (!multiForms || (biparCount > 0 && (!bipars || !directions))) HyxQelnull();
  for (int i = 0; i < biparCount; ++i) AddBipar(bipars + i, directions[i]);
  for (int i = 0; i < multiFormCount; ++i) AddMultiForm(multiForms + i);
  // The tolerance of the first multi-form takes precedence here over that of the bipars added
  // before.
  if (multiFormCount > 0) multiForms[0].GetTolerance(_Tolerance);
  Start(skill);
}

void HyxFrFHomogenization::AddBipar(HyxFrFNurbsBipar* bipar, int direction) {
  if (!bipar || (direction != HyxMathNurbsBipar::AlongU && direction != HyxMathNurbsBipar::AlongV)) HyxQelnull();
  if (!_Tolerance) bipar->GetTolerance(_Tolerance);
  _Members.push_back({bipar, direction, nullptr});
  _Degree = std::max<int>(_Degree, _Members.back().Knots().GetDegree());
  ++_BiparCount;
}

void HyxFrFHomogenization::AddMultiForm(HyxFrFNurbsMultiForm* forms) {
  if (!forms) HyxQelnull();
  // The tolerance of a multi-form replaces the default one, which a bipar may have brought in.
  if (!_Tolerance || _Tolerance == &HyxGetDefaultTolerance()) forms->GetTolerance(_Tolerance);
  _Members.push_back({nullptr, 0, forms});
  _Degree = std::max<int>(_Degree, _Members.back().Knots().GetDegree());
}

void HyxFrFHomogenization::Start(HyxSkillValue skill) {
  if (skill == HyxSkillRun) Compute(1);
}

void HyxFrFHomogenization::SetReferenceMultiForm(int index) {
  const int multiFormCount = static_cast<int>(_Members.size()) - _BiparCount;
  // Bipars come first among the members, so with 2 bipars the index 1 means member 3. An index out
  // of range clears the reference, even one set for a bipar, since both setters share it.
  _Reference = index >= 0 && index < multiFormCount ? _BiparCount + index : -1;
}

void HyxFrFHomogenization::SetReferenceBipar(int index) { _Reference = index >= 0 && index < _BiparCount ? index : -1; }

void HyxFrFHomogenization::Compute(int homogenizeKnots) {
  for (const Member& member : _Members) {
    const int increase = _Degree - member.Knots().GetDegree();
    if (increase == 0) continue;
    member.ChangeForms([&](HyxMathNurbsMultiForm& forms) {
      // SetDegree would not stop at a degree of 2 for periodic forms.
      if (increase > 0) forms.IncreaseDegree(increase);
      else forms.SetDegree(_Degree, 0, 0);
    });
  }
  if (homogenizeKnots) HomogenizeKnotVectors();
}

void HyxFrFHomogenization::HomogenizeKnotVectors() {
  if (_Members.empty()) return;
  const HyxKnotVector& first = _Members.front().Knots();
  const auto requireAlike = [&](bool areAlike) {
    if (!areAlike) HyxRefuseInput("HyxFrFHomogenization", "GeoObIntUnlikeKnots", GetTolerance());
  };
  // Equal multiplicities stand for equal smoothness only at equal degrees. `first` must not be
  // used after the mapping below, which may replace the vector it refers to.
  for (const Member& member : _Members) requireAlike(member.Knots().GetDegree() == first.GetDegree());
  MapOntoOneRange();

  std::vector<InnerKnot> knots;
  int endMultiplicity = 0;
  for (int owner = 0; owner < std::ssize(_Members); ++owner) {
    const HyxKnotVector& vector = _Members[owner].Knots();
    AddInnerKnots(vector, owner, GetTolerance(), Tolerance().AbsoluteEpsilon(), knots);
    endMultiplicity = std::max<int>(endMultiplicity, vector.Multiplicities().front());
  }
  // Grouped compares neighbours only, so the knots of all owners must be in order.
  std::ranges::sort(knots, {}, &InnerKnot::value);
  const std::vector<KnotGroup> groups = Grouped(knots, Tolerance());

  for (int owner = 0; owner < std::ssize(_Members); ++owner) {
    const Member& member = _Members[owner];
    const Insertions missing = MissingKnots(member.Knots(), owner, groups, endMultiplicity);
    if (missing.Count() > 0) member.Insert(missing.knots.data(), missing.multiplicities.data(), missing.Count());
  }
  // Grouping and insertion go by tolerances, so the outcome is checked. Only the multiplicities
  // are compared; the knot values may still differ a little.
  for (const Member& member : _Members)
    requireAlike(std::ranges::equal(member.Knots().Multiplicities(), _Members.front().Knots().Multiplicities()));
}

void HyxFrFHomogenization::MapOntoOneRange() const {
  const std::span all(_Members);
  // Without a reference the range covers all members: 0 to 1 and 2 to 5 give 0 to 5. With one,
  // that member alone sets the range.
  double low = HUGE_VAL, high = -HUGE_VAL;
  for (const Member& member : _Reference < 0 ? all : all.subspan(_Reference, 1)) {
    low = std::min(low, member.Knots().Knots().front());
    high = std::max(high, member.Knots().Knots().back());
  }
  for (const Member& member : _Members) {
    const auto knots = member.Knots().Knots();
    // The comparison is exact, so that a range off by less than an epsilon is mapped too.
    if (knots.front() == low && knots.back() == high) continue;
    member.ChangeForms([&](HyxMathNurbsMultiForm& forms) { MapOnto(low, high, forms); });
  }
}
