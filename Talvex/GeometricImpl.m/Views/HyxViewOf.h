#pragma once
#include "HyxForward.h"
#include "HyxGeometrySubdType.h"
#include "HyxGeometryTmp.h"
#include "HyxQelClassPool.h"

// What the views of all kinds are made of. A view is only called through the adapter of its interface (HyxAdapter.h),
// which knows the arguments and results of each operation. So an operation that does nothing of its own is just named:
//
//   HYX_AS_REFERENCE(GetRadius, GetStartAngle)   // hands the question on, and the answer back as it is
//   HYX_NEUTRAL(SetRadius, IsClosed)             // does nothing, and answers 0, null or an empty value
//
// Each name stands for all forms of the operation. One that is also written out takes precedence.
// clang-format off
#define HYX_AS_REFERENCE(...) HYX_SCAN(HYX_EACH(HYX_ASK_REFERENCE, const, __VA_ARGS__))
#define HYX_NEUTRAL(...) HYX_SCAN(HYX_EACH(HYX_ANSWER_NOTHING, const, __VA_ARGS__))
#define HYX_ASK_REFERENCE(operation, constness) \
  decltype(auto) operation(auto&&... arguments) constness { return this->Reference().operation(arguments...); }
#define HYX_ANSWER_NOTHING(operation, constness) \
  auto operation(auto&&... arguments) constness { return decltype(this->Reference().operation(arguments...))(); }
// clang-format on

// Stands first in the body of the view that has the given interface. It names the view's base.
#define HyxDeclareView(Interface, Base)                                                                                \
  HyxDeclareClass(Interface##Tmp, HyxBaseUnknown)                                                                      \
  HyxDeclareClassPool(Interface##Tmp, 10, hyxqelPoolTEMP)                                                              \
  Interface##Tmp(HyxGeometry* reference, const HyxMathTransformation& transformation)                                  \
      : Base(reference, transformation) {}                                                                             \
  int IsATypeOf(unsigned type) const override { return HyxGeometrySubdType(Interface##Type, type); }

// The base of a view whose reference has the given interface.
template <class Interface> class HyxViewOf : public HyxGeometryTmp {
protected:
  using HyxGeometryTmp::HyxGeometryTmp;

  Interface& Reference() const { return static_cast<Interface&>(*_reference.Get()); }
  // Moves a point, a vector, a direction, a plane or an axis system of the reference.
  auto Moved(const auto& value) const { return _transformation * value; }
};

// The base of views of curves and surfaces. Their positions are those of the reference.
template <class Interface> class HyxParametricTmp : public HyxViewOf<Interface> {
public:
  HYX_AS_REFERENCE(CreateParam, GetParamReference, GetLimits, GetStartLimit, GetEndLimit)

  auto GetParam(const HyxMathPoint& point, auto& position, const auto&... within) const {
    HyxMathTransformation back;
    if (this->_transformation.Inverse(back) != HyxMathSuccess) return Interface::HyxNoSolution;
    return this->Reference().GetParam(back * point, position, within...);
  }

protected:
  using HyxViewOf<Interface>::HyxViewOf;
};
