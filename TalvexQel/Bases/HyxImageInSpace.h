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
  // Nothing, or one of these curves.
  using Image =
      std::variant<std::monostate, HyxLineShape, HyxTurnShape, HyxEllipseShape, HyxParabolaShape, HyxHyperbolaShape>;

  static std::unique_ptr<const HyxImageInSpace> Make(const HyxSurfaceUnderCurve&, const Image&);
  virtual ~HyxImageInSpace() = default;

  virtual size_t GetMemoryBytes() const = 0;
  bool IsSimple() const { return _index != 0; }
  // Answers null unless the image is of that class.
  template <class Shape> const Shape* As() const {
    const bool isShape = _index == Image(std::in_place_type<Shape>).index();
    return isShape ? &static_cast<const With<Shape>*>(this)->shape : nullptr;
  }
  // Answers what ask(shape) does for a simple image, and else what otherwise() does.
  template <size_t index = 1, class Ask, class Otherwise> auto Visit(Ask ask, Otherwise otherwise) const {
    if constexpr (index == std::variant_size_v<Image>) {
      return otherwise();
    } else {
      if (_index != index) return Visit<index + 1>(ask, otherwise);
      return ask(static_cast<const With<std::variant_alternative_t<index, Image>>*>(this)->shape);
    }
  }

private:
  template <class Shape> struct With;

  HyxImageInSpace(const HyxSurfaceUnderCurve& surface, size_t index)
      : HyxSurfaceUnderCurve(surface), _index(static_cast<unsigned char>(index)) {}

  const unsigned char _index;   // in Image
};

template <class Shape> struct HyxImageInSpace::With final : HyxImageInSpace {
  With(const HyxSurfaceUnderCurve& surface, size_t index, const Shape& shape)
      : HyxImageInSpace(surface, index), shape(shape) {}
  size_t GetMemoryBytes() const override { return sizeof(With); }

  [[no_unique_address]] const Shape shape;
};

inline std::unique_ptr<const HyxImageInSpace> HyxImageInSpace::Make(const HyxSurfaceUnderCurve& surface,
                                                                    const Image& image) {
  const auto make = [&]<class Shape>(const Shape& shape) -> std::unique_ptr<const HyxImageInSpace> {
    return std::make_unique<const With<Shape>>(surface, image.index(), shape);
  };
  return std::visit(make, image);
}
