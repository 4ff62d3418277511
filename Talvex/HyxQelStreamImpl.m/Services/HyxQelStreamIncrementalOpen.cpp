/*
 * Reads a model in steps, choosing objects by their tags. The Create methods pick an
 * implementation by factory or extension. In the one for NQel, Open makes a new factory and Append
 * adds to an existing one; both end in CommonRead, which lets ChooseLoad decide how much the
 * engine reads. A factory given by SetFactory is bound for good, and Open then refuses to make
 * another.
 */
#include "HyxQelStreamIncrementalOpen.h"
#include "HyxGeoFactory.h"
#include "HyxNewFactory.h"
#include "HyxQelContainer.h"
#include "HyxQelDynamic.h"
#include "HyxQelErrorLog.h"
#include "HyxQelExtensionsForPart.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSettings.h"
#include <optional>

namespace {

HyxQelUnserialize ChooseLoad(const HyxRootSharedDataQel& shared, const HyxRawCollHyxULONGPTR& tags) {
  // A single tag 0 stands for the whole model. The list {0} gives Full for a container not loaded
  // yet, Complementary for a partly loaded one and Nothing for a complete one. The list {5, 8}
  // gives Partial, or Unset if _ExtQelGeom is set, and an empty list gives Unset.
  const bool isForAll = tags.Size() == 1 && tags[1] == 0;
  if (!isForAll) return tags.Size() > 0 && !shared._ExtQelGeom ? Partial : Unset;
  if (!shared._Container->HasBeenLoaded()) return Full;
  return shared._Status & HyxRootSharedDataQel::PartlyLoaded ? Complementary : Nothing;
}

}

HyxQelStreamIncrementalOpen* HyxQelStreamIncrementalOpen::Create(HyxGeoFactory* factory) {
  return HyxQelExtensionsForPart::CreateIncrementalOpen(&HyxRequired(factory));
}

HyxQelStreamIncrementalOpen* HyxQelStreamIncrementalOpen::Create(const char* path) {
  typedef HyxQelStreamIncrementalOpen* (*Service)(const char* path);
  const std::string_view extension = HyxQelModelPath::ExtensionOf(path);
  // A path without an extension is an error, while an unknown extension is answered with null
  // below.
  if (extension.empty()) HyxQelnull();
  if (extension == "HyxPart") return HyxQelExtensionsForPart::CreateIncrementalOpen(path);
  const auto open = reinterpret_cast<Service>(HyxQelDynamic::Load(HyxQelDynamic::IncOpenNQel));
  return open && extension == "NQel" ? open(path) : nullptr;
}

HyxQelStreamIncrementalOpen::HyxQelStreamIncrementalOpen(HyxStreamArea*, const char* path) : _path(path) {}

HyxQelStreamIncrementalOpen::HyxQelStreamIncrementalOpen(const HyxQelStreamIncrementalOpen&) = default;
HyxQelStreamIncrementalOpen& HyxQelStreamIncrementalOpen::operator=(const HyxQelStreamIncrementalOpen&) = default;
HyxQelStreamIncrementalOpen::~HyxQelStreamIncrementalOpen() = default;

void HyxQelStreamIncrementalOpen::SetFactory(HyxGeoFactory* factory) {
  // Null and the factory already bound change nothing, which lets the constructors pass null. A
  // different factory is an error once one is bound.
  if (!factory || factory == IsReadFactory()) return;
  if (IsReadFactory()) HyxQelnull();
  _readFactory = HyxShared<HyxGeoFactory>(factory);
}

QelIncrementalOpen::QelIncrementalOpen(HyxStreamArea* area, const char* path, HyxGeoFactory* factory)
    : HyxQelStreamIncrementalOpen(area, path) {
  SetFactory(factory);
}
QelIncrementalOpen::QelIncrementalOpen(HyxGeoFactory* factory, const char* path)
    : QelIncrementalOpen(nullptr, path, factory) {}
QelIncrementalOpen::QelIncrementalOpen(const char* path) : QelIncrementalOpen(nullptr, path, nullptr) {}

void QelIncrementalOpen::Open(HyxGeoFactory*& factory, HyxRawCollHyxULONGPTR& tags) {
  if (IsReadFactory()) HyxQelnull();
  // Null tells CommonRead to make a new factory. It also stays the caller's result if the read
  // fails.
  factory = nullptr;
  CommonRead(&factory, nullptr, tags);
}

void QelIncrementalOpen::Append(HyxGeoFactory* factory, HyxRawCollHyxULONGPTR& tags) {
  if (!factory) HyxQelnull();
  // CommonRead gets the address of the local parameter. As that isn't null, no factory is made and
  // the caller's pointer stays as it is.
  CommonRead(&factory, nullptr, tags);
}

int QelIncrementalOpen::CommonRead(HyxGeoFactory** factory, HyxQelStream* given, HyxRawCollHyxULONGPTR& tags) {
  constexpr double usualUnit = 0.001;
  const bool isNew = !HyxRequired(factory);
  if (!given && !IsFilename()) HyxQelnull();
  // Holds a new factory until the read has succeeded, and stays empty when reading into an
  // existing one.
  std::optional<HyxNewFactory> made;
  HyxGeoFactory* const target = isNew ? made.emplace(usualUnit).Get() : *factory;
  const HyxRootSharedDataQel& shared = HyxRequired(HyxRootSharedDataQel::GetSharedData(target));
  const bool isRead = HyxQelExplicitErrorLoad::Succeeds([&] {
    std::optional<HyxQelStream> own;
    // A given stream is used instead of the file. A stream made here ends with the guarded call,
    // before the factory is handed over.
    HyxQelStream& stream = given ? *given : own.emplace(IsFilename(), HyxQelStreamRead);
    if (HyxSettings::Get().GeomUtil) stream.GetEngine().ActivateGeomUtil();
    stream.GetEngine().Unserialize_QelGeom(stream, ChooseLoad(shared, tags), &shared, /*isLight*/ 0, &tags);
  });
  if (isNew && isRead) *factory = made->Keep();
  return isRead;
}

HyxQelStreamIncrementalOpen* HyxQelIncOpenNQel_Init(const char* path) { return new QelIncrementalOpen(path); }
