/*
 * Keeps one definition for each available stream version and tells which object types exist in
 * that version and which functions create, write, read and correct them. The table of types is
 * shared by all versions and records which one registered a type first, while the stream functions
 * belong to the migrations of a single version. Queries bind a type on demand and then compare
 * version numbers. Each registration passes through RegisterType before it stores its function.
 */
#include "HyxQelVersionDefinition.h"
#include "HyxGetEnv.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelVersions.h"
#include "HyxSettings.h"
#include "HyxTalvexError.h"
#include "HyxTime.h"
#include <cctype>
#include <map>
#include <ranges>

namespace {

struct ObjectType {
  const HyxQelVersionDefinition* firstVersion = nullptr;   // null until the type is registered
  HyxQelVersionDefinition::Creator creator = nullptr;
};
// Indexed by the type number itself, so slot 0 stays unused. Being constinit, the table is ready
// before any dynamic initialisation, and types registered during that are kept.
constinit ObjectType objectTypes[HyxQelVersionDefinition::LastType + 1];

bool IsInRange(short type) { return type >= 1 && type <= HyxQelVersionDefinition::LastType; }

struct Version {
  int number;
  double rank;
  const char* label;
};
#define HYX_STREAM_VERSION_ROW(number, Class, rank, label) {number, rank, label},
constexpr Version versions[] = {HYX_STREAM_VERSIONS(HYX_STREAM_VERSION_ROW)};

constexpr int prototypeVersion = 1720;
constexpr const char* prototypeEnd = " prototype";
constexpr size_t longestLabel = 94;

// Under this value of QelVersionUnofficialAuthorized, the setting HyxQelVersion names the version that gets an
// unofficial label: by the first characters of the official one.
constexpr const char* unofficialStart = "HyxBackYbo";
constexpr size_t namingCharacters = 8;

std::string UserAndDay() {
  char user[256] = "";
  HyxGetLoginName(user, sizeof user);
  std::string text(user);
  std::ranges::transform(text, text.begin(), [](unsigned char c) { return static_cast<char>(std::tolower(c)); });
  return text + HyxTime::GetCurrentLocalTime().ConvertToString("%Y_Week%W_%d").CastToCharPtr() + " #1";
}

std::string LabelOf(const Version& version) {
  const HyxSettings& settings = HyxSettings::Get();
  const std::string official(version.label);
  const std::string start = settings.QelVersionUnofficialAuthorized ? settings.QelVersionUnofficialAuthorized : "";
  if (version.number == prototypeVersion) {
    const std::string prefix = settings.QelVersionUnofficialAuthorized ? start : UserAndDay();
    // The prefix gives way, not the official label: one of 20 characters leaves room for 74 of the
    // prefix, which keeps the whole within 94.
    return prefix.substr(0, longestLabel - official.size()) + official;
  }
  const bool isUnofficial = start == unofficialStart && settings.HyxQelVersion &&
                            official.substr(0, namingCharacters) == settings.HyxQelVersion;
  return isUnofficial ? start + settings.HyxQelVersion + prototypeEnd : official;
}

bool IsAvailable(const Version& version) { return HyxQelStreamVersionNative_itoa(version.number) != 0; }

}

struct HyxQelVersionDefinition::Registry {
  Registry() {
    for (const Version& version : versions | std::views::filter(IsAvailable)) {
      auto* const definition = new HyxQelVersionDefinition(version.number, version.rank, LabelOf(version));
      byNumber.emplace(version.number, definition);
      // The key only views the label of the definition, so that label must neither change nor go
      // away while the registry exists. Where two versions share a label, emplace keeps the first.
      byLabel.emplace(definition->_label, definition);
    }
  }

  std::map<int, HyxQelVersionDefinition*> byNumber;
  std::map<std::string_view, const HyxQelVersionDefinition*> byLabel;
};

const HyxQelVersionDefinition::Registry& HyxQelVersionDefinition::GetRegistry() {
  // Never deleted, so definitions handed out stay valid even while other static objects are
  // destroyed at exit.
  static const Registry& registry = *new Registry;
  return registry;
}

// Makes no single definition: the first access to the registry builds them all, and a number that
// is not among them gives null.
HyxQelVersionDefinition* HyxQelVersionDefinition::CreateIfNecessary(int number) {
  const auto& definitions = GetRegistry().byNumber;
  const auto found = definitions.find(number);
  return found == definitions.end() ? nullptr : found->second;
}

const HyxQelVersionDefinition* HyxQelVersionDefinition::QueryVersionDefinition(const char* label) {
  const auto& definitions = GetRegistry().byLabel;
  const auto found = definitions.find(label ? label : "");
  return found == definitions.end() ? nullptr : found->second;
}

const HyxQelVersionDefinition* HyxQelVersionDefinition::GetCurrent() {
  static const HyxQelVersionDefinition* const current = QueryVersionDefinition(HyxQelStreamVersionOfHyxPartSaved());
  return current;
}

int HyxQelVersionDefinition::IsARegisteredType(short type) const {
  if (!IsInRange(type)) return 0;
  const ObjectType& known = objectTypes[type];
  // If binding registers the type, the next line sees it, because `known` is a reference into the
  // table. A type first registered by version 5 exists in 5 and 7 but not in 4.
  if (!known.firstVersion) HyxQelStreamBind(type);
  return known.firstVersion && known.firstVersion->_number <= _number;
}

int HyxQelVersionDefinition::GetConstructor(short type, Creator& creator) const {
  const int exists = IsARegisteredType(type);
  creator = exists ? objectTypes[type].creator : nullptr;
  return exists;
}

// Existence and function are separate answers: 1 with a null function means that the type exists
// but this version holds no such function for it. `_migrations` is empty until the first
// RequireMigration and must not be indexed before.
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
  // Entering the version first keeps the check below from calling HyxQelStreamBind in the middle
  // of a registration. Older versions have to register a type first: once 7 is recorded, a
  // registration by 5 raises the error.
  if (IsInRange(type) && !objectTypes[type].firstVersion) objectTypes[type].firstVersion = this;
  if (!IsARegisteredType(type)) HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnknownObjectType, type);
  return 1;
}

int HyxQelVersionDefinition::RegisterConstructor(short type, Creator creator) {
  RegisterType(type);
  if (objectTypes[type].creator)
    HyxTalvexInternalError::Raise({HyxTalvexInternalError::UnknownObjectType, "GeoObIntTypeTwice"}, type);
  objectTypes[type].creator = creator;
  return 1;
}

HyxQelTypeMigration& HyxQelVersionDefinition::RequireMigration(short type) {
  RegisterType(type);
  // Changes nothing after the first time. The references returned lead to the migrations
  // themselves, not into the vector.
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
