#pragma once

class HyxGeoFactory;
class HyxIQelObject;
class HyxListPtrHyxIQelObject;
class HyxSoftwareConfiguration;

// Turns exact bodies into polyhedral ones. The library HyxGMPolyOperators makes the converter.
class HyxQelConvertMultiBodyToPoly {
public:
  // Answers a converter that makes its bodies in that factory, and that the caller deletes. The answer is null without
  // the library, which only the first call looks for.
  static HyxQelConvertMultiBodyToPoly* Create(HyxGeoFactory*, HyxSoftwareConfiguration*);
  virtual ~HyxQelConvertMultiBodyToPoly() = default;

  virtual void SetOption(int) = 0;
  virtual void SetInput(const HyxListPtrHyxIQelObject&) = 0;
  // Converts the whole input. It raises an error when it can't.
  virtual void Run() = 0;
  // Answers what an object of the input has become.
  virtual HyxIQelObject* GetImage(HyxIQelObject* input) const = 0;
};
