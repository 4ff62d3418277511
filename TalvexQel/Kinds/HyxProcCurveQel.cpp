#include "HyxProcCurveQel.h"
#include "HyxAdapter.h"
#include "HyxCrvEvalCommand.h"
#include "HyxInputChecks.h"
#include "HyxMathFunctionX.h"
#include "HyxMovement.h"
#include "HyxProcOffsetProfileDef.h"
#include "HyxStoredValues.h"

namespace {

using Adapter = HyxProcCurveAdapter<HyxProcCurve, HyxProcCurveQel>;

// Makes an empty definition of the type that a record names, or null if it names none.
std::unique_ptr<HyxProcCurveDef> CreateDefinition(short type, HyxCurve* base) {
  switch (type) {
    case HyxProcCurveDef::OffsetTabProfile: return std::make_unique<HyxProcOffsetTabProfileDef>(base);
    case HyxProcCurveDef::OffsetRevolProfile: return std::make_unique<HyxProcOffsetRevolProfileDef>(base);
    case HyxProcCurveDef::LinearTransfo: return std::make_unique<HyxProcLinearTransfoDef>(base);
    default: return nullptr;
  }
}

// No vector grows by more than this factor.
double StretchOf(const HyxMathTransformation& map) {
  return std::hypot((map * HyxMathVector(1, 0, 0)).Norm(), (map * HyxMathVector(0, 1, 0)).Norm(),
                    (map * HyxMathVector(0, 0, 1)).Norm());
}

}

HyxProcCurveQel::HyxProcCurveQel(HyxQelContainer* container) : HyxDefinedQel(container) {
  EmbedInterface<Adapter>(this);
}

HyxProcCurveQel::HyxProcCurveQel(HyxQelContainer* container, HyxProcCurveDef* definition)
    : HyxDefinedQel(container, definition) {
  CheckSupport("Curve", HyxCheckPointer("Definition", definition).GetCurve());
  HyxCurve& base = *definition->GetCurve();
  HyxRange range;
  base.GetLimits().GetExtremities(range.low, range.high);
  // Only the middle is checked, since the ends of the base may lie on the border of the model.
  const HyxCrvParam position = base.CreateParam(range.At(0.5));
  HyxMathVector unused[3];
  _middle.emplace().position = position.GetParamData();
  definition->Eval(position, HyxCrvEvalCommand::EvalPoint, &_middle->point, unused, unused + 1, unused + 2);
  CheckPoint(_middle->point, HyxRaiseIfInvalid);

  InitLimits(range);
  EmbedInterface<Adapter>(this);
  SetLink(_base, &base);
  if (GetEvaluations().nested < 2) _middle.reset();   // a short way down is no matter
  TakeSupports();
}

void HyxProcCurveQel::TakeSupports() {
  _baseShape.reset();
  const HyxProcCurveQel* const below = GetBelow();
  _lowest = below ? below->_lowest : this;
}

const HyxProcCurveQel* HyxProcCurveQel::GetBelow() const {
  return dynamic_cast<const HyxProcCurveQel*>(Behind(*GetCurve()));
}

HyxArcs HyxProcCurveQel::GetArcs() const {
  GetCurve();   // raises once it has let go
  return _lowest->BaseShape().GetArcs();
}

void HyxProcCurveQel::EvalJet(const HyxParamData& position, int order, HyxMathVector* jet) const {
  if (order == 0 && _middle && _middle->position == position) {
    jet[0] = _middle->point - HyxMathO;
    return;
  }
  HyxMathPoint point;
  HyxCurveJet values;
  Defined().Eval({position, GetCurve()->GetParamReference()}, HyxCommandUpTo(order), &point, values + 1, values + 2,
                 values + 3);
  values[0] = point - HyxMathO;
  std::copy_n(&values[0], order + 1, jet);
}

// The base finds the original of a point by its own method, which for a helix of a million turns is the only fast one.
double HyxProcCurveQel::FindNearest(const HyxMathPoint& point, const HyxRange& range, double reach) const {
  // A chain of images is passed at once. Otherwise each of them might search through all that lie below it.
  const HyxCurveShape* base = this;
  HyxMathTransformation back;
  for (const HyxProcCurveQel* image = this; image; image = image->GetBelow()) {
    const std::optional<HyxMathTransformation> way = image->GetWayBack();
    if (!way) break;
    base = &image->BaseShape();
    back = *way * back;
  }
  if (base == this) return HyxCurveShape::FindNearest(point, range, reach);

  const HyxMathPoint original = back * point;
  double ratio;
  if (back.IsSimilitude(&ratio)) return base->FindNearest(original, range, std::abs(ratio) * reach);
  const double reachOnBase = reach * StretchOf(back);
  const double guess = base->FindNearest(original, range, reachOnBase);
  const double gap = PointAt(guess).DistanceTo(point);
  if (gap <= GetToleranceObject().ParametricEpsilon() || base->PointAt(guess).DistanceTo(original) > reachOnBase)
    return guess;

  // Beside the curve, what is nearest on the base need not be so here.
  const double found = HyxCurveShape::FindNearest(point, range, std::min(reach, gap));
  return PointAt(found).DistanceTo(point) < gap ? found : guess;
}

