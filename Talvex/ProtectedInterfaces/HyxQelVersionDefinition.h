#pragma once
#include "HyxQelTypeMigration.h"
#include "HyxStreamedType.h"
#include <string>
#include <vector>

class HyxBaseUnknown;
class HyxQelContainer;

// One version of the stream layout (HyxQelStreamVersion.h), and what it knows of each object type. Definitions last as
// long as the process. HyxQelVersions.h lists them.
//
//   auto* oldest = HyxQelVersionDefinition::CreateIfNecessary(HyxQelVersionDefinition::Oldest);
//   oldest->RegisterConstructor(HyxStreamedType::CartesianPoint, CreateEmptyPoint);
//
// While a library registers its types, no other thread may use any definition.
class HyxQelVersionDefinition {
public:
  using Creator = HyxBaseUnknown* (*)(HyxQelContainer*);   // answers the interface of a new, empty object
  using StreamFct = HyxQelTypeMigration::StreamFct;
  using UnstreamFct = HyxQelTypeMigration::UnstreamFct;
  using Correction = HyxQelTypeMigration::Correction;
  static constexpr int Oldest = 1000;
  static constexpr short LastType = HyxStreamedType::Last;   // types count from 1

  HyxQelVersionDefinition(const HyxQelVersionDefinition&) = delete;
  HyxQelVersionDefinition& operator=(const HyxQelVersionDefinition&) = delete;

  // CreateIfNecessary and QueryVersionDefinition answer null if there is no version of that number or label. The label
  // may be null.
  static HyxQelVersionDefinition* CreateIfNecessary(int number);
  static const HyxQelVersionDefinition* QueryVersionDefinition(int number) { return CreateIfNecessary(number); }
  static const HyxQelVersionDefinition* QueryVersionDefinition(const char* label);
  static const HyxQelVersionDefinition* GetCurrent();   // the one that is written by default
  // Answers the version of part documents.
  static const HyxQelVersionDefinition* GetHyxPartStreamVersion() { return GetCurrent(); }

  int GetVersionNumber() const { return _number; }
  // Answers the label that names the version in the header of a stream. It has at most 94 characters. That of the
  // version 1720 begins with the user and the day, unless the setting QelVersionUnofficialAuthorized gives its start.
  const char* GetIdentifier() const { return _label.c_str(); }
  // Answers a rank that only grows from version to version. This library doesn't use it.
  double GetInferie_HyxMlcDataVersion() const { return _rank; }
  int IsCurrent() const { return this == GetCurrent(); }

  // Each of these five answers whether the type exists in this version. The function that it gives is null if none is
  // registered. For a type that nobody has registered, the library of object types is loaded first.
  int IsARegisteredType(short type) const;
  int GetConstructor(short type, Creator&) const;
  int GetStreaming(short type, StreamFct&) const;
  int GetUnstreaming(short type, UnstreamFct&, int& needsCorrection) const;
  int GetCorrection(short type, Correction&) const;

  // A type exists from the version that registers it first, and has one creator for all versions. Its other functions
  // hold for this version only. These five always answer 1. They raise HyxTalvexInternalError::UnknownObjectType for a
  // type out of range, for one that a newer version has registered first, and for a second creator.
  int RegisterType(short type);
  int RegisterConstructor(short type, Creator);
  int RegisterStreaming(short type, StreamFct);
  int RegisterUnstreaming(short type, UnstreamFct);
  int RegisterCorrection(short type, Correction);

private:
  struct Registry;
  static const Registry& GetRegistry();
  HyxQelVersionDefinition(int number, double rank, std::string label)
      : _number(number), _rank(rank), _label(std::move(label)) {}

  template <class Function> int GetFunction(short type, Function (HyxQelTypeMigration::*)() const, Function&) const;
  HyxQelTypeMigration& RequireMigration(short type);

  int _number;
  double _rank;
  std::string _label;
  std::vector<HyxQelTypeMigration*> _migrations;   // indexed by type; empty until the first migration is registered
};
