/*
 * Lets a set act as a channel for the values of its current attribute. Values come in through the
 * typed setters, which all end in Store, and go out through CopyTo, which offers the whole
 * attribute to a HyxechGet or else sends it key by key through Pass. The attribute is fetched from
 * the set in each call, so the channel follows when the set changes to another one.
 */
#include "HyxechSetChannel.h"
#include "HyxFillDictionary.h"
#include "HyxIQelObject.h"

namespace {

// Store takes only the mode 0, so a HyxechSetChannel at the receiving end refuses values passed on
// with this one.
constexpr int copied = 1;   // the mode of values that come from another channel

template <class T> using Setter = HRESULT (HyxechChannel::*)(int mode, const HyxechMeta& key, T value);

template <class T>
void PassFirst(const HyxechAttribute& attribute, const HyxechMeta& key, HyxechChannel& channel, Setter<T> set) {
  T value;
  // Asks for one value whatever the count of the key, so of five doubles only the first goes on.
  // The variable has no value until S_OK. The status of the setter is dropped, and a refused key
  // does not stop the others.
  if (attribute.GetValue({key, 1}, &value) == S_OK) (channel.*set)(copied, key, value);
}

// Text has a function of its own because its setter takes a pointer and not a value.
void PassText(const HyxechAttribute& attribute, const HyxechMeta& key, HyxechChannel& channel) {
  HyxUnicodeString text;
  if (attribute.GetValue({key, 1}, &text) == S_OK) channel.SetText(copied, key, &text);
}

// False for an object that is not geometric and for one that no factory contains.
bool IsInFactory(const HyxBaseUnknown* object) {
  const HyxKept<HyxIQelObject> geometric(HyxQuery<HyxIQelObject>(object));
  return geometric && geometric->GetContainer(/*throwIfNone=*/0, HyxQelImplicit);
}

void PassObjects(const HyxechAttribute& attribute, const HyxechMeta& key, HyxechChannel& channel) {
  std::vector<HyxBaseUnknown*> objects(key.GetCount());
  if (attribute.GetValue(key, objects.data()) != S_OK) return;
  // Holds all objects before some are erased from the list, so that the dropped ones are let go as
  // well and the others live until SetObjects has returned.
  const std::vector<HyxKept<HyxBaseUnknown>> references(objects.begin(), objects.end());
  std::erase_if(objects, [](const HyxBaseUnknown* object) { return !IsInFactory(object); });
  if (!objects.empty()) channel.SetObjects(copied, key, objects);
}

void Pass(const HyxechAttribute& attribute, const HyxechMeta& key, HyxechChannel& channel) {
  switch (key.GetKind()) {
    case HyxechMeta::IntKind: return PassFirst<int>(attribute, key, channel, &HyxechChannel::SetInt);
    case HyxechMeta::LongKind: return PassFirst<long long>(attribute, key, channel, &HyxechChannel::SetLong);
    case HyxechMeta::DoubleKind: return PassFirst<double>(attribute, key, channel, &HyxechChannel::SetDouble);
    case HyxechMeta::FloatKind: return PassFirst<float>(attribute, key, channel, &HyxechChannel::SetFloat);
    case HyxechMeta::TextKind: return PassText(attribute, key, channel);
    case HyxechMeta::ShortKind: return PassFirst<short>(attribute, key, channel, &HyxechChannel::SetShort);
    case HyxechMeta::ByteKind: return PassFirst<unsigned char>(attribute, key, channel, &HyxechChannel::SetByte);
    case HyxechMeta::OtherObjectKind: return PassObjects(attribute, key, channel);
    default: return;   // records and other objects stay where they are
  }
}

}

void HyxechSetChannel::RegisterInterface() {
  HyxFillDictionary(MetaObject(), HyxechChannel::MetaObject(), CreateTIEHyxechChannelHyxechSetChannel);
}

HyxBaseUnknown* CreateTIEHyxechChannelHyxechSetChannel(HyxBaseUnknown* set) {
  // An extension that is already tied to the set is used again. A new one ties itself in its
  // constructor, and the next call finds it here.
  HyxBaseUnknown* const tied = set->FindTie(IID_HyxechChannel);
  return tied ? tied : new HyxechSetChannel(set);
}

HRESULT HyxechSetChannel::CopyTo(HyxBaseUnknown* other, int flag) {
  HyxechAttribute* const attribute = GetAttribute();
  if (!attribute || !other) return E_FAIL;
  const HyxKept<HyxechGet> getter(HyxQuery<HyxechGet>(other));
  // A getter that calls itself direct is passed over, and the object must then offer a
  // HyxechChannel.
  if (getter && !getter->IsDirect()) return getter->Get(attribute, flag);

  const HyxKept<HyxechChannel> channel(HyxQuery<HyxechChannel>(other));
  if (!channel) return E_FAIL;
  const std::vector<HyxechMeta> keys = attribute->GetSchema();   // the other channel may lead back to this set
  for (const HyxechMeta& key : keys) Pass(*attribute, key, *channel);
  return E_FAIL;
}

HRESULT HyxechSetChannel::SetObjects(int mode, const HyxechMeta& key, const std::vector<HyxBaseUnknown*>& objects) {
  if (objects.empty()) return E_FAIL;
  return Store(mode, key, HyxechMeta::OtherObjectKind, objects.data(), static_cast<int>(objects.size()));
}

HRESULT HyxechSetChannel::SetText(int mode, const HyxechMeta& key, const HyxUnicodeString* text) {
  return Store(mode, key, HyxechMeta::TextKind, text);
}
HRESULT HyxechSetChannel::SetFloat(int mode, const HyxechMeta& key, float value) {
  return Store(mode, key, HyxechMeta::FloatKind, &value);
}
HRESULT HyxechSetChannel::SetDouble(int mode, const HyxechMeta& key, double value) {
  return Store(mode, key, HyxechMeta::DoubleKind, &value);
}
HRESULT HyxechSetChannel::SetByte(int mode, const HyxechMeta& key, unsigned char value) {
  return Store(mode, key, HyxechMeta::ByteKind, &value);
}
HRESULT HyxechSetChannel::SetShort(int mode, const HyxechMeta& key, short value) {
  return Store(mode, key, HyxechMeta::ShortKind, &value);
}
HRESULT HyxechSetChannel::SetInt(int mode, const HyxechMeta& key, int value) {
  return Store(mode, key, HyxechMeta::IntKind, &value);
}
HRESULT HyxechSetChannel::SetLong(int mode, const HyxechMeta& key, long long value) {
  return Store(mode, key, HyxechMeta::LongKind, &value);
}

// Only the name of the key is used; the kind and the count come from the setter. SetInt with a key
// for five doubles stores one int under that name. The values arrive as const void*, so the kind
// must match what they point to, and for objects the count must be the size of the array.
HRESULT HyxechSetChannel::Store(int mode, const HyxechMeta& key, HyxechMeta::Kind kind, const void* values, int count) {
  HyxechAttribute* const attribute = GetAttribute();
  // Checked before anything is written, so a refused value leaves the attribute as it was.
  if (mode != 0 || !attribute) return E_FAIL;
  return attribute->SetValue({key.GetName().CastToCharPtr(), kind, count}, values);
}
