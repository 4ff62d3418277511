/*
 * Holds the data of a fading edge: a path of vertex tags, two parameters, a state and optional
 * conditions at the end, with their streaming and their text form. Writing uses the current
 * layout, while reading accepts each older one by its version byte. Values read for the end
 * conditions pass through the same setters as those from callers, so the same limits hold for
 * both. The vertex list counts from 1.
 */
#include "HyxStoFadingEdgeImpl.h"
#include "HyxMathStream.h"
#include "HyxQelOutput.h"
#include "HyxTalvexError.h"

namespace {

// What each version of the record has brought.
enum RecordVersion : unsigned char { WithState = 1, WithEndConditions = 2, WithLongState = 3, Current = WithLongState };

// Bits tested in a state, so several states can share the same mark.
constexpr unsigned invalid = 0x80000000, topologicallyInvalid = 0x20000000;
constexpr double leastSquareOfDirection = 0.01;

// Versions 1 and 2 hold a short that tells just valid from invalid; from version 3 on the full
// state is stored in a long. The two differ in size, so a wrong choice would shift all that
// follows.
HyxStoFadingEdgeState ReadState(HyxMathStream& stream, unsigned char version) {
  if (version >= WithLongState) {
    unsigned state;
    stream.ReadULong(state);
    return static_cast<HyxStoFadingEdgeState>(state);
  }
  unsigned short isInvalid;
  stream.ReadUShort(isInvalid);
  return isInvalid ? HyxStoFE_Invalid : HyxStoFE_Valid;
}

bool ReadFlag(HyxMathStream& stream) {
  unsigned char flag;
  stream.ReadBoolean(flag);
  return flag;
}

}

// The side is written as one unsigned byte, where -1 becomes 0xFF, so left needs its own test. A
// byte that is neither left nor right reads as undefined.
HyxStoFE_Side CastToFE_Side(unsigned char stored) {
  constexpr unsigned char left = 0xFF;
  return stored == left ? HyxStoFE_Left : stored == HyxStoFE_Right ? HyxStoFE_Right : HyxStoFE_Undef;
}

// Relies on left and right being opposite numbers and undefined being 0, which stays as it is.
HyxStoFE_Side ReverseSide(HyxStoFE_Side side) { return static_cast<HyxStoFE_Side>(-side); }

const char* ToString(HyxStoFE_Side side) {
  switch (side) {
    case HyxStoFE_Left: return "Left";
    case HyxStoFE_Undef: return "Undef";
    case HyxStoFE_Right: return "Right";
  }
  return " -- NA -- ";
}

bool IsValid(HyxStoFadingEdgeState state) { return !(state & invalid); }
// Tests one bit apart from the general one, so a state can be invalid and still topologically
// valid.
bool IsTopologicallyValid(HyxStoFadingEdgeState state) { return !(state & topologicallyInvalid); }

// Each case answers its own enumerator's name, so a new state needs a line here; without one it
// gets the text after the switch.
const char* ToString(HyxStoFadingEdgeState state) {
#define HYX_STATE(name)                                                                                                \
  case name: return #name;
  switch (state) {
    HYX_STATE(HyxStoFE_Valid)
    HYX_STATE(HyxStoFE_Invalid)
    HYX_STATE(HyxStoFE_Invalid_NotExistingVertex)
    HYX_STATE(HyxStoFE_Invalid_NotExistingEdge)
    HYX_STATE(HyxStoFE_Invalid_BadVertexPath)
    HYX_STATE(HyxStoFE_Invalid_SharpnessOnIncidentEdge)
    HYX_STATE(HyxStoFE_Invalid_TooManyFadingEdgesOnEdge)
    HYX_STATE(HyxStoFE_Invalid_TwoEdgesBelongToTheSameFace)
    HYX_STATE(HyxStoFE_Invalid_FreeVertex)
    HYX_STATE(HyxStoFE_Invalid_FreeEdge)
    HYX_STATE(HyxStoFE_Invalid_NotRegularZone)
    HYX_STATE(HyxStoFE_Invalid_NoDisconnectedSupports)
    HYX_STATE(HyxStoFE_Invalid_NotAllSharpEdges)
    HYX_STATE(HyxStoFE_Invalid_BadParameters)
    HYX_STATE(HyxStoFE_Invalid_ParametersOutOfRange)
    HYX_STATE(HyxStoFE_Invalid_Unprocessed)
  }
#undef HYX_STATE
  return "---- Undef ----\n";
}

