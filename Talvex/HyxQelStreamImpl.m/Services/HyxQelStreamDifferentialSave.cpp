/*
 * Creates the object that performs a differential save, either for a path with the extension NQel
 * or for a stream area. The one for NQel writes the whole model to its path through
 * HyxQelDebug::Save.
 */
#include "HyxQelStreamDifferentialSave.h"
#include "HyxQelDebug.h"
#include "HyxQelDynamic.h"
#include "HyxQelExtensionsForPart.h"

HyxQelStreamDifferentialSave* HyxQelStreamDifferentialSave::Create(HyxGeoFactory* factory, const char* path) {
  typedef HyxQelStreamDifferentialSave* (*Service)(HyxGeoFactory*, const char* path);
  // Tested before the service is loaded, so that another extension answers null without loading
  // it.
  if (HyxQelModelPath::ExtensionOf(path) != "NQel") return nullptr;
  const auto create = reinterpret_cast<Service>(HyxQelDynamic::Load(HyxQelDynamic::DiffSaveNQel));
  return create ? create(factory, path) : nullptr;
}

HyxQelStreamDifferentialSave* HyxQelStreamDifferentialSave::Create(HyxGeoFactory* factory, HyxStreamArea* area) {
  return area ? HyxQelExtensionsForPart::CreateDifferentialSave(factory, area) : nullptr;
}

void QelDifferentialSave::Save() { HyxQelDebug::Save(Factory(), IsFilename(), /*all*/ 1, HyxQelDebug::DefaultVersion); }

HyxQelStreamDifferentialSave* HyxQelDiffSaveNQel_Init(HyxGeoFactory* factory, const char* path) {
  return new QelDifferentialSave(factory, path);
}
