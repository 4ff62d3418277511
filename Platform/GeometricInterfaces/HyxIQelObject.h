#pragma once
#include "HyxIQelUnknown.h"
#include "HyxRawColl.h"

class HyxCloneManager;
class HyxListPtrHyxGeometry;
class HyxListPtrHyxIQelObject;
class HyxListPtrHyxQelAttribute;
class HyxQelAttrId;
class HyxQelAttribute;
class HyxQelOperator;
class HyxTopData;
inline constexpr GUID IID_HyxIQelObject = HyxNameToGuid("HyxIQelObject");

enum HyxQelMode {
  HyxQelImplicit = 7,   // goes with its last internal reference
  HyxQelExplicit = 8    // stays until its user removes it
};
enum HyxQelUseCountType {
  HyxQelInternalReferences = 11   // held by other objects; other kinds are the object class's own, 0 by default
};
enum HyxQelLinkType {
  HyxQelDirectLinks = 16,
  HyxQelAllLinks = 18   // breadth first through the direct links, each object once
};
enum HyxQelUnknown_UsageContext { HyxQelFeatureContext = 1, HyxQelUnknownContext = 3 };

// What every object of a factory answers.
class HyxIQelObject : public HyxIQelUnknown {
  HyxDeclareInterface(HyxIQelObject, HyxIQelUnknown)

  // end of construction; the data may be null
  virtual void Completed(unsigned char, const char* callerName, const HyxTopData*) = 0;
  virtual unsigned char IsModifiable() const = 0;   // 0 = frozen
  virtual unsigned GetUseCount(HyxQelUseCountType) const = 0;
  virtual unsigned GetPersistentTag() const = 0;   // 0 = none yet

  // The interface of that mode of the factory that holds the object, be the object explicit or not; no reference added.
  // Without factory or for a removed object null, or input error 0x20015 when throwIfNone is 1.
  virtual HyxGeoFactory* GetContainer(unsigned char throwIfNone, HyxQelMode) const = 0;
  virtual void SetMode(HyxQelMode) = 0;   // any other value: nothing
  virtual int IsExplicit() const = 0;

  virtual int PutAttribute(int key, void* data, int size, int keepExisting) = 0;   // copies size bytes; 1 = stored
  virtual int PutAttribute(HyxQelAttribute*) = 0;                                  // 1 added, 0 already there
  virtual const void* GetAttribute(int key, int& size) const = 0;   // the stored copy; null and size 0 without one
  virtual HyxQelAttribute* GetAttribute(const HyxQelAttrId*) = 0;
  virtual int ReleaseAttribute(HyxQelAttribute*) = 0;                                    // 1 released, 0 not found
  virtual void GetListAttribute(HyxListPtrHyxQelAttribute&, const HyxQelAttrId*) = 0;    // appends; null id = all
  virtual void GetNextAttribute(HyxQelAttribute* current, HyxQelAttribute*& next) = 0;   // null starts, null ends
  virtual void CompletedFreeze(HyxQelOperator*) = 0;
  virtual unsigned char HasBeenCompletedAsNoMoreModifiable() const = 0;
  virtual unsigned char HasBeenLoaded() const = 0;   // read from a stream

  // Refills what it is given, in a stable order. A flag that isn't 0: the link must follow the object, so it can't be
  // shared when the object is copied.
  virtual void GetLinks(HyxListPtrHyxIQelObject&, HyxQelLinkType, HyxRawCollint* flags = nullptr,
                        HyxListValHyxString* names = nullptr) = 0;
  virtual int Check() = 0;   // 0 = fine
  // a copy in the manager's factory; asks the manager's ComputeImage for each link
  virtual HyxIQelObject* Clone(HyxCloneManager&) const = 0;
  virtual void GetAllLinks(HyxListPtrHyxGeometry&) = 0;   // refilled with the geometries among HyxQelAllLinks
  virtual void SetExplicit() = 0;
  virtual int DeleteAttribute(int key) = 0;   // 0
  virtual void DeleteAllAttribute() = 0;

  // The object behind when kind is 1 or a type code that it answers to, else null; whether that is removed, closed or
  // without container.
  virtual void* GetImplementQel(unsigned kind) const = 0;
  virtual int IsImplementQelRemoved(unsigned kind) const = 0;

  // AddRef and Release for that holder; with 1 the equations are kept for it too. A null holder is fatal.
  virtual unsigned long HyxAddRefFrom(void* holder, unsigned char lock) = 0;
  virtual unsigned long HyxReleaseFrom(void* holder, unsigned char unlock) = 0;
};
