/*
 * Reports and changes how far a factory's container has been loaded, from the status bits in its
 * shared data. Missing shared data is an error.
 */
#include "HyxQelContainer.h"
#include "HyxQelExtensionsForPart.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"

HyxQelLoadStatus HyxQelExtensionsForPart::GetQelContainerLoadStatus(HyxGeoFactory* factory) {
  const unsigned status = HyxRequired(HyxRootSharedDataQel::GetSharedData(factory))._Status;
  if (!(status & HyxRootSharedDataQel::Unstreamed)) return HyxQelNotLoaded;
  return status & HyxRootSharedDataQel::PartlyLoaded ? HyxQelPartlyLoaded : HyxQelFullyLoaded;
}

unsigned char HyxQelExtensionsForPart::IsFullLoaded(HyxGeoFactory* factory) {
  const HyxRootSharedDataQel& shared = HyxRequired(HyxRootSharedDataQel::GetSharedData(factory));
  // Looks only at the PartlyLoaded bit, so a container that was never unstreamed also counts as
  // full here, though GetQelContainerLoadStatus answers HyxQelNotLoaded, and MakeSureFullLoad
  // leaves it alone.
  return !(shared._Status & HyxRootSharedDataQel::PartlyLoaded);
}

void HyxQelExtensionsForPart::MakeSureFullLoad(HyxGeoFactory* factory) {
  if (!IsFullLoaded(factory)) HyxQelContainer::GetContainer(factory, HyxQelImplicit)->MustRetryLostTag(1);
}

void HyxQelExtensionsForPart::SetQelContainerToLoadStatus(HyxGeoFactory* factory, HyxQelLoadStatus status) {
  HyxRequired(HyxQelContainer::GetContainer(factory, HyxQelImplicit)).SetHowToLoadMode(status);
}