// The order and width of these writes are the file format and must match ReadRecord. A change of
// layout needs a new version number and a branch there, or older records become unreadable.
void HyxStoFadingEdgeImpl::Stream(HyxMathStream& stream) const {
  stream.WriteUChar(Current);
  stream.WriteULong(_state);
  stream.WriteBoolean(_isClosed);
  stream.WriteLong(_vertexTags.Size());
  for (int i = 1; i <= _vertexTags.Size(); ++i) stream.WriteLong(_vertexTags[i]);
  stream.WriteDouble(_start);
  stream.WriteDouble(_end);
  // Each optional part follows a flag that tells whether it is there. With none set, the record
  // ends in three false flags.
  stream.WriteBoolean(_sliding.has_value());
  if (_sliding) {
    stream.WriteUChar(static_cast<unsigned char>(_sliding->side));
    stream.WriteDouble(_sliding->ratio);
  }
  stream.WriteBoolean(_endingDirection.has_value());
  if (_endingDirection) stream.WriteVector(*_endingDirection);
  stream.WriteBoolean(_endingTension.has_value());
  if (_endingTension) stream.WriteDouble(*_endingTension);
}

void HyxStoFadingEdgeImpl::UnStream(HyxMathStream& stream) {
  ReadRecord(stream, [&](int count) { stream.CheckCount(count, sizeof(int)); });
}

// Reads what the version byte promises and nothing more: version 0 has no state, version 1 adds a
// short one, version 2 the end conditions and version 3 the long state. The caller supplies the
// count check, since an attribute knows more closely than the stream where its data ends.
void HyxStoFadingEdgeImpl::ReadRecord(HyxMathStream& stream, const std::function<void(int)>& checkCount) {
  unsigned char version;
  stream.ReadUChar(version);
  // The layout of a newer record is unknown, so nothing after the version byte can be read.
  if (version > Current) {
    HyxQelOutput::GetOut() << "@@@@ Version inconnue de HyxStoFadingEdgeImpl (" << int(version)
                           << "), UnStream impossible\n";
    HyxTalvexInternalError::Raise({HyxTalvexInternalError::UnknownVersion, "GeoObIntNewerData"},
                                  std::to_string(version).c_str());
  }
  // A version 0 record leaves the state as it was before the read.
  if (version >= WithState) _state = ReadState(stream, version);
  _isClosed = ReadFlag(stream);
  int count;
  stream.ReadLong(count);
  // Has to come before the loop, which trusts the count for the number of reads.
  checkCount(count);   // a negative one counts as too large
  for (int i = 0; i < count; ++i) {
    int tag;
    stream.ReadLong(tag);
    _vertexTags.Append(tag);
  }
  stream.ReadDouble(_start);
  stream.ReadDouble(_end);
  // Older records end here; reading on would take the flags from the data that follows.
  if (version < WithEndConditions) return;

  if (ReadFlag(stream)) {
    unsigned char side;
    double ratio;
    stream.ReadUChar(side);
    stream.ReadDouble(ratio);
    // The bytes are consumed in any case, but the setter ignores a ratio outside 0 to 1, so such a
    // record loads without sliding and the stream stays in step.
    SetEndPointSlidingParams(CastToFE_Side(side), ratio);
  }
  if (ReadFlag(stream)) {
    HyxMathVector direction;
    stream.ReadVector(direction);
    SetEndingDirection(direction);
  }
  if (ReadFlag(stream)) {
    double tension;
    stream.ReadDouble(tension);
    SetEndingTension(tension);
  }
}

