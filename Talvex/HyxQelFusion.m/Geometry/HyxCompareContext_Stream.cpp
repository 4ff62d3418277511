// What can be said of a context by tags: its elements, its checksums, and its record in a stream.
#include "HyxCompareContext.h"
#include "HyxExtQelReplay.h"
#include "HyxMathStreamError.h"
#include "HyxQelOutput.h"
#include "HyxQelStream.h"
#include "HyxQelTransaction.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"
#include <array>
#include <numeric>

namespace {

// The first versions of the record that hold each of its parts. All hold the tolerance.
enum RecordVersion : short {
  // The numbers run on from 1 to 7 in the order in which UnStream reads the parts. A new part
  // needs a new number at the end, and PresentVersion must follow it.
  FirstVersion = 1,
  WithCurrentLimits,
  WithConfiguration,
  WithCircleMaxLimits,
  WithMaximumLimits,
  WithExtrapolatedGeometry,
  WithOutcomes,
  PresentVersion = WithOutcomes
};

// The order is part of the record and of the checksums, since both count by position in this
// array.
constexpr HyxGeometricType recordedTypes[] = {HyxPointType, HyxCurveType, HyxSurfaceType};
constexpr int recordedTypeCount = std::size(recordedTypes);

// The position in `recordedTypes`, or their number for any other type.
int IndexOfType(const auto& geometry) {
  const auto isOfType = [&](HyxGeometricType type) { return geometry.IsATypeOf(type); };
  return static_cast<int>(std::ranges::find_if(recordedTypes, isOfType) - recordedTypes);
}

const HyxGeometry* FindGeometry(HyxGeoFactory& factory, int tag) {
  const HyxIQelObject* const object = factory.FindObjectFromTag(static_cast<unsigned>(tag));
  // Null for an unknown tag or another type; StoreComparison then ignores the pair.
  return object && IndexOfType(*object) < recordedTypeCount ? static_cast<const HyxGeometry*>(object) : nullptr;
}

HyxShared<HyxSoftwareConfiguration> ReadConfiguration(HyxQelStream& stream) {
  HyxSoftwareConfiguration* read;
  HyxExtQelReplay::UnStreamConfig(stream, read);
  const HyxKept<HyxSoftwareConfiguration> kept(read);
  // The returned HyxShared is made before `kept` ends, so the configuration is held throughout.
  return HyxShared(read);
}

}

// The outcomes, and two tags for each, the smaller one first.
struct HyxCompareContext::Record {
  // Raises when the bytes that are left can't hold what is announced.
  void Read(HyxQelStream&);
  void Write(HyxQelStream&) const;

  // The sum gives the number of outcomes, and no other length is written. Counts of 1, 2 and 0
  // mean 3 outcomes and 6 tags.
  std::array<int, recordedTypeCount> counts{};   // by the type of the first geometry
  std::vector<int> tags;
  // The numbers of the enumerators themselves go into the stream, so renumbering them would change
  // the meaning of existing records.
  std::vector<short> outcomes;
};

// Null when the two geometries belong to different factories, as a tag identifies an object only
// within its own factory.
const HyxRootSharedDataQel* HyxCompareContext::KnownOutcome::GetFactory() const {
  const HyxRootSharedDataQel* const factory = first.geometry.Get()->GetSharedData();
  return factory == second.geometry.Get()->GetSharedData() ? factory : nullptr;
}

bool HyxCompareContext::GetCacheElement(int position, unsigned& firstTag, unsigned& secondTag,
                                        HyxCompareGeometryOutcome& outcome) const {
  if (position < 0 || position >= _known.Size()) return false;
  const KnownOutcome& known = *_known[position];
  if (!known.GetFactory() || !known.IsUpToDate()) return false;
  firstTag = known.first.geometry.Get()->GetPersistentTag();
  secondTag = known.second.geometry.Get()->GetPersistentTag();
  outcome = known.outcome;
  // An entry with tags 9 and 4 is answered as 4 and 9, with its outcome swapped to match.
  if (firstTag > secondTag) {
    std::swap(firstTag, secondTag);
    outcome = HyxSwappedOutcome(outcome);
  }
  // The first tag is now the smaller one, so this test covers both.
  return firstTag > 0;
}

