/*
 * Evaluates, converts, stores and compares an edge that several curves describe. A rank counts
 * curves and mappings alike: the mapping at a rank ties that curve to the reference curve at rank
 * 0, so a conversion between two others passes over the reference curve. The arcs are derived from
 * the limits of the mappings and must be found again whenever these are cut. An object without
 * mappings counts as removed, and the operations that need its curves raise.
 */
#include "HyxEdgeCurveQel.h"
#include "HyxCompareContext.h"
#include "HyxEdgeCurve.h"
#include "HyxInputChecks.h"
#include "HyxMathFunctionMapX.h"
#include "HyxMathFunctionX.h"
#include "HyxProjectCrvSurMapX.h"
#include "HyxProjectInDirectionCrvSurMapX.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxStoredValues.h"

namespace {

// The same arc and local parameter, as a position on that curve.
HyxCrvParam PositionOn(const HyxCurve& curve, const HyxCrvParam& position) {
  return {position.GetParamData(), curve.GetParamReference()};
}

// The geometry utilities have the high half of this byte to themselves. The low half is always 0.
void StoreUtilityByte(HyxStoredValues& values, short type, unsigned tag) {
  HyxQelStreamQelImpl& engine = values.GetStream().GetEngine();
  unsigned char byte = 0;
  // Writing registers the type before the byte goes out. Reading can do so only afterwards, since
  // the engine is given the byte, and its low half must have passed: 0x30 is accepted, 0x31 is
  // refused.
  if (!values.AreRead()) engine.RegisterGeomUtil(type);
  values.Byte(byte);
  values.Require((byte & 0x0F) == 0);
  if (values.AreRead()) engine.RegisterGeomUtil(type, byte, tag);
}

// These numbers are written to streams, so they must keep their values and order.
enum StoredConfiguration : unsigned char { NoConfiguration, OpenConfiguration, ClosedConfiguration };

// One function for both directions: when reading, the form found in the stream replaces the one
// worked out from the mapping.
void StoreConfiguration(HyxStoredValues& values, auto& mapping) {
  HyxSoftwareConfiguration* const own = mapping.GetConfig();
  unsigned char form = !own                                   ? NoConfiguration
                       : HyxMathStreamImpl::IsOpenConfig(own) ? OpenConfiguration
                                                              : ClosedConfiguration;
  values.Byte(form);
  values.Require(form <= ClosedConfiguration);
  if (form == NoConfiguration) return;
  HyxQelStreamImpl& stream = values.GetStream().GetQelImpl();
  if (!values.AreRead()) return stream.WriteConfig(own, "");
  // The stored form decides how the record is read, so it has to come before the configuration.
  const HyxKept<HyxSoftwareConfiguration> read(HyxCreateSoftwareConfiguration(HyxRulesToRead));
  stream.ReadConfig(read.get(), form == OpenConfiguration, "");
  mapping.SetConfig(read.get());
}

// Writes or reads what steers the refinement of a projection. The record of the mapping doesn't hold it, and without it
// the edge curve would not keep its points.
void StoreRefinement(HyxStoredValues& values, HyxMapX& mapping) {
  if (mapping.GetType() == HyxMapX::ProjectCrvSur) {
    StoreConfiguration(values, static_cast<HyxProjectCrvSurMapX&>(mapping));
  } else if (mapping.GetType() == HyxMapX::ProjectInDirectionCrvSur) {
    auto& projection = static_cast<HyxProjectInDirectionCrvSurMapX&>(mapping);
    StoreConfiguration(values, projection);
    HyxMathVector direction = projection.GetDir() ? *projection.GetDir() : HyxMathVector();
    values.Finite(direction);
    if (values.AreRead()) projection.SetDir(&direction.x);
  }
}

// Refuses a mapping that could not be asked for positions.
void CheckReadMapping(const HyxStoredValues& values, const HyxMapX& mapping) {
  // Relies on the order of the enumeration: each type from SetOfPoints on must be a
  // HyxSetOfPointsMapX, or the cast is invalid.
  if (mapping.GetType() >= HyxMapX::SetOfPoints) {
    const auto& table = static_cast<const HyxSetOfPointsMapX&>(mapping);
    values.Require(table.GetNbPoints() > 0);
    for (int i = 0; i < table.GetNbPoints(); ++i) {
      double couple[2];
      table.GetCouple(i, couple[0], couple[1]);
      HyxCheckFinite("Couple", couple);
    }
  }
  for (const HyxCurve* curve : {mapping.GetRefCurve(), mapping.GetCurve()}) {
    // The function is asked for in both directions, once from each curve, and must exist before
    // the limits are requested.
    if (mapping.GetType() == HyxMapX::MathFunction)
      values.Require(static_cast<const HyxMathFunctionMapX&>(mapping).GetFunction(curve) != nullptr);
    HyxCrvLimits limits;
    mapping.GetLimits(curve, limits);
    HyxCheckFinite("Limits of a mapping", std::array{limits.GetLowParam(), limits.GetHighParam()});
  }
}

}

