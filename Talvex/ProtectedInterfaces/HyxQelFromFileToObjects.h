#pragma once
#include "HyxQelModelPath.h"
#include "HyxQelVirtual.h"

class HyxGeoFactory;
class HyxListPtrHyxIQelObject;
class HyxUnicodeString;

// The model of a file, opened by the name of that file alone:
//
//   const std::unique_ptr<HyxQelFromFileToObjects> file(HyxQelFromFileToObjects::Create("Part.NQel"));
//   if (file) Use(file->GetFactory());
class HyxQelFromFileToObjects : public HyxQelVirtual {
public:
  // Reads the file. Its extension tells how: "NQel" is what this library saves, and "HyxPart", "HyxProduct" and
  // "QelReplay" are left to those who declare LoadPart, LoadProduct and LoadReplay (HyxQelDynamic.h). The answer is
  // null for any other file, without such a service, and when the file can't be read. The caller deletes it.
  static HyxQelFromFileToObjects* Create(const char* path);

  // Answers the factory, which closes with this object.
  virtual HyxGeoFactory* GetFactory() = 0;
  // Appends the objects that no other refers to (HyxQelDebug::GetFederators).
  virtual void GetFederators(HyxListPtrHyxIQelObject& federators, unsigned type, unsigned implicitToo) = 0;
  // Empties a list that GetFederators has filled.
  virtual void ReleaseFederators(HyxListPtrHyxIQelObject& federators) = 0;

  // Answers the path with backslashes, and null without one.
  const char* Filename() const { return _path.Get(); }

protected:
  explicit HyxQelFromFileToObjects(const char* path) : _path(path) {}

private:
  HyxQelModelPath _path;
};

// The service HyxQelDynamic::LoadNQel, which this library declares when it is loaded.
extern "C" HyxQelFromFileToObjects* HyxQelFromNQelToObjects(const char* path);

// Answers a factory of the caller's own with the model of any file that HyxQelFromFileToObjects::Create reads, and null
// when it reads none.
extern "C" HyxGeoFactory* HyxExtractNQelFromFile(const HyxUnicodeString& path);
