/*
 * Answers each request with failure: the functions that return an HRESULT give E_FAIL, and the two
 * that return a pointer give null. No output argument is written, so a caller has to look at the
 * result before it reads one.
 */
#pragma once
#include "HyxechSet.h"

// A loader of recorded data that finds nothing. A test overrides what it needs.
class EmptyDataLoader : public HyxechDataLoader {
public:
  using HyxechDataLoader::HyxechDataLoader;
  HRESULT Reload(int&) override { return E_FAIL; }
  void* GetLoadedInterface(const GUID&) override { return nullptr; }
  void* GetLoadedObject(const GUID&, int) override { return nullptr; }
  // The pointer behind the second argument keeps its earlier value.
  HRESULT QueryLoaded(const GUID&, void**) override { return E_FAIL; }
  HRESULT Redo() override { return E_FAIL; }
  HRESULT DumpObjects(unsigned, HyxechAttribute*, HyxechSet*) override { return E_FAIL; }
  HRESULT CleanMemory() override { return E_FAIL; }
  HRESULT AddFactoryToNotClose(HyxGeoFactory*) override { return E_FAIL; }
  HRESULT ExtractFactories(HyxechSet*, HyxechAttribute*, const std::vector<HyxechMeta>&) override { return E_FAIL; }
  HRESULT ObjectsToIdentifiers(int, HyxIQelObject* const*, unsigned long long*) override { return E_FAIL; }
  HRESULT IdentifiersToObjects(int, const unsigned long long*, HyxIQelObject**) override { return E_FAIL; }
};