// A copy may hold one curve twice, where that is the image of two. It must not come again, or the walk would never end.
HyxCurve* HyxEdgeCurveQel::Next(const HyxCurve* previous) const {
  // Null starts before rank 0. A curve that isn't one of these ends the walk instead of starting
  // it again.
  int rank = previous ? RankOf(previous) : -1;
  if (previous && rank < 0) return nullptr;
  // Only the first rank of a curve counts. With the curves A, B, A the walk gives A and B, and
  // rank 2 is passed over because RankOf answers 0 for it.
  while (++rank < std::ssize(_mappings))
    if (RankOf(CurveAt(rank)) == rank) return CurveAt(rank);
  return nullptr;
}

// Compares pointers and counts mappings, not links, so the surface of a contact curve is not found
// here. Once the mappings are gone the answer is -1 for everything.
int HyxEdgeCurveQel::RankOf(const HyxCurve* curve) const {
  for (int rank = 0; rank < std::ssize(_mappings); ++rank)
    if (CurveAt(rank) == curve) return rank;
  return -1;
}

short HyxEdgeCurveQel::GetRelativeOrientation(const HyxCurve* curve) const {
  const HyxMapX* const mapping = GetMapping(curve);
  return mapping ? mapping->GetOrientation() : 0;
}

// To be called whenever _mappings has been filled anew. As the owner, the edge curve is told of
// changes through PartHasChanged.
void HyxEdgeCurveQel::OwnMappings() {
  for (const Mapping& mapping : _mappings) {
    mapping->SetEdgeCurve(static_cast<HyxEdgeCurve*>(GetEmbeddedInterface()));
    mapping->SetOwner(this);
  }
}

// The mapping stays the property of the edge curve, and ends when PrepareLinks or Clear drops it.
HyxMapX* HyxEdgeCurveQel::GetMapping(const HyxCurve* curve) const {
  const int rank = RankOf(curve);
  return rank < 0 ? nullptr : _mappings[rank].get();
}

// Its own curves are tried before the nested ones, so a curve that is found at both levels is
// taken at the upper one. IsContaining goes down through any further nesting.
const HyxCurve* HyxEdgeCurveQel::OwnCurveWith(const HyxCurve* curve) const {
  if (RankOf(curve) >= 0) return curve;
  for (const HyxCurve* own = Next(nullptr); own; own = Next(own)) {
    const HyxEdgeCurve* const nested = HyxAsEdgeCurve(own);
    if (nested && nested->IsContaining(curve)) return own;
  }
  return nullptr;
}

void HyxEdgeCurveQel::GetEquivalentParam(const HyxCrvParam& from, const HyxCurve* source, const HyxCurve* target,
                                         HyxCrvParam& to, short refine) const {
  CheckAlive();
  // The edge curve itself shares its positions with the reference curve.
  const auto counted = [&](const HyxCurve* curve) { return curve == GetEmbeddedInterface() ? GetRefCurve() : curve; };
  const HyxCurve* const start = counted(source);
  const HyxCurve* const end = counted(target);
  if (!IsContaining(start) || !IsContaining(end))
    HyxTalvexInputError::Raise(
        {HyxTalvexInputError::InvalidInputCurveDoesNotBelongToEdgeCurve, "GeoObInCurveNotInEdge"});
  // Uses target and not end for the result: when the edge curve itself is asked for, the position
  // refers to it, though the numbers were found on the reference curve.
  to = PositionOn(*target, Convert(PositionOn(*start, from), start, end, refine));
}

