/*
 * Checks that functions come back from a stream as they were written, that damaged bytes lead to
 * no failure but an input error, and that a function which can't be read back is refused before a
 * byte is written. Write and Read are the two halves of a round trip, with a string of bytes
 * between them that a test can cut or change. The builders nest several kinds of functions, so
 * that one string covers them together.
 */
#include "ErrorOf.h"
#include "HyxEquationDistancePtSur.h"
#include "HyxMathCombinationX.h"
#include "HyxMathPolynomX.h"
#include "HyxMathPolynomXY.h"
#include "HyxMathStream.h"
#include "HyxTolerance.h"
#include <gtest/gtest.h>

namespace {
const HyxTolerance& Standard = HyxGetDefaultTolerance();

// The string is made from a pointer and a length, since the bytes may hold zeros, and it is copied
// while the stream still exists.
std::string Write(const HyxMathFunctionGeneral* f) {
  HyxMathStream stream(new HyxMathStreamImpl);
  HyxMathFunctionGeneral::Stream(stream, f, "f");
  unsigned long long length;
  const void* bytes = stream.GetImpl()->GetBuffer(length);
  return {static_cast<const char*>(bytes), length};
}

// The stream is told the size, so a shortened string ends where it was cut. A stream that was
// written from null gives an empty pointer.
template <class F> std::unique_ptr<F> Read(std::string bytes) {
  HyxMathStream stream(new HyxMathStreamImpl(bytes.data(), bytes.size()));
  F* f = nullptr;
  HyxMathFunctionGeneral::UnStream(stream, f, Standard, "f");
  return std::unique_ptr<F>(f);
}

HyxMathFunctionX* Quadratic() { return new HyxMathPolynomX(2, std::data({1.0, 0.5, -0.3}), 0.25); }

// One of each kind.
std::unique_ptr<HyxMathFunctionX> EveryKindX() {
  auto* denominator = new HyxMathSingleMemoryXDel(Quadratic(), 0.0);
  HyxMathFunctionX* const arcs[] = {new HyxMathFractionXDel(Quadratic(), denominator, Standard),
                                    HyxMathFunctionX::CreateCompositionXDel(Quadratic(), new HyxMathLinearX(0.5, 2))};
  // Gives up the hold of this function on the denominator, once the fraction has its own.
  denominator->Release();
  const HyxMathFunctionX* const parts[] = {new HyxMathPiecewiseXDel(2, std::data({0.0, 1.0, 2.0}), arcs),
                                           new HyxMathLinearX(1, 2)};
  return std::make_unique<HyxMathCombinationXDel>(2, parts, std::data({2.0, 0.5}), 3);
}

// A scaled grid of fractions that share their denominator.
std::unique_ptr<HyxMathFunctionXY> EveryKindXY() {
  HyxMathFunctionXY* patches[4];
  auto* denominator = new HyxMathPolynomXY(1, 1, std::data({2.0, 0.1, 0.2, 0.3}));
  for (int i = 0; i < 4; ++i) {
    const double constant = i;
    // The four fractions get the same denominator, and the last argument is true for the first of
    // them alone.
    patches[i] =
        new HyxMathFractionXYDel(new HyxMathPolynomXY(0, 0, &constant), denominator, Standard, nullptr, i == 0);
  }
  auto* const pieces = new HyxMathPiecewiseXYDel(2, std::data({0.0, 1.0, 2.0}), 2, std::data({0.0, 1.0, 3.0}), patches,
                                                 std::data({0.0, 0.5}), nullptr);
  const std::unique_ptr<HyxMathFunctionXY> grid(new HyxMathScaleFunctionXY(pieces, 2, 0.5, 0.5));
  const HyxMathFunctionXY* const parts[] = {grid.get()};
  const std::unique_ptr<HyxMathFunctionXY> sum(CreateCombination(1, parts, std::data({1.5}), -1));
  // Returning what was read back makes the check of its value a test of the stream too.
  return Read<HyxMathFunctionXY>(Write(sum.get()));
}

// The quadratic counts as a level: Nested(1) is the quadratic itself, and Nested(64) has 63
// combinations around it. The cast takes away a const that the array of parts asked for, not one
// that the objects were made with.
HyxMathFunctionX* Nested(int levels) {
  const HyxMathFunctionX* f = Quadratic();
  for (int i = 1; i < levels; ++i) f = new HyxMathCombinationXDel(1, &f, std::data({1.0}), 1);
  return const_cast<HyxMathFunctionX*>(f);
}

// A shortened string must be refused at each length, 0 included. Overwritten bytes may still make
// a legal function, so there no error is accepted as well.
template <class F> void ExpectDamageIsTold(const std::string& bytes) {
  for (size_t length = 0; length < bytes.size(); ++length)
    EXPECT_EQ(ErrorOf([&] { Read<F>(bytes.substr(0, length)); }), "HyxMathInputError") << "cut at " << length;
  for (size_t i = 0; i + 4 <= bytes.size(); i += 4) {
    // Repeated four times, these bytes make the 32-bit integers 0, a large positive one and -1,
    // which are hard on counts and sizes.
    for (const char byte : {'\x00', '\x7f', '\xff'}) {
      std::string damaged = bytes;
      damaged.replace(i, 4, 4, byte);
      const std::string error = ErrorOf([&] { Read<F>(damaged); });
      EXPECT_TRUE(error == "none" || error == "HyxMathInputError") << error << " for damage at " << i;
    }
  }
}
}

