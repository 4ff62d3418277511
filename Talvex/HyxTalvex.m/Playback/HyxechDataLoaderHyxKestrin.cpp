/*
 * A loader that holds nothing: it answers null, E_FAIL or S_FALSE to each request and changes
 * neither the record nor the set, so a record of this kind can be asked like one of the others.
 */
#include "HyxQelClassPool.h"
#include "HyxechDataLoaders.h"

namespace {

class HyxechDataLoaderHyxKestrin : public HyxechDataLoader {
public:
  HyxDeclareClassPool(HyxechDataLoaderHyxKestrin, 5, hyxqelPoolTEMP)
  using HyxechDataLoader::HyxechDataLoader;

  HRESULT Reload(int& state) override {
    state = 0;
    return E_FAIL;
  }
  void* GetLoadedInterface(const GUID&) override { return nullptr; }
  void* GetLoadedObject(const GUID&, int) override { return nullptr; }
  HRESULT QueryLoaded(const GUID&, void**) override { return E_FAIL; }
  HRESULT Redo() override { return E_FAIL; }
  // Looks at the set and the attribute given at construction, not at the arguments. S_FALSE says
  // that the request was acceptable but nothing was written.
  HRESULT DumpObjects(unsigned, HyxechAttribute*, HyxechSet*) override { return _set && _attribute ? S_FALSE : E_FAIL; }
  HRESULT CleanMemory() override { return E_FAIL; }
  HRESULT AddFactoryToNotClose(HyxGeoFactory*) override { return S_FALSE; }
  HRESULT ExtractFactories(HyxechSet*, HyxechAttribute*, const std::vector<HyxechMeta>&) override { return E_FAIL; }
  // The output array stays as it was. S_FALSE passes the SUCCEEDED test, so a caller must compare
  // with S_OK before it reads the array.
  HRESULT ObjectsToIdentifiers(int, HyxIQelObject* const*, unsigned long long*) override { return S_FALSE; }
  HRESULT IdentifiersToObjects(int, const unsigned long long*, HyxIQelObject**) override { return S_FALSE; }
};

}

HyxechDataLoader* HyxechDataLoading_HyxKestrin(HyxechData* data, HyxechSet* set, HyxechAttribute* attribute) {
  return new HyxechDataLoaderHyxKestrin(data, set, attribute);
}
