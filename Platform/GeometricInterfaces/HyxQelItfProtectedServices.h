#pragma once
#include "HyxQelVirtual.h"
#include "HyxQelVirtualItf.h"

class HyxQelItfProtectedServices {
public:
  // Answers a new interface of that id over the operator, with one reference that the caller releases. It is null if
  // the operator has no such interface, or is null itself. The operator isn't kept alive, and the last release doesn't
  // end it.
  static HyxQelVirtualItf* QueryInterface(HyxQelVirtual* op, const GUID& id) {
    const HyxQelItfMetaClass* const meta = op ? HyxQelItfMetaClass::Find(id, *op) : nullptr;
    return meta ? meta->MakeRootItf(*op, HyxQelItfKeepObject) : nullptr;
  }
};
