#pragma once
#include "HyxQelVirtual.h"
#include <memory>

class HyxMathFunctionX;
class HyxMathFunctionXY;
class HyxMathStream;
class HyxTolerance;
class HyxMathFunctionRN;   // these two are names only: such pointers are null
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
constexpr int HyxMathMaxStreamedDegree = 100;   // of polynomials; others are neither written nor read

// What each function class of this library says about itself.
#define HyxMathDeclareFunction(Class, Family, kind)                                                                    \
  const char* IsA() const override { return #Class; }                                                                  \
  Family* Duplicate() const override { return new Class(*this); }                                                      \
  size_t GetStaticMemoryBytes() const override { return sizeof(Class); }                                               \
  int GetStreamKind() const override { return kind; }

// Root of all functions.
//
// Evaluation masks: 1 value, 2 first derivatives, 4 second derivatives, any sum. Null outputs are skipped.
//
// Functions are made of others. Classes ending in Del own the functions they are given, the others refer to them. A
// function that is owned already stays alive with everything that refers to it, so functions that share another one are
// deleted in any order.
//
// The functions of this library keep no evaluation state: several threads may evaluate one.
class HyxMathFunctionGeneral : public HyxQelVirtual, public std::enable_shared_from_this<HyxMathFunctionGeneral> {
public:
  virtual const char* IsA() const = 0;                  // class name
  virtual int IsAKindOf(const char* className) const;   // its own name, and HyxMathFunctionX or HyxMathFunctionXY
  virtual int IsATypeOf(int) const { return 0; }        // no class has a type number
  // Can it do all of this exactly? Beside the evaluation masks: 16 range of the value, 32 range of the first
  // derivatives, over an interval.
  virtual unsigned char IsOption(int mask) const { return !(mask & ~(1 | 2 | 4)); }
  // Answers and sets 1 when all of it can be written; the same for every version.
  virtual unsigned char IsStreamable(int, unsigned char& all) const {
    return all = GetStreamKind() != HyxMathNotStreamed;
  }

  // What is not streamable raises HyxMathInputError before anything is written, and so does damaged data when it is
  // read.
  static void Stream(HyxMathStream&, const HyxMathFunctionGeneral*, const char* label);   // null allowed
  // A new function, the caller's; null when null was written, and when an error is raised.
  static void UnStream(HyxMathStream&, HyxMathFunctionX*& out, const HyxTolerance&, const char* label);
  static void UnStream(HyxMathStream&, HyxMathFunctionXY*& out, const HyxTolerance&, const char* label);

protected:
  virtual int GetStreamKind() const { return HyxMathNotStreamed; }
  virtual void StreamData(HyxMathStream&) const {}   // what follows the kind

  // Functions inside of others: 64 levels are written and read, no more.
  class StreamLevel {
  public:
    StreamLevel() { ++_depth; }
    StreamLevel(const StreamLevel&) = delete;
    ~StreamLevel() { --_depth; }
    bool IsAllowed(int levelsInside = 0) const { return _depth + levelsInside <= 64; }

  private:
    static constinit thread_local int _depth;
  };

private:
  class Reader;
};
