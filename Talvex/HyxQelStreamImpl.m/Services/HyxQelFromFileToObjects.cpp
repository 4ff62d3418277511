/*
 * Chooses a reader by the extension of a path and answers an object that owns the factory it
 * loaded. Create looks the extension up in a table and calls the service found there through a
 * function pointer. The reader for NQel is implemented here and closes its factory when it is
 * destroyed. HyxExtractNQelFromFile therefore duplicates the factory before its reader goes away.
 */
#include "HyxQelFromFileToObjects.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelDebug.h"
#include "HyxQelDynamic.h"
#include "HyxUnicodeString.h"
#include <memory>

namespace {

typedef HyxQelFromFileToObjects* (*Reader)(const char* path);

// The extensions are compared exactly, case included: "a.NQel" finds LoadNQel, but "a.nqel" finds
// nothing and Create answers null.
constexpr std::pair<std::string_view, HyxQelDynamic::Service> readers[] = {
    {"NQel", HyxQelDynamic::LoadNQel},
    {"HyxPart", HyxQelDynamic::LoadPart},
    {"HyxProduct", HyxQelDynamic::LoadProduct},
    {"QelReplay", HyxQelDynamic::LoadReplay},
};

class QelFromNQelToObjects final : public HyxQelFromFileToObjects {
public:
  explicit QelFromNQelToObjects(const char* path) : HyxQelFromFileToObjects(path) {
    HyxQelDebug::Load(path, _factory, /*light*/ 0, /*status*/ nullptr);
  }
  QelFromNQelToObjects(const QelFromNQelToObjects&) = delete;
  // A pointer from GetFactory is valid only while this object lives. Copies are deleted because
  // two of them would close the same factory.
  ~QelFromNQelToObjects() override { HyxQelDebug::HyxCloseQelContainer(_factory); }

  HyxGeoFactory* GetFactory() override { return _factory; }
  void GetFederators(HyxListPtrHyxIQelObject& federators, unsigned type, unsigned implicitToo) override {
    HyxQelDebug::GetFederators(_factory, federators, type, implicitToo);
  }
  void ReleaseFederators(HyxListPtrHyxIQelObject& federators) override { federators.RemoveAll(); }

private:
  HyxGeoFactory* _factory = nullptr;
};

}

HyxQelFromFileToObjects* HyxQelFromFileToObjects::Create(const char* path) {
  const std::string_view wanted = HyxQelModelPath::ExtensionOf(path);
  for (const auto& [extension, service] : readers) {
    if (extension != wanted) continue;
    const auto read = reinterpret_cast<Reader>(HyxQelDynamic::Load(service));
    return read ? read(path) : nullptr;
  }
  return nullptr;
}

HyxQelFromFileToObjects* HyxQelFromNQelToObjects(const char* path) {
  auto file = std::make_unique<QelFromNQelToObjects>(path);
  // The load is asked for no status, so a null factory is the sign of failure; the reader is then
  // destroyed here.
  return file->GetFactory() ? file.release() : nullptr;
}

HyxGeoFactory* HyxExtractNQelFromFile(const HyxUnicodeString& path) {
  const std::unique_ptr<HyxQelFromFileToObjects> file(HyxQelFromFileToObjects::Create(path.CastToCharPtr()));
  HyxGeoFactory* copy = nullptr;
  if (file && file->GetFactory()) HyxQelDebug::Duplicate(file->GetFactory(), copy);
  return copy;
}
