#pragma once
#include "HyxOwnedPart.h"
#include "HyxQelStreamVersion.h"
#include <functional>
#include <span>

class HyxCrvLimits;
class HyxIQelUnknown;
class HyxQelQueryManager;
class HyxQelStream;
class HyxSurLimits;

// Base of definitions: the objects that say how a procedural curve or surface is computed. A client derives from
// HyxProcCurveDef, HyxProcSurfaceDef or HyxSpecSurfaceDef.
//
// A definition belongs to the geometry that was made of it (IsOwned). A further creation refuses it with
// HyxTalvexInputError::InvalidInputObjectCannotBelongToSeveralObjects.
class HyxQelDefGeometry : public HyxOwnedPart {
public:
  // The first stream version that can hold definitions.
  static constexpr int FirstStreamVersion = HyxQelStreamVersion::WithDefinitions;

  // Stream writes the values of the definition, and UnStream reads them. The geometry that the definition refers to is
  // not among them: that is for the owner to write and read, as its links.
  virtual void Stream(HyxQelStream&) = 0;
  virtual void UnStream(HyxQelStream&) = 0;
  // Whether a stream of that version can hold the definition. The definitions of this library set `mustStream` to the
  // same answer.
  virtual unsigned char IsStreamable(int version, unsigned char& mustStream) const = 0;

  // Names the numbers that define it, one kind of them after the other. No geometry is made of a definition with a
  // number that isn't finite: the creator raises HyxTalvexInputError::InvalidInputValueBeetweenR with its name. The
  // default names none.
  using ValueAction = std::function<void(const char* name, std::span<const double>)>;
  virtual void ForEachValue(const ValueAction&) const {}
  // Names those of them that a stream of that version holds. By default that is all.
  virtual void ForEachStoredValue(int /*version*/, const ValueAction& action) const { ForEachValue(action); }
};

// Base of the definitions of curves. A curve hands PropagateQuery on to its definition, which by default does nothing.
class HyxQelDefCurve : public HyxQelDefGeometry {
public:
  virtual void PropagateQuery(HyxIQelUnknown*, const HyxCrvLimits&, HyxQelQueryManager&) {}
};

// Base of the definitions of surfaces. A surface hands PropagateQuery on to its definition, which by default does
// nothing.
class HyxQelDefSurface : public HyxQelDefGeometry {
public:
  virtual void PropagateQuery(HyxIQelUnknown*, const HyxSurLimits&, HyxQelQueryManager&) {}
};
