#pragma once
#include "HyxQelVirtualItf.h"

class HyxGeoFactory;
class HyxString;

inline constexpr GUID IID_HyxIQelOperator = {
    0xE8330CFB, 0x2C7F, 0x4D39, {0xAB, 0xCF, 0x9E, 0x27, 0x4A, 0x40, 0x23, 0x94}};

// A light interface over an operator, for clients that don't know its class. HyxQelItfProtectedServices makes it:
//
//   auto* const itf = static_cast<HyxIQelOperator*>(
//       HyxQelItfProtectedServices::QueryInterface(op, IID_HyxIQelOperator));
//   itf->Run();
//   itf->Release();
//
// Each operation is that of HyxQelOperator with the same name. Release the interface before the operator ends.
class HyxIQelOperator : public HyxIQelVirtual {
public:
  virtual int Run() = 0;
  virtual HyxGeoFactory* GetFactory() const = 0;
  virtual const HyxString* GetOperatorId() = 0;
  virtual void SetOperatorId(HyxString) = 0;
};
