#pragma once
#include "HyxGuid.h"
#include "HyxQelStreamAttribute.h"

// Base of the attributes that make compact bodies for display. Another library derives and registers them, in the
// domain "AIXCOMPACT".
class HyxQimQelAttribute : public HyxQelStreamAttribute {
public:
  // Makes a body out of the input. By default it answers E_NOTIMPL, and leaves `body` as it is.
  virtual HRESULT CreateStatelessQimBody(HyxBaseUnknown*& /*body*/, HyxBaseUnknown* /*input*/) { return E_NOTIMPL; }
};
