#pragma once
#include "HyxQelTypeMigration.h"
#include <vector>

class HyxBaseUnknown;
class HyxQelContainer;

// One version of the stream layout (HyxQelStreamVersion.h), and what it knows of each object type. Definitions last as
// long as the process.
//
//   HyxQelVersionDefinition::CreateIfNecessary(HyxQelVersionDefinition::Oldest)->RegisterConstructor(10,
//   CreateEmptyPoint);
//
// While a library registers its types, no other thread may be here.
class HyxQelVersionDefinition {
public:
  using Creator = HyxBaseUnknown* (*)(HyxQelContainer*);   // answers the interface of a new, empty object
  using StreamFct = HyxQelTypeMigration::StreamFct;
  using UnstreamFct = HyxQelTypeMigration::UnstreamFct;
  using Correction = HyxQelTypeMigration::Correction;
  static constexpr int Oldest = 1000;
  static constexpr short LastType = 901;   // types count from 1

  HyxQelVersionDefinition(const HyxQelVersionDefinition&) = delete;
  HyxQelVersionDefinition& operator=(const HyxQelVersionDefinition&) = delete;

  // Null when there is no such version.
  static HyxQelVersionDefinition* CreateIfNecessary(int number);
  static const HyxQelVersionDefinition* QueryVersionDefinition(int number) { return CreateIfNecessary(number); }
  static const HyxQelVersionDefinition* GetCurrent();   // the one that is written by default

  int GetVersionNumber() const { return _number; }
  int IsCurrent() const { return this == GetCurrent(); }

  // Each answers whether the type exists in this version; the function is null when none is registered. For a type that
  // nobody has registered, the library of object types is loaded first.
  int IsARegisteredType(short type) const;
  int GetConstructor(short type, Creator&) const;
  int GetStreaming(short type, StreamFct&) const;
  int GetUnstreaming(short type, UnstreamFct&, int& needsCorrection) const;
  int GetCorrection(short type, Correction&) const;

  // A type exists from the version that registers it first, and has one creator for all of them; the other functions
  // hold for this version only. A type out of range, one that a newer version has registered first, a second creator:
  // internal error UnknownObjectType. They answer 1.
  int RegisterType(short type);
  int RegisterConstructor(short type, Creator);
  int RegisterStreaming(short type, StreamFct);
  int RegisterUnstreaming(short type, UnstreamFct);
  int RegisterCorrection(short type, Correction);

private:
  explicit HyxQelVersionDefinition(int number) : _number(number) {}

  template <class Function> int GetFunction(short type, Function (HyxQelTypeMigration::*)() const, Function&) const;
  HyxQelTypeMigration& RequireMigration(short type);

  int _number;
  std::vector<HyxQelTypeMigration*> _migrations;   // by type; empty until it has one
};
