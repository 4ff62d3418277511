// The bits that some objects carry for the library of geometry utilities. Each object holds its bits in one byte of its
// data. They travel beside the stream, one behind the other, the lowest bit first.
//
// A load collects them and has the library check them. A save asks the library for the bits of today, and puts them
// into the bytes that it has written.
#include "HyxFactoryRecord.h"
#include "HyxGetFunctionAddress.h"
#include "HyxQelContainer.h"
#include "HyxQelStreamDebug.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSettings.h"
#include "HyxStreamedType.h"
#include <algorithm>

using namespace HyxFactoryRecord;

namespace {

typedef unsigned long long u64;

// The types of objects that have bits. Of edge curves, those from IntCurve to MergedCurve have them.
using HyxStreamedType::Vertex, HyxStreamedType::Loop, HyxStreamedType::IntCurve, HyxStreamedType::MergedCurve;

// What the library offers. Below 1, the check says that the bits are right. The other function replaces the bits and
// says how many there are; it answers 0 for success.
typedef int (*CheckBits)(const unsigned char* bits, u64 count, u64 context);
typedef int (*RenewBits)(u64 count, u64& size, unsigned char*& bits, u64 context, int mode, u64& newCount);

template <class Function> Function Find(const char* library, const char* entry) {
  return reinterpret_cast<Function>(HyxGetFunctionAddress(library, entry));
}

// Takes the bits of an object of that type out of its byte, and puts them back.
unsigned char FieldOf(short type, unsigned char byte) {
  if (type == Vertex) return (byte << 4 | byte >> 4) & 0x3F;
  return type == Loop ? byte >> 2 : byte >> 4;
}
unsigned char ByteOf(short type, unsigned char field) { return type == Vertex ? field >> 4 | field << 4 : field << 4; }
unsigned char RestOf(short type, unsigned char byte) { return byte & (type == Vertex ? 0x0C : 0x0F); }

}

unsigned HyxQelStreamQelImpl::GetGeomUtilSize(short type) const {
  constexpr u64 flags = HyxQelStreamControl::GeometryUtilities | HyxQelStreamControl::RetriesAndUtilities;
  if (type == Vertex) return 6;
  if (type == Loop) return GetStrControl().flags & flags ? 4 : 0;
  return type >= IntCurve && type <= MergedCurve ? 4 : 0;
}

void HyxQelStreamQelImpl::MappingBufferIndexWithTag(short type, unsigned tag) {
  const unsigned size = GetGeomUtilSize(type);
  if (!_isGeomUtilActive || size == 0) return;
  _geomUtil.places[tag] = _geomUtil.bitCount;
  _geomUtil.bitCount += size;
}

void HyxQelStreamQelImpl::AllocateGeomUtilBuffer() { _geomUtil.bits.assign((_geomUtil.bitCount + 7) / 8, 0); }

void HyxQelStreamQelImpl::WriteGeomUtilBuffer(u64 position, unsigned count, unsigned char field) {
  if (count == 0 || position + count > _geomUtil.bitCount) return;
  for (unsigned k = 0; k < count; ++k, ++position) _geomUtil.bits[position / 8] |= (field >> k & 1) << position % 8;
}

void HyxQelStreamQelImpl::ReadGeomUtilBuffer(unsigned count, unsigned char& field) {
  for (unsigned k = 0; k < count; ++k) {
    const u64 position = _geomUtil.readPosition++;
    field |= (_geomUtil.bits[position / 8] >> position % 8 & 1) << k;
  }
}

void HyxQelStreamQelImpl::RegisterGeomUtil(short type, unsigned char byte, unsigned tag) {
  if (!_isGeomUtilActive) return;
  const auto place = _geomUtil.places.find(tag);
  if (place == _geomUtil.places.end()) return;
  WriteGeomUtilBuffer(place->second, GetGeomUtilSize(type), FieldOf(type, byte));
  if (!HyxSettings::Get().CheckStreamContainer) return;
  const unsigned char rest = RestOf(type, byte);
  ModifyDataAt(GetReadPosition() - 1, &rest, 1);
}

void HyxQelStreamQelImpl::RegisterGeomUtil(short type) {
  const unsigned size = GetGeomUtilSize(type);
  if (!_isGeomUtilActive || size == 0) return;
  _geomUtil.bitCount += size;
  _geomUtil.written.push_back({GetLength(), type});
}

void HyxQelStreamQelImpl::FinalizeGeomUtilBuffer(HyxQelContainer* container) {
  if (!_isGeomUtilActive) return;
  const auto checkWith = [&](const char* library) {
    const auto check = Find<CheckBits>(library, "CheckQelGeometryUtilities");
    return check ? std::optional(check(_geomUtil.bits.data(), _geomUtil.bitCount, _geomUtil.context)) : std::nullopt;
  };
  const bool isForDebugging = HyxSettings::Get().QelGeometryUtilitiesDbg && checkWith("QelGeometryUtilitiesDbg");
  if (!isForDebugging && checkWith("QelGeometryUtilities").value_or(1) >= 1) SetAuthenticatedMode(Doubtful);
  KeepGeomUtilBuffer(container);
}

void HyxQelStreamQelImpl::KeepGeomUtilBuffer(HyxQelContainer* container) {
  const std::vector<unsigned char> bits = std::exchange(_geomUtil, {}).bits;
  if (bits.empty()) return;
  auto* const kept = new unsigned char[bits.size()];   // the store deletes it
  std::ranges::copy(bits, kept);
  HyxQelStreamDebug::WriteBuffer(container, bits.size(), kept);
}

void HyxQelStreamQelImpl::ResumeGeomUtilBuffer(HyxQelContainer* container) {
  if (!_isGeomUtilActive) return;
  unsigned char* kept;
  u64 size;
  HyxQelStreamDebug::ReadBuffer(container, size, kept);
  if (size == _geomUtil.bits.size()) std::copy_n(kept, size, _geomUtil.bits.begin());
}

void HyxQelStreamQelImpl::InitializeGeomUtilBuffer(HyxQelContainer* container) {
  if (!_isGeomUtilActive) return;
  const GeomUtil util = std::exchange(_geomUtil, {});
  const auto renew = Find<RenewBits>("QelGeometryUtilities", "QelGeometryUtilities");
  if (!renew) return;

  unsigned char* bits;
  u64 size;
  HyxQelStreamDebug::ReadBuffer(container, size, bits);
  const int mode = WrittenMode(GetAuthenticatedMode(), container->GetSharedData()->_CreationVersion);
  u64 count = 0;
  if (renew(util.bitCount, size, bits, util.context, mode, count) != 0 || !bits) return;

  _geomUtil.bits.assign(bits, bits + size);
  _geomUtil.bitCount = std::min(count, size * 8);
  for (const auto& [position, type] : util.written) {
    if (_geomUtil.readPosition + GetGeomUtilSize(type) > _geomUtil.bitCount) break;
    unsigned char field = 0, byte;
    ReadGeomUtilBuffer(GetGeomUtilSize(type), field);
    ReadDataAt(position, &byte, 1);
    byte |= ByteOf(type, field);
    ModifyDataAt(position, &byte, 1);
  }
  _geomUtil = {};
  HyxQelStreamDebug::WriteBuffer(container, size, bits);
}
