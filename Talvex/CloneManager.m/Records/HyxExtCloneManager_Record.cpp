// The record of a clone manager. Where several runs share a record, the manager stands there once, without inputs. Each
// run has a variation, with the factory that the manager works in and the inputs that were new to the run. A record of
// a single run holds all together.
#include "../../Replay_Talvex.m/Records/HyxRecordFrames.h"
#include "HyxAssociation.h"
#include "HyxExtCloneExplicitAssoc.h"
#include "HyxExtCloneManager.h"
#include "HyxGeoBasicStreamFactory.h"
#include "HyxGeoFactory.h"
#include "HyxMathStreamError.h"
#include "HyxQelName.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelnull.h"
#include "HyxRecordedInputs.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxVd_CheckupTables.h"

namespace {

// Stands at the start of a root and of a variation, where reading refuses any other value. A
// record of a single run does not carry it.
constexpr unsigned char onlyVersion = 1;

// Flags of a record of a single run, beside those of its inputs.
enum Flag : short { WithConfiguration = 2, CopiesAll = 4 };

// The stream decides which form a record has. Writing and reading both ask here, so that they
// choose the same one.
HyxQelStreamMultipleRun FormOf(HyxQelStream& stream) {
  HyxQelStreamExtendedReplay unused;
  return stream.GetQelImpl().IsMultipleRun(unused);
}

void ReadVersion(HyxQelStream& stream) {
  unsigned char version;
  stream.ReadUChar(version);
  if (version != onlyVersion) HyxRaiseDamaged("version of a clone manager", stream);
}

HyxKept<HyxSoftwareConfiguration> ReadConfiguration(HyxQelStream& stream) {
  HyxKept<HyxSoftwareConfiguration> configuration(HyxCreateSoftwareConfiguration(HyxRulesToRead));
  stream.GetQelImpl().ReadConfig(configuration.get(), /*open=*/0);
  // The replay is given a reference of its own through HyxKeep, beside the one that goes back to
  // the caller. Without a replay, the caller's is the only one.
  if (HyxExtQelReplay* const replay = stream.GetQelImpl().GetAssociatedQelReplay())
    replay->AddSoftwareConfigToRelease(HyxKeep(configuration.get()).release());
  return configuration;
}

// The content of a variation, read in the order in which WriteVariation writes it. Construction
// only takes in the buffer of the index. ReadVariation calls LoadIndexesFromBuffer before it looks
// up objects with Get, while DumpMultipleRun shows the bare numbers and does without.
struct Variation {
  unsigned factory;
  std::vector<std::pair<unsigned, unsigned>> pairs;   // the numbers of inputs and images
  HyxKept<HyxQelIndex> index{new HyxQelIndex};

  Variation(HyxQelStream& stream, HyxExtQelReplay* replay) {
    HyxReadInHeader(stream, [&] {
      ReadVersion(stream);
      stream.ReadULong(factory, "OutputGeoFactoryIndex");
      unsigned count, length;
      stream.ReadULong(count, "AssocListLength");
      constexpr unsigned bytesOfPair = 4 + 4;
      // Must come before the resize, because the count is read from the stream and decides how
      // much memory is taken. A count of 1000 stands for 8000 bytes.
      stream.CheckCount(count, bytesOfPair);
      pairs.resize(count);
      for (auto& [input, image] : pairs) {
        stream.ReadULong(input, "ToClone");
        stream.ReadULong(image, "WhereToPaste");
      }
      stream.ReadULong(length, "BufferLength");
      stream.CheckCount(length, 1);
      // The writer puts at least the factory into the index, so an empty buffer counts as damage.
      if (length == 0) HyxRaiseDamaged("index of a clone manager", stream);
      int version;
      HyxQelStreamControl control;
      // Version and control come from the stream here as they do before SaveIndexesIntoBuffer, so
      // the buffer is read under the settings of its stream.
      stream.GetQelImpl().StreamControlGet(version, control);
      index->AllocatedAndReadBufferFromStream(replay, length, stream, version, control);
    });
  }

  HyxIQelObject* Get(unsigned number) const {   // null for one that had been removed
    HyxIQelUnknown* geometry;
    index->FromIndexToGeometry(number, geometry);
    return static_cast<HyxIQelObject*>(geometry);
  }
};

}

