#pragma once
#include "HyxechSet.h"

// Passes values on to the current attribute of a set, and from there to others. HyxQuery<HyxechChannel>(set) answers
// it. While the set has no attribute, everything fails.
//
// The mode of a value must be 0, or nothing is stored. Each operation stores one value of its own type, whatever the
// kind and the count of the key.
class HyxechSetChannel final : public HyxechChannel {
  HyxDeclareExtension(HyxechSetChannel, HyxechChannel, "HyxechSet")
  // The library calls this once, at its start-up.
  static void RegisterInterface();

  explicit HyxechSetChannel(HyxBaseUnknown* set) { Tie(set); }

  // Hands the current attribute to a HyxechGet that takes it whole, and answers what that answers. To a channel it
  // passes the first value of each key, or all of its geometric objects, with the mode 1. Then it answers E_FAIL even
  // though all has been passed on.
  HRESULT CopyTo(HyxBaseUnknown* other, int flag) override;
  HRESULT Prepare() override { return E_FAIL; }   // a set needs no preparation

  HRESULT SetObjects(int mode, const HyxechMeta& key, const std::vector<HyxBaseUnknown*>&) override;   // at least one
  HRESULT SetText(int mode, const HyxechMeta& key, const HyxUnicodeString*) override;
  HRESULT SetFloat(int mode, const HyxechMeta& key, float) override;
  HRESULT SetDouble(int mode, const HyxechMeta& key, double) override;
  HRESULT SetByte(int mode, const HyxechMeta& key, unsigned char) override;
  HRESULT SetShort(int mode, const HyxechMeta& key, short) override;
  HRESULT SetInt(int mode, const HyxechMeta& key, int) override;
  HRESULT SetLong(int mode, const HyxechMeta& key, long long) override;

private:
  HyxechAttribute* GetAttribute() const { return static_cast<HyxechSet*>(_Impl)->GetCurrentAttribute(); }
  HRESULT Store(int mode, const HyxechMeta& key, HyxechMeta::Kind, const void* values, int count = 1);
};

// Answers the set's HyxechChannel interface, which the first call makes.
extern "C" HyxBaseUnknown* CreateTIEHyxechChannelHyxechSetChannel(HyxBaseUnknown* set);
