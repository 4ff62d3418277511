#pragma once
#include "HyxQelStreamVersion.h"
#include "HyxQelVirtual.h"
#include <functional>
#include <span>

class HyxCrvLimits;
class HyxIQelUnknown;
class HyxQelQueryManager;
class HyxQelStream;
class HyxSurLimits;

// Base of definitions: the objects that say how a procedural curve or surface is computed. A client derives from
// HyxProcCurveDef, HyxProcSurfaceDef or HyxSpecSurfaceDef.
class HyxQelDefGeometry : public HyxQelVirtual {
public:
  // The first stream version that can hold definitions.
  static constexpr int FirstStreamVersion = HyxQelStreamVersion::WithDefinitions;

  HyxQelDefGeometry() = default;
  HyxQelDefGeometry(const HyxQelDefGeometry&) {}
  HyxQelDefGeometry& operator=(const HyxQelDefGeometry&) { return *this; }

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

  // Whether the definition belongs to a geometry, which will delete it. A further creation refuses such a definition
  // with HyxTalvexInputError::InvalidInputObjectCannotBelongToSeveralObjects. A new copy has no owner, and assigning to
  // a definition doesn't change whether it has one.
  bool IsOwned() const { return _isOwned; }
  // Only the geometry that takes the definition over calls this.
  void SetOwned(bool isOwned) { _isOwned = isOwned; }

private:
  bool _isOwned = false;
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