// Each call goes one step of the way: up to one of its own curves, over the reference curve to another one, and down.
HyxCrvParam HyxEdgeCurveQel::Convert(const HyxCrvParam& position, const HyxCurve* source, const HyxCurve* target,
                                     short refine) const {
  // Take a reference curve R, another curve B, and a nested edge curve N that contains c. From c
  // to B the calls go c to N, N to R, R to B, and end here. Both curves must be contained, which
  // GetEquivalentParam has checked.
  if (source == target) return position;
  const HyxCurve* const above = OwnCurveWith(source);
  const HyxCurve* const below = OwnCurveWith(target);
  HyxCrvParam next;
  // Two different curves under the same own curve mean that this is an edge curve, so it can
  // convert between them without the reference curve.
  if (above == below) {
    HyxAsEdgeCurve(above)->GetEquivalentParam(position, source, target, next, refine);
    return next;
  }
  if (source != above) {
    HyxAsEdgeCurve(above)->GetEquivalentParam(position, source, above, next, refine);
    return Convert(next, above, target, refine);
  }
  // From here on the source is one of the own curves. Each mapping has the reference curve at one
  // side, so the one to ask belongs to whichever curve is not the reference curve.
  const bool isOnReference = source == GetRefCurve();
  GetMapping(isOnReference ? below : source)->GetEquivalentParam(source, position, next, refine);
  return Convert(next, isOnReference ? below : GetRefCurve(), target, refine);
}

HyxMathFunctionX* HyxEdgeCurveQel::CreateParamMap(const HyxPCurve* from, const HyxPCurve* to, double fromStart,
                                                  double fromEnd, double toStart, double toEnd, int flag) const {
  // Looks at its own curves only. For one inside a nested edge curve the answer is null.
  const HyxMapX* const ofFrom = GetMapping(from);
  const HyxMapX* const ofTo = GetMapping(to);
  if (!ofFrom || !ofTo) return nullptr;
  const double ends[] = {fromStart, fromEnd, toStart, toEnd};
  const auto createFunction = [&](const HyxMapX& mapping) {
    return mapping.CreateFunctionX(/*direction=*/mapping.GetRefCurve() == from, /*useLimits=*/flag != 0, ends);
  };
  // When one of the two is the reference curve, the mapping of the other already leads between
  // them. Otherwise both are joined into a temporary mapping, which ends with the last statement.
  if (from == GetRefCurve()) return createFunction(*ofTo);
  if (to == GetRefCurve()) return createFunction(*ofFrom);
  return createFunction(*Mapping(ofFrom->CreateComposition(ofTo)));
}

const HyxCurve* HyxEdgeCurveQel::GetGeometricRep(HyxCrvLimits& limits, short& orientation) const {
  // Goes down through nested edge curves to the first reference curve that isn't one. Each shares
  // its parameter with the next, so the limits keep their numbers, get a new reference only, and
  // the orientation is 1.
  const HyxCurve* carrier = GetRefCurve();
  while (const HyxEdgeCurve* const nested = HyxAsEdgeCurve(carrier)) carrier = nested->GetRefCurve();
  if (!carrier) RaiseRemoved();
  GetLimits(limits);
  limits.SetReference(carrier->GetParamReference());
  orientation = 1;
  return carrier;
}

unsigned char HyxEdgeCurveQel::_IsStreamable(int version, unsigned char& mustStream) const {
  const auto isStreamable = [version](const Mapping& mapping) {
    unsigned char answer = 0;
    return mapping->IsStreamable(version, answer) != 0;
  };
  // A single mapping that can't be streamed keeps the whole edge curve out.
  mustStream = std::ranges::all_of(_mappings, isStreamable);
  return mustStream;
}

size_t HyxEdgeCurveQel::GetDynamicMemoryBytes() const {
  size_t bytes =
      HyxCurveQel::GetDynamicMemoryBytes() + _links.capacity() * sizeof(Link) + _mappings.capacity() * sizeof(Mapping);
  for (const Mapping& mapping : _mappings) bytes += mapping->GetStaticMemoryBytes() + mapping->GetDynamicMemoryBytes();
  return bytes;
}

