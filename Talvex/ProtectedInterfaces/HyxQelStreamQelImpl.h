#pragma once
#include "HyxGeoSubFactories.h"
#include "HyxQelObjectHashTable.h"
#include "HyxQelStreamImpl.h"
#include "HyxRawColl.h"
#include <optional>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

class HyxGeoFactory;
class HyxGeometry;
class HyxListPtrHyxQelObject;
class HyxListPtrHyxQelStream;
class HyxQelAttributeDef;
class HyxQelAttributeReader;
class HyxQelChosenObjects;
class HyxQelContainer;
class HyxQelIncrementalStreamGlobalData;
class HyxQelIncrementalStreamLocalData;
class HyxQelLoadAttempt;
class HyxQelOpenRecord;
class HyxQelStreamAttribute;
class HyxQelUnstreamByInjection;
class HyxQelVersionDefinition;
class HyxRootSharedDataQel;
class LimitCompactInfo;

// Which objects a save writes.
enum HyxQelSerializeSelect {
  SerializePersistent,   // the persistent ones, with all that they depend on
  SerializeFederators,   // the given ones, with all that they depend on
  SerializeModified,     // those that have changed since the last save
  SerializeAll           // every object of the factory
};

// The same for those who follow saves.
enum HyxQelWrite {
  WriteAll,
  WritePack,   // all, after a purge of what nothing uses
  WritePersistent,
  WritePartial
};

// How far a save, a load or the closing of a factory has come. Every step that begins has ended or failed later.
enum HyxQelStep { StepBegins, StepHasEnded, StepHasFailed };

// What WriteHeaderVersion and ReadHeaderVersion are called for. A load gives a record up that it couldn't read, or that
// the factory doesn't come from.
enum HyxQelHeaderStep { HeaderOpens, HeaderCloses, HeaderIsGivenUp };

// How a record is read into a factory.
enum HyxQelUnserialize {
  Unset,     // Full, unless light loading is asked for
  Nothing,   // the load returns at once
  Full,      // everything, into an empty factory
  Partial,   // the light objects with all that they depend on, into an empty factory; everything if none are marked
  Complementary,   // the rest, into a factory that holds the light ones
  Incremental,     // a chain of saves that ends with its first one
  Injection        // only Unserialize_Injection does it
};

// The implementation that every HyxQelStream gets unless it is given one: the engine of saves and loads.
//
// The record of a factory holds, in this order:
//   - the header: the version, the stream control, the scale (WriteHeaderVersion)
//   - the stamp and the authenticated mode
//   - the contents, under a checksum: the number of objects, the persistency roots, the tags of light objects, what
//     polyhedral geometries share, the record of the container with that of each object, the attributes
//     (HyxQelContentsWriter)
//
// Loads read what older versions have written, and saves can write it. HyxQelStreamVersion.h lists what each version
// has brought.
class HyxQelStreamQelImpl : public HyxQelStreamImpl {
  HyxDeclareClassPool(HyxQelStreamQelImpl, 15, hyxqelPoolTEMP)

  using HyxQelStreamImpl::HyxQelStreamImpl;
  HyxQelStreamQelImpl* CastToHyxQelStreamQelImpl() override { return this; }

  // Saves. A version of 999 is fatal, except in Serialize_AllContents, where it stands for the current one. A null
  // control stands for the usual one of the version. After an error the stream stores nothing, and the error passes on.
  //
  // Whoever hears of a save may change the model, and save it too. An object that is removed before its turn is left
  // out.

