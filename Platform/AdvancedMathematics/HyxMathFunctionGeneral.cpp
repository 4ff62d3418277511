/*
 * Writes functions of one or two variables to a stream as a kind and its data, and builds them
 * again from there. UnStream hands the stream to a Reader, whose Read takes the kind and lets
 * Create choose the class. A function made of others gets them through ReadParts, which comes back
 * to Read, so the reading follows the nesting of the data. Create must take the numbers in the
 * order in which StreamData wrote them.
 */
#include "HyxMathFunctionGeneral.h"
#include "HyxMathAxis.h"
#include "HyxMathCombinationX.h"
#include "HyxMathPolynomX.h"
#include "HyxMathPolynomXY.h"
#include "HyxMathStream.h"
#include <cstring>

// Each thread counts its own nesting, so functions read at the same time in several threads don't
// add up.
constinit thread_local int HyxMathFunctionGeneral::StreamLevel::_depth = 0;

int HyxMathFunctionGeneral::IsAKindOf(const char* className) const {
  return className && !std::strcmp(className, IsA());
}

void HyxMathFunctionGeneral::Stream(HyxMathStream& stream, const HyxMathFunctionGeneral* f, const char*) {
  unsigned char all = 1;
  // Checked before the kind is written, so that a refusal here leaves nothing in the stream. Null
  // is written as HyxMathNotStreamed, which Read turns back into null.
  if (f && !f->IsStreamable(stream.GetVersionNumber(), all)) HyxMathRaiseInputError("A function can't be streamed");
  stream.WriteLong(f ? f->GetStreamKind() : HyxMathNotStreamed);
  if (f) f->StreamData(stream);
}

// Reads functions. Everything is checked before it is used, and counts before memory is taken.
class HyxMathFunctionGeneral::Reader {
public:
  Reader(HyxMathStream& stream, const HyxTolerance& tolerance) : _stream(stream), _tolerance(tolerance) {}

  // A new function, or null.
  template <class F> F* Read() {
    // It lives until Create has returned. Parts are read within that time, so the depth grows with
    // the nesting and not with the number of parts.
    const StreamLevel level;
    Require(level.IsAllowed());
    const int kind = ReadLong();
    // The null pointer carries nothing but its type, which picks the Create for one variable or
    // for two.
    return kind == HyxMathNotStreamed ? nullptr : Create(kind, static_cast<F*>(nullptr));
  }

private:
  typedef std::vector<double> Numbers;

  // Functions read for another one. Whoever is made of them keeps them; after an error they are gone.
  template <class F> struct Parts {
    std::vector<std::shared_ptr<F>> owners;
    std::vector<F*> pointers;
  };

  static void Require(bool isSound) {
    if (!isSound) HyxMathRaiseInputError("The data of a function is damaged");
  }

  unsigned long long BytesLeft() const { return _stream.Area().BytesLeft(); }

  int ReadLong() {
    Require(BytesLeft() >= sizeof(int));
    int value;
    _stream.ReadLong(value);
    return value;
  }

  int ReadDegree() {
    const int degree = ReadLong();
    Require(degree >= 0 && degree <= HyxMathMaxStreamedDegree);
    return degree;
  }

  // A number of things that take at least 4 bytes each.
  int ReadCount() {
    const int count = ReadLong();
    // With 40 bytes left, 10 is accepted and 11 is refused, so a damaged count can't ask for
    // memory out of proportion to the data.
    Require(count >= 1 && count <= static_cast<long long>(BytesLeft() / 4));
    return count;
  }

  Numbers ReadNumbers(int n) {
    // Dividing the bytes avoids a product that might overflow: 20 bytes left are enough for 2
    // numbers, not for 3.
    Require(BytesLeft() / sizeof(double) >= static_cast<unsigned>(n));
    Numbers numbers(n);
    _stream.ReadDouble(numbers.data(), n);
    for (const double number : numbers) Require(std::isfinite(number));
    return numbers;
  }

  double ReadNumber() { return ReadNumbers(1)[0]; }

  Numbers ReadBreaks(int pieces) {
    const Numbers breaks = ReadNumbers(pieces + 1);
    // Equal neighbours are refused, too: 0, 1, 1 would make a piece without width.
    for (int i = 0; i < pieces; ++i) Require(breaks[i] < breaks[i + 1]);
    return breaks;
  }

  template <class F> Parts<F> ReadParts(long long n) {
    Parts<F> parts;
    // No memory is reserved for n, which may be a product of two counts. The vectors grow as parts
    // are read, and too large a number ends at the first part that is missing.
    for (long long i = 0; i < n; ++i) {
      parts.owners.emplace_back(Read<F>());
      parts.pointers.push_back(parts.owners.back().get());
      // Null is a sound answer for a whole function, but not for a part.
      Require(parts.pointers.back());
    }
    return parts;
  }

