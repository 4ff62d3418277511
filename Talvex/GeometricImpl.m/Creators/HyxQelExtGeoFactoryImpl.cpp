/*
 * Supplies default bodies for the operations of a geometry factory. Macros generate the bodies for
 * the table of basic creations and for the list below, and these call NoDefaultImplemention. The
 * few methods written out at the end answer with a fixed neutral value instead, so that asking
 * them does not raise.
 */
#include "HyxQelExtGeoFactoryImpl.h"

// The table of basic creations names its parameters, and nothing here reads one.
#pragma GCC diagnostic ignored "-Wunused-parameter"

#define HYX_BASIC(Kind, name, parameters)                                                                              \
  Kind* HyxQelExtGeoFactoryImpl::name parameters { NoDefaultImplemention(); }
#include "HyxBasicCreations.inc"

// The remaining operations that raise.
#define HYX_RAISES(Result, name, ...)                                                                                  \
  Result HyxQelExtGeoFactoryImpl::name __VA_ARGS__ { NoDefaultImplemention(); }
// An entry holds the return type, the name and the rest of the signature, so GetUnit becomes
// double HyxQelExtGeoFactoryImpl::GetUnit () const. The bodies have no return statement, so
// NoDefaultImplemention must not come back: running off the end of a function that has a result is
// undefined behaviour.
HYX_RAISES(HyxUserGeometry*, CreateUserGeometry, (HyxGeometry*))
HYX_RAISES(HyxGeoMeshFactory*, GetGeoMeshFactory, ())
HYX_RAISES(HyxGeoPolyFactory*, GetGeoPolyFactory, (bool))
HYX_RAISES(HyxGeoImplicitFactory*, GetGeoImplicitFactory, (bool))
HYX_RAISES(HyxGeoFactory*, GetGeoFactory, () const)
HYX_RAISES(HyxGeoFactory*, GetImplicitGeoFactory, () const)
HYX_RAISES(double, GetResolution, (HyxResolutionType) const)
HYX_RAISES(double, GetInfinite, () const)
HYX_RAISES(double, GetModelSize, () const)
HYX_RAISES(double, GetUnit, () const)
HYX_RAISES(void, SetModelSize, (const double&))
HYX_RAISES(void, SetModelSizeAndResolution, (double, bool, double))
HYX_RAISES(void, SetScaleCategory, (HyxQelScaleCategory))
HYX_RAISES(void, SetUnit, (double))
HYX_RAISES(int, GetOldestElemBasic, (HyxGeometry*, HyxGeometry*))
HYX_RAISES(void, Remove, (HyxBody*, HyxTopData&))
HYX_RAISES(void, Remove, (HyxIQelObject*, HyxQelJournalList*))
HYX_RAISES(void, Remove, (HyxIQelObject*, HyxIQelContainer::HyxRemovingDependancies))
HYX_RAISES(void, AddKernelAttributeKey, (int, int))
HYX_RAISES(void, RemoveKernelAttributeKey, (int))
HYX_RAISES(int, GetKernelAttributeKey, (int, int&) const)
HYX_RAISES(int, GetNbKernelAttributeKeys, () const)
HYX_RAISES(void, SetScaleOptionBasic, (HyxLaw*, int, int, int))
HYX_RAISES(int, GetScaleOptionBasic, (HyxLaw*, int&, int&, int&))
HYX_RAISES(HyxGeometry*, Next, (HyxGeometry*, unsigned))
HYX_RAISES(void*, GetImplementQel, () const)
HYX_RAISES(int, IsImplementQelRemoved, (unsigned) const)
#undef HYX_RAISES

const HyxTolerance& HyxQelExtGeoFactoryImpl::GetToleranceObject() const { return HyxGetDefaultTolerance(); }
HyxQelScaleCategory HyxQelExtGeoFactoryImpl::GetScaleCategory() const { return HyxQelScaleNone; }
// Neither argument is read, so the answer is the same for any factory, this one included.
HyxQelTolerancesCompatibility HyxQelExtGeoFactoryImpl::CompareTolerances(HyxGeoFactory*, bool) const {
  return HyxQelTolerancesNotComparable;
}
// Null is an answer here and not an error, so a caller has to test the result.
HyxBody* HyxQelExtGeoFactoryImpl::CreateBody(int, const char*, const char*, int) { return nullptr; }
int HyxQelExtGeoFactoryImpl::IsSameTypeAs(HyxIQelUnknown*) const { return 0; }
HyxQelObject* HyxQelExtGeoFactoryImpl::IsQelKb() const { return nullptr; }
