#pragma once
#include "HyxArcs.h"
#include "HyxConcreteQel.h"
#include "HyxGap.h"
#include "HyxMathAxis.h"
#include "HyxMathBox.h"
#include "HyxMathFunctionGeneral.h"
#include "HyxQelnull.h"
#include <array>
#include <functional>
#include <map>
#include <memory>
#include <optional>

// What curves and surfaces share: locks, the equations that they hand out, and the boxes that they keep.
//
// Equations are made at the first request. They stay valid after the last unlock, since definitions go on using them,
// and end with DestroyOptData. They evaluate the object itself, so a change of its definition doesn't spoil them. Those
// that a procedural definition makes refer to the equations of its base instead: they and their copies are good only
// until the object is removed.
//
// The boxes that GetAdvancedBoundingBox gives are made at the first request too. They are kept until the object changes
// or DestroyOptData is called.
class HyxParametricQel : public HyxConcreteQel {
  HyxDeclareClass(HyxParametricQel, HyxConcreteQel)

  void Lock() const { IsQelKb()->LockEquation(nullptr); }
  void Unlock() const { IsQelKb()->UnLockEquation(nullptr); }
  void OpenEquation() const { Lock(); }
  void CloseEquation() const { Unlock(); }

  int GetAdvancedBoundingBox(HyxMathAdvancedBox&) const final;
  unsigned char IsAdvancedBoundingBoxTypeAvailable(HyxMathAdvancedBoxTypeEnum) const final;
  unsigned char IsAdvancedBoundingBoxCache(HyxMathAdvancedBoxTypeEnum, HyxMathAdvancedBox_IsCacheRequest) const final;

  unsigned char IsOptData() const override { return _optData != nullptr; }
  // The equations stay while other geometry is defined on this object, since the equations of that may be made of them.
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

  // The equations that are kept under the key. When there are none yet, those that make() answers are kept.
  template <class Make> const Equations& KeepEquations(const EquationKey& key, Make make) const {
    if (_optData) {
      const auto kept = _optData->equations.find(key);
      if (kept != _optData->equations.end()) return kept->second;
    }
    Equations made = make();
    if (!_optData) _optData = std::make_unique<OptData>();
    return _optData->equations.insert_or_assign(key, std::move(made)).first->second;
  }

  // Takes over the functions that a client has made, one for each coordinate. A missing one is fatal.
  template <class... Function> static Equations TakeEquations(Function*... coordinates) {
    Equations equations;
    auto next = equations.begin();
    ((next++)->reset(coordinates), ...);
    if (!(coordinates && ...)) HyxQelnull();
    return equations;
  }

  // Has new equations made from now on. Those that were handed out stay where they are.
  void RenewEquations();

  // Points each of the outputs to the equation of its coordinate.
  template <class... Function> static void HandOut(const Equations& equations, const Function*&... coordinates) {
    auto next = equations.begin();
    const auto handOutNext = [&]<class F>(const F*& coordinate) {
      coordinate = static_cast<const F*>(next->get());
      ++next;
    };
    (handOutNext(coordinates), ...);
  }

  // The range, with the ends that lie beyond the maximal one by no more than the resolution brought back. An end that
  // lies farther out raises HyxTalvexInputError::InvalidInputValueBeetweenR.
  HyxRange Clamped(const HyxRange&, const HyxRange& maximal, const char* what) const;

  // The ends of limits, in order. An end that is infinite or no number raises InvalidInputValueBeetweenR.
  static HyxRange OrderedLimits(const HyxRange&);

  // Notes in the result whether the range ends inside the other, or reaches beyond it, by more than the tolerance. What
  // counts is the length in space of the piece between two ends.
  using LengthOfPiece = std::function<double(const HyxRange&)>;
  static void CompareRanges(const HyxRange&, const HyxRange& other, const LengthOfPiece&, double tolerance,
                            HyxCompareResult&);

  // Within which geometry counts as the same.
  HyxGap GapOfResolution() const { return {GetResolution(), HyxTolerance::UnitEpsilon()}; }

  HyxRange GetUnboundedRange() const;   // of a length that only the model ends
  // Whether a point at a maximal end lies so far out that only a model with that infinite value can have put the end
  // there.
  static bool IsEndOfModel(const HyxMathPoint& point, double infinite) {
    return !(point.DistanceTo(HyxMathO) <= infinite / 2);
  }
  // The limits, with the given ends moved to the maximal ones. So is an end that differs from there by mere rounding.
  HyxRange WithMaximalEnds(const HyxRange& limits, const HyxRange& maximal, bool isLowMaximal,
                           bool isHighMaximal) const;
  // How far the limits of an image may lie beside those of its source: by the resolution, or as far as directions are
  // off that were typed with six digits.
  double LimitToleranceOf(const HyxRange& limits) const;
  // Which of the two ends of an image's limits lie before those of the whole ones. A whole turn may start elsewhere.
  unsigned LostEndsOf(const HyxRange& limits, const HyxArcs&, const HyxRange& whole, End low, End high) const;
  // The lengths, clamped to the maximal ones as by Clamped. It raises unless they are in order and at least the
  // resolution apart.
  HyxRange CheckedLengths(const HyxRange& lengths, const HyxRange& maximal) const;
  static void DumpAxis(HyxQelOutput&, const HyxMathAxis&);

private:
  struct Boxes {
    unsigned changeCount;               // of the object when they were made
    std::optional<HyxMathAABB> plain;   // only a prefilter keeps it, and IsAdvancedBoundingBoxCache doesn't tell of it
    std::optional<HyxMathOBB> oriented;
    std::optional<HyxMathOBBCloud> cloud;
  };
  struct OptData {
    std::map<EquationKey, Equations> equations;
    std::unique_ptr<OptData> former;   // with equations that are no longer handed out
    std::unique_ptr<Boxes> boxes;
  };

  // Makes the box around the part within the limits (HyxFillAdvancedBox).
  virtual void MakeAdvancedBox(HyxMathAdvancedBox&) const = 0;
  // Answers null when none have been made since the last change.
  Boxes* GetBoxes() const;
  template <class Box> void CopyKept(std::optional<Box> Boxes::*, HyxMathAdvancedBox& copy) const;

  mutable std::unique_ptr<OptData> _optData;
};
