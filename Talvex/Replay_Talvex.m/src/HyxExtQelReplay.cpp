#include "HyxExtQelReplay.h"
#include "HyxQelContainerFunctions.h"
#include "HyxQelDebug.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"
#include <algorithm>

HyxExtQelReplay::~HyxExtQelReplay() { CloseFactories(); }

void HyxExtQelReplay::AddFactoryToClose(HyxGeoFactory* factory) {
  if (!factory) HyxQelnull();
  factory = factory->GetGeoFactory();
  if (std::ranges::none_of(_factoriesToClose, [&](const auto& kept) { return kept.get() == factory; }))
    _factoriesToClose.push_back(HyxKeep(factory));
}

HRESULT HyxExtQelReplay::Close() {
  const auto self = HyxKeep(this);   // its factories may hold the last references
  CloseFactories();
  InvokeChangeComponentState(HyxComponentAlive, HyxComponentRemoved);
  return S_OK;
}

void HyxExtQelReplay::CloseFactories() {
  while (!_factoriesToClose.empty()) {
    const HyxKept<HyxGeoFactory> factory = std::move(_factoriesToClose.back());
    _factoriesToClose.pop_back();
    HyxIgnoringErrors([&] {   // the others are closed all the same
      HyxQelDebug::DetachFactoryFromReplay(factory.get(), this);
      const HyxRootSharedDataQel* const shared = HyxRootSharedDataQel::GetSharedData(factory.get());
      if (shared && !shared->_ExtQelGeom && !factory->IsNull()) HyxCloseQelContainer(factory.get());
    });
  }
}
