/*
 * Writes packed objects as their number, their tags and what leads to the model that holds them.
 * WritePackedObjects chooses the way: kept objects go to the engine and leave the stream
 * untouched, and an empty list ends after a zero. Otherwise the objects are put aside for a
 * differed write, or their model goes into the set of recorded data or straight into the stream.
 * With a set, the stream itself receives just the two names by which ReadPackedObjects finds the
 * model.
 */
#include "HyxGuards.h"
#include "HyxPackedRecord.h"
#include "HyxQelContainer.h"
#include "HyxQel_STREAM.h"
#include "HyxRootSharedDataQel.h"
#include "HyxechSetup.h"

using namespace HyxPackedRecord;

namespace {

typedef unsigned long long u64;

// Opens and closes a header with nothing in between, which gives SkipModel something to step over.
// The scoped values put the factory's origin and written version back on return, so that this
// leaves no mark on the factory.
void WriteEmptyModel(HyxQelStream& stream, HyxRootSharedDataQel& shared, int version) {
  const HyxScopedValue<HyxQelStreamOrigin> origin(shared, shared);
  const HyxScopedValue versionWritten(shared._VersionWritten, shared._VersionWritten);
  HyxQelStreamQelImpl& engine = stream.GetEngine();
  HyxGeoFactory* const factory = shared.GetFactory(HyxQelExplicit);
  u64 position;
  unsigned short level;
  engine.WriteHeaderVersion(stream, HeaderOpens, factory, position, level, version, nullptr);
  engine.WriteHeaderVersion(stream, HeaderCloses, factory, position, level, version, nullptr);
}

// Serializes into a stream of its own that shares the set, attribute, descriptor and replay of the
// outer one. The outer stream isn't written to, so the caller can still handle a failure before
// any name is in it.
std::unique_ptr<HyxQelStream> MakeModel(const HyxQelStreamQelImpl& outer, const HyxListPtrHyxIQelObject& objects,
                                        int version) {
  auto model = std::make_unique<HyxQelStream>(0, HyxQelStreamWrite);
  HyxQelStreamQelImpl& engine = model->GetEngine();
  engine.BootSingleVersion();
  engine.SetUnderCompositeManagement(outer.GetCompositeSet(), outer.GetCompositeAttribute());
  engine.SetMetaDescriptor(outer.GetMetaDescriptor());
  engine.SetAssociatedQelReplay(outer.GetAssociatedQelReplay());
  engine.SetDedicatedToReplay(outer.GetAssociatedQelReplay());
  engine.SetCleanAuthorization(0);
  engine.Serialize_Aside(*model, objects, version);
  return model;
}

void WriteModelBeside(HyxQelStream& stream, const HyxListPtrHyxIQelObject& objects, unsigned factory, int version) {
  const HyxQelStreamQelImpl& engine = stream.GetEngine();
  HyxechSet* const set = engine.GetCompositeSet();
  HyxechAttribute& outer = *engine.GetCompositeAttribute();
  const HyxechMeta counter("NQelCounter");
  int number = 0;
  outer.GetInteger(counter, number);
  // The raised counter stays in the outer attribute and keeps the links apart: with the name A and
  // a counter of 2, the link becomes A_3_PackedObjects and the name A_3_PackedObjects.NQel.
  outer.SetInteger(counter, ++number);
  const HyxUnicodeString link = outer.GetName() + HyxUnicodeString::Format("_%d_PackedObjects", number);
  const HyxUnicodeString name = link + ".NQel";
  const HyxKept<HyxechAttribute> record(new HyxQelPackedObjectsAttribute(link));
  outer.AddValue(link, record.get());

  std::unique_ptr<HyxQelStream> model;
  // The record already belongs to the outer attribute here, so the failure is noted on it before
  // the error goes on to the caller.
  if (HyxError* const error = HyxErrorRaisedBy([&] { model = MakeModel(engine, objects, version); })) {
    HyxGMayday::NoteFailure(*record, *error);
    error->Throw();
  }
  set->SetDataLink(link, name, new HyxQelPackedObjectsData(model.release(), name, factory, set, record.get()),
                   record.get());
  const std::vector<HyxBaseUnknown*> pointers(objects.begin(), objects.end());
  record->SetValue(HyxechMeta(link.CastToCharPtr(), HyxechMeta::OtherObjectKind, objects.Size()), pointers.data());

  u64 position;
  unsigned short level;
  stream.OpenWriteStreamHeader(position, level, 1);
  stream.WriteUnicode(link);
  stream.WriteUnicode(name);
  stream.CloseWriteStreamHeader(position, level);
}

}

int HyxQel_STREAM::WritePackedObjects(void* packedArray, HyxMathStream& given, int version) {
  const auto& packed = HyxRequired(static_cast<const HyxQelPackedArrayOfPointers*>(packedArray));
  HyxQelStream& stream = QelStreamOf(given);
  HyxQelStreamQelImpl& engine = stream.GetEngine();
  if (engine.ArePackedObjectsKept()) {
    engine.KeepPackedObjects(packed);
    return 0;
  }
  // Nothing may follow the zero, because ReadPackedObjects returns on an empty list of tags
  // without looking for a model.
  if (packed.empty()) {
    stream.WriteLong(0, "NumberOfGeometries");
    return 0;
  }

  HyxListPtrHyxIQelObject objects;
  for (void* const object : packed) objects.Append(static_cast<HyxIQelObject*>(object));
  HyxRootSharedDataQel& shared = HyxRootSharedDataQel::GetSharedData(objects);
  std::vector<unsigned> tags;
  // The tags keep the order of the list, and the reader gives its objects back in the order of the
  // tags.
  for (const HyxIQelObject* const object : objects) tags.push_back(object->GetPersistentTag());
  stream.WriteLong(objects.Size(), "NumberOfGeometries");
  stream.WriteULong(tags.data(), objects.Size(), "Tags");

  const ControlOfStream stays(engine);
  if (version == HyxQelStreamVersion::NotSet) version = HyxQelStreamVersionOfNQelSaved();
  // Must match ReadObjects: in a chain it expects nothing behind the tags, and otherwise it skips
  // one model.
  if (engine.IsWriteDiffered()) {
    engine.AddDifferedWrite(objects);
    if (!engine.IsHyxQelChain()) WriteEmptyModel(stream, shared, version);
  } else if (HasDataBeside(engine)) {
    WriteModelBeside(stream, objects, shared._FactoryNumber, version);
  } else {
    engine.Serialize_Aside(stream, objects, version);
  }
  return 0;
}
