/*
 * Gives streamed attributes an optional set of linked objects and a check of counts read from a
 * stream. The link data is made at the first add or set, so an attribute without links carries
 * just a null pointer, and reading or removing links never creates it. Copies hold references of
 * their own to the same objects.
 */
#include "HyxQelStreamAttribute.h"
#include "HyxMathStreamError.h"
#include "HyxQelStream.h"
#include "HyxQelnull.h"

HyxDefineAttribute(HyxQelStreamAttribute, HyxQelAttribute, "InternalQelAttr", 1)

void HyxQelStreamAttribute::AddLink(HyxIQelObject* object) { Links().Add(object); }

void HyxQelStreamAttribute::RemoveLink(HyxIQelObject* object) {
  if (_links) _links->Remove(object);
}

void HyxQelStreamAttribute::SetLinks(const HyxListPtrHyxIQelObject& objects) { Links().Set(objects); }

void HyxQelStreamAttribute::GetLinks(HyxListPtrHyxIQelObject& objects) const {
  if (_links) objects = _links->Get();
  else objects.RemoveAll();
}

HyxQelStreamAttribute::HyxQelStreamAttribute(const HyxQelStreamAttribute& other) : HyxQelAttribute(other) {
  if (other._links) SetLinks(other._links->Get());
}

HyxQelStreamAttribute& HyxQelStreamAttribute::operator=(const HyxQelStreamAttribute& other) {
  HyxQelAttribute::operator=(other);
  // Setting the links replaces the former ones; a source without link data drops them, and the
  // destructor of that data gives the references back.
  if (other._links) SetLinks(other._links->Get());
  else _links.reset();
  return *this;
}

void HyxQelStreamAttribute::CheckCount(const HyxQelStream& stream, unsigned long long count, unsigned bytesEach) const {
  stream.CheckCount(count, bytesEach);
  // A load knows where the data of this attribute ends. Outside a load it is all that the stream holds.
  const bool isLoading =
      HyxMathStreamImpl::_CurrentAttribute == this && HyxMathStreamImpl::_CurrentAttributeStream == stream.GetImpl();
  // Dividing the bytes left avoids the overflow that count times size could bring: with 40 bytes
  // left and 4 each, 10 passes and 11 is refused. A negative int arrives here as a huge unsigned
  // number and fails too.
  if (isLoading && count > stream.GetNumberOfBytesToRead() / bytesEach)
    HyxRaiseDamaged("count in an attribute", stream);
}

HyxQelStreamAttrData& HyxQelStreamAttribute::Links() {
  if (!_links) _links = std::make_unique<HyxQelStreamAttrData>();
  return *_links;
}

void CastTo(HyxQelAttribute* attribute, HyxQelStreamAttribute*& result) {
  if (!attribute) HyxQelnull();
  // The static cast is valid just for this type and those derived from it, so another attribute
  // gives a null result.
  const bool isStreamed = attribute->IsATypeOf(&HyxQelStreamAttribute::_UAID);
  result = isStreamed ? static_cast<HyxQelStreamAttribute*>(attribute) : nullptr;
}
