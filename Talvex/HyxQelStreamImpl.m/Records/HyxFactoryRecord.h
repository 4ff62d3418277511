#pragma once
#include "HyxQelOutput.h"
#include "HyxQelStreamVersion.h"
#include "HyxSettings.h"

// What the writer and the readers of a factory's record have in common.
namespace HyxFactoryRecord {

constexpr unsigned stampLength = 8;

// How far the geometry of a factory can be trusted, as the factory knows it.
enum AuthenticatedMode : unsigned char { Authentic = 1, FromOldData = 2, Doubtful = 128 };

// The mode as it stands in a record.
inline unsigned char WrittenMode(unsigned char mode, int creationVersion) {
  constexpr unsigned char writtenDoubtful = 4;
  if (mode == Doubtful) return writtenDoubtful;
  if (mode == Authentic && creationVersion < HyxQelStreamVersion::WithCreationVersion) return FromOldData;
  return mode;
}

// Writes a line only under the setting QelDebugInfoTestTrace.
template <class... T> void Trace(const T&... parts) {
  if (HyxSettings::Get().QelDebugInfoTestTrace) (HyxQelOutput::GetOut() << ... << parts) << "\n";
}

}