// Writing

HyxExtQelReplay* HyxCloneManager::IsRecordable(short& version, short& subVersion) {
  version = 1;
  subVersion = 2;
  // The records only tell HyxCloneAll from the rest. A moving manager would come back as a sharing
  // one, so the answer for it is null.
  return _type == HyxCloneMoving ? nullptr : new HyxGeoBasicStreamFactory;
}

void HyxCloneManager::WriteInput(HyxQelStream& stream) { GetCloneExtension().WriteInput(stream); }

// Answers true, and calls SetMultipleRun, only for an operator with the identifier of the clone
// manager. Without an identifier, or with another one, nothing changes.
bool HyxExtCloneManager::IsMultipleRun() {
  const HyxString* const identifier = HyxRequired(GetGMOperator()).GetOperatorId();
  if (!identifier || !(*identifier == HyxVd_CheckupTables::SpecificOperator::CloneManager)) return false;
  SetMultipleRun();
  return true;
}

// Collects every input that the manager has so far. The object stays afterwards, which tells
// WriteVariation not to collect them all again.
void HyxExtCloneManager::FullGenerationFromAssocList() {
  _explicitAssociations = std::make_unique<HyxExtCloneExplicitAssoc>(this);
  _explicitAssociations->FullGenerationFromAssocList();
}

// WriteSingleRun and the collection for a variation both take their pairs from here, with GetOut
// as the way from an association to its image.
HyxRecordedInputs HyxExtCloneManager::GetRecordedInputs() const {
  const HyxCloneManager& manager = HyxRequired(GetManager());
  return {*manager._map, manager.GetFactory(), &HyxAssociation::GetOut};
}

void HyxExtCloneManager::WriteInput(HyxQelStream& stream) {
  switch (FormOf(stream)) {
    case HyxQelVariationWithoutParameters: return WriteRoot(stream);
    case HyxQelVariationWithParameters: return WriteVariation(stream);
    case HyxQelSingleRun: return WriteSingleRun(stream);
  }
}

// ReadRoot takes the fields in this order. The second boolean tells it whether a configuration
// follows.
void HyxExtCloneManager::WriteRoot(HyxQelStream& stream) const {
  const HyxCloneManager& manager = HyxRequired(GetManager());
  HyxWriteInHeader(stream, [&] {
    stream.WriteUChar(onlyVersion, "VersionMainKernel");
    stream.WriteBoolean(manager._type == HyxCloneAll, "FullDuplicate");
    stream.WriteBoolean(manager._configuration != nullptr, "WithSoftConfig");
    if (manager._configuration) stream.GetQelImpl().WriteConfig(manager._configuration.get());
  });
}

// Writes the inputs gathered since the last variation. If nothing has been gathered yet, it first
// collects all that the manager has. The factory and the objects share one index, whose buffer
// follows the numbers, so that a reader can turn them back into objects.
void HyxExtCloneManager::WriteVariation(HyxQelStream& stream) {
  const HyxCloneManager& manager = HyxRequired(GetManager());
  if (!_explicitAssociations) FullGenerationFromAssocList();
  HyxExtCloneExplicitAssoc& added = *_explicitAssociations;
  // ClearAll destroys the index that the reference below names, so it has to wait until the buffer
  // is written.
  const HyxAtScopeEnd forget([&] { added.ClearAll(); });   // the next variation has the inputs that are yet to come
  HyxQelIndex& index = added.GetIndex();

  HyxGeoFactory* factory = manager.GetFactory();
  // An explicit target is recorded as the explicit factory itself. The flag needs no field of its
  // own: ReadVariation sets it when the recorded factory differs from its implicit one.
  if (factory && manager._isTargetExplicit) factory = factory->GetGeoFactory();
  unsigned numberOfFactory;
  int version;
  HyxQelStreamControl control;
  stream.GetQelImpl().StreamControlGet(version, control);
  // The factory needs its number before the indexes are saved, or the buffer would lack it. If the
  // insertion fails, nothing is saved.
  const bool isIndexed =
      index.InsertGeometryAndGetIndex(factory, numberOfFactory) == S_OK &&
      index.SaveIndexesIntoBuffer(version, control, stream.GetQelImpl().GetAssociatedQelReplay()) == S_OK;
  if (!isIndexed)
    HyxMathStreamError::Raise(HyxMathStreamError::InvalidValue, "factory of a clone manager", stream.GetLength());

  HyxWriteInHeader(stream, [&] {
    stream.WriteUChar(onlyVersion, "VersionParameters");
    stream.WriteULong(numberOfFactory, "OutputGeoFactoryIndex");
    stream.WriteULong(static_cast<unsigned>(added.GetInputs().Size()), "AssocListLength");
    // These lists count from 1.
    for (int i = 1; i <= added.GetInputs().Size(); ++i) {
      stream.WriteULong(static_cast<unsigned>(added.GetInputs()[i]), "ToClone");
      stream.WriteULong(static_cast<unsigned>(added.GetImages()[i]), "WhereToPaste");
    }
    stream.WriteULong(index.GetBufferLength(), "BufferLength");
    index.WriteBufferIntoStream(stream);
  });
}

