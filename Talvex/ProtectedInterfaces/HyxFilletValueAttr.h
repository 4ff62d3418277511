#pragma once
#include "HyxQelStreamAttribute.h"
#include <array>
#include <optional>

// The value of a fillet, with a code for its precision and perhaps a colour.
class HyxFilletValueAttr : public HyxQelStreamAttribute {
  HyxDeclareAttribute(HyxFilletValueAttr)

  static constexpr short NoValue = -99;   // the precision code when no value is recorded

  HyxFilletValueAttr() = default;
  HyxFilletValueAttr(double value, short precision) : _value(value), _precision(precision) {}

  double GetValue(short& precision) const {
    precision = _precision;
    return _value;
  }
  void ModifyValue(double value, short precision) {
    _value = value;
    _precision = precision;
  }
  void PutColor(short red, short green, short blue) { _colour = {red, green, blue}; }

  void Dump(HyxQelOutput&) const override;
  void Stream(HyxQelStream&) const override;
  void UnStream(HyxQelStream&) override;

private:
  double _value = 0;
  short _precision = NoValue;
  std::optional<std::array<short, 3>> _colour;
};
