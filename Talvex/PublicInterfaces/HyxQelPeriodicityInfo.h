#pragma once

class HyxCurve;
class HyxGeometry;
class HyxQelOutput;
class HyxQelStream;
class HyxSurface;

// A mark that tells what an operator has found out about the seam of a curve, or of one direction of a surface: that it
// is periodic, and how smoothly it joins.
class HyxQelPeriodicityInfo {
public:
  enum Kind : short {
    NotSpecified = 0,   // nothing is known
    Numerically = 1     // computation has shown that it is periodic
  };
  // A continuity is 0, 1, 2 and so on for C0, C1, C2, or this value when it is not known.
  static constexpr short UndefinedContinuity = -1;

  HyxQelPeriodicityInfo() = default;
  // The continuity becomes UndefinedContinuity if it is negative, or if the kind is NotSpecified.
  HyxQelPeriodicityInfo(short kind, short continuity)
      : _kind(kind), _continuity(kind == NotSpecified || continuity < 0 ? UndefinedContinuity : continuity) {}

  bool operator==(const HyxQelPeriodicityInfo&) const = default;
  void GetInfo(short& kind, short& continuity) const {
    kind = _kind;
    continuity = _continuity;
  }
  // Whether the mark has both a kind and a continuity.
  bool IsSpecified() const { return _kind != NotSpecified && _continuity >= 0; }

  // The record of a mark is a single number. One that stands for no mark raises HyxMathStreamError::InvalidValue.
  // Writing a kind that isn't named above is fatal.
  void Stream(HyxQelStream&) const;
  void UnStream(HyxQelStream&);
  // Reads a mark that a compact record holds as a flag and a continuity.
  void UnStreamCompact(unsigned char isSpecified, short continuity) {
    *this = {isSpecified ? Numerically : NotSpecified, continuity};
  }

  // Writes a text such as " Info=Numerically  Continuity=C1 ", without a line end.
  void Dump(HyxQelOutput&) const;

private:
  short _kind = NotSpecified, _continuity = UndefinedContinuity;
};

// Reads and writes the periodicity marks of geometry. A NURBS curve or a spline, in space or on a surface, carries one
// mark. A NURBS surface carries one for u and one for v, and `inU` chooses between them. A mark changes no value of its
// geometry, and stays when that gets a new definition. Nothing is raised here, and the geometry may be null.
class HyxQelPeriodicityManager {
public:
  // GetInfo answers whether the geometry carries a mark, specified or not. If it doesn't, the mark is set to its
  // default.
  static bool GetInfo(const HyxCurve*, HyxQelPeriodicityInfo&);
  static bool GetInfo(const HyxSurface*, bool inU, HyxQelPeriodicityInfo&);

  // SetInfo replaces a mark, and ResetInfo sets all marks of the geometry to the default. They do nothing for geometry
  // that IsSetPeriodicityEnabled denies.
  static void SetInfo(HyxCurve*, const HyxQelPeriodicityInfo&);
  static void SetInfo(HyxSurface*, bool inU, const HyxQelPeriodicityInfo&);
  static void ResetInfo(HyxGeometry*);

  // Whether at least one mark of the geometry is specified.
  static bool HasInfo(const HyxGeometry*);
  // Whether the geometry is an object of a factory, and of a kind that carries marks.
  static bool IsSetPeriodicityEnabled(const HyxGeometry*);
  // Writes the marks as text, or nothing if none is specified.
  static void Dump(const HyxGeometry*, HyxQelOutput&);
};
