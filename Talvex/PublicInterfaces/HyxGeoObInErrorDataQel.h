#pragma once
#include "HyxTalvexError.h"

// An input error that also carries the reason why a container was refused. Whoever raises it calls Make, one of the
// setters, and then Throw. Whoever catches a HyxGeoObInError gets here through IsDataQel.
//
// A scale is refused when a container is made or loaded, attributes when it is loaded, and objects when it is saved.
class HyxGeoObInErrorDataQel : public HyxGeoObInError {
  HyxDeclareError(HyxGeoObInErrorDataQel, HyxGeoObInError)

  HyxGeoObInErrorDataQel* IsDataQel() override { return this; }

  // A session incompatibility means that the session doesn't allow the scale of the container. The value is that scale.
  void SetSessionIncompatibility(double value) {
    _isSessionIncompatibility = true;
    _incompatibleValue = value;
  }
  bool IsSessionIncompatibility() const { return _isSessionIncompatibility; }
  double GetIncompatibleValue() const { return _incompatibleValue; }

  // An attribute error means that a mandatory attribute is missing, or that a forbidden one is there. The two texts are
  // the parameters of the error's message.
  void SetAttributeError(const HyxUnicodeString& first, const HyxUnicodeString& second) {
    _isAttributeError = true;
    _firstText = first;
    _secondText = second;
  }
  bool IsAttributeError() const { return _isAttributeError; }
  const HyxUnicodeString& GetFirstText() const { return _firstText; }
  const HyxUnicodeString& GetSecondText() const { return _secondText; }

  // A compatibility error means that `objectCount` objects can't be saved in the older version that was asked for.
  void SetCompatibilityError(bool on, int objectCount) {
    _isCompatibilityError = on;
    _incompatibleObjectCount = objectCount;
  }
  bool IsCompatibilityError() const { return _isCompatibilityError; }
  int GetNbIncomptabilbleObjects() const { return _incompatibleObjectCount; }

private:
  bool _isSessionIncompatibility = false, _isAttributeError = false, _isCompatibilityError = false;
  int _incompatibleObjectCount = 0;
  double _incompatibleValue = 0;
  HyxUnicodeString _firstText, _secondText;
};
