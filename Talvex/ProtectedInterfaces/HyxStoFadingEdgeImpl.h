#pragma once
#include "HyxMathPoint.h"
#include "HyxRawColl.h"
#include <functional>
#include <optional>

class HyxMathStream;
class HyxQelOutput;

// The side towards which the end point of a fading edge slides.
enum HyxStoFE_Side : int { HyxStoFE_Left = -1, HyxStoFE_Undef = 0, HyxStoFE_Right = 1 };

HyxStoFE_Side CastToFE_Side(unsigned char stored);
HyxStoFE_Side ReverseSide(HyxStoFE_Side);
const char* ToString(HyxStoFE_Side);

// What the modeller has found on a fading edge. Bit 31 says that it is invalid, and bit 29 that its path is no longer
// one of the topology.
enum HyxStoFadingEdgeState : unsigned {
  HyxStoFE_Valid = 0,
  HyxStoFE_Invalid = 0xA0000001,
  HyxStoFE_Invalid_NotExistingVertex = 0xA0000002,
  HyxStoFE_Invalid_NotExistingEdge = 0xA0000003,
  HyxStoFE_Invalid_BadVertexPath = 0xA0000004,
  HyxStoFE_Invalid_SharpnessOnIncidentEdge = 0x80000005,
  HyxStoFE_Invalid_TooManyFadingEdgesOnEdge = 0x80000006,
  HyxStoFE_Invalid_TwoEdgesBelongToTheSameFace = 0x80000007,
  HyxStoFE_Invalid_FreeVertex = 0x80000008,
  HyxStoFE_Invalid_FreeEdge = 0x80000009,
  HyxStoFE_Invalid_NotRegularZone = 0x8000000A,
  HyxStoFE_Invalid_NoDisconnectedSupports = 0x8000000B,
  HyxStoFE_Invalid_NotAllSharpEdges = 0x8000000C,
  HyxStoFE_Invalid_BadParameters = 0x8000000D,
  HyxStoFE_Invalid_ParametersOutOfRange = 0x8000000E,
  HyxStoFE_Invalid_Unprocessed = 0x8000000F
};

bool IsValid(HyxStoFadingEdgeState);
bool IsTopologicallyValid(HyxStoFadingEdgeState);
const char* ToString(HyxStoFadingEdgeState);

// A sharp edge whose sharpness fades out along a path of vertices: the path, the parameters on it between which the
// edge fades, and how it ends.
class HyxStoFadingEdgeImpl {
public:
  virtual ~HyxStoFadingEdgeImpl() = default;

  virtual void Stream(HyxMathStream&) const;
  // Data of a later version raises HyxTalvexInternalError::UnknownVersion. Values that the setters would refuse are
  // left out.
  virtual void UnStream(HyxMathStream&);

  // The vertices are told by their persistent tags. The new path counts as valid, and the end conditions stay.
  void SetData(const HyxRawCollint& vertexTags, double start, double end, unsigned char isClosed);
  const HyxRawCollint& GetVerticesTags() const { return _vertexTags; }
  void GetParams(double& start, double& end) const {
    start = _start;
    end = _end;
  }
  double GetStartParam() const { return _start; }
  double GetEndParam() const { return _end; }
  unsigned char IsClosed() const { return _isClosed; }
  // Turns the path round. The end conditions stay.
  void Reverse();

  // The end point may slide to one side, by a ratio from 0 to 1. Any other ratio changes nothing.
  void SetEndPointSlidingParams(HyxStoFE_Side, double ratio);
  void RemoveEndPointSliding() { _sliding.reset(); }
  unsigned char MustSlideEndPoint() const { return _sliding.has_value(); }
  // Without a sliding it answers 0, and gives HyxStoFE_Undef and -1.
  unsigned char GetEndPointSlidingParams(HyxStoFE_Side&, double& ratio) const;

  // A direction of a length of 0.1 or less changes nothing.
  void SetEndingDirection(const HyxMathVector&);
  void RemoveEndingDirection() { _endingDirection.reset(); }
  unsigned char HasEndingDirection() const { return _endingDirection.has_value(); }
  // Without a direction it answers 0, and leaves the output as it is.
  unsigned char GetEndingDirection(HyxMathVector&) const;

  // A tension that is not above 0 changes nothing.
  void SetEndingTension(double);
  void RemoveEndingTension() { _endingTension.reset(); }
  unsigned char HasEndingTension() const { return _endingTension.has_value(); }
  // Without a tension it answers 0, and gives 1.
  unsigned char GetEndingTension(double&) const;

  HyxStoFadingEdgeState GetState() const { return _state; }
  void SetState(HyxStoFadingEdgeState state) { _state = state; }
  unsigned char IsValid() const { return ::IsValid(_state); }
  // Whether the topology has made the fading edge. Streams don't hold this.
  unsigned char IsTOPOFadingEdge() const { return _isOfTopology; }
  void SetTOPOFadingEdge() { _isOfTopology = true; }

  void Dump(HyxQelOutput&) const;

protected:
  // Reads what Stream has written. checkCount(n) raises when the data can't hold n numbers.
  void ReadRecord(HyxMathStream&, const std::function<void(int n)>& checkCount);

  HyxRawCollint _vertexTags;

private:
  struct Sliding {
    HyxStoFE_Side side;
    double ratio;
  };

  double _start = 0, _end = 1;
  bool _isClosed = false, _isOfTopology = false;
  HyxStoFadingEdgeState _state = HyxStoFE_Valid;
  std::optional<Sliding> _sliding;
  std::optional<HyxMathVector> _endingDirection;
  std::optional<double> _endingTension;
};
