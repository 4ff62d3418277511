/*
 * Remembers for an object which cleaning rules are to be skipped and which have failed, and
 * streams them as a count followed by six bytes for each rule. Questions go through ReadRule, and
 * a rule without an entry counts as neither skipped nor failed. GetRule adds the entry it doesn't
 * find.
 */
#include "HyxQelCleanerAttribute.h"
#include "HyxIQelObject.h"
#include "HyxQelStreamImpl.h"
#include <algorithm>

HyxDefineAttribute(HyxQelCleanerAttribute, HyxQelStreamAttribute, "HyxQelDefCleanerAttribute", 1)

namespace {

enum Flags : unsigned char {
  SkipFlag = 0x80,
  FailedFlags = 0x70   // a write sets all three, and a read takes any of them
};
// Four for the rule, one for the flags and a last one that is written as 0.
constexpr unsigned bytesPerRule = 6;

}

unsigned char HyxQelCleanerAttribute::IsRuleToSkip(HyxGeoClnIDs::RuleID rule) const {
  const RuleFlag* const flags = ReadRule(rule);
  return flags && flags->isToSkip;
}

unsigned char HyxQelCleanerAttribute::IsRuleStatusKO(HyxGeoClnIDs::RuleID rule) const {
  const RuleFlag* const flags = ReadRule(rule);
  return flags && flags->hasFailed;
}

// Of the four bytes of a rule, the highest comes first.
void HyxQelCleanerAttribute::Stream(HyxQelStream& stream) const {
  const HyxDumpComment comment(stream, "HyxQelCleanerAttribute");
  stream.WriteULong(static_cast<unsigned>(_rules.size()), "HyxQelCleanerAttribute::nb");
  for (const auto& [rule, isToSkip, hasFailed] : _rules) {
    const int flags = (isToSkip ? SkipFlag : 0) | (hasFailed ? FailedFlags : 0);
    // Rule 300, to be skipped but not failed, becomes 0, 0, 1, 44, 128, 0, as 300 is 256 + 44.
    const unsigned char bytes[bytesPerRule] = {0,
                                               0,
                                               static_cast<unsigned char>(rule >> 8),
                                               static_cast<unsigned char>(rule),
                                               static_cast<unsigned char>(flags),
                                               0};
    stream.WriteUChar(bytes, bytesPerRule, "HyxQelCleanerAttribute::enumID, flags");
  }
}

void HyxQelCleanerAttribute::UnStream(HyxQelStream& stream) {
  const HyxDumpComment comment(stream, "HyxQelCleanerAttribute");
  unsigned count;
  stream.ReadULong(count, "HyxQelCleanerAttribute::nb");
  // The count is checked before memory is reserved for it.
  CheckCount(stream, count, bytesPerRule);
  // The rules read are added to those already there.
  _rules.reserve(_rules.size() + count);
  for (; count > 0; --count) {
    unsigned char bytes[bytesPerRule];
    stream.ReadUChar(bytes, bytesPerRule, "HyxQelCleanerAttribute::enumID, flags");
    // The first two bytes and the last are ignored. 1 and 44 give 300 again.
    const auto rule = static_cast<unsigned short>(bytes[2] << 8 | bytes[3]);
    _rules.push_back({rule, (bytes[4] & SkipFlag) != 0, (bytes[4] & FailedFlags) != 0});
  }
}

const HyxQelCleanerAttribute::RuleFlag* HyxQelCleanerAttribute::ReadRule(HyxGeoClnIDs::RuleID rule) const {
  // Compares 16 bits, as stored. If a stream held a rule twice, the first entry counts.
  const auto found = std::ranges::find(_rules, static_cast<unsigned short>(rule), &RuleFlag::rule);
  return found == _rules.end() ? nullptr : &*found;
}

HyxQelCleanerAttribute::RuleFlag& HyxQelCleanerAttribute::GetRule(HyxGeoClnIDs::RuleID rule) {
  if (const RuleFlag* const known = ReadRule(rule)) return const_cast<RuleFlag&>(*known);
  // The reference is valid until another rule is added, which may move the entries.
  return _rules.emplace_back(RuleFlag{static_cast<unsigned short>(rule)});
}

HyxQelCleanerAttribute* HyxCreateCheckAttribute(HyxIQelObject* object) {
  if (!object) HyxQelnull();
  auto* const attribute = new HyxQelCleanerAttribute;
  // An attribute of this class that the object may already have isn't looked for.
  object->PutAttribute(attribute);
  return attribute;
}
