#pragma once
#include "HyxTalvexError.h"

// An input error that also says what kept a container from being saved or loaded. It is made, filled, then thrown.
class HyxGeoObInErrorDataQel : public HyxGeoObInError {
  HyxDeclareError(HyxGeoObInErrorDataQel, HyxGeoObInError)

  HyxGeoObInErrorDataQel* IsDataQel() override { return this; }

  // The session doesn't allow a value of the container: its scale.
  void SetSessionIncompatibility(double value) { _isSessionIncompatibility = true, _incompatibleValue = value; }
  bool IsSessionIncompatibility() const { return _isSessionIncompatibility; }
  double GetIncompatibleValue() const { return _incompatibleValue; }

  // A mandatory attribute is missing, or a forbidden one is there. The texts are those of the message.
  void SetAttributeError(const HyxUnicodeString& first, const HyxUnicodeString& second) {
    _isAttributeError = true, _firstText = first, _secondText = second;
  }
  bool IsAttributeError() const { return _isAttributeError; }
  const HyxUnicodeString& GetFirstText() const { return _firstText; }
  const HyxUnicodeString& GetSecondText() const { return _secondText; }

  // That many objects can't be saved in the older version asked for.
  void SetCompatibilityError(bool on, int objectCount) {
    _isCompatibilityError = on, _incompatibleObjectCount = objectCount;
  }
  bool IsCompatibilityError() const { return _isCompatibilityError; }
  int GetNbIncomptabilbleObjects() const { return _incompatibleObjectCount; }

private:
  bool _isSessionIncompatibility = false, _isAttributeError = false, _isCompatibilityError = false;
  int _incompatibleObjectCount = 0;
  double _incompatibleValue = 0;
  HyxUnicodeString _firstText, _secondText;
};
