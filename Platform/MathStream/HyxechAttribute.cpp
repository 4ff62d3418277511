/*
 * Stores typed values in a record under named keys. The schema and the values are parallel
 * vectors: a place found in one is used in the other, so both must grow together and keep their
 * order. Setting and getting go through a variant of vectors whose active type follows from the
 * key's kind, and the integer and record methods only build a key and call these two.
 */
#include "HyxechAttribute.h"
#include "HyxKept.h"
#include <algorithm>
#include <optional>
#include <variant>

namespace {
template <class T> using List = std::vector<T>;
typedef std::variant<List<int>, List<long long>, List<double>, List<float>, List<HyxUnicodeString>, List<short>,
                     List<unsigned char>, List<HyxKept<HyxBaseUnknown>>, List<HyxKept<HyxechAttribute>>>
    AnyList;

std::optional<AnyList> NewList(int kind) {
  switch (kind) {
    case HyxechMeta::IntKind: return List<int>();
    case HyxechMeta::LongKind: return List<long long>();
    case HyxechMeta::DoubleKind: return List<double>();
    case HyxechMeta::FloatKind: return List<float>();
    case HyxechMeta::TextKind: return List<HyxUnicodeString>();
    case HyxechMeta::ShortKind: return List<short>();
    case HyxechMeta::ByteKind: return List<unsigned char>();
    case HyxechMeta::ObjectKind:
    case HyxechMeta::OtherObjectKind: return List<HyxKept<HyxBaseUnknown>>();
    case HyxechMeta::RecordKind: return List<HyxKept<HyxechAttribute>>();
    default: return std::nullopt;
  }
}

// Keep turns what a caller gives into what is kept, and GiveOut turns it back. The two differ only for objects.
template <class T> const T& Keep(const T& value) { return value; }
// For a pointer this overload wins over the general one as the more specialised, so an object is
// kept with a reference and not as a bare pointer.
template <class T> HyxKept<T> Keep(T* object) { return HyxKeep(object); }
template <class T> T GiveOut(const T& value) { return value; }
// The temporary takes a new reference, and release hands it on without dropping it. The record's
// own reference stays as it was.
template <class T> T* GiveOut(const HyxKept<T>& object) { return HyxKeep(object.get()).release(); }
// Element type of the caller's array: a list of HyxKept<HyxechAttribute> gives HyxechAttribute*, a
// list of int gives int.
template <class List> using Given = decltype(GiveOut(std::declval<const typename List::value_type&>()));
}

struct HyxechAttribute::Values {
  AnyList list;
};

HyxechAttribute::HyxechAttribute(const HyxUnicodeString& name) : _name(name) {}
// Defined here because destroying the vector needs the full type of Values, which the header only
// declares.
HyxechAttribute::~HyxechAttribute() = default;

HRESULT HyxechAttribute::SetValue(const HyxechMeta& key, const void* values) {
  // The new list is built apart from the record, so an unknown kind fails before anything is
  // changed.
  std::optional<AnyList> kept = NewList(key.GetKind());
  if (!kept) return E_FAIL;
  const auto copyIn = [&]<class List>(List& list) {
    const auto* given = static_cast<const Given<List>*>(values);
    for (int i = 0; i < key.GetCount(); ++i) list.push_back(Keep(given[i]));
  };
  if (values) std::visit(copyIn, *kept);

  const size_t place = Find(key);
  if (place == _schema.size()) {
    _schema.push_back(key);
    _values.emplace_back();
  } else {
    // The whole key is replaced, since kind and count may differ from the former ones. Its place
    // stays, which keeps the order of first setting.
    _schema[place] = key;
  }
  // By the time the former objects are released, the record already holds the new key and list.
  std::swap(_values[place].list, *kept);   // former values end with this call
  return S_OK;
}

HRESULT HyxechAttribute::GetValue(const HyxechMeta& key, void* values) const {
  const size_t place = Find(key);
  // The kinds must be equal, not just the list types: a value set as ObjectKind isn't given out as
  // OtherObjectKind. This check also ensures that the visitor writes elements of the type the
  // caller asked for.
  if (place == _schema.size() || _schema[place].GetKind() != key.GetKind()) return E_FAIL;
  const auto copyOut = [&]<class List>(const List& list) {
    auto* out = static_cast<Given<List>*>(values);
    // A key that counts 5 over 3 stored values copies 3 and still answers S_OK. The last two
    // places of the caller's array stay untouched.
    const int count = std::min(key.GetCount(), static_cast<int>(list.size()));
    for (int i = 0; i < count; ++i) out[i] = GiveOut(list[i]);
    return list.empty() ? E_FAIL : S_OK;
  };
  return std::visit(copyOut, _values[place].list);
}

bool HyxechAttribute::HasValue(const HyxechMeta& key) const { return Find(key) < _schema.size(); }

HRESULT HyxechAttribute::SetInteger(const HyxechMeta& key, int value, int) {
  // The bare name converts to a new HyxechMeta with the defaults IntKind and count 1, so the kind
  // and count of the given key are dropped.
  return SetValue(key.GetName().CastToCharPtr(), &value);
}
HRESULT HyxechAttribute::GetInteger(const HyxechMeta& key, int& value) const {
  return GetValue(key.GetName().CastToCharPtr(), &value);
}

HRESULT HyxechAttribute::AddValue(const HyxUnicodeString& name, HyxechAttribute* record) {
  return record ? SetValue(HyxechMeta(name.CastToCharPtr(), HyxechMeta::RecordKind), &record) : E_FAIL;
}

size_t HyxechAttribute::Find(const HyxechMeta& key) const {
  // Only names are compared, so two keys of one name but different kinds share one entry, and the
  // later setting replaces the earlier.
  const auto hasName = [&](const HyxechMeta& other) { return other.GetName() == key.GetName(); };
  return std::find_if(_schema.begin(), _schema.end(), hasName) - _schema.begin();
}
