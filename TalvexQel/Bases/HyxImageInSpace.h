#pragma once
#include "HyxConicShapes.h"
#include "HyxCurveOnSurface.h"
#include "HyxLineShape.h"
#include "HyxTurnShape.h"
#include <memory>
#include <variant>

// What a curve on a surface has found out about its place in space: the surface, and its image where that is a simple
// curve with the same parameter. It serves until the curve or the surface changes. There are many of these, so each
// takes no more room than its own image needs.
class HyxImageInSpace : public HyxSurfaceUnderCurve {
public:
  // Nothing, the plane on which it lies, or one of these curves.
  using Image = std::variant<std::monostate, HyxMathPlane, HyxLineShape, HyxTurnShape, HyxEllipseShape,
                             HyxParabolaShape, HyxHyperbolaShape>;

  static std::unique_ptr<const HyxImageInSpace> Make(const HyxSurfaceUnderCurve&, const Image&);
  virtual ~HyxImageInSpace() = default;

  virtual size_t GetMemoryBytes() const = 0;
  bool IsSimple() const { return _isSimple; }   // a curve
  // Answers null unless the image is of that class.
  template <class Known> const Known* As() const {
    const bool isKnown = _index == Image(std::in_place_type<Known>).index();
    return isKnown ? &static_cast<const With<Known>*>(this)->known : nullptr;
  }
  // Answers what ask(known) does for what is known, which may be nothing. The frequent ones come first; the hint keeps
  // the compiler from a table of jumps, which takes longer for them.
  template <size_t index = 0, class Ask> auto Visit(Ask ask) const {
    if constexpr (index + 1 < std::variant_size_v<Image>)
      if (_index != index) [[unlikely]]
        return Visit<index + 1>(ask);
    return ask(static_cast<const With<std::variant_alternative_t<index, Image>>*>(this)->known);
  }

private:
  template <class Known> struct With;

  HyxImageInSpace(const HyxSurfaceUnderCurve& surface, size_t index, bool isSimple)
      : HyxSurfaceUnderCurve(surface), _index(static_cast<unsigned char>(index)), _isSimple(isSimple) {}

  const unsigned char _index;   // in Image
  const bool _isSimple;
};

template <class Known> struct HyxImageInSpace::With final : HyxImageInSpace {
  With(const HyxSurfaceUnderCurve& surface, size_t index, const Known& known)
      : HyxImageInSpace(surface, index, std::is_base_of_v<HyxCurveShape, Known>), known(known) {}
  size_t GetMemoryBytes() const override { return sizeof(With); }

  [[no_unique_address]] const Known known;
};

inline std::unique_ptr<const HyxImageInSpace> HyxImageInSpace::Make(const HyxSurfaceUnderCurve& surface,
                                                                    const Image& image) {
  const auto make = [&]<class Known>(const Known& known) -> std::unique_ptr<const HyxImageInSpace> {
    return std::make_unique<const With<Known>>(surface, image.index(), known);
  };
  return std::visit(make, image);
}
