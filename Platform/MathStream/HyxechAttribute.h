#pragma once
#include "HyxBaseUnknown.h"
#include "HyxUnicodeString.h"
#include <vector>

// The key of a value: its name, its kind and how many values there are.
class HyxechMeta {
public:
  enum Kind {
    IntKind = 1,
    LongKind = 2,   // long long
    DoubleKind = 3,
    FloatKind = 4,
    TextKind = 5,   // HyxUnicodeString
    ShortKind = 6,
    ByteKind = 7,           // unsigned char
    ObjectKind = 12,        // HyxBaseUnknown*
    OtherObjectKind = 16,   // HyxBaseUnknown* too
    RecordKind = 18         // HyxechAttribute*
  };

  HyxechMeta(const char* name, int kind = IntKind, int count = 1) : _name(name), _kind(kind), _count(count) {}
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

  // Copies as many values as the key counts, in place of the former ones. With null the key is there, but has no value.
  // Objects and records are kept with a reference.
  HRESULT SetValue(const HyxechMeta& key, const void* values = nullptr);
  // Gives as many values as there are, up to the key's count. Objects and records come with a reference that the caller
  // releases. Answers E_FAIL when the key has no value, or one of another kind.
  HRESULT GetValue(const HyxechMeta& key, void* values) const;
  bool HasValue(const HyxechMeta& key) const;   // true when the key is set, even without a value

  // One int, whatever kind and count the key has.
  HRESULT SetInteger(const HyxechMeta& key, int value, int = 1);
  HRESULT GetInteger(const HyxechMeta& key, int& value) const;

  // Puts a record inside this one, under a key of the kind HyxechMeta::RecordKind.
  HRESULT AddValue(const HyxUnicodeString& name, HyxechAttribute*);

private:
  struct Values;
  size_t Find(const HyxechMeta& key) const;   // place of its name; the end when absent

  HyxUnicodeString _name;
  std::vector<HyxechMeta> _schema;
  std::vector<Values> _values;   // of each key
};