  // Saves the persistent objects of a factory.
  void Serialize_QelGeom(HyxQelStream&, int version, const HyxRootSharedDataQel*, const HyxQelStreamControl* = nullptr);
  // Saves all objects of a factory.
  void Serialize_AllContents(HyxQelStream&, const HyxRootSharedDataQel*, int version,
                             const HyxQelStreamControl* = nullptr);
  // Saves these objects, which must belong to one factory. Of the objects in `light`, which may be null, those that
  // are saved are marked for light loads. With `isPartialAlready` the caller has called SetPartialStream.
  void Serialize_Federators(HyxQelStream&, const HyxListPtrHyxIQelObject&, int version,
                            const HyxListPtrHyxIQelObject* light = nullptr, unsigned char isPartialAlready = 0,
                            const HyxQelStreamControl* = nullptr);
  // Writes these objects as Serialize_Federators does, but not as a save of their factory, which stays as it was.
  void Serialize_Aside(HyxQelStream&, const HyxListPtrHyxIQelObject&, int version);

  // WriteGeometryKb normally gives its objects the record of a factory of their own. These operations change that.

  void CheckTakesGeometry() const override;
  // While writes are differed, the stream gets only the tags of the objects, and the objects are noted here for the
  // caller to save. GetDifferedWrite appends them to the list.
  void SetDifferedWrite(unsigned char on) { _packed.isWriteDiffered = on; }
  unsigned char IsWriteDiffered() const { return _packed.isWriteDiffered; }
  void AddDifferedWrite(const HyxListPtrHyxIQelObject&);
  void GetDifferedWrite(HyxListPtrHyxIQelObject&) const;
  // While reads are differed, the objects are looked up by their tags in that factory, which is loaded already.
  void SetDifferedRead(unsigned char on, HyxGeoFactory*);
  unsigned char IsReadDiffered() const { return _packed.isReadDiffered; }
  HyxGeoFactory* GetDifferedReadFactory() const { return _packed.differedReadFactory; }
  // While packed objects are kept, they are not stored: the stream holds one array of them, without references, and
  // every read gives it back. To keep a second array is fatal. SetPackedObjectsKept forgets the one that is there.
  void SetPackedObjectsKept(unsigned char on);
  unsigned char ArePackedObjectsKept() const { return _packed.isKept; }
  void KeepPackedObjects(const std::vector<void*>& objects);
  const std::vector<void*>* GetKeptPackedObjects() const { return _packed.kept ? &*_packed.kept : nullptr; }
  // Whether the reader of packed objects has to close their factory. Otherwise it belongs to a replay, to a set of
  // recorded data, or to the one who has loaded it.
  bool IsReaderToClosePackedObjects() const;

  // Makes all explicit objects persistent, so that Serialize_QelGeom saves them.
  static void KeepExplicitObjects(HyxQelContainer&);

  // Loads one record into a factory, which is as before after an error. With `isLight`, Unset stands for Partial in an
  // empty factory, and for Complementary in another. A list of tags that holds the one value 0 comes back with the
  // factory's interface, any other with the tags of the light objects.
  void Unserialize_QelGeom(HyxQelStream&, HyxQelUnserialize, const HyxRootSharedDataQel*, unsigned char isLight = 0,
                           HyxRawCollHyxULONGPTR* tags = nullptr);

  // Adds the objects of one record to a factory that may be in use. The factory stays what it is, and after an error it
  // is as it was before. Its unit and sizes must be those of the record; if they are not, HyxGeoObInError is raised.
  //
  // The objects get tags of their own, and the scope a map that leads to them from those in the record. In a strict
  // partial stream they keep their tags; HyxTalvexInternalError::CorruptedContainer is raised when the factory uses one
  // of them. A new factory is loaded as by Unserialize_QelGeom, and its objects keep their tags too, unless the partial
  // stream isn't strict.
  //
  // The datums of the factory stand for those of the record. Attributes of the record's factory are left out.
  void Unserialize_Injection(HyxQelStream&, HyxQelUnstreamByInjection*, const HyxRootSharedDataQel*,
                             HyxRawCollHyxULONGPTR* tags = nullptr, unsigned char = 1);

  // A chain of saves: the first stream holds the whole factory, and each later one, an increment, what has changed
  // since the one before. HyxQelIncrementalStreamGlobalData keeps what has changed. An increment begins with the tags
  // of the objects that have gone; then comes the record of a factory. Its checksum covers those tags too, and goes on
  // from the checksum of the stream before, so that a chain that lacks a stream is refused.

