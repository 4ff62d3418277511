#pragma once
#include "HyxKept.h"
#include <vector>

class HyxGeoFactory;
class HyxQelStream;
class HyxSoftwareConfiguration;

// The base of the replay of one operator run. It owns the factories that its record has brought into memory.
//
// A factory that the replay is set on (HyxQelContainer::SetExtQelReplay) holds the replay in turn, so both live until
// one of them is closed.
class HyxExtQelReplay : public HyxBaseUnknown {
  HyxDeclareClass(HyxExtQelReplay, HyxBaseUnknown)

  // Keeps a reference on the explicit interface of the factory. Adding a factory again does nothing, and null is fatal.
  void AddFactoryToClose(HyxGeoFactory*);

  // Closes the factories of the replay, the last one first, except those that are closed already or belong to a part
  // document. Errors in closing them are dropped, and the answer is always S_OK.
  virtual HRESULT Close();

  // StreamConfig writes a configuration, null included, so that what is read back follows the same level.
  // UnStreamConfig reads it into a new configuration, which the caller releases, also after an error; it is null when a
  // null one was written. Damaged data raises HyxMathStreamError.
  static void StreamConfig(const HyxSoftwareConfiguration*, HyxQelStream&);
  static void UnStreamConfig(HyxQelStream&, HyxSoftwareConfiguration*& configuration);

protected:
  HyxExtQelReplay() = default;
  ~HyxExtQelReplay() override;   // closes the factories that are left

private:
  void CloseFactories();

  std::vector<HyxKept<HyxGeoFactory>> _factoriesToClose;
};
