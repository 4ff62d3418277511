/*
 * Makes the fading edge record a streamable attribute and creates its instances. Writing is left
 * to the record; reading adds the attribute's stricter count check and then fits the vertex tags
 * to the factory that receives them.
 */
#include "HyxStoFadingEdge.h"
#include "HyxQelObject.h"
#include "HyxQelStreamImpl.h"

HyxDefineAttribute(HyxStoFadingEdge, HyxQelStreamAttribute, "HyxStoFadingEdgeId", 1)

namespace {

// The new attribute already has one reference when the caller gets it, and the caller has to give
// that one back.
template <class... T> HyxStoFadingEdge* CreateHeld(const T&... arguments) {
  auto* const created = new HyxStoFadingEdge(arguments...);
  created->AddAttrRef();
  return created;
}

// An injection gives its objects other tags than the record has, and may leave the vertex out.
int TagInFactory(int tag, HyxQelStreamImpl& stream) {
  // Outside an injection the tags stay valid as read. In one, a stored tag 12 may become 57, the
  // tag of the object made for it, or 0 if there is none.
  if (!stream.IsDedicatedToUnstreamByInjection()) return tag;
  const HyxIQelObject* const vertex = stream.ExtFindObjectFromTag(tag, HyxQelFusion::AnyType);
  return vertex ? vertex->GetPersistentTag() : 0;
}

}

void HyxStoFadingEdge::Stream(HyxQelStream& stream) const { HyxStoFadingEdgeImpl::Stream(stream); }
void HyxStoFadingEdge::UnStream(HyxQelStream& stream) {
  ReadRecord(stream, [&](int count) { CheckCount(stream, count, sizeof(int)); });
  // Runs after the whole record is read, as the stream's position must not depend on the search
  // for objects. Vertices left out stay in the list as 0, so the path keeps its length.
  for (int i = 1; i <= _vertexTags.Size(); ++i) _vertexTags[i] = TagInFactory(_vertexTags[i], stream.GetQelImpl());
}

HyxStoFadingEdge* HyxCreateStoFadingEdge() { return CreateHeld(); }
HyxStoFadingEdge* HyxCreateStoFadingEdge(const HyxStoFadingEdge& other) { return CreateHeld(other); }
HyxStoFadingEdge* HyxCreateStoFadingEdge(const HyxRawCollint& vertexTags, double start, double end,
                                         unsigned char isClosed) {
  return CreateHeld(vertexTags, start, end, isClosed);
}