// The flags come first, because they tell ReadSingleRun whether a configuration stands between the
// objects and the positions. A manager that copies all and has a configuration adds 4 + 2 = 6 to
// the flags of its inputs.
void HyxExtCloneManager::WriteSingleRun(HyxQelStream& stream) const {
  const HyxCloneManager& manager = HyxRequired(GetManager());
  const HyxRecordedInputs inputs = GetRecordedInputs();
  short flags = inputs.GetFlags();
  if (manager._configuration) flags |= WithConfiguration;
  if (manager._type == HyxCloneAll) flags |= CopiesAll;
  stream.WriteShort(flags);
  inputs.WriteObjects(stream);
  if (manager._configuration) stream.GetQelImpl().WriteConfig(manager._configuration.get());
  inputs.WritePositions(stream);
}

// Reading

extern "C" HyxQelOperator* HyxLoadHyxCloneManager(HyxQelStream& stream, short version, short subVersion) {
  // Null says that there is no manager yet, so this way makes one from a root or a single run and
  // refuses a variation.
  return HyxExtCloneManager::CreateOrUpdate(nullptr, stream, version, subVersion);
}

HyxQelOperator* HyxExtCloneManager::CreateOrUpdate(HyxQelStream& stream, short version, short subVersion) {
  return CreateOrUpdate(GetManager(), stream, version, subVersion);
}

HyxQelOperator* HyxExtCloneManager::CreateOrUpdate(HyxCloneManager* manager, HyxQelStream& stream, short, short) {
  const bool isVariation = FormOf(stream) == HyxQelVariationWithParameters;
  // A variation needs a manager to go into, and the other two forms make a new one. Either
  // mismatch means that the runs are out of order.
  if (isVariation != (manager != nullptr)) HyxRaiseDamaged("runs of a clone manager", stream);
  if (!manager) return FormOf(stream) == HyxQelSingleRun ? ReadSingleRun(stream) : ReadRoot(stream);
  manager->GetCloneExtension().ReadVariation(stream);
  // Nothing new was made: the existing manager took the run.
  return nullptr;
}

HyxQelOperator* HyxExtCloneManager::ReadRoot(HyxQelStream& stream) {
  unsigned char copiesAll, hasConfiguration;
  HyxKept<HyxSoftwareConfiguration> configuration;
  HyxReadInHeader(stream, [&] {
    ReadVersion(stream);
    stream.ReadBoolean(copiesAll, "FullDuplicate");
    stream.ReadBoolean(hasConfiguration, "WithSoftConfig");
    if (hasConfiguration) configuration = ReadConfiguration(stream);
  });
  // The manager starts without factory and inputs. ReadVariation brings both, run by run.
  return new HyxCloneManager(nullptr, copiesAll ? HyxCloneAll : HyxCloneSharing, configuration.get());
}