// Replaces the path and marks the edge valid again, whatever an earlier state said. End conditions
// set before stay.
void HyxStoFadingEdgeImpl::SetData(const HyxRawCollint& vertexTags, double start, double end, unsigned char isClosed) {
  _vertexTags = vertexTags;
  _start = start;
  _end = end;
  _isClosed = isClosed;
  _state = HyxStoFE_Valid;
}

// Turns the path round: parameters 0.2 and 0.7 become 0.8 and 0.3, and tags 4, 7, 9 become 9, 7,
// 4. A middle tag stays in place, and lists of none or one need no swap.
void HyxStoFadingEdgeImpl::Reverse() {
  _start = 1 - _start;
  _end = 1 - _end;
  for (int i = 1, j = _vertexTags.Size(); i < j; ++i, --j) std::swap(_vertexTags[i], _vertexTags[j]);
}

void HyxStoFadingEdgeImpl::SetEndPointSlidingParams(HyxStoFE_Side side, double ratio) {
  // Both limits are allowed. A ratio outside them, or one that is not a number, leaves the former
  // setting untouched.
  if (0 <= ratio && ratio <= 1) _sliding = {side, ratio};
}

unsigned char HyxStoFadingEdgeImpl::GetEndPointSlidingParams(HyxStoFE_Side& side, double& ratio) const {
  side = _sliding ? _sliding->side : HyxStoFE_Undef;
  // The ratio -1 can't be a stored one, so it marks the absence of sliding even if the answer is
  // ignored.
  ratio = _sliding ? _sliding->ratio : -1;
  return MustSlideEndPoint();
}

void HyxStoFadingEdgeImpl::SetEndingDirection(const HyxMathVector& direction) {
  // The squared length is compared, so a direction must be longer than 0.1: (0.06, 0.06, 0) gives
  // 0.0072 and is ignored, while (0.1, 0.1, 0) gives 0.02 and is kept. It is stored as given, not
  // made a unit vector.
  if (direction.SquareNorm() > leastSquareOfDirection) _endingDirection = direction;
}

unsigned char HyxStoFadingEdgeImpl::GetEndingDirection(HyxMathVector& direction) const {
  // Without a direction the caller's vector keeps its value, unlike the other two getters, which
  // fill in a default.
  if (_endingDirection) direction = *_endingDirection;
  return HasEndingDirection();
}

void HyxStoFadingEdgeImpl::SetEndingTension(double tension) {
  // Zero, negative and undefined tensions are ignored and the former one stays.
  if (tension > 0) _endingTension = tension;
}

unsigned char HyxStoFadingEdgeImpl::GetEndingTension(double& tension) const {
  // A tension of 1 is answered when none is set; the return value tells the two apart.
  tension = _endingTension.value_or(1);
  return HasEndingTension();
}

// Writes one line, such as a state, " / (0.2, 0.7) {4  7  9} ", followed by just those end
// conditions that are set.
void HyxStoFadingEdgeImpl::Dump(HyxQelOutput& output) const {
  output << ToString(_state) << " / (" << _start << ", " << _end << ") {";
  for (int i = 1; i <= _vertexTags.Size(); ++i) output << (i > 1 ? "  " : "") << _vertexTags[i];
  output << "} ";
  if (_sliding) output << "/ Slide to side " << ToString(_sliding->side) << " with ratio " << _sliding->ratio << " ";
  if (_endingDirection) {
    output << "/ End direction = (" << _endingDirection->x << ", " << _endingDirection->y << ", " << _endingDirection->z
           << ") ";
  }
  if (_endingTension) output << "/ End tension " << *_endingTension << " ";
  output << "\n";
}
