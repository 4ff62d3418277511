#pragma once
#include "HyxArcs.h"
#include "HyxConcreteQel.h"
#include "HyxMathAxis.h"
#include "HyxMathBox.h"
#include "HyxMathFunctionGeneral.h"
#include <array>
#include <map>
#include <memory>

// What curves and surfaces share: locks, and the equations that they hand out.
//
// Equations are made at the first request. They stay valid after the last unlock, since definitions go on using them,
// and end with DestroyOptData. They evaluate the object itself, so a change of its definition doesn't spoil them. Those
// that a procedural definition makes refer to the equations of its base instead: they and their copies are good only
// until the object is removed.
class HyxParametricQel : public HyxConcreteQel {
  HyxDeclareClass(HyxParametricQel, HyxConcreteQel)

  void Lock() const { IsQelKb()->LockEquation(nullptr); }
  void Unlock() const { IsQelKb()->UnLockEquation(nullptr); }
  void OpenEquation() const { Lock(); }
  void CloseEquation() const { Unlock(); }

  unsigned char IsOptData() const override { return _equations != nullptr; }
  // they stay while geometry is defined on this one: its equations may be made of them
  void DestroyOptData() override;
  size_t GetDynamicMemoryBytes() const override;

protected:
  using HyxConcreteQel::HyxConcreteQel;

  struct EquationKey {
    bool isGlobal;
    int u = 0, v = 0;      // the arc or the patch
    bool isInUV = false;   // the (u, v) of a curve on a surface
    auto operator<=>(const EquationKey&) const = default;
  };
  using Equations = std::array<std::unique_ptr<HyxMathFunctionGeneral>, 3>;   // one for each coordinate

  // Those of the key, which make() answers when they aren't kept yet.
  template <class Make> const Equations& KeepEquations(const EquationKey& key, Make make) const {
    if (_equations)
      if (const auto kept = _equations->find(key); kept != _equations->end()) return kept->second;
    Equations made = make();
    if (!_equations) _equations = std::make_unique<Store>();
    return (*_equations)[key] = std::move(made);
  }

  template <class... Function> static void HandOut(const Equations& equations, const Function*&... coordinates) {
    auto next = equations.begin();
    ((coordinates = static_cast<const Function*>(next++->get())), ...);
  }

  // The range, with the ends that lie beyond the maximal one by no more than the resolution brought back. Farther out:
  // input error 0x20009.
  HyxRange Clamped(const HyxRange&, const HyxRange& maximal, const char* what) const;

  HyxRange GetUnboundedRange() const;   // of a length that only the model ends
  // as Clamped; they are in order, and the resolution apart
  HyxRange CheckedLengths(const HyxRange&, const HyxRange& maximal) const;
  static void DumpAxis(HyxQelOutput&, const HyxMathAxis&);

  // 0; -1 for a type that isn't made of a box along the axes
  static int FillAdvancedBox(const HyxMathBox&, HyxMathAdvancedBox&);

private:
  using Store = std::map<EquationKey, Equations>;

  mutable std::unique_ptr<Store> _equations;
};
