#pragma once
#include "HyxQelStreamQelImpl.h"
#include "HyxQelnull.h"

// What the writer and the reader of packed objects have in common. Their record holds the number of the objects, their
// tags, and then one of these:
//   - a model that holds the objects (HyxQelContentsWriter)
//   - in a stream that works with a set of recorded data: the names of that model in the set
//   - while writes are differed: an empty model, or nothing
namespace HyxPackedRecord {

inline HyxQelStream& QelStreamOf(const HyxMathStream& stream) {
  return HyxRequired(HyxRequired(stream.GetImpl()).CastToHyxQelStream());
}

inline bool HasDataBeside(const HyxQelStreamQelImpl& engine) {
  return engine.GetCompositeSet() && engine.GetCompositeAttribute();
}

// A model brings a control of its own. With this, what follows it in the stream is laid out as what stands in front.
class ControlOfStream {
public:
  explicit ControlOfStream(HyxQelStreamQelImpl& engine) : _engine(engine), _control(engine.GetStrControl()) {}
  ControlOfStream(const ControlOfStream&) = delete;
  ~ControlOfStream() { _engine.SetStrControl(_control); }

private:
  HyxQelStreamQelImpl& _engine;
  const HyxQelStreamControl _control;
};

}
