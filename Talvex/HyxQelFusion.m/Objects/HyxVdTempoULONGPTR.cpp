/*
 * Gives callers temporary integer values on the objects of one factory's container. The
 * constructor registers the instance in the shared data, which allows one at a time, and the
 * values themselves sit in the objects. Get, Set and Unset accept live objects only.
 */
#include "HyxVdTempoULONGPTR.h"
#include "HyxGeoFactory.h"
#include "HyxQelContainer.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"

namespace {

HyxQelObject& LiveObjectOf(HyxIQelUnknown* interface) {
  HyxQelObject* object = HyxQelFusion::GetImpl(interface);
  if (!object || object->IsRemoved()) HyxQelnull();
  return *object;
}

}

HyxVdTempoULONGPTR::HyxVdTempoULONGPTR(HyxGeoFactory* factory)
    : HyxQelTempoULONGPTR(factory), _container(HyxKeep(HyxQelContainer::GetContainer(factory, HyxQelImplicit))) {
  HyxRootSharedDataQel* shared = _container ? _container->GetSharedData() : nullptr;
  // A second instance on the same container is refused, since both would share one count and one
  // set of values.
  if (!shared || shared->_TemporaryValues) HyxQelnull();
  shared->_TemporaryValues = this;
  shared->_TemporaryValueCount = 0;
}

HyxVdTempoULONGPTR::~HyxVdTempoULONGPTR() {
  HyxIgnoringErrors([&] {
    // Cleans up only while this instance is still the registered one, so that it cannot wipe the
    // values of a successor.
    if (_container->GetTempoULONGPTR() == this) _container->Clean_TempoULONGPTR();
  });
}

HyxGeoFactory* HyxVdTempoULONGPTR::Factory() const { return static_cast<HyxGeoFactory*>(_container->GetInterface()); }

unsigned char HyxVdTempoULONGPTR::Get(HyxIQelUnknown* object, unsigned long long& value) {
  uintptr_t word;
  // Without a stored value the answer is 0 and value stays as the caller left it.
  if (!LiveObjectOf(object).TempoULONGPTR_Get(word)) return 0;
  value = word;
  return 1;
}

void HyxVdTempoULONGPTR::Set(HyxIQelUnknown* object, unsigned long long value) {
  LiveObjectOf(object).TempoULONGPTR_Set(value);
}

void HyxVdTempoULONGPTR::Unset(HyxIQelUnknown* object) { LiveObjectOf(object).TempoULONGPTR_Unset(); }
