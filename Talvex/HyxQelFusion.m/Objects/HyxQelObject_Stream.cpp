// What an object does for a save: it selects itself with all it depends on, and shares its knot vectors.
#include "HyxKnotVector.h"
#include "HyxListOfHyxQelAttribute.h"
#include "HyxQelContainer.h"
#include "HyxQelDynObject.h"
#include "HyxQelStreamAttribute.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxStreamedKnotVectors.h"
#include <unordered_set>

namespace {

constexpr int bitsOfColour = 4, colourMask = 15;   // the head of a record holds two components in a byte
constexpr int versionWithoutPreparedLinks = 1005, versionWithStreamControl = 1668;

const HyxKnotVector& KnotVectorOf(const HyxQelObject& object, bool directionV) {
  const HyxKnotVector* const knots = directionV ? object.GetKnotVectorV() : object.GetKnotVectorU();
  if (!knots) HyxQelnull();
  return *knots;
}

}

// Goes depth first. An object is marked, then come its links from the last to the first, its preparation, and each of
// its attributes with what that links to. Chains of links have any length, so what is left to do waits on a stack.
class HyxQelObject::StreamSelector {
public:
  explicit StreamSelector(HyxQelStream& stream) : _engine(stream.GetEngine()), _partial(_engine.GetPartialStream()) {}

  void Run(HyxQelObject& start, int what) {
    Enter({&StreamSelector::Enter, &start, what});
    while (!_steps.empty()) {
      const Step step = _steps.back();
      _steps.pop_back();
      (this->*step.action)(step);
    }
  }

private:
  struct Step {
    void (StreamSelector::*action)(const Step&);
    HyxQelObject* object;
    int what = SelectDependencies | PrepareForWriting;
    int attribute = 1;   // the position of the object's next attribute
  };

  void Enter(const Step& step) {
    if (!Select(*step.object)) return;
    _steps.push_back({&StreamSelector::Prepare, step.object, step.what});
    if (!(step.what & SelectDependencies)) return;
    step.object->GetLinks(_links, HyxQelDirectLinks);
    for (HyxIQelObject* link : _links) Postpone(GetImpl(link));
  }

  void Postpone(HyxQelObject* linked) {
    if (linked && !linked->IsRemoved()) _steps.push_back({&StreamSelector::Enter, linked});
  }

  // Answers false when the object is selected already, or is not wanted.
  bool Select(HyxQelObject& object) {
    HyxIQelUnknown* const interface = object.GetInterface();
    const bool isListed = _partial && object._Tag != 0;
    if (isListed ? !_partial->Visit(interface) : object.HasFlag(TransactionFlag)) return false;
    if (!object.IsContainer() && !_engine.IsAllowedToStream(interface)) return false;

    if (isListed) _partial->Append(static_cast<HyxIQelObject*>(interface));
    else if (_partial) return _untagged.insert(&object).second;
    else object.SetFlag(TransactionFlag, true);
    return true;
  }

  void Prepare(const Step& step) {
    HyxQelObject& object = *step.object;
    if (step.what & PrepareForWriting) {
      object.SetFlag(StreamedFlag, false);
      if (!object.IsContainer()) _engine.AddAnotherObject();
      if (_engine.GetVersionNumber() < versionWithoutPreparedLinks &&
          (object.IsATypeOf(HyxBodyType) || object.IsATypeOf(HyxCellType)))
        object.ComputePersistentLinksForStream();
    }
    TakeAttribute(step);
  }

  void TakeAttribute(const Step& step) {
    HyxQelObject& object = *step.object;
    const HyxListPtrHyxQelAttribute* const attributes = object.RetrieveFirstAttribute(0);
    if (!attributes || step.attribute > attributes->Size()) return;
    _steps.push_back({&StreamSelector::TakeAttribute, &object, step.what, step.attribute + 1});

    HyxQelStreamAttribute* attribute;
    CastTo((*attributes)[step.attribute], attribute);
    if (!attribute || !FitsVersion(*attribute)) return;
    if (step.what & PrepareForWriting) _engine.StreamAttributesToDo(object.GetInterface(), attribute);
    if (step.what & SelectDependencies) PostponeLinks(*attribute, object.GetHoldingContainer());
  }