  // Writes the next save of the factory's chain, whose first one is full. A full save of a factory that has a chain
  // begins a new one. A factory that changed while nothing recorded it must be saved in full.
  //
  // Each save has a stream of its own, with room for values of the caller before and behind it. A stream that holds one
  // already raises HyxTalvexInternalError::InvalidMethodCall, and the next save then has all changes. The same error
  // meets whoever hears of such a save and begins another one of the factory.
  //
  // Under the check of increments, the save isn't one of the chain: the next one writes all of its objects again.
  void Serialize_Incremental(HyxQelStream&, const HyxRootSharedDataQel*, int version, bool isFull);
  // Loads a chain into a new factory. Each object is read from the newest stream that has it.
  void Unserialize_Incremental(HyxListPtrHyxQelStream& oldestFirst, const HyxRootSharedDataQel*);
  void WriteIncrementalHeader(HyxQelStream&, const HyxRootSharedDataQel*);
  // Reads the header into the local data, which must exist. `formerChecksum` is that of the stream before.
  void ReadIncrementalHeader(HyxQelStream&, u64 formerChecksum);

  // While an incremental save or load runs on the stream.
  bool IsIncrementalStreamActivated() const { return _isIncremental; }
  void SetIncrementalStreamActivated(bool on) { _isIncremental = on; }
  // Whether the stream belongs to the self-check of increments. It is read and written like any other, but leaves
  // nothing with the factory that is saved.
  bool IsIncrementalCheckActivated() const { return _isIncrementalCheck; }
  void SetIncrementalCheckActivated(bool on) { _isIncrementalCheck = on; }
  // Each of these two is null when there is none.
  HyxQelIncrementalStreamLocalData* GetIncrementalLocalData() const { return _incrementalLocalData.get(); }
  HyxQelIncrementalStreamGlobalData* GetIncrementalStreamGlobalData() const;
  void CreateIncrementalLocalData();   // or keeps what is there
  void DeleteIncrementalLocalData() { _incrementalLocalData.reset(); }
  // The federators of a test of a single operator. Get appends them to the list.
  void SetIncrementalFederatorsList(const HyxListPtrHyxQelObject&);
  void GetIncrementalFederatorsList(HyxListPtrHyxQelObject&) const;
  // For an object whose limits are stored in a form that only a former state of its support explains: calls its
  // SpecificUnstreamLimitsForIncrementalStream with the links of the object's older record. Answers false when there is
  // no older record.
  bool SpecificUnStreamForIncementalStream(HyxQelObject*, LimitCompactInfo&);

  // The header of a factory's record. Each is called twice: when the record begins and when it ends.
  void WriteHeaderVersion(HyxQelStream&, int step, HyxGeoFactory*, u64& position, unsigned short& level, int version,
                          const HyxQelStreamControl*);
  void ReadHeaderVersion(HyxQelStream&, int step, HyxGeoFactory*, u64& end, unsigned short& level,
                         const HyxQelVersionDefinition*&, u64 start);

  // Tells whether the object is among those that a save of the whole factory writes into this stream. Others may save
  // the factory too only while somebody hears of sizes. At all other times, the answer is the object's transaction bit.
  bool IsWriting(HyxQelObject&) const;

