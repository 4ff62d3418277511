#include "HyxFillDictionary.h"

// A library that is loaded when somebody asks for the interface Paint of a Wall.
namespace {

constexpr GUID IID_Paint = {0x87654321, 1, 2, {3, 4, 5, 6, 7, 8, 9, 10}};   // a given one, not that of the name

class Paint : public HyxBaseUnknown {
  HyxDeclareInterface(Paint, HyxBaseUnknown)
};

class WallPaint : public Paint {
  HyxDeclareExtension(WallPaint, Paint, "Wall")
  explicit WallPaint(HyxBaseUnknown* wall) { Tie(wall); }
};

HyxFillDictionary entry(WallPaint::MetaObject(), Paint::MetaObject(),
                        [](HyxBaseUnknown* wall) -> HyxBaseUnknown* { return new WallPaint(wall); });

}
