#pragma once
#include "HyxArcs.h"
#include "HyxKnotVectorInternal.h"
#include "HyxMathAxis.h"
#include "HyxMathFunctionGeneral.h"
#include "HyxQelStreamImpl.h"
#include <cstring>

struct HyxMathTransformation;

// The values of an object on their way into a stream or out of it. A kind names each of its values once, for both ways:
//
//   void HyxHelixQel::StoreValues(HyxStoredValues& values) {
//     values.Frame(_shape.frame);
//     values.Positive(_shape.radius);
//   }
//
// A value that is read replaces the former one, to the last bit. What an operation doesn't allow raises
// HyxTalvexInternalError::CorruptedContainer. Only what an evaluation relies on is refused, since a model may have
// changed its size after a creator has checked the object.
class HyxStoredValues {
public:
  enum Way { Write, Read };

  // Smaller lengths count as 0 where evaluations divide by them, or derivatives would grow beyond all numbers.
  static constexpr double LeastPositive = HyxKnotVectorInternal::LeastGap;

  HyxStoredValues(HyxQelStream& stream, Way way) : _stream(stream), _way(way) {}

  bool AreRead() const { return _way == Read; }
  HyxQelStream& GetStream() { return _stream; }
  // Raises when what has been read is damaged. On the way into a stream nothing is checked.
  void Require(bool isSound, const char* file = __builtin_FILE(), int line = __builtin_LINE()) const {
    if (AreRead() && !isSound) RaiseCorrupted(file, line);
  }

  void Byte(unsigned char& value) { AreRead() ? _stream.ReadUChar(value) : _stream.WriteUChar(value); }
  void Integer(short& value) { AreRead() ? _stream.ReadShort(value) : _stream.WriteShort(value); }
  void Integer(int& value) { AreRead() ? _stream.ReadLong(value) : _stream.WriteLong(value); }
  void Flag(bool& value);

  // Finite is what lies within HyxMathInfinite. A refused value leaves the former one.
  void Finite(double& value) { Bounded(value, HyxMathInfinite); }
  // A point, a vector or a direction.
  template <class Triple>
  requires requires(Triple value) { value.z; }
  void Finite(Triple& value, double bound = HyxMathInfinite) {
    if (!AreRead()) return _stream.WriteDouble(&value.x, 3);
    Triple read;
    _stream.ReadDouble(&read.x, 3);
    Require(IsWithin(read.x, bound) && IsWithin(read.y, bound) && IsWithin(read.z, bound));
    value = read;
  }
  void Finite(HyxMathTransformation&);
  void Finite(HyxParamData& position) {
    Finite(position.local);
    Integer(position.index);
  }
  // A radius, a scale or another length that evaluations divide by.
  void Positive(double& value) {
    Finite(value);
    Require(value >= LeastPositive);
  }
  // The ends of a range, in any order. The parameter of a helix grows beyond all lengths.
  void Ends(HyxRange& range) {
    Bounded(range.low, HyxMathInfinite * HyxMathInfinite);
    Bounded(range.high, HyxMathInfinite * HyxMathInfinite);
  }
  // A range may be a single parameter, but its ends are in order.
  void Range(HyxRange& range) {
    Ends(range);
    Require(range.low <= range.high);
  }
  void NonEmptyRange(HyxRange& range) {
    Range(range);
    Require(range.low < range.high);
  }

  // Directions are taken as they were stored: to scale them again could change the last bits. They must have the length
  // 1 and stand at right angles, but for rounding.
  void Direction(HyxMathVector&);
  void Frame(HyxMathPlane&);
  void Frame(HyxMathAxis&);

  // Makes room for a number of entries that was read, or follows from what was read. Each takes at least that many
  // bytes in the stream.
  template <class Vector> void Resize(Vector& entries, unsigned long long count, unsigned bytesEach) {
    if (!AreRead()) return;
    _stream.GetQelImpl().CheckCountInRecord(count, bytesEach);
    entries.resize(count);
  }
  // The numbers, after their count.
  void Finite(std::vector<double>&);

  // A function of one of the classes that can be streamed, held by a smart pointer. It is never null.
  template <class Pointer> void Function(Pointer& function, const HyxTolerance& tolerance) {
    AreRead() ? function.reset(ReadFunction(tolerance)) : WriteFunction(function.get());
  }

private:
  HyxMathFunctionX* ReadFunction(const HyxTolerance&);
  void WriteFunction(const HyxMathFunctionX*);
  static bool IsWithin(double value, double bound = HyxMathInfinite) { return std::abs(value) <= bound; }   // no NaN is
  void Bounded(double& value, double bound) {
    if (!AreRead()) return _stream.WriteDouble(value);
    double read;
    _stream.ReadDouble(read);
    Require(IsWithin(read, bound));
    value = read;
  }
  [[noreturn, gnu::cold]] static void RaiseCorrupted(const char* file, int line);

  HyxQelStream& _stream;
  const Way _way;
};

// Whether the two are the same bits. Unlike ==, this tells 0 from -0.
template <class Value> bool HyxIsSameToTheBit(const Value& a, const Value& b) {
  return std::memcmp(&a, &b, sizeof(Value)) == 0;
}
