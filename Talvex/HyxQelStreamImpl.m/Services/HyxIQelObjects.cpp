/*
 * Saves chosen objects to a stream and loads them back, turning errors into an HRESULT. Saving
 * passes the list to the stream engine and sorts a failure into a diagnosis. Loading can be light,
 * without listing any objects, and a later call for the rest then takes the same factory and lists
 * the saved ones.
 */
#include "HyxGeoObInErrorDataQel.h"
#include "HyxIQelObjectsLoad.h"
#include "HyxIQelObjectsSave.h"
#include "HyxOGMCoreSet.h"
#include "HyxQelContainer.h"
#include "HyxQelContainerFunctions.h"
#include "HyxQelErrorLog.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelTransaction.h"
#include "HyxRootSharedDataQel.h"

namespace {

using SharedData = HyxRootSharedDataQel;

SharedData& SharedDataOf(const HyxGeoFactory* factory) { return HyxRequired(SharedData::GetSharedData(factory)); }

// A factory that holds objects already, but lacks none, is left as it is.
void Read(HyxQelStream& stream, SharedData& shared, HyxQelObjectsUnserialize mode) {
  const bool isPartlyLoaded = shared._Status & SharedData::PartlyLoaded;
  if (shared._Container->HasBeenLoaded() && !isPartlyLoaded) return;
  // Light wins over the state of the factory. Otherwise a partly loaded factory gets only its
  // complement, and a new one is read in full.
  const HyxQelUnserialize how = mode == HyxQelUnserializeLight ? Partial : isPartlyLoaded ? Complementary : Full;
  stream.GetEngine().Unserialize_QelGeom(stream, how, &shared, /*isLight*/ mode == HyxQelUnserializeLight);
}

// The persistency roots are the objects that were saved. Only their tags are sure: the user may have removed some.
HRESULT ListObjects(HyxGeoFactory* factory, HyxListPtrHyxIQelObject& objects) {
  // Answers S_FALSE and appends nothing when the factory has no roots.
  const HyxOGMCoreSet* const roots = SharedDataOf(factory)._InitialSelection;
  for (int i = 0; roots && i < roots->Size(); ++i)
    objects.Append(factory->FindObjectFromTag(roots->Get(i)->Head.Identifier, HyxQelObject::AnyType));
  return roots ? S_OK : S_FALSE;
}

}

HRESULT HyxIQelObjectsSave::Save(const HyxListPtrHyxIQelObject& objects, const HyxListPtrHyxIQelObject* light) {
  if (objects.Size() == 0) {
    _stream->GetImpl()->StoreOnlyWithModel();
    return E_FAIL;
  }
  const int version = _version == HyxQelStreamVersion::NotSet ? HyxQelStreamVersionOfNQelSaved() : _version;
  HyxError* error =
      HyxErrorRaisedBy([&] { _stream->GetEngine().Serialize_Federators(*_stream, objects, version, light); });
  if (!error) return S_OK;
  // Passed on before the diagnosis, so a fatal error leaves _diagnosis untouched and isn't flushed
  // here.
  if (error->IsAKindOf("HyxFatalError")) error->Throw();   // the caller has broken a rule
  Diagnose(*error);
  // Comes after Diagnose(), which still reads the error.
  HyxError::Flush(error);
  return E_FAIL;
}

void HyxIQelObjectsSave::Diagnose(HyxError& error) {
  if (error.IsAKindOf("HyxGeoObInError")) {
    const HyxGeoObInErrorDataQel* const data = static_cast<HyxGeoObInError&>(error).IsDataQel();
    if (data && data->IsCompatibilityError()) _diagnosis = HyxIQelObjectsSaveIncompatible;
  } else {
    _diagnosis = error.IsAKindOf("HyxQelNoMoreMemoryError") ? HyxIQelObjectsSaveOutOfMemory : HyxIQelObjectsSaveFailed;
  }
}

HRESULT HyxIQelObjectsLoad::Load(HyxGeoFactory*& factory, HyxListPtrHyxIQelObject& objects,
                                 HyxQelObjectsUnserialize mode) {
  objects.RemoveAll();
  if (mode == HyxQelUnserializeLight && factory) HyxQelnull();
  // Only the call for the rest goes on with the caller's factory, which must then not be null. The
  // other modes replace the pointer with a new one.
  if (mode != HyxQelUnserializeRest) factory = HyxCreateQelContainer();
  SharedData& shared = SharedDataOf(factory);

  const HyxQelTransaction lookUps(HyxQelTransaction::ManyLookUpsByTag);
  // Set only after Read() has returned, so an error during reading leaves E_FAIL.
  HRESULT result = E_FAIL;
  HyxQelExplicitErrorLoad::Succeeds([&] {
    Read(*_stream, shared, mode);
    result = mode != HyxQelUnserializeLight ? ListObjects(factory, objects) : S_OK;
  });
  return result;
}
