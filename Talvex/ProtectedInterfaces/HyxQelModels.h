#pragma once
#include "HyxGuid.h"
#include <iosfwd>

class HyxGeoFactory;
class HyxListPtrHyxQelStream;
class HyxQelOperator;
class HyxQelStream;
class HyxQelVersionDefinition;

// Saves and loads whole models. Programs reach these functions through HyxQelDebug, which explains their parameters. A
// factory that isn't one any more is refused as HyxQelCallerChecks says.
namespace HyxQelModels {

// Makes a factory with equal contents. The copy is null when that fails.
void Duplicate(HyxGeoFactory*, HyxGeoFactory*& copy);

void Save(const HyxGeoFactory*, const char* path, int all, int version);
void Save(const HyxGeoFactory*, std::ostream&, int version);
// Answers E_FAIL for a null factory.
HRESULT Save(const HyxGeoFactory*, HyxQelStream&);
// Writes the next save of a chain (HyxQelStreamQelImpl::Serialize_Incremental), which begins with the first call.
// Answers E_FAIL for a null factory.
HRESULT SaveIncrement(const HyxGeoFactory*, HyxQelStream&, int version);

// Checks what the next call of SaveIncrement would write (HyxRootContainerQel::CheckIncrementalStream). Answers E_FAIL
// for a null factory, and when there is no chain to check. The operator may be null.
HRESULT CheckIncrements(const HyxGeoFactory*, HyxQelOperator*);

// These load into a new factory. When that fails, they answer null and leave the reason in HyxQelExplicitErrorLoad. The
// version that was read goes to `version`, unless that is null or the input can't be opened.

void Load(const char* path, HyxGeoFactory*& loaded, unsigned char isLight, int* status);
HyxGeoFactory* Load(std::istream&, const HyxQelVersionDefinition** version);
HyxGeoFactory* Load(HyxQelStream&, const HyxQelVersionDefinition** version, unsigned char isLight);
// Loads a chain of saves. The version is that of its newest stream.
HyxGeoFactory* LoadIncrements(HyxListPtrHyxQelStream& oldestFirst, const HyxQelVersionDefinition** version);

}