  // The record of one object. An object that is removed, or streamed already, gets none.
  void Serialize_Object(HyxQelStream&, HyxQelObject*);
  void WriteHeadAndLinks(HyxQelHeaderObjectStream&, short type, HyxQelObject*, u64& headerPosition);
  void WriteDataEnd(const HyxQelHeaderObjectStream&, short type, HyxQelStream&, HyxQelObject*, u64 headerPosition);
  // Answers a new object of that type, and null if nobody can make one.
  static HyxQelObject* CreateObject(HyxQelContainer*, short type, const HyxQelVersionDefinition*);
  // Creates the object unless it is given, files it, and applies the header. With `isNewTag` it gets a tag of its own.
  void CreateObjectUnStream(HyxQelContainer*, HyxQelObject*&, const HyxQelVersionDefinition*, unsigned char isNewTag,
                            const HyxQelHeaderObjectStream&, int dumpLevel);
  // Creates the object, and notes in the container's table of quick tags where its record stands.
  HyxQelObject* Unserialize_Object(HyxQelStream&, HyxQelContainer*, const HyxQelVersionDefinition*, u64 headerPosition,
                                   unsigned char isNewTag, const HyxQelHeaderObjectStream&);
  // Reads the object's data. Its links are read already. Answers whether the version has a correction for objects of
  // that type, to be made at the end of the load.
  bool UnStreamObject(HyxQelStream&, HyxQelContainer*, short type, HyxQelObject*, HyxListPtrHyxIQelObject& links,
                      const HyxQelVersionDefinition*);
  // Raises HyxTalvexInternalError::CorruptedContainer.
  [[noreturn]] static void CorruptedContainerThrow();

  // Empties the queue of attributes that are to be written. The queue has one entry for each object that carries an
  // attribute, and keeps both.
  void StreamAttributesInit() { _attributes.clear(); }

  // Adds an attribute to the queue, unless it is not persistent. A null argument is fatal.
  void StreamAttributesToDo(HyxIQelUnknown* object, HyxQelAttribute*);
  int NumberOfAttributesToStream() override { return static_cast<int>(_attributes.size()); }

  // The attributes of a factory: their definitions, the objects they belong to, and their data.
  void Serialize_QelAttributes(HyxQelStream&, HyxRootSharedDataQel*, HyxQelContainer*, int version,
                               HyxIQelUnknown* sizeSubscriber);
  // Attributes of foreign geometry are read first, and all others when the geometry is complete.
  void Unserialize_Attributes_Foundation(HyxQelStream&, int version, HyxQelContainer*, HyxIQelUnknown* sizeSubscriber,
                                         HyxRootSharedDataQel*);
  void Unserialize_Attributes_Applied(HyxQelStream&, int version, HyxQelContainer*);
  // What topology saves beside its objects.
  void Serialize_SpecificAttributes(HyxQelStream&, HyxRootSharedDataQel*, HyxQelContainer*, int version,
                                    HyxIQelUnknown* sizeSubscriber);
  void Unserialize_SpecificAttributes(HyxQelStream&, HyxRootSharedDataQel*, HyxQelContainer*, int version,
                                      HyxIQelUnknown* sizeSubscriber);
  // Lets go of all that the sections of attributes have kept. Attributes that no object carries yet are deleted.
  void Clear_AttributesManagement();
  // To be called before the next factory of the same stream.
  void ResetForMultipleFactories() { Clear_AttributesManagement(); }

  // Whether the records of attributes say if they hold a black box, and black boxes have a HyxQelGreyBoxHeader. The
  // variable HyxQelAttributeGreyBox with the value 0 turns it off for the process. With 2, the first call also writes
  // on the trace whether the library HyxQelAttributeGreyBoxes is there.
  static unsigned char IsGreyBox();
  // When new grey boxes are forbidden, attributes get no header of their own. This can't be taken back.
  static unsigned char IsNewGreyBoxForbidden();
  static void SetNewGreyBoxForbidden();

  // Objects that ask for a last correction once the whole model is loaded.
  void RegisterExceptionalRattrap(HyxQelObject*);
  void TryExceptionalRattrap(HyxQelStream&);
  void ResetExceptionalRattrap() { _exceptionalCorrections.reset(); }
  unsigned char WithExceptionalRattrap() const { return _exceptionalCorrections != nullptr; }

  // Two tables note the objects for which topology has data to write. An object that is null or removed is fatal. Each
  // table is null until it gets its first object.
  void ObjectWithLyingOnStream(HyxQelObject*);
  void ObjectWithSharpnessData(HyxQelObject*);
  HyxQelObjectHashTable* GetLyingOnObjects() const { return _lyingOn.get(); }
  HyxQelObjectHashTable* GetSharpnessObjects() const { return _sharpness.get(); }