bool HyxCompareContext::ComputeCheckSumValues(HyxGeoFactory* factory, HyxRawCollint& values) const {
  // Fixes the places of the outcomes in the checksum independently of the numbers of the
  // enumerators.
  constexpr HyxCompareGeometryOutcome order[] = {HyxCompareNotDone,     HyxCompareSame,         HyxCompareDifferent,
                                                 HyxCompareUnavailable, HyxCompareInvalidInput, HyxCompareSmaller,
                                                 HyxCompareLarger};
  const HyxRootSharedDataQel* const shared = HyxRootSharedDataQel::GetSharedData(&HyxRequired(factory));
  values.RemoveAll();
  values.Size(GetNumCheckSumValues());
  for (int i = 0; i < _known.Size(); ++i) {
    unsigned firstTag, secondTag;
    HyxCompareGeometryOutcome outcome;
    if (_known[i]->GetFactory() != shared || !GetCacheElement(i, firstTag, secondTag, outcome)) continue;
    const int type = IndexOfType(*_known[i]->first.geometry.Get());
    if (type < recordedTypeCount) ++values[type + 1];
    // Slots 1 to 3 count by type and slots 4 to 10 by outcome. A pair that starts with a point and
    // is different adds one to slots 1 and 6.
    ++values[recordedTypeCount + 1 + (std::ranges::find(order, outcome) - order)];
  }
  return true;
}

void HyxCompareContext::Stream(HyxQelStream& stream) const {
  // The version comes first, and the parts after it must keep the order in which UnStream reads
  // them.
  stream.WriteShort(PresentVersion);
  stream.WriteDouble(_settings.tolerance);
  stream.WriteBoolean(_settings.currentLimits);
  HyxExtQelReplay::StreamConfig(GetConfig(), stream);
  stream.WriteBoolean(_settings.circleMaxLimits);
  stream.WriteBoolean(_settings.maximumLimits);
  stream.WriteBoolean(_settings.extrapolatedGeometry);
  MakeRecord().Write(stream);
}

HyxCompareContext::Record HyxCompareContext::MakeRecord() const {
  Record record;
  const HyxRootSharedDataQel* factory = nullptr;
  int refused = 0;
  for (int i = 0; i < _known.Size(); ++i) {
    const KnownOutcome& known = *_known[i];
    const int type = IndexOfType(*known.first.geometry.Get());
    // These entries are passed over silently and do not count as refused.
    if (type == recordedTypeCount || !known.GetFactory() || !known.IsUpToDate()) continue;

    // The first entry that gets here sets the factory for the whole record, because the record
    // holds bare tags and Take looks them all up in one factory.
    if (!factory) factory = known.GetFactory();
    unsigned low, high;
    HyxCompareGeometryOutcome outcome;
    // Factory and change counts have just been checked, so GetCacheElement can fail here only for
    // a tag of 0.
    if (known.GetFactory() != factory || !GetCacheElement(i, low, high, outcome)) {
      ++refused;
      continue;
    }
    ++record.counts[type];
    record.tags.insert(record.tags.end(), {static_cast<int>(low), static_cast<int>(high)});
    record.outcomes.push_back(static_cast<short>(outcome));
  }
  // A single refused entry is enough to leave the whole record empty.
  if (refused == 0) return record;
  HyxQelOutput::GetOut() << "Warning: " << (record.outcomes.empty() ? "None of the" : "Not all")
                         << " cache elements have been streamed.\n";
  return {};
}

void HyxCompareContext::Record::Write(HyxQelStream& stream) const {
  stream.WriteLong(counts.data(), recordedTypeCount);
  stream.WriteLong(tags.data(), static_cast<int>(tags.size()));
  stream.WriteShort(outcomes.data(), static_cast<int>(outcomes.size()));
}

