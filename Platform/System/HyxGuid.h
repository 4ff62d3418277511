#pragma once

// What a function answers to tell success or failure.
typedef int HRESULT;
constexpr HRESULT S_OK = 0;
constexpr HRESULT S_FALSE = 1;   // nothing done, no value
constexpr HRESULT E_FAIL = static_cast<HRESULT>(0x80004005);
constexpr HRESULT E_NOTIMPL = static_cast<HRESULT>(0x80004001);

// Identifier of a class or interface.
struct GUID {
  unsigned Data1;
  unsigned short Data2, Data3;
  unsigned char Data4[8];

  friend constexpr bool operator==(const GUID&, const GUID&) = default;
};

// The identifier of every class, and of every interface without a given one: a 128-bit hash of its name.
constexpr GUID HyxNameToGuid(const char* name) {
  unsigned long long a = 0xCBF29CE484222325;
  unsigned long long b = 0x9E3779B97F4A7C15;
  for (; name && *name; ++name) {
    const auto byte = static_cast<unsigned char>(*name);
    a = (a ^ byte) * 0x100000001B3;
    b = (b ^ byte ^ (b >> 29)) * 0xD6E8FEB86659FD93;
  }
  GUID id{static_cast<unsigned>(a >> 32), static_cast<unsigned short>(a >> 16), static_cast<unsigned short>(a), {}};
  for (int i = 0; i < 8; ++i) id.Data4[i] = static_cast<unsigned char>(b >> (8 * i));
  return id;
}
