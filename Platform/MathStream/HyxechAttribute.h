#pragma once
#include "HyxBaseUnknown.h"
#include "HyxUnicodeString.h"
#include <vector>

// Key of a value: its name, kind and number of values. The kinds:
//   1 int, 2 long long, 3 double, 4 float, 5 HyxUnicodeString, 6 short, 7 unsigned char, 12 and 16 HyxBaseUnknown*, 18
//   HyxechAttribute*
class HyxechMeta {
public:
  HyxechMeta(const char* name, int kind = 1, int count = 1) : _name(name), _kind(kind), _count(count) {}
  HyxechMeta(const HyxechMeta& key, int count) : _name(key._name), _kind(key._kind), _count(count) {}

  const HyxUnicodeString& GetName() const { return _name; }
  int GetKind() const { return _kind; }
  int GetCount() const { return _count; }

private:
  HyxUnicodeString _name;
  int _kind, _count;
};

// Named record of typed values, found by the name of their key. What can't be done answers E_FAIL and changes nothing.
class HyxechAttribute : public HyxBaseUnknown {
  HyxDeclareClass(HyxechAttribute, HyxBaseUnknown);

  explicit HyxechAttribute(const HyxUnicodeString& name);
  HyxechAttribute(const HyxechAttribute&) = delete;
  HyxechAttribute& operator=(const HyxechAttribute&) = delete;
  ~HyxechAttribute() override;

  const HyxUnicodeString& GetName() const { return _name; }
  const std::vector<HyxechMeta>& GetSchema() const { return _schema; }   // keys, in the order of their first setting

  // Copies as many values as the key counts, in place of former ones; null: the key is there, without value. Objects
  // and records are kept with a reference, and given out with one that the caller releases.
  HRESULT SetValue(const HyxechMeta& key, const void* values = nullptr);
  // as many as there are, up to the key's count; E_FAIL without value or for another kind
  HRESULT GetValue(const HyxechMeta& key, void* values) const;
  bool HasValue(const HyxechMeta& key) const;   // set, with or without value

  // One int, whatever kind and count the key has.
  HRESULT SetInteger(const HyxechMeta& key, int value, int = 1);
  HRESULT GetInteger(const HyxechMeta& key, int& value) const;

  HRESULT AddValue(const HyxUnicodeString& name, HyxechAttribute*);   // a record inside, under a key of kind 18

private:
  struct Values;
  size_t Find(const HyxechMeta& key) const;   // place of its name; the end when absent

  HyxUnicodeString _name;
  std::vector<HyxechMeta> _schema;
  std::vector<Values> _values;   // of each key
};
