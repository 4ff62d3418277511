// The text forms of limits and records, the reports of their changes, and the order of records.
#include "HyxDebuggerHooks.h"
#include "HyxQelLimOfParm.h"
#include "HyxQelName.h"
#include "HyxSettings.h"
#include "HyxVunGeoAtExitQel.h"
#include <cstdint>
#include <cstring>
#include <iomanip>
#include <sstream>

namespace {

// Beyond these sizes, a value is not written as a number.
constexpr double largestNumber = HyxHardTol(900000.0);
constexpr double smallestNumber = HyxHardTol(0.001);

constexpr size_t longestTagList = 1024;   // a longer setting is ignored

// Values too large or too small to read as numbers are written as words with their sign. Exact
// zero is tested before the small values, so it gets a word of its own.
void WritePosition(std::ostream& stream, const HyxParamData& position) {
  stream << HyxUnicodeString::Format("%3d/", position.index).CastToCharPtr();
  const double size = std::abs(position.local);
  if (size > largestNumber) stream << (position.local > 0 ? " +INF " : " -INF ");
  else if (size == 0) stream << "   NUL     ";
  else if (size < smallestNumber) stream << (position.local > 0 ? "  +eps     " : "  -eps     ");
  else stream << HyxUnicodeString::Format(size >= 1 ? "%-9.5f" : " %8.7f", position.local).CastToCharPtr();
}

// Writes the ends that are asked for. `write` takes the end that it is to write.
template <class Write> void WriteEnds(std::ostream& stream, short ends, const char* arrow, Write write) {
  using enum HyxQelLimOfParm::DumpedEnds;
  // Brackets and arrow appear only when both ends are written. A value of `ends` that is none of
  // the three writes nothing.
  if (ends == BothEnds) {
    stream << "[ ";
    write(LowEnd);
    stream << arrow;
    write(HighEnd);
    stream << " ]";
  } else if (ends == LowEnd || ends == HighEnd) {
    write(ends);
  }
}

// A record without an object has tag 0 and thus sorts before tagged ones of equal key.
unsigned TagOf(const HyxQelLimOfParm& record) {
  return record.GetObject() ? record.GetObject()->GetPersistentTag() : 0;
}

// Equal keys are ordered by persistent tag, which keeps the order independent of addresses. Two
// records of level 3 with tags 12 and 7 compare as (3,12) and (3,7), which gives 1.
template <class Key> int Order(const HyxQelLimOfParm* a, const HyxQelLimOfParm* b, Key key) {
  const auto rank = [&](const HyxQelLimOfParm& record) { return std::pair(key(record), TagOf(record)); };
  const auto order = rank(HyxRequired(a)) <=> rank(HyxRequired(b));
  return order < 0 ? -1 : order > 0;
}

}

void HyxQelLimOfParm::Dump(const HyxCrvLimits& limits, std::ostream& stream, short ends) {
  if (limits.IsEmpty()) {
    stream << "Empty";
    return;
  }
  if (!IsOnGeometry(limits)) stream << "NoRef.";
  const HyxParamData low{limits.GetLowLocalParam(), limits.GetLowArcNumber()};
  const HyxParamData high{limits.GetHighLocalParam(), limits.GetHighArcNumber()};
  // A single position is written once, whatever ends were asked for.
  if (low == high) stream << ".(" << std::setw(3) << low.index << '@' << std::setw(6) << low.local << ')';
  else WriteEnds(stream, ends, " -> ", [&](short end) { WritePosition(stream, end == LowEnd ? low : high); });
}

void HyxQelLimOfParm::Dump(const HyxSurLimits& limits, std::ostream& stream, short ends) {
  if (limits.IsEmpty()) {
    stream << "Empty";
    return;
  }
  const bool isOnGeometry = IsOnGeometry(limits);
  if (!isOnGeometry) stream << "NoRef.";
  HyxMathPoint2D low, high;
  limits.GetExtremities(low.x, low.y, high.x, high.y);
  HyxSurParam localLow, localHigh;
  // Local positions need a reference. Without one they stay unset, and writeCorner falls back on
  // the global values.
  if (isOnGeometry) limits.GetExtremities(localLow, localHigh);

  const auto writeCorner = [&](short end) {
    const HyxMathPoint2D& global = end == LowEnd ? low : high;
    const HyxSurParam& local = end == LowEnd ? localLow : localHigh;
    stream << '(';
    if (isOnGeometry) {
      WritePosition(stream, local.GetParamDataU());
      stream << " ; ";
      WritePosition(stream, local.GetParamDataV());
    } else {
      stream << global.x << " ; " << global.y;
    }
    stream << ')';
  };
  // Both directions must have shrunk to a point. A range that is flat in one direction only is
  // still written with two corners.
  if (low.x == high.x && low.y == high.y) {
    stream << '.';
    writeCorner(LowEnd);
  } else {
    WriteEnds(stream, ends, "  ->  ", writeCorner);
  }
}

void HyxQelLimOfParm::Dump(HyxQelOutput& output) const { HyxQelName(_object, output); }

