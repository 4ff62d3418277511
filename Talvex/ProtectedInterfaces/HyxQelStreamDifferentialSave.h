#pragma once
#include "HyxQelClassPool.h"
#include "HyxQelModelPath.h"

class HyxGeoFactory;
class HyxStreamArea;

// Saves a factory where its model comes from. It belongs to its caller, who deletes it.
class HyxQelStreamDifferentialSave {
public:
  // Answers one for a file whose extension is "NQel", and null for any other.
  static HyxQelStreamDifferentialSave* Create(HyxGeoFactory*, const char* path);
  // Answers one for a part document, and null without an area or without a library of part documents.
  static HyxQelStreamDifferentialSave* Create(HyxGeoFactory*, HyxStreamArea*);

  virtual ~HyxQelStreamDifferentialSave() = default;
  virtual void Save() = 0;

  HyxGeoFactory* Factory() const { return _factory; }
  // Answers the path, with backslashes; null without one.
  const char* IsFilename() const { return _path.Get(); }
  // Answers null unless a derived class has set it.
  HyxStreamArea* IsStreamArea() const { return _streamArea; }

protected:
  HyxQelStreamDifferentialSave(HyxGeoFactory* factory, const char* path) : _factory(factory), _path(path) {}

  HyxStreamArea* _streamArea = nullptr;   // not owned

private:
  HyxGeoFactory* _factory;   // no reference is held on it
  HyxQelModelPath _path;
};

// Writes the whole model into the file, with all that is explicit, and raises what goes wrong. The old file then stays.
class QelDifferentialSave : public HyxQelStreamDifferentialSave {
  HyxDeclareClassPool(QelDifferentialSave, 5, hyxqelPoolTEMP)

  QelDifferentialSave(HyxGeoFactory* factory, const char* path) : HyxQelStreamDifferentialSave(factory, path) {}
  void Save() override;
};

// The service HyxQelDynamic::DiffSaveNQel, which this library declares when it is loaded.
extern "C" HyxQelStreamDifferentialSave* HyxQelDiffSaveNQel_Init(HyxGeoFactory*, const char* path);
