#pragma once
#include "HyxQelOperator.h"
#include "HyxQelVirtualItf.h"

class HyxIPrtTopOperator;

inline constexpr GUID IID_HyxIPrtOperator = {
    0x3D13DB01, 0x5E73, 0x4402, {0xB9, 0xD0, 0xE3, 0x22, 0xFB, 0x5B, 0x6A, 0xB8}};

// The interface over an operator for the kernel's other libraries. It offers what HyxIQelOperator does, and the
// operator's settings, status and descriptions. Each operation is that of HyxQelOperator with the same name.
class HyxIPrtOperator : public HyxIPrtVirtual {
public:
  virtual int Run() = 0;
  virtual HyxGeoFactory* GetFactory() const = 0;
  virtual const HyxString* GetOperatorId() = 0;
  virtual void SetOperatorId(HyxString) = 0;

  virtual void EnableInterrupt(bool (*function)(int done, int total)) = 0;
  virtual HyxSoftwareConfiguration* GetSoftwareConfiguration() const = 0;
  // Answers this interface if the operator is topological, and null if not.
  virtual HyxIPrtTopOperator* IsTopological() = 0;
  virtual void DefineFactory(HyxGeoFactory*) = 0;
  virtual unsigned GetSessionIdentifier() = 0;
  virtual void SetWarningMode(HyxQelWarning) = 0;
  virtual HyxQelWarning GetWarningMode() = 0;
  virtual void GetResultStatus(short& first, short& second) const = 0;
  virtual void SetResultStatus(short first, short second) = 0;
  virtual short GetNumberOfReplay() = 0;
  virtual HyxExtGeoOperator* GetExtensible(bool create) const = 0;
  virtual long DumpObjects(unsigned parts, HyxechAttribute*, HyxechSet*) = 0;
};
