/*
 * Fills the output factory from the input in stages. SelectObjects sorts the contents into bodies
 * to convert and objects to clone, ConvertBodies runs the converter, and the clone manager runs
 * after it because bodies with infinite geometry may still be added to its work. Only then can
 * ImageOf find a counterpart for each object, and the map of these pairs is what SynchronizeTags
 * works from.
 */
#include "HyxQelYboExactToPolyManager.h"
#include "HyxCloneManager.h"
#include "HyxQelContainer.h"
#include "HyxQelDebug.h"
#include "HyxQelHashTable.h"
#include "HyxQelMorvaneBridge.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"
#include "HyxSettings.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxTalvexError.h"
#include <unordered_set>

namespace {

constexpr int anyType = 0, implicitToo = 1;

// The value of the setting, which is 1 for an empty one, chooses how bodies are converted.
constexpr int withOption = 1;
// Text that isn't a number gives 0 through atoi, which leaves the option off, as any number but 1
// does.
int GetMode() {
  const char* const value = HyxSettings::Get().QelDebugConvertToPoly;
  return value && *value ? std::atoi(value) : withOption;
}

[[noreturn]] void RaiseFailure(const HyxUnicodeString& reason) {
  HyxTalvexInternalError::Raise({HyxQelYboExactToPolyManager::ConversionFailed, "GeoObIntPolyConversion"}, reason);
}

}

HyxQelYboExactToPolyManager::HyxQelYboExactToPolyManager(HyxGeoFactory* input, HyxGeoFactory* output)
    : _InputFactory(&HyxRequired(input)), _OutputFactory(&HyxRequired(output)) {}
HyxQelYboExactToPolyManager::~HyxQelYboExactToPolyManager() = default;

void HyxQelYboExactToPolyManager::ConvertToPoly() {
  HyxMapVoidToVoid* contents = nullptr;
  HyxQelDebug::GetContents(_InputFactory, contents);
  // From here the map belongs to this object, and the later steps walk through it by index.
  _contents.reset(&HyxRequired(contents));
  SelectObjects();
  if (_bodies.Size() > 0) ConvertBodies();
  if (_copies) _copies->Run();

  HyxMapVoidToVoid images(_contents->Size());
  for (int i = 0; i < _contents->Size(); ++i) {
    auto* const object = static_cast<HyxIQelObject*>(_contents->Get(i));
    // An object without a counterpart is entered with a null image.
    images.Insert(object, ImageOf(object));
  }
  HyxQelDebug::SynchronizeTags(_OutputFactory, &images);
}

void HyxQelYboExactToPolyManager::SelectObjects() {
  HyxListPtrHyxIQelObject federators;
  HyxQelDebug::GetFederators(_InputFactory, federators, anyType, implicitToo);
  bool hasOthers = false;
  for (HyxIQelObject* object : federators) {
    // Such objects are left to the last loop, which copies them unless they are parts of a body.
    if (HyxQelDebug::IsToBeCloned(object)) continue;
    if (object->IsATypeOf(HyxTopologyType)) {
      _bodies.Append(object);
    } else {
      HyxQelOutput::GetOut() << "Found no topological Object as federator\n";
      hasOthers = true;
    }
  }
  // Starts with the federators chosen above. A body among them makes insert answer false below and
  // isn't appended a second time.
  std::unordered_set<const void*> met(_bodies.begin(), _bodies.end());
  for (int i = 0; i < _contents->Size(); ++i) {
    auto* const object = static_cast<HyxIQelObject*>(_contents->Get(i));
    if (object->IsATypeOf(HyxBodyType) && met.insert(object).second) _bodies.Append(object);
  }
  if (hasOthers && _bodies.Size() == 0) HyxQelOutput::GetOut() << "Only no topological Object as federator\n";

  HyxListPtrHyxIQelObject parts;
  // What the bodies depend on is converted along with them. A curve to be cloned is thus copied if
  // it stands alone, but not if it belongs to a body.
  HyxQelDebug::GetAllDependancies(_bodies, parts);
  met.insert(parts.begin(), parts.end());
  for (int i = 0; i < _contents->Size(); ++i) {
    auto* const object = static_cast<HyxIQelObject*>(_contents->Get(i));
    if (HyxQelDebug::IsToBeCloned(object) && !met.contains(object)) Copy(object);
  }
}

void HyxQelYboExactToPolyManager::ConvertBodies() {
  const HyxKept<HyxSoftwareConfiguration> configuration(HyxCreateSoftwareConfiguration(HyxNewestRules));
  _PolyConverter.reset(HyxQelConvertMultiBodyToPoly::Create(_OutputFactory, configuration.get()));
  if (!_PolyConverter) RaiseFailure("The library HyxGMPolyOperators, which does that, is missing.");
  if (GetMode() == withOption) _PolyConverter->SetOption(1);
  _PolyConverter->SetInput(_bodies);
  // An error of the converter is turned into ConversionFailed and keeps its message, so callers
  // have one key to look for.
  if (const HyxKept<HyxError> error{HyxErrorRaisedBy([&] { _PolyConverter->Run(); })})
    RaiseFailure(error->GetNLSMessage());
  // These bodies are cloned as well. ImageOf prefers the converted form and turns to the clone if
  // the converter has none.
  for (HyxIQelObject* body : _bodies)
    if (body->IsATypeOf(HyxBodyType) && HyxQelMorvaneBridge::BodyHasInfiniteGeometry(body)) Copy(body);
}

void HyxQelYboExactToPolyManager::Copy(HyxIQelObject* object) {
  if (!_copies) _copies = std::make_unique<HyxCloneManager>(_OutputFactory, HyxCloneAll, nullptr);
  _copies->Add(object);
}

HyxIQelObject* HyxQelYboExactToPolyManager::ImageOf(HyxIQelObject* object) {
  // These objects are neither converted nor cloned: each call creates a new one in the output, so
  // this may be called only once for each object.
  if (object->IsATypeOf(HyxNonGeometryType)) {
    HyxQelObject* const copy = object->IsQelKb()->CreateOfSameType(_OutputFactory);
    return copy ? static_cast<HyxIQelObject*>(copy->GetInterface()) : nullptr;
  }
  HyxIQelObject* const converted = _PolyConverter ? _PolyConverter->GetImage(object) : nullptr;
  return converted || !_copies ? converted : _copies->ReadImage(object);
}
