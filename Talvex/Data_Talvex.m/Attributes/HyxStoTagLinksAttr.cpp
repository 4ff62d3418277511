/*
 * Streams one unsigned tag, with no count or version before it, so its width can't change without
 * breaking stored data.
 */
#include "HyxStoTagLinksAttr.h"
#include "HyxQelStream.h"

HyxDefineAttribute(HyxStoTagLinksAttr, HyxQelStreamAttribute, "HyxStoTagLinksAttrId", 1)

void HyxStoTagLinksAttr::Stream(HyxQelStream& stream) const { stream.WriteULong(_tag); }
void HyxStoTagLinksAttr::UnStream(HyxQelStream& stream) { stream.ReadULong(_tag); }
