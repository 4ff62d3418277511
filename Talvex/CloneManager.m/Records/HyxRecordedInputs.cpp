/*
 * Sorts a manager's inputs and their images into lists, writes these to a stream and reads them
 * back. The flags alone decide the layout, so writing and reading must branch on them alike.
 * _inputs and _positions run in parallel, while equal images share one entry. Objects have to be
 * read before positions, whose count is that of the inputs; reading them also finds the target
 * factory.
 */
#include "HyxRecordedInputs.h"
#include "../../Replay_Talvex.m/Records/HyxStandInPoint.h"
#include "HyxAssociation.h"
#include "HyxMathStreamError.h"
#include "HyxQelContainer.h"
#include "HyxQelStreamQelImpl.h"
#include <algorithm>
#include <unordered_map>

namespace {

// Null for a removed object too, which the constructor relies on.
HyxGeoFactory* FactoryOf(const HyxIQelObject* object) {
  return object && !object->IsNull() ? object->GetContainer(0, HyxQelImplicit) : nullptr;
}

HyxIQelObject* FirstIn(const std::vector<HyxIQelObject*>& objects) {
  const auto first = std::ranges::find_if(objects, [](const HyxIQelObject* object) { return object; });
  return first == objects.end() ? nullptr : *first;
}

// While a record is bound to a factory of the caller's, this has the stream load objects from the record all the same.
class FromRecord {
public:
  explicit FromRecord(HyxQelStream& stream)
      : _engine(stream.GetEngine()), _isBound(_engine.IsReadDiffered()), _bound(_engine.GetDifferedReadFactory()) {
    // The initializers have saved the old binding by now, for the destructor to restore.
    _engine.SetDifferedRead(0, nullptr);
  }
  FromRecord(const FromRecord&) = delete;
  ~FromRecord() { _engine.SetDifferedRead(_isBound, _bound); }

private:
  HyxQelStreamQelImpl& _engine;
  const unsigned char _isBound;
  HyxGeoFactory* const _bound;
};

}

HyxRecordedInputs::HyxRecordedInputs(const HyxMapGeoToAssoc& map, HyxGeoFactory* target, const ImageForNextRun& imageOf)
    : _target(target) {
  std::unordered_map<const HyxIQelObject*, int> positions;
  for (int i = 0; i < map.Size(); ++i) {
    const HyxAssociation& association = *map.GetAssoc(i);
    HyxIQelObject* const image = imageOf(association);
    const bool hasImage = image && FactoryOf(image) == target;
    if (!hasImage && association.GetInputType() == HyxAssociation::Linked) continue;   // a run finds it by itself
    // A removed input keeps its place, so that the positions still match.
    _inputs.push_back(FactoryOf(association.GetIn()) ? association.GetIn() : nullptr);
    if (!hasImage) {
      _positions.push_back(0);
      continue;
    }
    // emplace keeps the position that an image already has: inputs with the images X, none, X give
    // _images {X} and _positions {1, 0, 1}.
    const auto [known, isNew] = positions.emplace(image, static_cast<int>(_images.size()) + 1);
    if (isNew) _images.push_back(image);
    _positions.push_back(known->second);
  }

  const HyxGeoFactory* const source = FactoryOf(FirstIn(_inputs));
  const auto isFromSource = [&](const HyxIQelObject* input) { return !input || FactoryOf(input) == source; };
  if (!_inputs.empty()) _flags |= HasInputs;
  if (!_images.empty()) _flags |= HasImages;
  // Inputs of several factories don't get this flag. They end up in a single list, and WriteList
  // raises.
  if (source && source != target && std::ranges::all_of(_inputs, isFromSource)) _flags |= AreFromElsewhere;
}

void HyxRecordedInputs::WriteList(HyxQelStream& stream, const Objects& objects) {
  const HyxGeoFactory* const factory = FactoryOf(FirstIn(objects));
  // Nulls pass. The whole list is checked before any of it is written.
  for (const HyxIQelObject* const object : objects)
    if (object && FactoryOf(object) != factory)
      HyxMathStreamError::Raise(HyxMathStreamError::InvalidValue, "inputs of several factories", stream.GetLength());
  stream.WriteGeometryKb(objects.data(), static_cast<int>(objects.size()));
}