TEST(FunctionStream, GivesEveryKindOfFunctionBack) {
  const auto x = EveryKindX();
  const auto copyX = Read<HyxMathFunctionX>(Write(x.get()));
  // -0.5 lies before the first break, and 1.0 on one. The values must agree to the last bit.
  for (const double t : {-0.5, 0.3, 1.0, 1.7}) EXPECT_EQ(copyX->Eval(t), x->Eval(t));

  const auto xy = EveryKindXY();
  // The scale takes 3 to 1.5, which is in the second interval both ways, so the numerator is the
  // last constant, 3. The denominator is 2.4, and 9 / 2.4 - 1 is 2.75.
  EXPECT_DOUBLE_EQ(xy->Eval(3, 3), 1.5 * 2 * 3 / (2 + 0.1 * 0.5 + 0.2 * 1 + 0.3 * 1 * 0.5) - 1);
  EXPECT_EQ(Write(Read<HyxMathFunctionXY>(Write(xy.get())).get()), Write(xy.get()));
  EXPECT_EQ(Read<HyxMathFunctionX>(Write(nullptr)), nullptr);
}

TEST(FunctionStream, TellsDamagedData) {
  ExpectDamageIsTold<HyxMathFunctionX>(Write(EveryKindX().get()));
  ExpectDamageIsTold<HyxMathFunctionXY>(Write(EveryKindXY().get()));
  EXPECT_EQ(ErrorOf([] { Read<HyxMathFunctionXY>(Write(EveryKindX().get())); }), "HyxMathInputError");
}

TEST(FunctionStream, WritesNothingThatItCouldNotReadBack) {
  // These lie on both sides of the limit on depth: 64 levels come back, and 65 are refused.
  const std::unique_ptr<HyxMathFunctionX> deep(Nested(64)), tooDeep(Nested(65));
  const HyxMathPolynomX tooHigh(101, nullptr, 0);
  EXPECT_EQ(Read<HyxMathFunctionX>(Write(deep.get()))->Eval(1), deep->Eval(1));

  const HyxMathPolynomXY constant(0, 0, nullptr);
  const HyxEquationDistancePtSur distance(nullptr, &constant, &constant, &constant, Standard);
  const HyxMathFunctionXY* const parts[] = {&constant, &distance};
  const std::unique_ptr<HyxMathFunctionXY> sum(CreateCombination(2, parts, std::data({1.0, 1.0}), 0));
  HyxMathStream stream(new HyxMathStreamImpl);
  const HyxMathFunctionGeneral* const unwritable[] = {tooDeep.get(), &tooHigh, sum.get()};
  for (const HyxMathFunctionGeneral* f : unwritable)
    EXPECT_EQ(ErrorOf([&] { HyxMathFunctionGeneral::Stream(stream, f, ""); }), "HyxMathInputError");
  // The first part of the sum could be written and the second can't, so a writer that checked as
  // it went would leave bytes behind.
  EXPECT_EQ(stream.GetLength(), 0u);
}
