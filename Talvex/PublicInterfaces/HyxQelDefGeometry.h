#pragma once
#include "HyxQelVirtual.h"

class HyxCrvLimits;
class HyxIQelUnknown;
class HyxQelQueryManager;
class HyxQelStream;
class HyxSurLimits;

// Base of definitions: the objects that say what a procedural curve or surface is.
class HyxQelDefGeometry : public HyxQelVirtual {
public:
  static constexpr int FirstStreamVersion = 1002;   // that holds definitions

  HyxQelDefGeometry() = default;
  HyxQelDefGeometry(const HyxQelDefGeometry&) {}
  HyxQelDefGeometry& operator=(const HyxQelDefGeometry&) { return *this; }

  virtual void Stream(HyxQelStream&) = 0;   // its own values; the links are the geometry's
  virtual void UnStream(HyxQelStream&) = 0;
  virtual unsigned char IsStreamable(int version, unsigned char& mustStream) const = 0;

  // Whether it belongs to a geometry, which will delete it: a further creation refuses it with input error 0x20018.
  // Copying leaves this as it is.
  bool IsOwned() const { return _isOwned; }
  void SetOwned(bool isOwned) { _isOwned = isOwned; }   // for that geometry

private:
  bool _isOwned = false;
};

class HyxQelDefCurve : public HyxQelDefGeometry {
public:
  virtual void PropagateQuery(HyxIQelUnknown*, const HyxCrvLimits&, HyxQelQueryManager&) {}
};

class HyxQelDefSurface : public HyxQelDefGeometry {
public:
  virtual void PropagateQuery(HyxIQelUnknown*, const HyxSurLimits&, HyxQelQueryManager&) {}
};