// The mappings go first, since they don't keep the curves alive.
void HyxEdgeCurveQel::Clear() {
  _mappings.clear();
  HyxCurveQel::Clear();
}

// The reference curve may know a shorter way than its shape.
HyxMathPoint HyxEdgeCurveQel::EvalPoint(const HyxCrvParam& position) const {
  CheckAlive();
  return CurveAt(0)->EvalPoint(position);
}

bool HyxEdgeCurveQel::CutMapping(HyxMapX& mapping, const HyxCurve& curve) {
  HyxCrvLimits covered;
  mapping.GetLimits(&curve, covered);
  HyxRange range;
  covered.GetExtremities(range.low, range.high);
  // Where the curve has nothing left of the range, this is the whole curve instead, which the last
  // line tells from a real cut.
  const HyxRange left = HyxCurveAsShape(curve).GetArcs().LimitsFrom(range);
  if (left == range) return true;

  const HyxCurve* const other = mapping.OtherCurve(&curve);
  const HyxCrvLimits limits(left.low, left.high, curve.GetParamReference());
  HyxCrvParam start, end;
  // Both ends are converted while the mapping still has its old limits. Setting the new ones first
  // would change what it is asked.
  mapping.GetEquivalentParam(&curve, limits.GetStartParam(), start);
  mapping.GetEquivalentParam(&curve, limits.GetEndParam(), end);
  mapping.SetLimits(&curve, limits);
  // Ends that fall together would leave the other curve an empty stretch, so its limits stay as
  // they are.
  if (start != end) mapping.SetLimits(other, {start, end, HyxVerificationOn});
  // Of a range 0 to 10, a curve that now has 2 to 6 leaves 2 to 6, which lies within and gives
  // true. One that now has 20 to 30 leaves 20 to 30, which doesn't, and gives false.
  return range.Contains(left);
}

bool HyxEdgeCurveQel::IsUnbounded() const {
  return ReferenceShape().IsUnbounded() && ReferenceShape().GetArcs().range == _arcs.range;
}

void HyxEdgeCurveQel::Follow(Change change) {
  if (change == Change::Trimmed || _mappings.empty()) return;
  // Starts at 1, since the mapping of the reference curve has no second curve to be cut to. Either
  // side may have shrunk, so both are cut, and this before FindArcs reads the limits.
  for (int rank = 1; rank < std::ssize(_mappings); ++rank) {
    CutMapping(*_mappings[rank], *CurveAt(0));
    CutMapping(*_mappings[rank], *CurveAt(rank));
  }
  _arcs = FindArcs();
  // When the mappings have nothing in common, the edge curve takes the whole reference curve
  // rather than an empty range. The negation catches NaN too.
  if (!(_arcs.range.low < _arcs.range.high)) _arcs = ReferenceShape().GetArcs();
}

// What rounding has taken from the ends of the reference curve is given back, so that a closed one stays closed.
HyxArcs HyxEdgeCurveQel::FindArcs() const {
  HyxArcs arcs = ReferenceShape().GetArcs();
  const HyxRange all = arcs.range;
  for (const Mapping& mapping : _mappings) {
    if (!mapping->GetCurve()) continue;
    HyxCrvLimits limits;
    mapping->GetLimits(mapping->GetRefCurve(), limits);
    HyxRange range;
    limits.GetExtremities(range.low, range.high);
    arcs.range = arcs.range.Intersection(range);
  }
  // With an epsilon of 0.001 and a reference curve from 0 to 10, a covered stretch from 0.0005 to
  // 10 becomes 0 to 10 again. The full turn survives only an exact match, so it is tested after
  // this.
  const double epsilon = GetToleranceObject().ParametricEpsilon();
  if (arcs.range.low <= all.low + epsilon) arcs.range.low = all.low;
  if (arcs.range.high >= all.high - epsilon) arcs.range.high = all.high;
  arcs.isFullTurn = arcs.isFullTurn && arcs.range == all;
  return arcs;
}

