#pragma once
#include "HyxMathConstants.h"
#include "HyxQelVirtual.h"
#include <memory>

class HyxMathFunctionX;
class HyxMathFunctionXY;
class HyxMathStream;
class HyxTolerance;
// These two classes are defined nowhere: pointers to them are always null.
class HyxMathFunctionRN;
class HyxMathCurve;

// What stands in front of a function in a stream, and tells how to read it.
enum HyxMathStreamKind {
  HyxMathNotStreamed = 0,   // or a null function
  HyxMathStreamedLinearX = 1,
  HyxMathStreamedPolynomX = 2,
  HyxMathStreamedPiecewiseX = 3,
  HyxMathStreamedFractionX = 4,
  HyxMathStreamedCompositionX = 5,
  HyxMathStreamedCombinationX = 6,
  HyxMathStreamedPolynomXY = 11,
  HyxMathStreamedPiecewiseXY = 12,
  HyxMathStreamedFractionXY = 13,
  HyxMathStreamedScaleXY = 14,
  HyxMathStreamedCombinationXY = 15
};
// Polynomials of a higher degree are neither written nor read.
constexpr int HyxMathMaxStreamedDegree = 100;

// What each function class of this library says about itself.
#define HyxMathDeclareFunction(Class, Family, kind)                                                                    \
  const char* IsA() const override { return #Class; }                                                                  \
  Family* Duplicate() const override { return new Class(*this); }                                                      \
  size_t GetStaticMemoryBytes() const override { return sizeof(Class); }                                               \
  int GetStreamKind() const override { return kind; }

// The root of all functions. Functions belong to no container and are not counted: whoever gets a new one deletes it.
//
// A mask says what to evaluate. It is a sum of HyxMathMaskValue, HyxMathMaskFirst and HyxMathMaskSecond
// (HyxMathConstants.h). An output that is null is skipped.
//
// Functions are made of others. Classes whose name ends in Del own the functions they are given; the others only refer
// to them. A function that has an owner stays alive for as long as another function refers to it, so functions that
// share one can be deleted in any order.
//
// The functions of this library keep no state while they are evaluated, so several threads may evaluate the same one.
class HyxMathFunctionGeneral : public HyxQelVirtual, public std::enable_shared_from_this<HyxMathFunctionGeneral> {
public:
  // The name of the class.
  virtual const char* IsA() const = 0;
  // Answers 1 for the name of its own class, and for "HyxMathFunctionX" or "HyxMathFunctionXY", whichever it is.
  virtual int IsAKindOf(const char* className) const;
  // Always answers 0: no class has a type number.
  virtual int IsATypeOf(int) const { return 0; }
  // Answers 1 when the function can give all that the mask asks for. The mask may also hold HyxMathMaskValueRange,
  // HyxMathMaskFirstRange and HyxMathMaskSecondRange, which ask for ranges that are true and not estimated.
  virtual unsigned char IsOption(int mask) const { return !(mask & ~HyxMathMaskUpToSecond); }
  // Answers 1 when the function can be written with all that it is made of, and puts the answer into `all` too. The
  // version makes no difference.
  virtual unsigned char IsStreamable(int /*version*/, unsigned char& all) const {
    all = GetStreamKind() != HyxMathNotStreamed;
    return all;
  }

  // Writes a function, which may be null. One that is not streamable raises HyxMathInputError before anything is
  // written.
  static void Stream(HyxMathStream&, const HyxMathFunctionGeneral*, const char* label);
  // Both read a new function, which the caller deletes. `out` is null when null was written, and after an error.
  // Damaged data raises HyxMathInputError.
  static void UnStream(HyxMathStream&, HyxMathFunctionX*& out, const HyxTolerance&, const char* label);
  static void UnStream(HyxMathStream&, HyxMathFunctionXY*& out, const HyxTolerance&, const char* label);

protected:
  virtual int GetStreamKind() const { return HyxMathNotStreamed; }
  virtual void StreamData(HyxMathStream&) const {}   // what follows the kind

  // Counts how deep functions lie inside each other while they are written or read.
  class StreamLevel {
  public:
    StreamLevel() { ++_depth; }
    StreamLevel(const StreamLevel&) = delete;
    ~StreamLevel() { --_depth; }
    bool IsAllowed(int levelsInside = 0) const { return _depth + levelsInside <= MaxDepth; }

  private:
    static constexpr int MaxDepth = 64;
    static constinit thread_local int _depth;
  };

private:
  class Reader;
};