  // Answers the place where topology may put a table while it loads. The stream deletes that table.
  HyxQelHashTable** GetSharpnessLoadTable() { return &_sharpnessLoadTable; }

  // Limits that an object has read in a light load and needs again when the rest is loaded: two doubles and two
  // integers for a curve, and four doubles for a surface. Nothing is kept for any other object.

  // Is fatal unless a light load runs under the control's flag ClearedForSomeObjects, or the rest of it.
  static void SaveLimitData_Partial(HyxIQelObject*, double* doubles, int* integers);
  // `found` tells whether anything was kept for the object. Otherwise the two arrays stay as they are.
  static void GetLimitData_Complementary(HyxIQelObject*, double* doubles, int* integers, unsigned char& found);

  // What polyhedral geometries share stands in front of all objects, and is written and read by their own library
  // (HyxGeoSubFactories.h). Its two managers serve these geometries while they are written or read. Each is null until
  // it is needed, and without that library.
  HyxGeoPolyObjectsStreamManager* GetGeoPolyObjectsStreamManager() const { return _polyObjectsWriter.get(); }
  HyxGeoPolyObjectsUnstreamManager* GetGeoPolyObjectsUnstreamManager() const { return _polyObjectsReader.get(); }
  // A save calls the first for each polyhedral geometry that it has chosen, and then the second.
  void Select_PolyObjects_Dependencies(HyxQelStream&, HyxGeometry*);
  void Serialize_PolyObjects(HyxQelStream&);
  // Without the library, HyxTalvexInternalError::UnavailableMethod is raised if there is something to read: nobody else
  // knows where it ends.
  void Unserialize_PolyObjects(HyxQelStream&);

  // Whether the data that is written or read may be tidied up, such as limits that end on a knot. In a new stream it
  // may. A save then also purges its factory of implicit objects that nothing uses.
  unsigned char IsCleanAuthorized() const { return _isCleanAuthorized; }
  void SetCleanAuthorization(unsigned char on) { _isCleanAuthorized = on; }

  // Objects of some types carry a few bits for the library of geometry utilities, each in one byte of its data. Nothing
  // is done with them until ActivateGeomUtil is called. A load then has that library check them, and without it the
  // factory gets the authenticated mode 128. A save has the library renew them.
  void ActivateGeomUtil() { _isGeomUtilActive = true; }
  unsigned char IsGeomUtilActivated() const { return _isGeomUtilActive; }
  // How many bits an object of that type has; 0 for most.
  unsigned GetGeomUtilSize(short type) const;
  // To be called by the object, when it has read that byte, and when it is about to write it.
  void RegisterGeomUtil(short type, unsigned char byte, unsigned tag);
  void RegisterGeomUtil(short type);
  // A load calls the first for each object that it makes, the second when it has made all, and the third at its end.
  void MappingBufferIndexWithTag(short type, unsigned tag);
  void AllocateGeomUtilBuffer();
  void FinalizeGeomUtilBuffer(HyxQelContainer*);
  // A light load leaves its bits with the container instead. That of the rest takes them back, once it has called
  // AllocateGeomUtilBuffer.
  void KeepGeomUtilBuffer(HyxQelContainer*);
  void ResumeGeomUtilBuffer(HyxQelContainer*);
  // Puts the renewed bits into the objects that are written.
  void InitializeGeomUtilBuffer(HyxQelContainer*);
  // These two add bits at a place, and take the next ones. The lowest bit comes first.
  void WriteGeomUtilBuffer(u64 position, unsigned count, unsigned char bits);
  void ReadGeomUtilBuffer(unsigned count, unsigned char& bits);

  // Warns the test harness that a lookup by tag has had to walk through all objects.
  static void Slow_FindObjectFromTag();

