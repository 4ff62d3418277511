#pragma once
#include "HyxBridge.h"
#include "HyxGuid.h"

class HyxDocument;
class HyxGeoFactory;
class HyxIContainer;
class HyxListPtrHyxIQelObject;
class HyxUnicodeString;

// What the library of specifications tells of the documents that hold factories, and how they are loaded. HyxBridge.h
// tells how to read a row. No such library comes with this one. Unless the program has one, every operation does
// nothing and answers E_FAIL or null.
// clang-format off
#define HYX_SPECIFICATION_SERVICES(operation, byHand)                                                                 \
  /* Answers the document if the container holds the result of a part, and null if not. */                            \
  operation(HyxDocument*, IsPartResultContainer, (HyxIContainer*))                                                    \
  operation(HRESULT,      MakeSureBRepIsLoaded, (HyxDocument*), E_FAIL)                                               \
  byHand   (HRESULT,      ForceGeoFactoryLoad, (HyxDocument*, HyxGeoFactory*&))                                       \
  operation(HRESULT,      GetCurrentVisuContainer, (HyxGeoFactory*, HyxListPtrHyxIQelObject&), E_FAIL)                \
  operation(HRESULT,      PartialLoadIsNeeded, (HyxIContainer*, bool& isNeeded), E_FAIL)                              \
  /* Told when the rest of a partly loaded container has been loaded. */                                              \
  operation(HRESULT,      DualLoadingJustOccured, (HyxIContainer*), E_FAIL)                                           \
  /* Told when a container is complete. */                                                                            \
  operation(HRESULT,      FullLoadingJustOccured, (HyxIContainer*), E_FAIL)                                           \
  operation(void,         DefineLoadingMode, (PartLoadingMode))                                                       \
  operation(HRESULT,      GetInitURL, (HyxDocument*, HyxUnicodeString& url), E_FAIL)
// clang-format on

// The bridge to the library of specifications (HyxQelDynamic::SpecsQuery).
class HyxTopSpecsQuery {
public:
  enum PartLoadingMode : int {};   // that library defines the values

  HYX_SPECIFICATION_SERVICES(HYX_BRIDGE_FORWARDER, HYX_BRIDGE_NOTHING)

  // Loads the factory of a document. The factory is null if that fails, and the answer E_FAIL if there is no such
  // library.
  static HRESULT ForceGeoFactoryLoad(HyxDocument*, HyxGeoFactory*&);

  static short IsAvailable() { return GetBridgeOnce() != nullptr; }

protected:
  // The service installs itself when it is made, in place of any earlier one.
  HyxTopSpecsQuery();
  virtual ~HyxTopSpecsQuery();
  HYX_SPECIFICATION_SERVICES(HYX_BRIDGE_VIRTUAL, HYX_BRIDGE_VIRTUAL)

  static HyxTopSpecsQuery* GetBridgeOnce() { return _Bridge.Get(); }   // null if there is no such library

private:
  static HyxTopSpecsQuery* GetQelImplement() { return GetBridgeOnce(); }
  static HyxBridge<HyxTopSpecsQuery> _Bridge;
};
