#include "HyxStoFadingEdge.h"
#include "HyxQelStream.h"

HyxDefineAttribute(HyxStoFadingEdge, HyxQelStreamAttribute, "HyxStoFadingEdgeId", 1)

namespace {

template <class... T> HyxStoFadingEdge* CreateHeld(const T&... arguments) {
  auto* const created = new HyxStoFadingEdge(arguments...);
  created->AddAttrRef();
  return created;
}

}

void HyxStoFadingEdge::Stream(HyxQelStream& stream) const { HyxStoFadingEdgeImpl::Stream(stream); }
void HyxStoFadingEdge::UnStream(HyxQelStream& stream) {
  ReadRecord(stream, [&](int count) { CheckCount(stream, count, sizeof(int)); });
}

HyxStoFadingEdge* HyxCreateStoFadingEdge() { return CreateHeld(); }
HyxStoFadingEdge* HyxCreateStoFadingEdge(const HyxStoFadingEdge& other) { return CreateHeld(other); }
HyxStoFadingEdge* HyxCreateStoFadingEdge(const HyxRawCollint& vertexTags, double start, double end,
                                         unsigned char isClosed) {
  return CreateHeld(vertexTags, start, end, isClosed);
}