// Brings one run into the existing manager. The record is read whole and its index loaded, then
// the factory is defined, and last the pairs are added in the order in which they were written.
void HyxExtCloneManager::ReadVariation(HyxQelStream& stream) {
  HyxCloneManager& manager = *GetManager();
  HyxExtQelReplay& replay = HyxRequired(stream.GetQelImpl().GetAssociatedQelReplay());
  const Variation variation(stream, &replay);
  if (variation.index->LoadIndexesFromBuffer() != S_OK) HyxRaiseDamaged("index of a clone manager", stream);
  replay.AddHyxQelIndexToClose(variation.index.get());

  HyxIQelObject* const target = variation.Get(variation.factory);
  // The number comes from the stream and could lead to an object of another type, which the cast
  // below would not notice.
  if (!target || !target->IsATypeOf(HyxGeoFactoryType)) HyxRaiseDamaged("factory of a clone manager", stream);
  auto* const factory = static_cast<HyxGeoFactory*>(target);
  manager.DefineFactory(factory->GetImplicitGeoFactory());
  manager._isTargetExplicit = factory != manager.GetFactory();
  for (const auto& [input, image] : variation.pairs) {
    HyxIQelObject* const object = variation.Get(input);
    // The factory is numbered in the same index as the inputs, so a wrong number can lead to one.
    if (object && object->IsATypeOf(HyxGeoFactoryType)) HyxRaiseDamaged("input of a clone manager", stream);
    if (object) manager.Add(object, variation.Get(image));
    else if (stream.GetEngine().IsReadDiffered()) HyxQelStreamQelImpl::CorruptedContainerThrow();   // it has gone since
  }
}

// Reads in the order of WriteSingleRun: flags, objects, configuration if there is one, positions.
// The manager is made only when all of this has been read.
HyxQelOperator* HyxExtCloneManager::ReadSingleRun(HyxQelStream& stream) {
  short flags;
  stream.ReadShort(flags);
  HyxRecordedInputs inputs(flags);
  inputs.ReadObjects(stream);
  HyxKept<HyxSoftwareConfiguration> configuration;
  if (flags & WithConfiguration) configuration = ReadConfiguration(stream);
  inputs.ReadPositions(stream);

  // One bit is enough, since IsRecordable answers null for a moving manager.
  const HyxCloneManagerType type = flags & CopiesAll ? HyxCloneAll : HyxCloneSharing;
  // Held by a unique_ptr until the last input is added, so that an exception on the way frees it.
  auto manager = std::make_unique<HyxCloneManager>(inputs.GetTarget(), type, configuration.get());
  inputs.ForEach([&](HyxIQelObject* input, HyxIQelObject* image) { manager->Add(input, image); });
  return manager.release();
}

// Telling

void HyxExtCloneManager::Dump(HyxQelOutput& output) {
  HyxExtGeoOperator::Dump(output);
  const HyxCloneManager& manager = HyxRequired(GetManager());
  output << "CloneManager  ";
  // HyxCloneAll appears under the name that its field has in a root record.
  switch (manager._type) {
    case HyxCloneSharing: output << "SingleDuplicate"; break;
    case HyxCloneAll: output << "FullDuplicate"; break;
    case HyxCloneMoving: output << "Unknown"; break;
  }
  output << "\n";
  manager.DumpAssociations(output);
}

void HyxCloneManager::DumpAssociations(HyxQelOutput& output) const {
  // Positions count from 0 here, while DumpMultipleRun numbers its pairs from 1.
  for (int i = 0; i < _map->Size(); ++i) {
    const HyxAssociation& association = *_map->GetAssoc(i);
    output << "  Assoc[ " << i << " ] ";
    HyxQelName(association.GetIn(), output);
    // The space is written while the arguments are evaluated, and so comes before the name.
    if (association.GetOut()) HyxQelName(association.GetOut(), output << " ");
    output << "\n";
  }
  if (_configuration) _configuration->Dump(output);
}

void HyxExtCloneManager::DumpMultipleRun(HyxQelStream& stream, HyxQelOutput& output) {
  // No replay is needed, because the numbers are shown as they were recorded and no object is
  // looked up.
  const Variation variation(stream, nullptr);
  output << "   OutputGeoFactory Index = " << variation.factory << "\n"
         << "   AssocList : Number of Entities = " << variation.pairs.size() << "\n";
  int position = 0;
  for (const auto& [input, image] : variation.pairs)
    output << "    [ " << ++position << " ] = ( " << input << " ; " << image << " ) \n";
  if (variation.index->DumpIndexesFromBuffer(output) != S_OK) HyxRaiseDamaged("index of a clone manager", stream);
}
