#pragma once

class HyxGeoFactory;

// Three tolerances that algorithms ask a factory for.
class HyxQelInternalTol {
public:
  virtual ~HyxQelInternalTol() = default;

  virtual double GetFirstTol() const = 0;
  virtual double GetSecondTol() const = 0;
  virtual double GetThirdTol() const = 0;
};

// The three tolerances as plain values.
class HyxQelDefaultInternalTol : public HyxQelInternalTol {
public:
  HyxQelDefaultInternalTol(double first, double second, double third) : _first(first), _second(second), _third(third) {}

  double GetFirstTol() const override { return _first; }
  double GetSecondTol() const override { return _second; }
  double GetThirdTol() const override { return _third; }

private:
  double _first, _second, _third;
};

// The tolerances of a factory: the first is always 0.04, and the other two are a tenth of its resolution. There is one
// record in the process, which every request refills without a lock, so read it at once. A null factory is fatal.
HyxQelInternalTol* HyxGetQelInternalTol(HyxGeoFactory*);