  HyxMathFunctionX* Create(int kind, HyxMathFunctionX*) {
    switch (kind) {
      case HyxMathStreamedLinearX: {
        const Numbers a = ReadNumbers(2);
        return new HyxMathLinearX(a[0], a[1]);
      }
      case HyxMathStreamedPolynomX: {
        const int degree = ReadDegree();
        // Read in a statement of its own, as C++ doesn't fix the order in which arguments are
        // evaluated.
        const double origin = ReadNumber();
        return new HyxMathPolynomX(degree, ReadNumbers(degree + 1).data(), origin);
      }
      case HyxMathStreamedPiecewiseX: {
        const int n = ReadCount();
        const Numbers breaks = ReadBreaks(n);
        // The temporary Parts lives until the constructor has returned, so the new function must
        // hold its own share of the pieces by then.
        return new HyxMathPiecewiseXDel(n, breaks.data(), ReadParts<HyxMathFunctionX>(n).pointers.data());
      }
      case HyxMathStreamedFractionX: {
        const auto parts = ReadParts<HyxMathFunctionX>(2);
        return new HyxMathFractionXDel(parts.pointers[0], parts.pointers[1], _tolerance);
      }
      case HyxMathStreamedCompositionX: {
        const auto parts = ReadParts<HyxMathFunctionX>(ReadCount());
        return HyxMathCompose({parts.pointers.begin(), parts.pointers.end()});
      }
      case HyxMathStreamedCombinationX: {
        const int n = ReadCount();
        const Numbers coef = ReadNumbers(n);
        const double constant = ReadNumber();
        return new HyxMathCombinationXDel(n, ReadParts<HyxMathFunctionX>(n).pointers.data(), coef.data(), constant);
      }
      default: HyxMathRaiseInputError("The kind of a function of one variable is unknown");
    }
  }

  HyxMathFunctionXY* Create(int kind, HyxMathFunctionXY*) {
    switch (kind) {
      case HyxMathStreamedPolynomXY: {
        const int du = ReadDegree();
        const int dv = ReadDegree();
        const Numbers origins = ReadNumbers(2);
        return new HyxMathPolynomXY(du, dv, ReadNumbers((du + 1) * (dv + 1)).data(), origins[0], origins[1]);
      }
      case HyxMathStreamedPiecewiseXY: {
        const int nu = ReadCount();
        const int nv = ReadCount();
        const Numbers u = ReadBreaks(nu);
        const Numbers v = ReadBreaks(nv);
        const Numbers startsU = ReadNumbers(nu);
        const Numbers startsV = ReadNumbers(nv);
        // Widened before multiplying: 100,000 by 100,000 patches would not fit in an int.
        const auto patches = ReadParts<HyxMathFunctionXY>(static_cast<long long>(nu) * nv);
        return new HyxMathPiecewiseXYDel(nu, u.data(), nv, v.data(), patches.pointers.data(), startsU.data(),
                                         startsV.data());
      }
      case HyxMathStreamedFractionXY: {
        const auto parts = ReadParts<HyxMathFunctionXY>(2);
        return new HyxMathFractionXYDel(parts.pointers[0], parts.pointers[1], _tolerance, nullptr, 1);
      }
      case HyxMathStreamedScaleXY: {
        const Numbers factors = ReadNumbers(3);
        return new HyxMathScaleFunctionXY(ReadParts<HyxMathFunctionXY>(1).pointers[0], factors[0], factors[1],
                                          factors[2]);
      }
      case HyxMathStreamedCombinationXY: {
        const int n = ReadCount();
        const Numbers coef = ReadNumbers(n);
        const double constant = ReadNumber();
        return CreateCombination(n, ReadParts<HyxMathFunctionXY>(n).pointers.data(), coef.data(), constant);
      }
      default: HyxMathRaiseInputError("The kind of a function of two variables is unknown");
    }
  }

  HyxMathStream& _stream;
  const HyxTolerance& _tolerance;
};

void HyxMathFunctionGeneral::UnStream(HyxMathStream& stream, HyxMathFunctionX*& out, const HyxTolerance& tolerance,
                                      const char*) {
  // Set first, so that after an error the caller holds null and not an old pointer.
  out = nullptr;
  out = Reader(stream, tolerance).Read<HyxMathFunctionX>();
}

void HyxMathFunctionGeneral::UnStream(HyxMathStream& stream, HyxMathFunctionXY*& out, const HyxTolerance& tolerance,
                                      const char*) {
  out = nullptr;
  out = Reader(stream, tolerance).Read<HyxMathFunctionXY>();
}