  // Tells those who follow saves. At the beginning it gives the subscriber who is to hear of the rest, if there is one.
  void Serialize_Debug(HyxQelStream&, HyxQelStep, HyxQelContainer*, const HyxQelVersionDefinition*, HyxQelWrite,
                       HyxIQelUnknown*& factoryLifeSubscriber);

protected:
  ~HyxQelStreamQelImpl() override;

private:
  friend class HyxQelAttributeReader;
  friend class HyxQelContentsReader;
  friend class HyxQelContentsWriter;
  friend class HyxQelIncrementalLoad;
  class AttributeWriter;   // HyxQelStreamQelImpl_SaveAttributes.cpp
  // Unlike HyxKept, a Kept needs no definition of the class here.
  struct Releaser {
    void operator()(HyxQelStreamAttribute*) const;
    void operator()(HyxQelObject*) const;
  };
  template <class T> using Kept = std::unique_ptr<T, Releaser>;
  struct QueuedAttribute {
    Kept<HyxQelStreamAttribute> attribute;
    const HyxQelAttributeDef* definition;
    Kept<HyxQelObject> object;
  };

  // The version at the head of a header (HyxQelStreamQelImpl_Header.cpp).
  void WriteVersion(std::string& label, int version, const HyxQelStreamControl*);
  const HyxQelVersionDefinition& ReadVersion(HyxGeoFactory*);

  // Lets go of the tables that topology needs while a model is written or read. The table of the objects that lie on
  // others stays unless `withLyingOn` is 1, and with `keepTables` only that of the factory goes.
  void CleanTemporary(HyxQelContainer*, short withLyingOn, short keepTables);

  // The steps of Unserialize_QelGeom, with what it was asked for.
  struct LoadOptions {
    HyxQelUnserialize how;
    bool isLight;
    HyxRawCollHyxULONGPTR* tags;
    const HyxRootSharedDataQel* exact = nullptr;   // of a factory with the same model, which is to be converted
  };
  void LoadConverted(HyxQelStream&, HyxRootSharedDataQel&, const LoadOptions&);
  void LoadRecord(HyxQelStream&, HyxRootSharedDataQel&, const LoadOptions&);
  void ReadRecord(HyxQelStream&, HyxRootSharedDataQel&, const LoadOptions&);
  void Unserialize_Contents(HyxQelStream&, HyxRootSharedDataQel&, const LoadOptions&, const HyxQelOpenRecord&,
                            HyxQelLoadAttempt&);

  HyxQelChosenObjects* _heardObjects = nullptr;   // those of a save while somebody hears of their sizes
  std::vector<QueuedAttribute> _attributes;
  // Lives between the two steps of a load. It isn't shared, but a shared pointer needs no definition of the class here.
  std::shared_ptr<HyxQelAttributeReader> _attributeReader;
  std::unordered_set<std::string> _plainAttributeClasses;   // read without the control's flags for retries
  std::unique_ptr<HyxQelObjectHashTable> _lyingOn, _sharpness, _exceptionalCorrections;
  HyxQelHashTable* _sharpnessLoadTable = nullptr;
  HyxKept<HyxGeoPolyObjectsStreamManager> _polyObjectsWriter;
  HyxKept<HyxGeoPolyObjectsUnstreamManager> _polyObjectsReader;
  struct PackedObjects {
    bool isWriteDiffered = false, isReadDiffered = false, isKept = false;
    HyxListPtrHyxIQelObject differedWrites;
    HyxGeoFactory* differedReadFactory = nullptr;
    std::optional<std::vector<void*>> kept;
  } _packed;
  unsigned char _isCleanAuthorized = 1;
  bool _holdsSaveOfChain = false;   // or the rest of one that has failed
  bool _isIncremental = false, _isIncrementalCheck = false;
  std::shared_ptr<HyxQelIncrementalStreamLocalData> _incrementalLocalData;   // as _attributeReader
  struct GeomUtil {
    std::vector<unsigned char> bits;
    u64 bitCount = 0, readPosition = 0, context = 0;
    std::unordered_map<unsigned, u64> places;     // of the first bit, by tag
    std::vector<std::pair<u64, short>> written;   // where the bytes stand, with the types
  } _geomUtil;
  bool _isGeomUtilActive = false;
};