void HyxRecordedInputs::WriteObjects(HyxQelStream& stream) const {
  stream.WriteLong(static_cast<int>(_inputs.size()), "NbGeometry");
  if (Has(HasImages)) stream.WriteLong(static_cast<int>(_images.size()), "NbOutGeometry");
  if (!Has(HasInputs)) return;
  if (!Has(AreFromElsewhere)) {
    // Inputs and images are to share the target here, so one list holds both, and the reader parts
    // it by the counts.
    Objects all = _inputs;
    all.insert(all.end(), _images.begin(), _images.end());
    return WriteList(stream, all);
  }
  WriteList(stream, _inputs);
  if (Has(HasImages)) return WriteList(stream, _images);
  // Without images, no object in the record would lead to the target, so a point made there is
  // written instead. That takes a factory that is still open.
  HyxQelContainer* const target = HyxQelContainer::GetContainer(_target, HyxQelImplicit);
  if (!target || target->IsClosedAlready())
    HyxMathStreamError::Raise(HyxMathStreamError::InvalidValue, "closed factory", stream.GetLength());
  const HyxStandInPoint point(*target);
  WriteList(stream, {point.GetInterface()});
}

void HyxRecordedInputs::WritePositions(HyxQelStream& stream) const {
  // No count goes with them, as the reader has that of the inputs.
  if (Has(HasImages)) stream.WriteLong(_positions.data(), static_cast<int>(_positions.size()));
}

void HyxRecordedInputs::ReadObjects(HyxQelStream& stream) {
  int inputCount, imageCount = 0;
  stream.ReadLong(inputCount, "NbGeometry");
  if (Has(HasImages)) stream.ReadLong(imageCount, "NbOutGeometry");
  if (!Has(HasInputs)) return;
  constexpr unsigned bytesEach = 1;   // at least
  stream.CheckCount(inputCount, bytesEach);
  stream.CheckCount(imageCount, bytesEach);

  if (Has(AreFromElsewhere)) {
    _inputs.resize(inputCount);
    stream.ReadGeometryKb(_inputs.data(), inputCount);
    _images.resize(imageCount);
    const FromRecord target(stream);
    if (imageCount > 0) stream.ReadGeometryKb(_images.data(), imageCount);
    else ReadTarget(stream);
  } else {
    Objects all(static_cast<size_t>(inputCount) + imageCount);
    stream.ReadGeometryKb(all.data(), static_cast<int>(all.size()));
    _inputs.assign(all.begin(), all.begin() + inputCount);
    _images.assign(all.begin() + inputCount, all.end());
  }
  if (_target) return;
  const HyxIQelObject* first = FirstIn(_images);   // those lie in the target for certain
  // Inputs from elsewhere would lead to the wrong factory.
  if (!first && !Has(AreFromElsewhere)) first = FirstIn(_inputs);
  if (!first) HyxRaiseDamaged("factory", stream);
  _target = first->GetContainer(0, HyxQelExplicit);
}

void HyxRecordedInputs::ReadTarget(HyxQelStream& stream) {
  HyxIQelObject* point;
  stream.ReadGeometryKb(&point, 1);
  if (!point) HyxRaiseDamaged("factory", stream);
  _target = point->GetContainer(0, HyxQelExplicit);
  // The point has served once its factory is known, so it is removed only after that.
  HyxStandInPoint::Remove(*HyxQelContainer::GetContainer(_target, HyxQelImplicit), point);
}

void HyxRecordedInputs::ReadPositions(HyxQelStream& stream) {
  if (!Has(HasImages)) return;
  _positions.resize(_inputs.size());
  stream.ReadLong(_positions.data(), static_cast<int>(_positions.size()));
}

HyxIQelObject* HyxRecordedInputs::ImageOf(size_t input) const {
  if (!Has(HasImages)) return nullptr;
  const int position = _positions[input];
  // Positions outside the list give null: with two images, 2 answers _images[1], while 0, 3 and -1
  // answer null.
  return position >= 1 && std::cmp_less_equal(position, _images.size()) ? _images[position - 1] : nullptr;
}
