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

// Who decides how long an object stays in its factory.
enum HyxQelMode {
  // The object is there for others that are defined on it. It goes with the last of them if its own removal was asked
  // for, or if that last one is removed together with its dependencies.
  HyxQelImplicit = 7,
  // The object stays until its user removes it.
  HyxQelExplicit = 8
};

// What HyxIQelObject::GetUseCount counts.
enum HyxQelUseCountType {
  HyxQelInternalReferences = 11   // the references by which other objects and attributes keep it in the model
};

// How far HyxIQelObject::GetLinks goes.
enum HyxQelLinkType {
  HyxQelDirectLinks = 16,   // the objects that it refers to itself
  HyxQelAllLinks = 18       // those and all that they refer to in turn: breadth first, each once
};

// What an application uses an object for.
enum HyxQelUnknown_UsageContext { HyxQelFeatureContext = 1, HyxQelUnknownContext = 3 };

// What every object of a factory has: a tag, a mode, attributes, and links to the objects that it is defined on.
//
// An object belongs to its factory, and ends when it is removed or the factory is closed. A client needs no AddRef to
// use it until then. AddRef keeps only its memory: the object can still be removed, and IsNull then answers 1.
//
// The comments here describe the objects of a factory. Geometry that a client implements itself (HyxCurveImpl.h,
// HyxSurfaceImpl.h) has this interface too, but has no tag and keeps no attributes.
class HyxIQelObject : public HyxIQelUnknown {
  HyxDeclareInterface(HyxIQelObject, HyxIQelUnknown)

  // An operator calls this when it has finished building the object, which then counts as modified. When checks are on,
  // the object is checked first, and `callerName` names the operator in their reports; a severe defect may raise an
  // error. Geometry ignores the two other arguments, and both pointers may be null.
  virtual void Completed(unsigned char, const char* callerName, const HyxTopData*) = 0;
  // Answers 0 when the object is frozen. An attempt to change the definition of a frozen object raises
  // HyxGeoObIntError.
  virtual unsigned char IsModifiable() const = 0;
  // Answers 0 for any type but HyxQelInternalReferences. Calls of AddRef are not counted here.
  virtual unsigned GetUseCount(HyxQelUseCountType) const = 0;
  // Answers the number under which the factory finds the object (HyxGeoFactory::FindObjectFromTag). Tags count from 1
  // in each factory; 0 means that the object has none yet.
  virtual unsigned GetPersistentTag() const = 0;

  // Answers the explicit or the implicit interface of the factory that holds the object, as `mode` asks and whatever
  // the object's own mode. No reference is added. For a removed object, and for a factory itself, it answers null, or
  // raises HyxTalvexInputError::ObjectCannotBeReferredTo when `throwIfNone` is 1.
  virtual HyxGeoFactory* GetContainer(unsigned char throwIfNone, HyxQelMode mode) const = 0;
  // The factory's subscribers hear of an object that becomes explicit as created, and of one that becomes implicit as
  // deleted. A value that is no HyxQelMode is ignored, and a factory never changes its own mode.
  virtual void SetMode(HyxQelMode) = 0;
  virtual int IsExplicit() const = 0;

