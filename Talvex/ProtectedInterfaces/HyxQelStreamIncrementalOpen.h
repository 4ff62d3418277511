#pragma once
#include "HyxKept.h"
#include "HyxQelClassPool.h"
#include "HyxQelModelPath.h"
#include "HyxRawColl.h"

class HyxGeoFactory;
class HyxQelStream;
class HyxStreamArea;

// Reads the file of a model, into a new factory or into one that holds a part of it already. It belongs to its caller,
// who deletes it.
//
// The list of tags tells what is wanted. One that holds the value 0 alone asks for all that the factory lacks, and
// comes back with the factory's interface. With any other, the light objects are read if the list has tags, and all if
// it has none; the tags themselves don't matter. It comes back with those of the light objects.
class HyxQelStreamIncrementalOpen {
public:
  // Answers one for the document that the factory belongs to, and null if there is no library of part documents. A null
  // factory is fatal.
  static HyxQelStreamIncrementalOpen* Create(HyxGeoFactory*);
  // Answers one for a file whose extension is "NQel", or "HyxPart" if there is a library of part documents. The answer
  // is null for any other extension. A path without one is fatal.
  static HyxQelStreamIncrementalOpen* Create(const char* path);

  virtual ~HyxQelStreamIncrementalOpen();
  // Makes the factory. It is null when the file can't be read.
  virtual void Open(HyxGeoFactory*& factory, HyxRawCollHyxULONGPTR& tags) = 0;
  virtual void Append(HyxGeoFactory* factory, HyxRawCollHyxULONGPTR& tags) = 0;

  // Answers the path, with backslashes; null without one.
  const char* IsFilename() const { return _path.Get(); }
  // Both answer null unless a derived class has set them.
  HyxStreamArea* IsStreamArea() const { return _streamArea; }
  HyxGeoFactory* IsReadFactory() const { return _readFactory.Get(); }

protected:
  HyxQelStreamIncrementalOpen(HyxStreamArea*, const char* path);
  HyxQelStreamIncrementalOpen(const HyxQelStreamIncrementalOpen&);
  HyxQelStreamIncrementalOpen& operator=(const HyxQelStreamIncrementalOpen&);
  // Holds a reference on the factory. A null one changes nothing, and a second one is fatal.
  void SetFactory(HyxGeoFactory*);

  HyxStreamArea* _streamArea = nullptr;   // not owned

private:
  HyxQelModelPath _path;
  HyxShared<HyxGeoFactory> _readFactory;
};

// Reads the files that this library saves. Errors go no further: they leave their text in HyxQelExplicitErrorLoad.
class QelIncrementalOpen : public HyxQelStreamIncrementalOpen {
  HyxDeclareClassPool(QelIncrementalOpen, 5, hyxqelPoolTEMP)

  explicit QelIncrementalOpen(const char* path);
  // For Append only: Open is then fatal.
  QelIncrementalOpen(HyxGeoFactory*, const char* path);

  void Open(HyxGeoFactory*& factory, HyxRawCollHyxULONGPTR& tags) override;
  void Append(HyxGeoFactory* factory, HyxRawCollHyxULONGPTR& tags) override;

protected:
  QelIncrementalOpen(HyxStreamArea*, const char* path, HyxGeoFactory*);
  // Makes a factory if `factory` points to null. Without a stream it reads the file. Answers 1 when all has been read.
  int CommonRead(HyxGeoFactory** factory, HyxQelStream*, HyxRawCollHyxULONGPTR& tags);
};

// The service HyxQelDynamic::IncOpenNQel, which this library declares when it is loaded.
extern "C" HyxQelStreamIncrementalOpen* HyxQelIncOpenNQel_Init(const char* path);
