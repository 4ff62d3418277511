// The tests of this folder are clients of the library: they include public headers only.
#pragma once
#include "ErrorOf.h"
#include "HyxTalvex.h"
#include <functional>
#include <gtest/gtest.h>

// A test with a factory. The test holds a reference, so it can still ask the factory after closing it. That reference
// must be the last one when the test ends.
class WithFactory : public testing::Test {
protected:
  WithFactory() { factory->AddRef(); }
  ~WithFactory() override {
    if (!factory->IsNull()) HyxCloseQelContainer(factory);
    EXPECT_EQ(factory->Release(), 0u);
  }

  HyxGeoFactory* const factory = HyxCreateQelContainer();
};

// The class and the key of the error that the action raises, to be compared with InputError(key) or InternalError(key).
template <class Action> std::pair<std::string, unsigned> Refusal(Action action) {
  const HyxKept<HyxError> error = Caught(action);
  return {error ? error->IsA() : "none", error ? error->GetId() : 0};
}
inline std::pair<std::string, unsigned> InputError(unsigned key) { return {"HyxTalvexInputError", key}; }
inline std::pair<std::string, unsigned> InternalError(unsigned key) { return {"HyxTalvexInternalError", key}; }
