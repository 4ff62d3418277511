/*
 * Numbers geometry objects in a table and carries that table through streams. For writing, the
 * table is encoded into a buffer of its own, which is then copied into the caller's stream. For
 * reading, the bytes are first taken into a memory buffer, and a later call builds the table from
 * them or dumps them. Both directions share one buffer, so preparing either drops what the other
 * had left there.
 */
#include "HyxQelIndex.h"
#include "HyxQelErrorLog.h"
#include "HyxQelIndexBuffer.h"
#include "HyxQelStreamQelImpl.h"

HyxQelIndex::HyxQelIndex() = default;
HyxQelIndex::~HyxQelIndex() = default;

HRESULT HyxQelIndex::InsertGeometryAndGetIndex(HyxIQelUnknown* geometry, unsigned& index) {
  index = 0;
  HyxQelObject* const object = HyxQelObject::GetImpl(geometry);
  HyxQelContainer* const factory = object ? object->GetContainerImpl() : nullptr;
  if (!factory) return E_FAIL;
  if (!_table) _table = std::make_unique<HyxQelIndexTable>();
  int position = _table->Find(object);
  if (position < 0) {
    position = _table->Size();
    _table->Add(*factory, object, object->GetPersistentTag());
  }
  // Indices start at 1, so the first object gets 1 and the 0 set above stands for failure. An
  // object inserted again gets its former index.
  index = static_cast<unsigned>(position) + 1;
  return S_OK;
}

HRESULT HyxQelIndex::FromIndexToGeometry(unsigned index, HyxIQelUnknown*& geometry) const {
  geometry = nullptr;
  // With three entries, 1 to 3 pass, while 0 and 4 fail before the cast and the subtraction.
  if (!_table || index < 1 || std::cmp_greater(index, _table->Size())) return E_FAIL;
  const HyxQelObject* const object = (*_table)[static_cast<int>(index) - 1].object.Get();
  if (!object || !object->GetSharedData()) return E_FAIL;
  geometry = object->GetInterface();
  return S_OK;
}

HRESULT HyxQelIndex::SaveIndexesIntoBuffer(int version, const HyxQelStreamControl& control, HyxExtQelReplay* replay) {
  // Dropped first, so that after a failure GetBufferLength answers 0 instead of the length of an
  // earlier save.
  _buffer.reset();
  if (!_table) return E_FAIL;
  for (int i = 0; i < _table->Size(); ++i)
    if (!(*_table)[i].factory.Get()->GetSharedData()) return E_FAIL;

  auto buffer = std::make_unique<HyxQelStream>(0, HyxQelStreamWrite);
  HyxQelStreamQelImpl& engine = buffer->GetEngine();
  if (version == HyxQelStreamVersion::NotSet) version = HyxQelStreamVersionOfNQelSaved();
  engine.SetSingleStreamControl({version, control.flags});
  engine.SetAssociatedQelReplay(replay);
  HyxQelIndexBuffer(*buffer).Write(*_table);
  // Kept only once Write has returned; if it raises, no half-written buffer stays behind.
  _buffer = std::move(buffer);
  return S_OK;
}

unsigned HyxQelIndex::GetBufferLength() const { return _buffer ? static_cast<unsigned>(_buffer->GetLength()) : 0; }
bool HyxQelIndex::HasReadBuffer() const { return _buffer && _buffer->GetImpl()->GetStreamType() == HyxQelStreamMemory; }

HRESULT HyxQelIndex::WriteBufferIntoStream(HyxQelStream& stream) const {
  if (!_buffer || HasReadBuffer()) return E_FAIL;
  stream.WriteStream(*_buffer->GetImpl(), "HyxQelIndex");
  return S_OK;
}

HRESULT HyxQelIndex::AllocatedAndReadBufferFromStream(HyxExtQelReplay* replay, unsigned length, HyxQelStream& stream,
                                                      int, const HyxQelStreamControl&) {
  _buffer.reset();
  auto buffer = std::make_unique<HyxQelStream>(0, HyxQelStreamMemory);
  HyxQelStreamQelImpl& engine = buffer->GetEngine();
  engine.SetAssociatedQelReplay(replay);
  engine.SetDedicatedToReplay(replay);
  stream.ReadStream(engine, length, "HyxQelIndex");
  _buffer = std::move(buffer);
  // Noted now because LoadIndexesFromBuffer, which needs it, gets no stream.
  _bound = stream.GetEngine().GetDifferedReadFactory();
  return S_OK;
}

HRESULT HyxQelIndex::LoadIndexesFromBuffer() {
  if (!HasReadBuffer()) return E_FAIL;
  // If Load raises, the assignment doesn't happen and the former table stays.
  const auto load = [&] { _table = HyxQelIndexBuffer(*_buffer).Load(_bound); };
  return HyxQelExplicitErrorLoad::Succeeds(load) ? S_OK : E_FAIL;
}

HRESULT HyxQelIndex::DumpIndexesFromBuffer(HyxQelOutput& output) const {
  if (!HasReadBuffer()) return E_FAIL;
  const auto dump = [&] { HyxQelIndexBuffer(*_buffer).Dump(output); };
  return HyxQelExplicitErrorLoad::Succeeds(dump) ? S_OK : E_FAIL;
}