bool HyxEdgeCurveQel::HasDefinitionOf(const HyxConcreteQel& geometry, const HyxCompareContext& context) const {
  const auto& other = static_cast<const HyxEdgeCurveQel&>(geometry);
  if (_mappings.size() != other._mappings.size() || !_arcs.range.Meets(other._arcs.range)) return false;
  // Compares points in space and not parameters, at the same place on the reference curve. The
  // negated test makes a NaN distance count as a difference.
  const auto correspondAlike = [&](double onReference) {
    for (int rank = 1; rank < std::ssize(_mappings); ++rank) {
      const double distance = PointOnCurve(rank, onReference).DistanceTo(other.PointOnCurve(rank, onReference));
      if (!(distance <= context.GetTolerance())) return false;
    }
    return true;
  };
  // Only the stretch that both cover is sampled, so edge curves with different ranges can still be
  // alike.
  return _arcs.HoldsOnSamples(_arcs.range.Intersection(other._arcs.range), correspondAlike);
}

HyxMathPoint HyxEdgeCurveQel::PointOnCurve(int rank, double onReference) const {
  HyxCrvParam position;
  _mappings[rank]->GetEquivalentParam(CurveAt(0), CurveAt(0)->CreateParam(onReference), position, /*refine=*/0);
  return CurveAt(rank)->EvalPoint(position);
}

// Only a contact curve has a link beside its curves: a surface, the last one.
bool HyxEdgeCurveQel::PrepareLinks(size_t count) {
  const bool endsWithSurface = IsATypeOf(HyxContactCurveType);
  // A contact curve needs its surface and at least one curve, any other kind at least one curve.
  if (count < (endsWithSurface ? 2 : 1)) return false;
  _mappings.clear();   // those of other curves
  _links.assign(count, {HyxCurveType, HyxSubscribe});
  if (endsWithSurface) _links.back().type = HyxSurfaceType;
  return true;
}

void HyxEdgeCurveQel::StoreValues(HyxStoredValues& values) {
  StoreUtilityByte(values, GetType(), GetPersistentTag());
  values.Finite(_maxGap);
  if (values.AreRead()) {
    // Counted from the links, because PrepareLinks has dropped the mappings that would otherwise
    // tell the number. The surface is left out by its type.
    const int curveCount = static_cast<int>(std::ranges::count(_links, HyxCurveType, &Link::type));
    // Collected aside, so that a record that fails halfway leaves no partial set behind.
    Mappings mappings;
    for (int rank = 0; rank < curveCount; ++rank) mappings.push_back(ReadMapping(values, rank));
    _mappings = std::move(mappings);
    OwnMappings();
  } else {
    for (const Mapping& mapping : _mappings) {
      HyxMapX::Stream(values.GetStream(), mapping.get());
      StoreRefinement(values, *mapping);
    }
  }

  HyxRange range = _arcs.range;
  values.NonEmptyRange(range);
  if (values.AreRead()) {
    // Needs the mappings in place, since ReferenceShape raises without them. The full turn is
    // judged against the range of the reference curve, before the stored one replaces that.
    _arcs = ReferenceShape().GetArcs();
    _arcs.isFullTurn = _arcs.isFullTurn && _arcs.range == range;
    _arcs.range = range;
    _arcs.ToLocal(range);   // raises where a periodic curve has no numbers for its arcs
  }
}

HyxEdgeCurveQel::Mapping HyxEdgeCurveQel::ReadMapping(HyxStoredValues& values, int rank) const {
  const HyxCurve* const curve = rank == 0 ? nullptr : CurveAt(rank);
  HyxMapX* read = nullptr;
  HyxMapX::UnStream(CurveAt(0), curve, values.GetStream(), read);
  // Taken over at once, so that the mapping is deleted if one of the checks below raises.
  Mapping mapping(read);
  values.Require(mapping && mapping->GetCurve() == curve);
  StoreRefinement(values, *mapping);
  // The mapping of the reference curve has no second curve, so there is nothing to ask it for.
  if (curve) CheckReadMapping(values, *mapping);
  return mapping;
}

void HyxEdgeCurveQel::DumpValues(HyxQelOutput& output) const {
  HyxDumpValue(output, "Gap", _maxGap);
  for (const Mapping& mapping : _mappings) mapping->Dump(output);
}
