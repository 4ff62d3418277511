#pragma once
#include "HyxKept.h"
#include <vector>

class HyxGeoFactory;

// Base of the replay of one operator run. It owns the factories that its record brought into memory.
//
// A factory that it is set on (HyxQelContainer::SetExtQelReplay) holds it in turn: both live until one of them is
// closed.
class HyxExtQelReplay : public HyxBaseUnknown {
  HyxDeclareClass(HyxExtQelReplay, HyxBaseUnknown)

  void AddFactoryToClose(HyxGeoFactory*);   // keeps the explicit one, once; null is fatal

  // Closes its factories, the last one first, but for those that are closed already or belong to a part document. It
  // never fails.
  virtual HRESULT Close();

protected:
  HyxExtQelReplay() = default;
  ~HyxExtQelReplay() override;   // closes it

private:
  void CloseFactories();

  std::vector<HyxKept<HyxGeoFactory>> _factoriesToClose;
};
