/*
 * Writes a grid of surfaces with its limits and closures to a stream, and builds it again from
 * there. Stream and Read go through the same items in the same order, so a change to one needs the
 * same change in the other, under a new RecordVersion. The surfaces come back in a factory of
 * their own, which ReadSurfaces holds until Read either copies them into the caller's factory or
 * hands theirs over.
 */
#include "HyxCloneManager.h"
#include "HyxGeoFactory.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxMathStreamError.h"
#include "HyxMultiSurface.h"
#include "HyxQelContainerFunctions.h"
#include "HyxQelStreamQelImpl.h"

namespace {

// What each version of the record has brought.
enum RecordVersion : short { WithClosureStates = 2, Current = WithClosureStates };

// The surfaces of a record, in the factory that they were read into. That is closed at the end unless it is kept, or
// belongs to somebody else.
class ReadSurfaces {
public:
  ReadSurfaces(HyxQelStream& stream, int count) : _engine(stream.GetEngine()), _objects(count) {
    stream.ReadGeometryKb(_objects.data(), count, "InputGeometry");
    // An entry may be null, so the factory is asked of the first object that is there. With none
    // at all _factory stays null, and the destructor has nothing to close.
    const auto first = std::ranges::find_if(_objects, [](HyxIQelObject* object) { return object; });
    if (first != _objects.end()) _factory = (*first)->GetContainer(0, HyxQelExplicit);
  }
  ReadSurfaces(const ReadSurfaces&) = delete;
  ~ReadSurfaces() {
    // This may run while an error is already on its way up, and a second one leaving a destructor
    // would end the program.
    if (_factory && _engine.IsReaderToClosePackedObjects()) HyxIgnoringErrors([&] { HyxCloseQelContainer(_factory); });
  }

  HyxSurface* Get(size_t i) const {   // null when it is no surface
    HyxIQelObject* const object = _objects[i];
    return object && object->IsATypeOf(HyxSurfaceType) ? static_cast<HyxSurface*>(object) : nullptr;
  }
  // From here on the destructor leaves the factory open. Remove must not follow, since it goes
  // through _factory.
  HyxGeoFactory* Keep() { return std::exchange(_factory, nullptr); }
  // Removes them from a factory that stays open, once they have been copied.
  void Remove() {
    const bool areOfWriter = _engine.GetKeptPackedObjects();
    // A factory that the destructor closes needs no removal first.
    if (areOfWriter || _engine.IsReaderToClosePackedObjects()) return;
    HyxListPtrHyxIQelObject objects(_objects.data(), static_cast<int>(_objects.size()));
    // One surface may serve several patches, and must not be removed twice.
    objects.RemoveDuplicates();
    for (HyxIQelObject* const object : objects) _factory->Remove(object);
  }

private:
  const HyxQelStreamQelImpl& _engine;
  std::vector<HyxIQelObject*> _objects;
  HyxGeoFactory* _factory = nullptr;
};

}

void HyxMultiSurface::Stream(HyxQelStream& stream) const {
  std::vector<HyxIQelObject*> surfaces;
  for (const Patch& patch : _patches) surfaces.push_back(&HyxRequired(patch.surface.get()));
  stream.WriteShort(Current);
  stream.WriteLong(_countU);
  stream.WriteLong(_countV);
  stream.WriteString(_name.CastToCharPtr(), "MultiSurfaceName");
  stream.WriteGeometryKb(surfaces.data(), static_cast<int>(surfaces.size()), "InputGeometry");
  for (const Patch& patch : _patches) stream.WriteSurLimits(patch.limits);
  stream.WriteLong(_closureU.state);
  stream.WriteLong(_closureV.state);
  stream.WriteBoolean(_closureU.isClosed);
  stream.WriteBoolean(_closureV.isClosed);
}

HyxMultiSurface* HyxMultiSurface::UnStream(HyxQelStream& stream, HyxGeoFactory** factory) {
  std::unique_ptr<HyxMultiSurface> read;
  // An error leaves read null, so the caller gets null instead of the error. Otherwise the result
  // is the caller's to delete.
  HyxError* error = HyxErrorRaisedBy([&] { read = Read(stream, factory); });
  HyxError::Flush(error);
  return read.release();
}

std::unique_ptr<HyxMultiSurface> HyxMultiSurface::Read(HyxQelStream& stream, HyxGeoFactory** factory) {
  short version;
  int countU, countV;
  std::string name;
  stream.ReadShort(version);
  stream.ReadLong(countU);
  stream.ReadLong(countV);
  stream.ReadString(name);
  constexpr unsigned bytesOfLimits = 4 * sizeof(double);   // at least
  // The product is formed in 64 bits, since 65536 * 65536 would not fit an int. The check has to
  // come before the grid is made and before the product is formed as an int below.
  stream.CheckCount(static_cast<long long>(countU) * countV, bytesOfLimits);
  auto result = std::make_unique<HyxMultiSurface>(countU, countV);
  result->SetName(name.c_str());

  ReadSurfaces surfaces(stream, countU * countV);
  for (size_t i = 0; i < result->_patches.size(); ++i) {
    HyxSurface* const surface = surfaces.Get(i);
    if (!surface) HyxRaiseDamaged("surface", stream);
    HyxSurLimits limits;
    stream.ReadSurLimits(limits, surface);
    // V runs fastest: with countV = 3 the surface 7 goes to patch (2, 1).
    result->SetSurface(static_cast<int>(i) / countV, static_cast<int>(i) % countV, surface, limits);
  }
  result->ReadClosures(stream, version >= WithClosureStates);

  if (factory && *factory) {
    // The copies replace the originals in the patches first, so that no patch refers to an
    // original when Remove takes it away.
    result->CopySurfacesInto(*factory);
    surfaces.Remove();
  } else {
    HyxGeoFactory* const ofSurfaces = surfaces.Keep();
    if (factory) *factory = ofSurfaces;
  }
  return result;
}

// Only an imposed closure is taken over. Any other is computed again when it is needed.
void HyxMultiSurface::ReadClosures(HyxQelStream& stream, bool hasStates) {
  // Records before WithClosureStates hold only the flags, which then count as imposed.
  int stateU = Imposed, stateV = Imposed;
  if (hasStates) {
    stream.ReadLong(stateU);
    stream.ReadLong(stateV);
  }
  unsigned char isClosedU, isClosedV;
  stream.ReadBoolean(isClosedU);
  stream.ReadBoolean(isClosedV);
  if (stateU == Imposed) SetClosedU(isClosedU);
  if (stateV == Imposed) SetClosedV(isClosedV);
}

void HyxMultiSurface::CopySurfacesInto(HyxGeoFactory* target) {
  HyxCloneManager manager(target, HyxCloneAll, nullptr);
  for (const Patch& patch : _patches) manager.Add(patch.surface.get());
  manager.Run();
  for (Patch& patch : _patches) {
    auto& copy = HyxRequired(static_cast<HyxSurface*>(manager.ReadImage(patch.surface.get())));
    patch.surface = HyxKeep(&copy);
    // The limits still refer to the parameters of the original, and have to follow the copy.
    patch.limits.SetReference(copy.GetParamReference());
  }
  ForgetComputed();
}
