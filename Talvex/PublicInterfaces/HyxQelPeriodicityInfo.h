#pragma once

class HyxCurve;
class HyxGeometry;
class HyxQelOutput;
class HyxSurface;

// What an operator has found out about the seam of a curve, or of one direction of a surface: that it is periodic, and
// how smoothly it joins.
class HyxQelPeriodicityInfo {
public:
  enum Kind : short { NotSpecified = 0, Numerically = 1 };
  static constexpr short UndefinedContinuity = -1;   // else 0, 1, 2... for C0, C1, C2...

  HyxQelPeriodicityInfo() = default;
  HyxQelPeriodicityInfo(short kind, short continuity)
      : _kind(kind), _continuity(kind == NotSpecified || continuity < 0 ? UndefinedContinuity : continuity) {}

  bool operator==(const HyxQelPeriodicityInfo&) const = default;
  void GetInfo(short& kind, short& continuity) const { kind = _kind, continuity = _continuity; }
  bool IsSpecified() const { return _kind != NotSpecified && _continuity >= 0; }
  void Dump(HyxQelOutput&) const;   // " Info=Numerically  Continuity=C1 ", without a line end

private:
  short _kind = NotSpecified, _continuity = UndefinedContinuity;
};

// Reads and writes these marks. NURBS and spline curves, in space or on a surface, carry one; a NURBS surface one for u
// and one for v. A mark changes no value of its geometry, and stays when that is defined anew. Nothing is raised here,
// and null geometry is allowed.
class HyxQelPeriodicityManager {
public:
  // False, and the default value, for geometry that carries no mark.
  static bool GetInfo(const HyxCurve*, HyxQelPeriodicityInfo&);
  static bool GetInfo(const HyxSurface*, bool inU, HyxQelPeriodicityInfo&);

  // These do nothing unless IsSetPeriodicityEnabled.
  static void SetInfo(HyxCurve*, const HyxQelPeriodicityInfo&);
  static void SetInfo(HyxSurface*, bool inU, const HyxQelPeriodicityInfo&);
  static void ResetInfo(HyxGeometry*);

  static bool HasInfo(const HyxGeometry*);   // one of its marks is specified
  static bool IsSetPeriodicityEnabled(const HyxGeometry*);
  static void Dump(const HyxGeometry*, HyxQelOutput&);   // nothing unless HasInfo
};
