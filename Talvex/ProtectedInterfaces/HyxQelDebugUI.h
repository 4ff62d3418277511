#pragma once
#include "HyxBridge.h"

class HyxGeoFactory;
class HyxIQelObject;
class HyxMathDirectionf;
class HyxMathPointf;
class HyxQelAnnotation;
class HyxQelVisualObject;

// What a display does for this library. HyxBridge.h tells how to read a row. A position is three floats or null, and a
// colour is three ints. No display comes with this library. Unless the program has one, every operation does nothing
// and answers null.
// clang-format off
#define HYX_DISPLAY_SERVICES(operation)                                                                               \
  operation(HyxQelAnnotation*,   AddText,                                                                             \
                                 (const char* name, HyxIQelObject*, const char* text, const float* position,          \
                                  const int* color, int, int))                                                        \
  operation(HyxQelAnnotation*,   AddSymbol,                                                                           \
                                 (const char* name, HyxIQelObject*, HyxQelDebugUI::SymbolType, const float* position, \
                                  const int* color, int, int))                                                        \
  operation(HyxQelVisualObject*, AddFixedEdgeOnFace,                                                                  \
                                 (const char* name, HyxIQelObject*, const HyxMathPointf&, const HyxMathDirectionf&,   \
                                  const HyxMathDirectionf&, int, int, int, int, int, int, int, int, int, unsigned,    \
                                  unsigned))                                                                          \
  operation(void,                Remove, (HyxQelAnnotation*))                                                         \
  operation(void,                RemoveAll, (HyxGeoFactory*))
// clang-format on

// The bridge to a library that puts marks on a developer's display (HyxQelDynamic::DebugUINQel). It is looked for only
// while debugging is available.
class HyxQelDebugUI {
public:
  enum SymbolType : int {};   // the display's own numbers

  HYX_DISPLAY_SERVICES(HYX_BRIDGE_FORWARDER)

  // Answers null if there is no display.
  static HyxQelDebugUI* GetQelImplement() { return _FirstInstance.Get(); }

protected:
  // A display installs itself when it is made, in place of any earlier one.
  HyxQelDebugUI();
  virtual ~HyxQelDebugUI();
  HYX_DISPLAY_SERVICES(HYX_BRIDGE_VIRTUAL)

private:
  static HyxBridge<HyxQelDebugUI> _FirstInstance;
};
