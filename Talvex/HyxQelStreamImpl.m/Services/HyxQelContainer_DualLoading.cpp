/*
 * Completes a partly loaded container on demand and answers 1 only if that worked. The rest is
 * read from the container's own file, or through a stream made for the factory if there is no
 * usable URL; then the extensions are told.
 */
#include "HyxQelContainer.h"
#include "HyxQelExtensionsForPart.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamIncrementalOpen.h"
#include "HyxQelTransaction.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSettings.h"
#include "HyxTalvexError.h"

unsigned char HyxQelContainer::SucessullDualLoading() {
  const auto isPartlyLoaded = [this] { return _shared && (_shared->_Status & HyxRootSharedDataQel::PartlyLoaded); };
  if (!isPartlyLoaded() || HyxSettings::Get().NoTagDualLoad != 0) return 0;
  // During a container load the rest can't be fetched, so this raises instead of answering 0.
  if (HyxQelTransaction::TrueSearch(HyxQelTransaction::ContainerLoad)) {
    HyxQelOutput::GetOut() << "SucessullDualLoadingThrow\n";
    HyxTalvexInternalError::Raise(HyxTalvexInternalError::PartlyLoaded, "SucessullDualLoading");
  }

  HyxGeoFactory* const factory = GetExplicitFactory();
  HyxError* error = HyxErrorRaisedBy([&] {
    const bool hasFile = _shared->_InitURL.GetLengthInChar() > 0 && !_shared->_ExtQelGeom;
    const std::unique_ptr<HyxQelStreamIncrementalOpen> rest(
        hasFile ? new QelIncrementalOpen(factory, _shared->_InitURL.CastToCharPtr())
                : HyxQelStreamIncrementalOpen::Create(factory));
    if (!rest) return;
    HyxRawCollHyxULONGPTR allOfIt;
    allOfIt.Append(0);
    rest->Append(factory, allOfIt);
  });
  HyxError::Flush(error);
  // The status is read again: success is judged by it, not by the error, which has been flushed.
  if (isPartlyLoaded()) {
    HyxQelOutput::GetErr() << "<** QelContainer DualLoading FAILED...\n";
    return 0;
  }
  HyxQelExtensionsForPart::DualLoadingJustOccured(factory);
  HyxQelExtensionsForPart::FullLoadingJustOccured(factory);
  return 1;
}