  // Stores a copy of `size` bytes under a key of the caller's choice, and answers 1. It isn't saved with the model; a
  // HyxQelStreamAttribute is. What is stored under that key already is replaced, unless `keepExisting` is not 0. When
  // `data` is just what GetAttribute answers for the key, nothing changes, and the answer tells whether `size` is the
  // stored size too.
  virtual int PutAttribute(int key, void* data, int size, int keepExisting) = 0;
  // Puts an attribute that was made with new on the object, which holds it from now on (HyxQelAttribute.h). It answers
  // 1, or 0 when this very attribute is there already. An object may carry several attributes of one class. Null raises
  // HyxFatalError.
  virtual int PutAttribute(HyxQelAttribute*) = 0;
  // Answers the bytes stored under the key, which stay the object's, and sets `size` to their number. When there are
  // none, it answers null and sets `size` to 0.
  virtual const void* GetAttribute(int key, int& size) const = 0;
  // Answers the first attribute of that class or of a class derived from it, or null when there is none. The attribute
  // stays the object's. A null `classId` raises HyxFatalError.
  virtual HyxQelAttribute* GetAttribute(const HyxQelAttrId* classId) = 0;
  // Takes the attribute off the object, and deletes it unless something else holds it too. It answers 1, or 0 when the
  // object doesn't carry it. Null raises HyxFatalError.
  virtual int ReleaseAttribute(HyxQelAttribute*) = 0;
  // Appends to `found` the attributes of that class and of classes derived from it, or all when `classId` is null.
  virtual void GetListAttribute(HyxListPtrHyxQelAttribute& found, const HyxQelAttrId* classId) = 0;
  // Steps through all attributes: a null `current` gives the first one, and `next` is null after the last one. A
  // `current` that the object doesn't carry raises HyxFatalError.
  virtual void GetNextAttribute(HyxQelAttribute* current, HyxQelAttribute*& next) = 0;

  // Does what Completed does, on behalf of an operator; null raises HyxFatalError. It doesn't freeze geometry.
  virtual void CompletedFreeze(HyxQelOperator*) = 0;
  // Always answers 0 for geometry.
  virtual unsigned char HasBeenCompletedAsNoMoreModifiable() const = 0;
  // Answers 1 when the object was read from a stream, and 0 when it was created in this session.
  virtual unsigned char HasBeenLoaded() const = 0;

  // Refills `links` with the objects that this one is defined on, always in the same order. No references are added.
  // With HyxQelDirectLinks, `flags` and `names` get one entry for each link; with HyxQelAllLinks they are only emptied.
  // A flag that is not 0 says that the linked object must follow this one, so that a copy of this one can't share it.
  virtual void GetLinks(HyxListPtrHyxIQelObject& links, HyxQelLinkType, HyxRawCollint* flags = nullptr,
                        HyxListValHyxString* names = nullptr) = 0;
  // Checks the object and all that it refers to, writes what is wrong on the standard trace, and answers the number of
  // severe errors. The answer is 0 when checks are off, as they are by default.
  virtual int Check() = 0;
  // Is called by a clone manager, which is the way to copy objects (HyxCloneManager.h). It answers an implicit copy in
  // the manager's factory, on the images that the manager's ComputeImage gives for the objects that this one is defined
  // on. A kind that can't be copied raises HyxTalvexInternalError::UnavailableMethod.
  virtual HyxIQelObject* Clone(HyxCloneManager&) const = 0;
  // Refills the list with the geometries among the objects that GetLinks gives for HyxQelAllLinks.
  virtual void GetAllLinks(HyxListPtrHyxGeometry& geometries) = 0;
  // Is short for SetMode(HyxQelExplicit).
  virtual void SetExplicit() = 0;
  // Deletes the bytes stored under the key, if there are any. It always answers 0.
  virtual int DeleteAttribute(int key) = 0;
  // Releases every attribute, the bytes stored under keys included. Foreign geometry loses its data with them, and
  // can't be evaluated any more.
  virtual void DeleteAllAttribute() = 0;

  // Answers the HyxQelObject behind this interface when it is of that HyxGeometricType, and null otherwise. Here
  // HyxGeometryType stands for any object, geometry or not.
  virtual void* GetImplementQel(unsigned type) const = 0;
  // Answers 0 when the object is alive in an open factory and is of that HyxGeometricType. It answers 1 in every other
  // case, so also for a live object of another type.
  virtual int IsImplementQelRemoved(unsigned type) const = 0;

  // These are AddRef and Release on behalf of a holder, and answer the new count. With `lock` 1 the object also keeps
  // its equations until a release with `unlock` 1; one such release too many raises HyxGeoObIntError. A null holder
  // raises HyxFatalError, and so does a lock on an object that can't be locked, such as a HyxUserGeometry.
  virtual unsigned long HyxAddRefFrom(void* holder, unsigned char lock) = 0;
  virtual unsigned long HyxReleaseFrom(void* holder, unsigned char unlock) = 0;
};
