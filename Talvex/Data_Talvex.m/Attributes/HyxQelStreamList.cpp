/*
 * Remembers objects by their persistent tags instead of pointers and finds them again through a
 * factory. The stream holds the count and then the tags.
 */
#include "HyxQelStreamList.h"
#include "HyxGeoFactory.h"
#include "HyxQelStreamImpl.h"
#include "HyxQelStreamVersion.h"

HyxDefineAttribute(HyxQelStreamList, HyxQelStreamAttribute, "HyxQelDefStreamListAttribute", 1)

HyxQelStreamList::HyxQelStreamList(const HyxListPtrHyxIQelObject& objects) {
  _tags.reserve(objects.Size());
  // A null object keeps its place as tag 0, and GetObjects turns it back into null, so positions
  // match the list given.
  for (const HyxIQelObject* object : objects) _tags.push_back(object ? object->GetPersistentTag() : 0);
}

void HyxQelStreamList::GetObjects(HyxGeoFactory* factory, HyxListPtrHyxIQelObject& objects) const {
  constexpr unsigned anyType = 1;
  objects.RemoveAll();
  if (!factory) return;
  for (const unsigned tag : _tags) objects.Append(tag ? factory->FindObjectFromTag(tag, anyType) : nullptr);
}

void HyxQelStreamList::Stream(HyxQelStream& stream) const {
  const int count = static_cast<int>(_tags.size());
  stream.WriteLong(count);
  stream.WriteULong(_tags.data(), count);
}

void HyxQelStreamList::UnStream(HyxQelStream& stream) {
  // Emptied before the count is checked, so a refused count leaves an empty list, not the old
  // tags.
  _tags.clear();
  int count;
  stream.ReadLong(count);
  CheckCount(stream, count, sizeof(unsigned));   // a negative one counts as too large
  _tags.resize(count);
  stream.ReadULong(_tags.data(), count);
}

unsigned char HyxQelStreamList::IsStreamable(int streamVersion, unsigned char& mustStream) const {
  // Streams of a version before stream lists leave this attribute out; both answers are the same.
  mustStream = streamVersion >= HyxQelStreamVersion::WithStreamLists;
  return mustStream;
}
