#pragma once
#include "HyxIdentityMapX.h"
#include "HyxMathFunctionX.h"
#include <memory>

// A mapping that two functions give: one leads from the parameter of the reference curve to that of the curve, the
// other leads back. Each function has a domain, and a parameter outside goes to its nearer end. It serves where the
// relation is known as a formula that is not linear.
class HyxMathFunctionMapX : public HyxIdentityMapX {
public:
  HyxDeclareMapping(HyxMathFunctionMapX, MathFunction)

  // With `duplicate` the functions are copied, and stay the caller's. Without it the mapping takes them over, and
  // deletes them.
  HyxMathFunctionMapX(const HyxCurve* refCurve, const HyxCrvLimits& refLimits, const HyxCurve* curve,
                      const HyxCrvLimits& curveLimits, double maxGap, HyxMathFunctionX* toCurve, double toCurveLow,
                      double toCurveHigh, HyxMathFunctionX* toRefCurve, double toRefCurveLow, double toRefCurveHigh,
                      short duplicate);
  HyxMathFunctionMapX(const HyxCurve* refCurve, double refLow, double refHigh, const HyxCurve* curve, double curveLow,
                      double curveHigh, double maxGap, HyxMathFunctionX* toCurve, double toCurveLow, double toCurveHigh,
                      HyxMathFunctionX* toRefCurve, double toRefCurveLow, double toRefCurveHigh, short duplicate);
  explicit HyxMathFunctionMapX(const HyxMathFunctionMapX* other);
  // Copies have functions of their own.
  HyxMathFunctionMapX(const HyxMathFunctionMapX&) = default;
  HyxMathFunctionMapX& operator=(const HyxMathFunctionMapX&) = default;
  HyxMathFunctionMapX& operator=(HyxMathFunctionMapX&&) = default;
  ~HyxMathFunctionMapX() override;

  // The function that takes a parameter of this curve. It stays the mapping's.
  HyxMathFunctionX* GetFunction(const HyxCurve*) const;

  size_t GetDynamicMemoryBytes() const override;
  // The domain of the function that takes a parameter of this curve, from its smaller end to its larger one.
  void GetMappingLimits(const HyxCurve*, double& low, double& high) const override;
  // A copy of one of the functions; the last two arguments are not used.
  HyxMathFunctionX* CreateFunctionX(short direction, unsigned char useLimits, const double* values) const override;
  short GetOrientation() const override;
  void Stream(HyxQelStream&) override;
  void UnStream(HyxQelStream&) override;
  unsigned char IsStreamable(int version, unsigned char& mustStream) const override;
  HyxMapX* SetCurve(const HyxCurve* old, const HyxCurve* replacement, const HyxMathTransformation1D*) override;
  void Invert() override;
  HyxMapX* Simplify() const override { return HyxMapX::Simplify(); }
  // Does nothing, and answers -1.
  int Unextrapolate(const HyxCrvLimits&, double /*tolerance*/, int /*mode*/) override { return -1; }
  void Dump(HyxQelOutput&) const override;
  void AdjustLimits() override {}   // does nothing

protected:
  void Compose(const HyxMapX* other, const HyxCurve* common) override;
  double GetEquivalentParamOnRefCurve(double onCurve, short refine) const override;
  double GetEquivalentParamOnCurve(double onRefCurve, short refine) const override;

private:
  // One of the two functions. Its copies have a copy of the function.
  struct Conversion {
    Conversion(HyxMathFunctionX* function, double low, double high, short duplicate);
    // The one that takes a parameter of this curve in another mapping, which has a closed formula.
    Conversion(const HyxMapX&, const HyxCurve*);
    Conversion(const Conversion&);
    Conversion(Conversion&&) = default;
    Conversion& operator=(Conversion) noexcept;
    ~Conversion();

    double operator()(double param) const;
    void Dump(HyxQelOutput&, const char* name) const;

    std::unique_ptr<HyxMathFunctionX> function;
    Range domain;   // with the ends in either order
  };

  // The last arguments are those of a HyxIdentityMapX.
  template <class... Rest> HyxMathFunctionMapX(Conversion toCurve, Conversion toRefCurve, const Rest&...);
  // Leads through `first` and then through `second`. `back` is the inverse of the first.
  static Conversion Chain(const Conversion& first, const Conversion& second, const Conversion& back);
  const Conversion& From(const HyxCurve*) const;

  Conversion _toCurve, _toRefCurve;
};
