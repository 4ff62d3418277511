#pragma once
#include "HyxConcreteQel.h"
#include "HyxMathFunctionX.h"
#include "HyxSTypeLaw.h"
#include <memory>
#include <tuple>
#include <vector>

// Base of all kinds of laws: a function on a range, in one or several pieces. A law never changes, and has no place in
// space. A kind builds the function from its definition, in which all is finite and parameters increase by more than
// the tolerance that tells two apart.
class HyxLawQel : public HyxConcreteQel {
  HyxDeclareClass(HyxLawQel, HyxConcreteQel)

  static HyxLawQel& Of(HyxLaw*);   // raises for null, and for a law that is removed or not of this library

  short GetContinuity() const { return _continuity; }
  const HyxMathFunctionX* GetFunction() const { return _function.get(); }
  void GetRange(double& low, double& high) const {
    low = _bounds.front();
    high = _bounds.back();
  }

  void GetBoundingBox(HyxMathBox& box) const override { box.SetEmpty(); }
  size_t GetDynamicMemoryBytes() const override;

  std::tuple<int, int, int> scaleOption;   // kept for its users; no part of its definition

protected:
  static constexpr short Smooth = 100;   // the continuity of a polynomial

  using HyxConcreteQel::HyxConcreteQel;

  void CheckRange(double low, double high) const;
  void CheckParameters(const char* what, std::span<const double>) const;
  // The bounds are those of the pieces, so one more.
  void Define(std::unique_ptr<HyxMathFunctionX>, std::vector<double> bounds, short continuity);
  const std::vector<double>& GetBounds() const { return _bounds; }
  void TakeValuesOf(const HyxConcreteQel& source) override;
  void MoveValues(HyxMovement&) override {}   // a law has no place in space
  // Writes or reads the bounds. A kind then does the same for its values, and makes its function anew.
  void StoreValues(HyxStoredValues&) override;
  void StoreFunction(HyxStoredValues&);   // with the continuity, where the function can't be made of values
  void DumpRange(HyxQelOutput&) const;

private:
  bool HasDefinitionOf(const HyxConcreteQel& other, const HyxCompareContext&) const override;

  std::unique_ptr<HyxMathFunctionX> _function;
  std::vector<double> _bounds{0, 0};
  short _continuity = 0;
};

class HyxConstantLawQel final : public HyxLawQel {
  HyxDeclareKind(HyxConstantLawQel, HyxLawQel, HyxLawType, HyxStreamedType::ConstantLaw)

  explicit HyxConstantLawQel(HyxQelContainer*, double value = 0, double low = 0, double high = 1);

private:
  void MakeFunction(double low, double high);
  void TakeValuesOf(const HyxConcreteQel& source) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;

  double _value;
};

class HyxLinearLawQel final : public HyxLawQel {
  HyxDeclareKind(HyxLinearLawQel, HyxLawQel, HyxLawType, HyxStreamedType::LinearLaw)

  explicit HyxLinearLawQel(HyxQelContainer*, double valueLow = 0, double valueHigh = 0, double low = 0,
                           double high = 1);

private:
  void MakeFunction(double low, double high);
  void TakeValuesOf(const HyxConcreteQel& source) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;

  double _valueLow, _valueHigh;
};

// The cubic with slope 0 at both ends. The two options don't shape it: they are kept, and copied.
class HyxSTypeLawQel final : public HyxLawQel {
  HyxDeclareKind(HyxSTypeLawQel, HyxLawQel, HyxSTypeLawType, HyxStreamedType::STypeLaw)

  explicit HyxSTypeLawQel(HyxQelContainer*, double valueLow = 0, double valueHigh = 0, int firstOption = 0,
                          double low = 0, double high = 1, int secondOption = 0);

  HyxSTypeLaw* Copy(HyxGeoFactory*) const;

private:
  void MakeFunction(double low, double high);
  void TakeValuesOf(const HyxConcreteQel& source) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;

  double _valueLow, _valueHigh;
  int _firstOption, _secondOption;
};

// The natural cubic spline through two or more values.
class HyxSplineLawQel final : public HyxLawQel {
  HyxDeclareKind(HyxSplineLawQel, HyxLawQel, HyxLawType, HyxStreamedType::SplineLaw)

  explicit HyxSplineLawQel(HyxQelContainer*);
  HyxSplineLawQel(HyxQelContainer*, int count, const double* parameters, const double* values);

  size_t GetDynamicMemoryBytes() const override;

private:
  void MakeFunction(std::vector<double> parameters);
  void TakeValuesOf(const HyxConcreteQel& source) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;

  std::vector<double> _values;   // at the bounds
};

// Functions of the law's own variable, one after the other; an inner bound belongs to the one before it. It keeps
// copies of them. Its continuity is that at the inner bounds: 2 at most, -1 where the value jumps.
class HyxCompositeLawQel final : public HyxLawQel {
  HyxDeclareKind(HyxCompositeLawQel, HyxLawQel, HyxLawType, HyxStreamedType::CompositeLaw)

  explicit HyxCompositeLawQel(HyxQelContainer*);
  // There are `count` functions, and one bound more.
  HyxCompositeLawQel(HyxQelContainer*, int count, const double* bounds, const HyxMathFunctionX* const* functions);
  // The law on another range: beyond its own it goes on by its expansion of second order at that end.
  HyxCompositeLawQel(HyxQelContainer*, const HyxLaw*, double low, double high);

  unsigned char _IsStreamable(int version, unsigned char& mustStream) const override {
    return GetFunction()->IsStreamable(version, mustStream);
  }

private:
  // Defines the law by one function between each two of the bounds. Each is that continuous inside.
  void Join(std::span<const HyxMathFunctionX* const> functions, std::vector<double> bounds, short continuityInside);
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;
};
