#include "HyxQelWeakLink.h"
#include "HyxQelContainer.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"

HyxQelWeakLink::HyxQelWeakLink(HyxQelContainer* container) : _belongsToFactory(true) {
  HyxRootSharedDataQel* const shared = container ? container->GetSharedData() : nullptr;
  if (!shared || shared->_WeakLink || !shared->_Container) HyxQelnull();
  _Container = shared->_Container;
  shared->_WeakLink.reset(this);
}

HyxQelWeakLink::~HyxQelWeakLink() {
  HyxRootSharedDataQel* const shared = _belongsToFactory ? _Container->GetSharedData() : nullptr;
  // When this object ends before its factory, the factory must not delete it again.
  if (shared && shared->_WeakLink.get() == this) static_cast<void>(shared->_WeakLink.release());
}
