#pragma once
#include "HyxDefinedQel.h"
#include "HyxForward.h"
#include "HyxSpecSurfaceDef.h"
#include "HyxSurface.h"
#include <vector>

// The surface that a definition has computed, held together with the objects that it was derived from. Every question
// goes to that surface, which is the one that the definition had at the creation: so the two share their limits and
// their equations.
class HyxSpecSurfaceQel final : public HyxDefinedQel<HyxConcreteQel, HyxSpecSurfaceDef> {
  HyxDeclareKind(HyxSpecSurfaceQel, HyxConcreteQel, HyxSpecSurfaceType, HyxStreamedType::SpecSurface)

  // Has the definition compute its surface, if it has none and its linked objects can be held in that container.
  // Answers whether the definition has a surface now.
  static bool Prepare(HyxQelContainer&, HyxSpecSurfaceDef*);

  explicit HyxSpecSurfaceQel(HyxQelContainer*);
  HyxSpecSurfaceQel(HyxQelContainer*, HyxSpecSurfaceDef*);   // the definition has been through Prepare

  // clang-format off
#define HYX_ASK_SURFACE(F, constness)                                                                                  \
  template <class... A> auto F(A&&... a) constness -> decltype(std::declval<HyxSurface&>().F(a...)) {                  \
    return Surface().F(a...);                                                                                          \
  }
  HYX_SCAN(HYX_EACH(HYX_ASK_SURFACE, const,
    CreateParam, GetParamReference, GetNumberOfComponent, GetMappingU, GetMappingV, GetParam, GetParamOnIsopar, Compare,
    GetLimits, GetMaxLimits, GetInternalLimits, GetInternalMaxLimits, GetStartLimit, GetEndLimit, IsClosedU, IsClosedV,
    EvalPoint, EvalFirstDeriv, EvalSecondDeriv, EvalThirdDeriv, EvalNormal, EvalLocal, EvalMultiple, Eval,
    GetEquation, GetGlobalEquation, GetImplicitEquation, HasImplicitEquation,
    GetBox, GetInternalBoundingBox, GetInternalMaxBoundingBox, GetAdvancedBox, GetInternalMaxAdvancedBoundingBox,
    GetDirBox, GetInternalDirBox,
    IsLinear, IsCircular, IsInvariant, ExtractIsoParametricCurve, CreateOffset, GetMathCurve, HasMathCurve,
    GetOrientation))
#undef HYX_ASK_SURFACE
  // clang-format on
  const HyxKnotVector* GetKnotVectorU() const override { return Surface().GetKnotVectorU(); }
  const HyxKnotVector* GetKnotVectorV() const override { return Surface().GetKnotVectorV(); }
  void GetBoundingBox(HyxMathBox& box) const override { Surface().GetBoundingBox(box); }
  int GetAdvancedBoundingBox(HyxMathAdvancedBox& box) const override { return Surface().GetAdvancedBoundingBox(box); }
  unsigned char IsAdvancedBoundingBoxTypeAvailable(HyxMathAdvancedBoxTypeEnum) const override;
  unsigned char IsAdvancedBoundingBoxCache(HyxMathAdvancedBoxTypeEnum,
                                           HyxMathAdvancedBox_IsCacheRequest) const override;
  unsigned char IsConfused(const HyxMathTransformation&, const HyxSurface* other, HyxMathTransformation2D* map) const;
  const HyxSurface* GetGeometricRep() const { return &Surface(); }
  void SetLimits(const HyxSurLimits&);
  void SetOrientation(short);

  // A lock counts here and on the surface. Those that are left at its removal are given back.
  void LockEquation(void* holder) override;
  void UnLockEquation(void* holder) override;
  void Lock() { LockEquation(nullptr); }
  void Unlock() { UnLockEquation(nullptr); }
  void OpenEquation() { Lock(); }
  void CloseEquation() { Unlock(); }
  void Clear() override;

  size_t GetDynamicMemoryBytes() const override {
    return HyxDefinedQel::GetDynamicMemoryBytes() + _links.capacity() * sizeof(Link);
  }

private:
  std::span<Link> Links() override { return _links; }
  // What is defined on this object asks it for each order of derivatives by itself (HyxSurfaceAsShape). The curves
  // under the surface are only held.
  HyxEvaluations GetEvaluationsOver(const HyxConcreteQel& support) const override {
    constexpr int orders = 4;
    return support.IsATypeOf(HyxSurfaceType) ? support.GetEvaluations().OneAbove(orders) : HyxEvaluations();
  }
  // Whether the definition is one that this library can read again and compare. Its images share nothing with it.
  bool HasKnownDefinition() const;
  bool MustFollow(const Link& link) const override { return &link == &_links.back() || HasKnownDefinition(); }
  bool IsComparable() const override { return HasKnownDefinition(); }
  // The computed surface and the linked objects have been compared already.
  bool HasDefinitionOf(const HyxConcreteQel& other, const HyxCompareContext&) const override {
    return Defined().GetType() == static_cast<const HyxSpecSurfaceQel&>(other).Defined().GetType();
  }
  bool CanFollow(const HyxMovement&) const override;
  HyxGeometry* CreateImageOver(HyxTransfoManager&) override;
  bool PrepareLinks(size_t count) override;
  std::vector<HyxGeometry*> GetLinkedObjects() const;
  void TakeValuesOf(const HyxConcreteQel& source) override;
  void MoveValues(HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;
  HyxSurface& Surface() const { return SupportOf<HyxSurface>(_links.back()); }

  std::vector<Link> _links{{HyxSurfaceType, HyxSubscribe}};   // the linked objects, then the surface
};
