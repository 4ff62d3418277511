#pragma once
#include "HyxTalvexError.h"

// An input error for a model that can't be saved in an older version. This library doesn't raise it: whoever does gives
// the two numbers their meaning.
class HyxQelBackSaveError : public HyxQelInputError {
  HyxDeclareError(HyxQelBackSaveError, HyxQelInputError)

  void SetCompatibilityInformation(int first, int second) {
    _first = first;
    _second = second;
  }
  // Gives 0 for both until they are set.
  void GetCompatibilityInformation(int& first, int& second) const {
    first = _first;
    second = _second;
  }

private:
  int _first = 0, _second = 0;
};
