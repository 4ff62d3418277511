/*
 * Makes the recorded run of an operator available again, so that it can be repeated, queried and
 * dumped. Reload builds _replay from the recorded bytes and sets the recorded interrupt; it has to
 * come before Redo, DumpObjects and the look-up of identifiers, which fail while there is no
 * replay. The operator is not stored but fetched from the replay each time. CleanMemory and the
 * destructor close the replay through Close, and a Reload after that starts afresh.
 */
#include "HyxExtGeoOperator.h"
#include "HyxExtQelReplay.h"
#include "HyxGeoFactory.h"
#include "HyxQelItfProtectedServices.h"
#include "HyxQelOutput.h"
#include "HyxRecordedBytes.h"
#include "HyxechDataLoaders.h"
#include "HyxechSetup.h"
#include <algorithm>

namespace {

class HyxechDataLoaderQelReplay : public HyxechDataLoader {
public:
  HyxDeclareClassPool(HyxechDataLoaderQelReplay, 5, hyxqelPoolTEMP)
  using HyxechDataLoader::HyxechDataLoader;
  ~HyxechDataLoaderQelReplay() override { Close(); }

  HRESULT Reload(int& isLoaded) override;
  void* GetLoadedInterface(const GUID& id) override {
    return _data ? HyxQelItfProtectedServices::QueryInterface(GetOperator(), id) : nullptr;
  }
  void* GetLoadedObject(const GUID&, int) override { return nullptr; }
  // Asks the replay itself, whereas GetLoadedInterface asks its operator.
  HRESULT QueryLoaded(const GUID& id, void** out) override {
    return _set && _attribute && _replay ? _replay->QueryInterface(id, out) : E_FAIL;
  }
  HRESULT Redo() override;
  HRESULT DumpObjects(unsigned parts, HyxechAttribute*, HyxechSet*) override;
  HRESULT CleanMemory() override;
  HRESULT AddFactoryToNotClose(HyxGeoFactory*) override;
  HRESULT ExtractFactories(HyxechSet*, HyxechAttribute*, const std::vector<HyxechMeta>&) override { return E_FAIL; }
  HRESULT ObjectsToIdentifiers(int, HyxIQelObject* const*, unsigned long long*) override { return E_FAIL; }
  HRESULT IdentifiersToObjects(int n, const unsigned long long* identifiers, HyxIQelObject** objects) override;

private:
  HyxQelOperator* GetOperator() const { return _replay ? _replay->GetQelOperator() : nullptr; }
  void TakeInterrupt();
  void Close();

  HyxKept<HyxExtQelReplay> _replay;   // null while nothing is loaded
};

HRESULT HyxechDataLoaderQelReplay::Reload(int& isLoaded) {
  // Set before the checks, so that a second call answers S_FALSE together with 1.
  isLoaded = _replay != nullptr;
  if (!_data) return E_FAIL;
  if (_replay) return S_FALSE;
  const HyxQelTransaction lookUps(HyxQelTransaction::ManyLookUpsByTag);
  const std::unique_ptr<HyxQelStream> stream = HyxOpenRecordedBytes(*_data, _set);
  if (!stream) return E_FAIL;
  // Left without a value: the chain of conditions reads it only after GetInteger has answered
  // S_OK. The stream has to get the setting before the replay is read from it.
  int isSpread;
  if (_attribute && _attribute->GetInteger(HyxechSetup::CompositeManagement(), isSpread) == S_OK && isSpread)
    stream->GetQelImpl().SetUnderCompositeManagement(_set, _attribute);
  _replay.reset(HyxExtQelReplay::HyxLoadQelReplay(*stream, _attribute));
  if (!GetOperator()) return E_FAIL;
  // TakeInterrupt uses the operator without a test, so it may only follow the check above.
  TakeInterrupt();
  isLoaded = 1;
  return S_OK;
}

// The operator is to be interrupted where the recorded run was.
void HyxechDataLoaderQelReplay::TakeInterrupt() {
  int history = 0;
  if (!_attribute || _attribute->GetInteger(HyxQelInterruptProgress::Interrupt_History(), history) != S_OK) return;
  // A history of 0 is treated like a missing one: no trigger is set, and the run goes through.
  if (history == 0) return;
  HyxUnicodeString label;
  _attribute->GetValue(HyxQelInterruptProgress::Interrupt_HistoryLabel(), &label);
  GetOperator()->GetExtensible(true)->ActivateTrigger(history, label.CastToCharPtr(), /*takesOwnership=*/false);
}

HRESULT HyxechDataLoaderQelReplay::Redo() {
  if (!_data || !GetOperator()) return E_FAIL;
  int result;
  // The caller gets the status of Run. The separate result that Run fills in is dropped.
  return _replay->Run(HyxQelOutput::GetYbo(), result, nullptr, /*singleRun=*/0);
}

HRESULT HyxechDataLoaderQelReplay::DumpObjects(unsigned parts, HyxechAttribute* attribute, HyxechSet* set) {
  if (!_data || !attribute || !GetOperator()) return E_FAIL;
  HyxError* error = HyxErrorRaisedBy([&] { GetOperator()->DumpObjects(parts, attribute, set); });
  // Noted before Flush, since the pointer is not to be relied on afterwards. An error from the
  // operator thus reaches the caller only as E_FAIL.
  const bool isDumped = !error;
  HyxError::Flush(error);
  return isDumped ? S_OK : E_FAIL;
}

HRESULT HyxechDataLoaderQelReplay::CleanMemory() {
  if (!_data) return E_FAIL;
  if (!_replay) return S_FALSE;
  Close();
  return S_OK;
}

// _replay is emptied first, so a call that comes back during closing finds nothing loaded. The
// local reference keeps the replay alive until its Close has returned.
void HyxechDataLoaderQelReplay::Close() {
  const HyxKept<HyxExtQelReplay> replay = std::move(_replay);
  if (replay) replay->Close();
}

// S_OK only says that the factory was handed to the replay. Unlike the loader of models, this one
// does not check whether the factory is its own.
HRESULT HyxechDataLoaderQelReplay::AddFactoryToNotClose(HyxGeoFactory* factory) {
  if (!_replay || !factory) return S_FALSE;
  _replay->AddFactoryToNotClose(factory);
  return S_OK;
}

HRESULT HyxechDataLoaderQelReplay::IdentifiersToObjects(int n, const unsigned long long* identifiers,
                                                        HyxIQelObject** objects) {
  HyxQelOperator* op = nullptr;
  HyxGeoFactory* factory = nullptr;
  // Both the operator and the factory must be there, although only the factory is used for the
  // look-ups.
  if (!_data || !_replay || _replay->GetReplayDefinition(op, factory) != S_OK || !op || !factory) return E_FAIL;
  const HyxQelTransaction lookUps(HyxQelTransaction::ManyLookUpsByTag);
  std::transform(identifiers, identifiers + n, objects, [&](unsigned long long identifier) {
    // Only the low 32 bits count here: 7 and 0x300000007 both look for the tag 7 in the factory of
    // the replay, whatever number stands in the high half. The identifier 0 gives null.
    return identifier ? factory->FindObjectFromTag(static_cast<unsigned>(identifier)) : nullptr;
  });
  return S_OK;
}

}

HyxechDataLoader* HyxechDataLoading_QelReplay(HyxechData* data, HyxechSet* set, HyxechAttribute* attribute) {
  return new HyxechDataLoaderQelReplay(data, set, attribute);
}
