// What an object does in a stream besides writing its values: it tells its state, and shares its knot vectors.
#include "HyxQelDynObject.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelStreamVersion.h"
#include "HyxStreamedKnotVectors.h"

namespace {

// Red takes the low four bits of the shared byte and green the high four.
constexpr int bitsOfColour = 4, colourMask = 15;   // the head of a record holds two components in a byte

const HyxKnotVector& KnotVectorOf(const HyxQelObject& object, bool directionV) {
  const HyxKnotVector* const knots = directionV ? object.GetKnotVectorV() : object.GetKnotVectorU();
  if (!knots) HyxQelnull();
  return *knots;
}

}

// A partial stream decides by itself which objects belong to it; the engine is asked only when
// there is none.
int HyxQelFusion::_IsOfCurrentStreamTransaction(HyxQelStream& stream) {
  const HyxQelStreamQelImpl& engine = stream.GetEngine();
  HyxQelPartialStream* const partial = engine.GetPartialStream();
  return partial ? partial->Includes(GetInterface()) : engine.IsWriting(static_cast<HyxQelObject&>(*this));
}

// Visibility is stored inverted, so flags of 0 describe an implicit, shown, finite object with
// neither tag nor colour.
void HyxQelObject::FillStreamHeader(HyxQelHeaderObjectStream& header) const {
  using Header = HyxQelHeaderObjectStream;
  header.tag = _Tag;
  header.flags = (_Tag ? Header::HasTag : 0) | (HasFlag(ExplicitFlag) ? Header::Explicit : 0) |
                 (HasFlag(ShownFlag) ? 0 : Header::NotShown) | (HasFlag(InfiniteFlag) ? Header::Infinite : 0);
  if (!HasColor()) return;
  header.flags |= Header::HasColour;
  // Red 5 and green 9 give 5 | 144 = 149; TakeStreamHeader gets them back as 149 & 15 = 5 and 149
  // >> 4 = 9.
  header.redGreen = static_cast<unsigned char>(_DynObject->_Red | _DynObject->_Green << bitsOfColour);
  header.blueCompanion = _DynObject->_Blue;
}

// Sets the flags directly, without change notes or events, and leaves the tag to the caller. If
// the header has no colour, a colour the object already has is kept.
void HyxQelObject::TakeStreamHeader(const HyxQelHeaderObjectStream& header) {
  using Header = HyxQelHeaderObjectStream;
  if (!IsContainer()) SetFlag(ExplicitFlag, header.flags & Header::Explicit);   // a container keeps its role
  SetFlag(ShownFlag, !(header.flags & Header::NotShown));
  SetFlag(InfiniteFlag, header.flags & Header::Infinite);
  if (!(header.flags & Header::HasColour)) return;
  HyxQelDynObject& data = RequireDynObject();
  data._HasColor = true;
  data._Red = header.redGreen & colourMask;
  data._Green = header.redGreen >> bitsOfColour;
  // Only the low four bits are blue, so whatever the upper half of the byte carries is masked off.
  data._Blue = header.blueCompanion & colourMask;
}

void HyxQelObject::GetNumberOfLinkedObjects(HyxQelStreamImpl* stream, unsigned& count) const {
  // Reading the count this way is valid only for streams older than WithStreamControl.
  if (!stream || stream->GetVersionNumber() >= HyxQelStreamVersion::WithStreamControl) HyxQelnull();
  stream->ReadLinkedObjectsCount(this, count);
}

// This implementation adds no bytes of its own, but still insists on a level of at least 1, as
// CopyCommonStreamData does.
size_t HyxQelObject::EstimateCommonStreamDataSize(int level, HyxQelStream&) {
  if (level <= 0) HyxQelnull();
  return 0;
}

void HyxQelObject::CopyCommonStreamData(const HyxQelObject*, int level, HyxQelStream&) {
  if (level <= 0) HyxQelnull();
}

// Looks for an object already written whose knot vector shares data with this one. On success
// common holds the non-zero answer of HasCommonStreamData; otherwise it is 0 and the result is
// null.
HyxQelObject* HyxQelObject::GetObjCommonStreamDataKnotVector(unsigned char directionV, unsigned char tableV,
                                                             int& common, HyxQelStream& stream) {
  common = 0;
  if (stream.GetQelImpl().GetProcessingMode() != HyxQelStreamImpl::ObjectWriting) return nullptr;
  const HyxKnotVector& knots = KnotVectorOf(*this, directionV);
  const int key = knots.GetStreamSortingKey(stream);
  // Only vectors registered under the same sorting key are compared, which keeps the search short.
  for (const auto& written : stream.GetQelImpl().GetStreamedKnotVectors().Of(tableV, key)) {
    // A match must be a live object of the same container.
    if (!_Container || written.object->_Container != _Container || written.object->IsRemoved()) continue;
    common = knots.HasCommonStreamData(&written.knots, stream);
    if (common) return written.object.get();
  }
  return nullptr;
}

void HyxQelObject::RegisterDataStreamedKnotVector(unsigned char directionV, HyxQelStream& stream) {
  const HyxKnotVector& knots = KnotVectorOf(*this, directionV);
  const int key = knots.GetStreamSortingKey(stream);
  // The entry holds the object, so GetObjCommonStreamDataKnotVector can still look at it later,
  // even if it has been removed meanwhile.
  stream.GetQelImpl().GetStreamedKnotVectors().Of(directionV, key).push_back({knots, HyxKeep(this)});
}

// A vector that is not registered is never offered, so there is nothing to note.
void HyxQelObject::RegisterDataNOTStreamedKnotVector(unsigned char) {
  if (!_Container) HyxQelnull();
}