  bool FitsVersion(const HyxQelStreamAttribute& attribute) const {
    unsigned char mustStream = 1;
    return !_engine.IsStreamingForBackwardCompatibility() ||
           attribute.IsStreamable(_engine.GetVersionNumber(), mustStream);
  }

  // Postpones the attribute's links that lead into that container, so that the first one is taken first.
  void PostponeLinks(const HyxQelStreamAttribute& attribute, const HyxQelContainer* container) {
    attribute.GetLinks(_links);
    for (int position = _links.Size(); position > 0; --position) {
      HyxQelObject* const linked = GetImpl(_links[position]);
      if (linked && linked->_Container == container) Postpone(linked);
    }
  }

  HyxQelStreamQelImpl& _engine;
  HyxQelPartialStream* const _partial;
  std::vector<Step> _steps;
  HyxListPtrHyxIQelObject _links;
  std::unordered_set<HyxQelObject*> _untagged;   // a partial stream has no mark for them, and a cycle must end
};

int HyxQelFusion::IsOfCurrentStreamTransaction(HyxQelStream& stream) {
  HyxQelPartialStream* const partial = stream.GetEngine().GetPartialStream();
  return partial ? partial->Includes(GetInterface()) : HasFlag(TransactionFlag);
}

void HyxQelObject::ComputePersistentObjectsForStream(HyxQelStream& stream, int what) {
  StreamSelector(stream).Run(*this, what);
}

void HyxQelObject::FillStreamHeader(HyxQelHeaderObjectStream& header) const {
  using Header = HyxQelHeaderObjectStream;
  header.tag = _Tag;
  header.flags = (_Tag ? Header::HasTag : 0) | (HasFlag(ExplicitFlag) ? Header::Explicit : 0) |
                 (HasFlag(ShownFlag) ? 0 : Header::NotShown) | (HasFlag(InfiniteFlag) ? Header::Infinite : 0);
  if (!HasColor()) return;
  header.flags |= Header::HasColour;
  header.redGreen = static_cast<unsigned char>(_DynObject->_Red | _DynObject->_Green << bitsOfColour);
  header.blueCompanion = _DynObject->_Blue;
}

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
  data._Blue = header.blueCompanion & colourMask;
}

void HyxQelObject::GetNumberOfLinkedObjects(HyxQelStreamImpl* stream, unsigned& count) const {
  if (!stream || stream->GetVersionNumber() >= versionWithStreamControl) HyxQelnull();
  stream->ReadLinkedObjectsCount(this, count);
}

size_t HyxQelObject::EstimateCommonStreamDataSize(int level, HyxQelStream&) {
  if (level <= 0) HyxQelnull();
  return 0;
}

void HyxQelObject::CopyCommonStreamData(const HyxQelObject*, int level, HyxQelStream&) {
  if (level <= 0) HyxQelnull();
}

HyxQelObject* HyxQelObject::GetObjCommonStreamDataKnotVector(unsigned char directionV, unsigned char tableV,
                                                             int& common, HyxQelStream& stream) {
  common = 0;
  if (stream.GetQelImpl().GetProcessingMode() != HyxQelStreamImpl::ObjectWriting) return nullptr;
  const HyxKnotVector& knots = KnotVectorOf(*this, directionV);
  if (!_Container || !_Container->_streamedKnotVectors) return nullptr;
  const auto* const candidates = _Container->_streamedKnotVectors->Find(tableV, knots.GetStreamSortingKey(stream));
  if (!candidates) return nullptr;
  for (HyxQelObject* candidate : *candidates) {
    common = knots.HasCommonStreamData(&KnotVectorOf(*candidate, tableV), stream);
    if (common) return candidate;
  }
  return nullptr;
}

void HyxQelObject::RegisterDataStreamedKnotVector(unsigned char directionV, HyxQelStream& stream) {
  const int key = KnotVectorOf(*this, directionV).GetStreamSortingKey(stream);
  if (!_Container || !IsChained()) return;   // its entry goes only when it leaves the chain
  auto& lists = _Container->_streamedKnotVectors;
  if (!lists) lists = std::make_unique<HyxStreamedKnotVectors>();
  lists->Add(directionV, key, this);
}

// A vector that is not registered is never offered, so there is nothing to note.
void HyxQelObject::RegisterDataNOTStreamedKnotVector(unsigned char) {
  if (!_Container) HyxQelnull();
}