void HyxProcCurveQel::ForEachSmoothStretch(int arc, const HyxRange& local, const StretchAction& action) const {
  ForEachStretchBetween(BaseShape().CornersOf(arc, local), local, action);
}

HyxProcCurveQel::Equations HyxProcCurveQel::MakeEquations(int arc) const {
  HyxMathFunctionX *x = nullptr, *y = nullptr, *z = nullptr;
  Defined().CreateLocalEquation(arc, x, y, z);
  return TakeEquations(x, y, z);
}

// The equations of an offset profile are made for the limits of the profile.
void HyxProcCurveQel::Follow(Change change) {
  _middle.reset();
  if (change != Change::Trimmed && GetDefinition() && IsOffsetProfile()) RenewEquations();
}

// While a move in place is prepared, the copy has no support of its own. The definition then stays on that of its
// source.
void HyxProcCurveQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxDefinedQel::TakeValuesOf(source);
  RenewEquations();
  if (HasSupports()) Redefine([this](HyxProcCurveDef& definition) { definition.SetCurve(GetCurve()); });
}

// Under a similitude the base moves too. Under any other affine map it stays, and one transformation takes it to the
// image, however often the curve has been moved.
bool HyxProcCurveQel::CanFollow(const HyxMovement& movement) const {
  return movement.IsSimilitude() || (movement.IsAffine() && AsLinearTransfo());
}
bool HyxProcCurveQel::KeepsSupports(const HyxMovement& movement) const { return !movement.IsSimilitude(); }

HyxMathTransformation1D HyxProcCurveQel::MoveDefinition(const HyxMovement& movement) {
  if (!movement.MovesSupports()) {
    HyxMathTransformation fromBase;
    AsLinearTransfo()->GetTransfo(fromBase);
    fromBase = movement.GetAffine() * fromBase;
    CheckImageOf(HyxCurveAsShape(static_cast<const HyxCurve&>(*movement.GetSupport().source)), fromBase);
    MoveBy([fromBase](HyxProcCurveDef& definition) {
      static_cast<HyxProcLinearTransfoDef&>(definition) = HyxProcLinearTransfoDef(definition.GetCurve(), fromBase);
    });
  } else {
    MoveBy(
        [move = movement.GetAffine(), otherParameters = movement.GetOtherParameters(0)](HyxProcCurveDef& definition) {
          definition.ApplyTransformation(move);
          if (otherParameters) definition.MapParameters(*otherParameters);
        });
  }
  return movement.GetSupport().onCurve;
}

void HyxProcCurveQel::StoreValues(HyxStoredValues& values) {
  short type = values.AreRead() ? 0 : Defined().GetType();
  values.Integer(type);
  if (!values.AreRead()) return Defined().Stream(values.GetStream());

  std::unique_ptr<HyxProcCurveDef> definition = CreateDefinition(type, GetCurve());
  values.Require(definition != nullptr);
  definition->UnStream(values.GetStream());
  CheckValues(*definition);
  Adopt(std::move(definition));
}

void HyxProcCurveQel::DumpValues(HyxQelOutput& output) const {
  HyxDumpValue(output, "Definition", int(Defined().GetType()));
  DumpDefinition(output);
}

const HyxCurveAsShape& HyxProcCurveQel::BaseShape() const {
  const HyxCurve& base = *GetCurve();
  return _baseShape ? *_baseShape : _baseShape.emplace(base);
}

// Answers null also for a class that is derived from HyxProcLinearTransfoDef, since that may compute something else.
const HyxProcLinearTransfoDef* HyxProcCurveQel::AsLinearTransfo() const {
  return IsDefinedBy<HyxProcLinearTransfoDef>() ? static_cast<const HyxProcLinearTransfoDef*>(&Defined()) : nullptr;
}

bool HyxProcCurveQel::IsOffsetProfile() const {
  return IsDefinedBy<HyxProcOffsetTabProfileDef>() || IsDefinedBy<HyxProcOffsetRevolProfileDef>();
}

// The transformation from this curve to its base, when the curve is a regular linear image of the base.
std::optional<HyxMathTransformation> HyxProcCurveQel::GetWayBack() const {
  const HyxProcLinearTransfoDef* const linear = AsLinearTransfo();
  HyxMathTransformation there, back;
  if (linear) linear->GetTransfo(there);
  if (!linear || there.Inverse(back)) return {};
  return back;
}
