#pragma once
#include "HyxMathCompound.h"

// Functions of one variable that are made of others. They copy the arrays that they are given. Their ranges hold only
// when the functions inside are continuous, or HasStep tells where they aren't.

// The sum of coef[i] f[i], plus a constant. It refers to the f[i] and doesn't own them.
class HyxMathCombinationX : public HyxMathCompoundX {
public:
  HyxMathDeclareFunction(HyxMathCombinationX, HyxMathFunctionX, HyxMathStreamedCombinationX);

  HyxMathCombinationX(int n, const HyxMathFunctionX* const* f, const double* coef, double constant)
      : HyxMathCombinationX(n, f, coef, constant, false) {}

  void EvalJet(double t, int order, double* jet) const override;
  void EvalJet(const HyxMathInterval&, int order, HyxMathInterval* jet) const override;
  size_t GetDynamicMemoryBytes() const override;

protected:
  HyxMathCombinationX(int n, const HyxMathFunctionX* const* f, const double* coef, double constant, bool isOwner);
  void StreamData(HyxMathStream&) const override;

private:
  template <class T> void Formula(const T& t, int order, T* jet) const;

  std::vector<double> _coef;
  double _constant;
};

// A HyxMathCombinationX that owns the f[i].
class HyxMathCombinationXDel : public HyxMathCombinationX {
public:
  HyxMathDeclareFunction(HyxMathCombinationXDel, HyxMathFunctionX, HyxMathStreamedCombinationX);

  HyxMathCombinationXDel(int n, const HyxMathFunctionX* const* f, const double* coef, double constant)
      : HyxMathCombinationX(n, f, coef, constant, true) {}
};

// A new HyxMathCombinationX, which the caller deletes. It is null when n is below 1 or an f[i] is null.
HyxMathFunctionX* CreateCombination(int n, const HyxMathFunctionX* const* f, const double* coef, double constant);

// A function of n arcs between n + 1 increasing breaks; arc i is evaluated at t - breaks[i]. An inner break belongs to
// the arc before it, and the first and last arcs go on beyond the ends. The arcs need not meet.
class HyxMathPiecewiseXDel : public HyxMathCompoundX {
public:
  HyxMathDeclareFunction(HyxMathPiecewiseXDel, HyxMathFunctionX, HyxMathStreamedPiecewiseX);

  // Owns the arcs, of any class of functions.
  template <class F>
  HyxMathPiecewiseXDel(int n, const double* breaks, F* const* arcs)
      : HyxMathPiecewiseXDel(HyxMathBreaks(n, breaks), HyxMathList<HyxMathFunctionX>(n, arcs)) {}

  void EvalJet(double t, int order, double* jet) const override;
  void EvalJet(const HyxMathInterval&, int order, HyxMathInterval* jet) const override;
  bool HasStep(const HyxMathInterval&, int order) const override;
  size_t GetDynamicMemoryBytes() const override;

protected:
  void StreamData(HyxMathStream&) const override;

private:
  HyxMathPiecewiseXDel(HyxMathBreaks, const std::vector<const HyxMathFunctionX*>&);
  bool StepsBefore(int arc, int order) const;

  HyxMathBreaks _breaks;
};

// Holder of a function that several fractions have as their denominator. Its creator lets go of it with Release instead
// of deleting it; the last fraction deletes it.
class HyxMathSingleMemoryXDel : public HyxMathCompoundX {
public:
  HyxMathSingleMemoryXDel(HyxMathFunctionX*, double);   // owns the function; the number is not used
  void Release();
  const HyxMathFunctionX& GetFunction() const { return *_parts[0]; }

  void EvalJet(double t, int order, double* jet) const override { _parts[0]->EvalJet(t, order, jet); }
  void EvalJet(const HyxMathInterval& t, int order, HyxMathInterval* jet) const override {
    _parts[0]->EvalJet(t, order, jet);
  }
  const char* IsA() const override { return "HyxMathSingleMemoryXDel"; }
  // Duplicate and DeepDuplicate copy the function alone, without its holder.
  HyxMathFunctionX* Duplicate() const override { return _parts[0]->Duplicate(); }
  HyxMathFunctionX* DeepDuplicate() const override { return _parts[0]->DeepDuplicate(); }
  size_t GetStaticMemoryBytes() const override { return sizeof(*this); }

protected:
  int GetStreamKind() const override { return HyxMathStreamedCompositionX; }   // a composition of one function
  void StreamData(HyxMathStream&) const override;

private:
  ~HyxMathSingleMemoryXDel() = default;

  bool _isMade = false;                                      // the constructor has ended
  std::shared_ptr<const HyxMathSingleMemoryXDel> _creator;   // the creator's hold on it
};

// Numerator over denominator. Where the denominator is 0 it counts as the constant 1.
class HyxMathFractionXDel : public HyxMathCompoundX {
public:
  HyxMathDeclareFunction(HyxMathFractionXDel, HyxMathFunctionX, HyxMathStreamedFractionX);

  // Owns both functions, except that a denominator that is a HyxMathSingleMemoryXDel is shared.
  HyxMathFractionXDel(HyxMathFunctionX* numerator, HyxMathFunctionX* denominator, const HyxTolerance&);

  void EvalJet(double t, int order, double* jet) const override;
  void EvalJet(const HyxMathInterval&, int order, HyxMathInterval* jet) const override;
};