template <class Geometry, class Limits>
void HyxQelLimOfParmOfGeometry<Geometry, Limits>::Dump(HyxQelOutput& output) const {
  HyxQelLimOfParm::Dump(output);
  output << (GetType() == CurveType ? " CrvLimits=" : " SurLimits=");
  Dump(_limits, output, BothEnds);
  output << " MaxLimits=";
  Dump(GetMaxLimits(), output, BothEnds);
}

template void HyxQelLimOfParmOfGeometry<HyxCurve, HyxCrvLimits>::Dump(HyxQelOutput&) const;
template void HyxQelLimOfParmOfGeometry<HyxSurface, HyxSurLimits>::Dump(HyxQelOutput&) const;

unsigned char HyxQelLimOfParm::_Initialised = 0;
// Null while no tags are followed. Otherwise it maps each followed tag to the number of its next
// report.
std::map<unsigned, int>* HyxQelLimOfParm::_HyxQelLimTag = nullptr;

void HyxQelLimOfParm::Initialise() {
  if (_Initialised) return;
  // Set before the setting is read, so a missing or overlong setting is not looked at again by
  // later constructors.
  _Initialised = 1;
  const char* const setting = HyxSettings::Get().HyxQelLimTag;
  if (!setting || std::strlen(setting) > longestTagList) return;

  HyxVunGeoAtExitQel::InitForExit();
  // Lives until CleanSessionAtExit deletes it.
  _HyxQelLimTag = new std::map<unsigned, int>;
  std::istringstream list(setting);
  // The setting "12,40" follows tags 12 and 40, both starting at number 1. A repeated tag changes
  // nothing, and text that is not a number becomes tag 0.
  for (std::string tag; std::getline(list, tag, ',');) _HyxQelLimTag->emplace(std::atoi(tag.c_str()), 1);
}

unsigned char HyxQelLimOfParm::HyxQelLimTag(const HyxIQelObject* object) {
  return _HyxQelLimTag && object && _HyxQelLimTag->count(object->GetPersistentTag());
}

// Returns the number before raising it, so the reports on a listed tag are numbered 1, 2, 3 and so
// on. Without a list the result is 0 and hyxvdko is not called.
int HyxQelLimOfParm::hyxqellimtag(unsigned tag) {
  if (!_HyxQelLimTag) return 0;
  hyxvdko();
  return (*_HyxQelLimTag)[tag]++;
}

// Resetting the pointer makes HyxQelLimTag answer no from here on. _Initialised stays set, so the
// list is not built again.
void HyxQelLimOfParm::CleanSessionAtExit() {
  delete _HyxQelLimTag;
  _HyxQelLimTag = nullptr;
}

template <class Limits>
void HyxQelLimOfParm::HyxQelLimTag_ChangeLimits(const HyxIQelObject* user, const Limits& former,
                                                const Limits& changed) const {
  const int number = hyxqellimtag(TagOf(*this));
  HyxQelOutput& output = HyxQelOutput::GetYbo().IsActive() ? HyxQelOutput::GetYbo() : HyxQelOutput::GetOut();
  output << "\nHyxQelLimTag[ ";
  HyxQelName(_object, output) << " # " << number << " ]  <- ";
  if (user) HyxQelName(user, output);
  output << "\n";
  // The first real limits are reported as new even when they equal the dummy ones. This works
  // because ChangeLimits clears the flag only after the report.
  if (_hasDummyLimits || changed != former) {
    output << " NEW LIMITS = ";
    Dump(changed, output, BothEnds);
    output << "   ";
    HyxQelName(_object, output);
  } else {
    output << " NO CHANGE";
  }
  output << "\n";
}

template void HyxQelLimOfParm::HyxQelLimTag_ChangeLimits(const HyxIQelObject*, const HyxCrvLimits&,
                                                         const HyxCrvLimits&) const;
template void HyxQelLimOfParm::HyxQelLimTag_ChangeLimits(const HyxIQelObject*, const HyxSurLimits&,
                                                         const HyxSurLimits&) const;

// Hashes the address of the object, not of the record, so records that CompareHyxQelLimOfParm
// finds equal share a key. The shift drops low bits that alignment tends to leave the same.
unsigned HashKeyHyxQelLimOfParm(HyxQelLimOfParm* record) {
  return static_cast<unsigned>(reinterpret_cast<uintptr_t>(HyxRequired(record).GetObject()) >> 2);
}

// Tells only same (0) from different (1). It gives no order and cannot serve for sorting.
int CompareHyxQelLimOfParm(HyxQelLimOfParm* a, HyxQelLimOfParm* b) {
  return HyxRequired(a).GetObject() != HyxRequired(b).GetObject();
}

int HyxQelLimOfParmSortByLevel(const HyxQelLimOfParm* a, const HyxQelLimOfParm* b) {
  return Order(a, b, [](const HyxQelLimOfParm& record) { return record.GetLevel(); });
}

// The tag is both key and tie-break here, so equal tags give 0.
int HyxQelLimOfParmSortByTag(const HyxQelLimOfParm* a, const HyxQelLimOfParm* b) { return Order(a, b, TagOf); }

int HyxQelLimOfParmSortByType(const HyxQelLimOfParm* a, const HyxQelLimOfParm* b) {
  return Order(a, b, [](const HyxQelLimOfParm& record) { return record.GetType(); });
}
