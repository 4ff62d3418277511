#pragma once
#include "HyxGuid.h"
#include "HyxMathTransformation.h"
#include "HyxQelClassPool.h"
#include "HyxQelUnknown.h"
#include <optional>

// Places an instance of an object: the transformation that leads from the object to the instance. A client may derive
// from it to record more.
class HyxQelInstance : public HyxQelUnknown {
  HyxDeclareClassPool(HyxQelInstance, 10, hyxqelPoolTEMP)

  // Answers a new one with one reference, which belongs to the caller. Its transformation stays as it is.
  static HyxQelInstance* Create(const HyxMathTransformation&);

  // Answers S_OK, or E_FAIL if there is no transformation, and then leaves the argument as it was.
  HRESULT GetTransformation(HyxMathTransformation&) const;

protected:
  HyxQelInstance() = default;   // without a transformation
  ~HyxQelInstance() override = default;

private:
  std::optional<HyxMathTransformation> _transformation;
};
