#pragma once
#include "HyxForward.h"
#include "HyxGeometrySubdType.h"
#include "HyxGeometryTmp.h"
#include "HyxMathSetOfPoints.h"
#include "HyxQelClassPool.h"

// What the views of all kinds are made of. A view is only called through the adapter of its interface (HyxAdapter.h),
// which knows the arguments and results of each operation. So an operation that does nothing of its own is just named:
//
//   HYX_AS_REFERENCE(GetRadius, GetStartAngle)   // hands the question on, and the answer back as it is
//   HYX_MOVED(GetOrigin, EvalFirstDeriv)         // does the same, and moves the points and directions of the answer
//   HYX_NEUTRAL(SetRadius, GetBox)               // does nothing, and answers 0, null or an empty value
//
// Each name stands for all forms of the operation, also for those that write their answer into arguments. One that is
// also written out takes precedence.
// clang-format off
#define HYX_AS_REFERENCE(...) HYX_SCAN(HYX_EACH(HYX_ASK_REFERENCE, const, __VA_ARGS__))
#define HYX_MOVED(...) HYX_SCAN(HYX_EACH(HYX_MOVE_ANSWER, const, __VA_ARGS__))
#define HYX_NEUTRAL(...) HYX_SCAN(HYX_EACH(HYX_ANSWER_NOTHING, const, __VA_ARGS__))
#define HYX_ASK_REFERENCE(operation, constness) \
  decltype(auto) operation(auto&&... arguments) constness { return this->Reference().operation(arguments...); }
#define HYX_MOVE_ANSWER(operation, constness)                                            \
  auto operation(auto&&... arguments) constness {                                        \
    if constexpr (std::is_void_v<decltype(this->Reference().operation(arguments...))>) { \
      this->Reference().operation(arguments...);                                         \
      (this->Move(arguments), ...);                                                      \
    } else {                                                                             \
      return this->Moved(this->Reference().operation(arguments...));                     \
    }                                                                                    \
  }
#define HYX_ANSWER_NOTHING(operation, constness)                  \
  auto operation(auto&&... arguments) constness {                 \
    (this->Empty(arguments), ...);                                \
    return decltype(this->Reference().operation(arguments...))(); \
  }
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

  // These two are given all arguments of an operation, and change only those that it writes.
  void Move(auto& argument) const {
    if constexpr (requires { argument = _transformation * argument; }) argument = _transformation * argument;
  }
  static void Empty(auto& argument) {
    if constexpr (requires { argument = {}; }) argument = {};
  }
};

// The base of views of curves and surfaces. Their positions are those of the reference.
template <class Interface> class HyxParametricTmp : public HyxViewOf<Interface> {
public:
  HYX_AS_REFERENCE(CreateParam, GetParamReference, GetLimits, GetStartLimit, GetEndLimit)
  HYX_AS_REFERENCE(GetMaxLimits, GetInternalLimits, GetInternalMaxLimits, GetNumberOfComponent)
  HYX_MOVED(EvalPoint, EvalFirstDeriv, EvalSecondDeriv, EvalThirdDeriv)

  auto GetParam(const HyxMathPoint& point, auto& position, const auto&... within) const {
    HyxMathTransformation back;
    if (this->_transformation.Inverse(back) != HyxMathSuccess) return Interface::HyxNoSolution;
    return this->Reference().GetParam(back * point, position, within...);
  }

  // Fills the caller's sets for a curve, or grids for a surface. One that isn't requested may be without a value.
  void Eval(const auto& limits, int request, auto*& points, auto*& first, auto*& second) const {
    this->Reference().Eval(limits, request, points, first, second);
    if (request & HyxMathMaskValue) MoveAll(*points);
    if (request & HyxMathMaskFirst) MoveAll(*first);
    if (request & HyxMathMaskSecond) MoveAll(*second);
  }

protected:
  using HyxViewOf<Interface>::HyxViewOf;

  void MoveAll(auto& elements) const {
    for (auto& element : elements) this->Move(element);
  }
  // Moves the point and the derivatives that an evaluation has put into the result for one position.
  void MoveOrdered(const auto& command, auto& result) const {
    for (int index = 0; index < static_cast<int>(std::size(command.sFlagsForEval)); ++index) {
      if (!command.IsSetToEval(index)) continue;
      if constexpr (requires { command.Normal; })
        if (index == command.Normal) continue;
      const double* const value = result.GetValue(index);
      HyxMathVector moved = this->Moved(HyxMathVector(value[0], value[1], value[2]));
      if (index == command.Point) moved += this->_transformation.Vector;
      result.SetValue(index, &moved.x);
    }
  }
};
