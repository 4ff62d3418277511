#include "HyxQelVersionDefinition.h"
#include "HyxQelStreamVersion.h"
#include "HyxTalvexError.h"
#include <map>

namespace {

struct ObjectType {
  const HyxQelVersionDefinition* firstVersion = nullptr;   // null until the type is registered
  HyxQelVersionDefinition::Creator creator = nullptr;
};
constinit ObjectType objectTypes[HyxQelVersionDefinition::LastType + 1];

bool IsInRange(short type) { return type >= 1 && type <= HyxQelVersionDefinition::LastType; }

std::vector<int> AvailableNumbers() {
  std::vector<int> numbers(HyxQelStreamVersionsAvailable(0, nullptr));
  HyxQelStreamVersionsAvailable(static_cast<int>(numbers.size()), numbers.data());
  return numbers;
}

}

HyxQelVersionDefinition* HyxQelVersionDefinition::CreateIfNecessary(int number) {
  static const auto& definitions = *[] {
    auto* const all = new std::map<int, HyxQelVersionDefinition*>;
    for (const int available : AvailableNumbers()) all->emplace(available, new HyxQelVersionDefinition(available));
    return all;
  }();
  const auto found = definitions.find(number);
  return found == definitions.end() ? nullptr : found->second;
}

const HyxQelVersionDefinition* HyxQelVersionDefinition::GetCurrent() {
  static const HyxQelVersionDefinition* const current = QueryVersionDefinition(HyxQelStreamVersionOfHyxPartSaved());
  return current;
}

int HyxQelVersionDefinition::IsARegisteredType(short type) const {
  if (!IsInRange(type)) return 0;
  const ObjectType& known = objectTypes[type];
  if (!known.firstVersion) HyxQelStreamBind(type);
  return known.firstVersion && known.firstVersion->_number <= _number;
}

int HyxQelVersionDefinition::GetConstructor(short type, Creator& creator) const {
  const int exists = IsARegisteredType(type);
  creator = exists ? objectTypes[type].creator : nullptr;
  return exists;
}

template <class Function>
int HyxQelVersionDefinition::GetFunction(short type, Function (HyxQelTypeMigration::*get)() const,
                                         Function& function) const {
  const int exists = IsARegisteredType(type);
  const HyxQelTypeMigration* const migration = exists && !_migrations.empty() ? _migrations[type] : nullptr;
  function = migration ? (migration->*get)() : nullptr;
  return exists;
}

int HyxQelVersionDefinition::GetStreaming(short type, StreamFct& write) const {
  return GetFunction(type, &HyxQelTypeMigration::GetStreamFct, write);
}
int HyxQelVersionDefinition::GetCorrection(short type, Correction& correct) const {
  return GetFunction(type, &HyxQelTypeMigration::GetCorrection, correct);
}

int HyxQelVersionDefinition::GetUnstreaming(short type, UnstreamFct& read, int& needsCorrection) const {
  Correction correct;
  GetCorrection(type, correct);
  needsCorrection = correct != nullptr;
  return GetFunction(type, &HyxQelTypeMigration::GetUnstreamFct, read);
}

int HyxQelVersionDefinition::RegisterType(short type) {
  if (IsInRange(type) && !objectTypes[type].firstVersion) objectTypes[type].firstVersion = this;
  if (!IsARegisteredType(type)) HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnknownObjectType, type);
  return 1;
}

int HyxQelVersionDefinition::RegisterConstructor(short type, Creator creator) {
  RegisterType(type);
  if (objectTypes[type].creator) HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnknownObjectType, type);
  objectTypes[type].creator = creator;
  return 1;
}

HyxQelTypeMigration& HyxQelVersionDefinition::RequireMigration(short type) {
  RegisterType(type);
  _migrations.resize(LastType + 1);
  if (!_migrations[type]) _migrations[type] = new HyxQelTypeMigration(type);
  return *_migrations[type];
}

int HyxQelVersionDefinition::RegisterStreaming(short type, StreamFct write) {
  RequireMigration(type).SetStreamFct(write);
  return 1;
}

int HyxQelVersionDefinition::RegisterUnstreaming(short type, UnstreamFct read) {
  RequireMigration(type).SetUnstreamFct(read);
  return 1;
}

int HyxQelVersionDefinition::RegisterCorrection(short type, Correction correct) {
  RequireMigration(type).SetCorrection(correct);
  return 1;
}