void HyxCompareContext::Record::Read(HyxQelStream& stream) {
  stream.ReadLong(counts.data(), recordedTypeCount);
  // Each count is tested by itself, as 5, -3 and 0 would still add up to a plausible 2.
  if (std::ranges::min(counts) < 0) HyxRaiseDamaged("number of comparisons", stream);
  const long long count = std::reduce(counts.begin(), counts.end(), 0LL);
  // Comes before the vectors are resized, so a damaged count can't ask for a huge amount of
  // memory. With the usual sizes a comparison takes 2 * 4 + 2 = 10 bytes.
  stream.CheckCount(count, 2 * sizeof(int) + sizeof(short));
  tags.resize(2 * count);
  outcomes.resize(count);
  stream.ReadLong(tags.data(), static_cast<int>(tags.size()));
  stream.ReadShort(outcomes.data(), static_cast<int>(outcomes.size()));
  // Take casts these numbers back to the enumeration and relies on this range.
  const auto isOutcome = [](short value) { return value >= 0 && value <= int(HyxCompareInvalidInput); };
  if (!std::ranges::all_of(outcomes, isOutcome)) HyxRaiseDamaged("outcome of a comparison", stream);
}

void HyxCompareContext::UnStream(HyxGeoFactory* factory, HyxQelStream& stream) {
  short version;
  stream.ReadShort(version);
  if (version < FirstVersion || version > PresentVersion) HyxRaiseDamaged("version of a comparison context", stream);

  // All parts are read into locals first, so an error while reading leaves the context as it was.
  // Parts that an older record lacks keep the defaults of Settings, not the present values of the
  // context.
  Settings settings;
  stream.ReadDouble(settings.tolerance);
  // Written as a negation so that a NaN is refused too.
  if (!(settings.tolerance >= 0)) HyxRaiseDamaged("tolerance of a comparison context", stream);
  const auto readFrom = [&](RecordVersion first, bool& check) {
    // Takes no bytes for a part the record lacks: version 3 holds the current limits and a
    // configuration, but none of the three later checks.
    if (version < first) return;
    unsigned char value;
    stream.ReadBoolean(value);
    check = value;
  };
  readFrom(WithCurrentLimits, settings.currentLimits);
  // A record older than WithConfiguration leaves the context its own configuration.
  HyxShared<HyxSoftwareConfiguration> configuration = _configuration;
  if (version >= WithConfiguration) configuration = ReadConfiguration(stream);
  readFrom(WithCircleMaxLimits, settings.circleMaxLimits);
  readFrom(WithMaximumLimits, settings.maximumLimits);
  readFrom(WithExtrapolatedGeometry, settings.extrapolatedGeometry);
  Record record;
  if (version >= WithOutcomes) record.Read(stream);

  // The record is sound.
  _configuration = std::move(configuration);
  // Must come before Take, which would otherwise lose its new outcomes here.
  if (settings != _settings) ForgetAll();
  _settings = settings;
  if (version >= WithOutcomes && _known.Size() > 0) HyxQelOutput::GetOut() << "Warning: The cache should be empty.\n";
  // Without a factory the tags can't be resolved, so the outcomes are dropped, though they have
  // been read from the stream.
  if (factory) Take(record, *factory);
}

void HyxCompareContext::Take(const Record& record, HyxGeoFactory& factory) {
  const HyxQelTransaction lookUps(HyxQelTransaction::ManyLookUpsByTag);
  for (size_t i = 0; i < record.outcomes.size(); ++i) {
    const HyxGeometry* const first = FindGeometry(factory, record.tags[2 * i]);
    const HyxGeometry* const second = FindGeometry(factory, record.tags[2 * i + 1]);
    // Outcome 2 belongs to tags 4 and 5. The entry takes the change counts the geometries have
    // now, so it holds until one of them changes again.
    StoreComparison(first, second, HyxCompareResult(static_cast<HyxCompareGeometryOutcome>(record.outcomes[i])));
  }
}
