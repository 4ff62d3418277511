#pragma once
#include "HyxBridge.h"
#include "HyxQelFactoryStatus.h"
#include "HyxRawColl.h"

class HyxBaseUnknown;
class HyxExtQelGeom;
class HyxGeoFactory;
class HyxGeoTemporary;
class HyxGeometry;
class HyxNotification;
class HyxOGMCoreSet;
class HyxQelStreamDifferentialSave;
class HyxQelStreamIncrementalOpen;
class HyxQelVersionDefinition;
class HyxSoftwareConfiguration;
class HyxStreamArea;
struct HyxMathTransformation;
struct HyxOGMCoreObjective;

// What the library of part documents does for this one. HyxBridge.h tells how to read a row. No such library comes with
// this one. Unless the program has one, every operation does nothing and answers E_FAIL or null.
// clang-format off
#define HYX_PART_SERVICES(operation)                                                                                   \
  /* Puts a geometry, as the transformation shows it, into `created`. */                                               \
  operation(HRESULT,                       Create,                                                                     \
                                           (HyxSoftwareConfiguration*, HyxBaseUnknown* context, HyxGeometry*,          \
                                            const HyxMathTransformation&, HyxGeoTemporary*& created,                   \
                                            unsigned char option), E_FAIL)                                             \
  /* The caller deletes the answer. */                                                                                 \
  operation(HyxQelStreamDifferentialSave*, CreateDifferentialSave, (HyxGeoFactory*, HyxStreamArea*))                   \
  /* The caller deletes the answer. */                                                                                 \
  operation(HyxQelStreamIncrementalOpen*,  CreateIncrementalOpen, (HyxGeoFactory*))                                    \
  /* The caller deletes the answer. */                                                                                 \
  operation(HyxQelStreamIncrementalOpen*,  CreateIncrementalOpen, (const char* path))                                  \
  /* Told when the rest of a partly loaded factory has been loaded. */                                                 \
  operation(void,                          DualLoadingJustOccured, (HyxGeoFactory*))                                   \
  /* Told when a factory is complete. */                                                                               \
  operation(void,                          FullLoadingJustOccured, (HyxGeoFactory*))                                   \
  operation(void,                          ForceFullLoading, (HyxGeoFactory*, unsigned char&))                         \
  /* Serves for a factory that belongs to a part document. See HyxOGMCoreIContent. */                                  \
  operation(HRESULT,                       GetMainstreamChangeSetStamp,                                                \
                                           (HyxExtQelGeom*, unsigned long long& stamp), E_FAIL)                        \
  /* Serves for a factory that belongs to a part document. See HyxOGMCoreIContent. */                                  \
  operation(HRESULT,                       GetFederators,                                                              \
                                           (HyxExtQelGeom*, HyxOGMCoreSet*& federators, HyxOGMCoreObjective*,          \
                                            HyxOGMCoreSet* start), E_FAIL)                                             \
  /* Gives an empty text if the factory belongs to no document. */                                                     \
  operation(void,                          GetDocumentName, (HyxGeoFactory*, HyxUnicodeString& name), second = {})     \
  /* Gives an empty text if the factory belongs to no document. */                                                     \
  operation(void,                          GetDocumentLastStreamVersion,                                               \
                                           (HyxGeoFactory*, HyxUnicodeString& version), second = {})                   \
  operation(HyxQelVersionDefinition*,      GetHyxBackQelVersionDef, (int&))                                            \
  /* Answers the document that a notification is about. */                                                             \
  operation(HyxBaseUnknown*,               ParseDocumentNotification, (HyxNotification*))
// clang-format on

// The bridge to the library of part documents (HyxQelDynamic::ExtHyxPart), and what that library asks of this one about
// the factories of documents.
class HyxQelExtensionsForPart {
public:
  HYX_PART_SERVICES(HYX_BRIDGE_FORWARDER)

  // The load status of a factory. A factory that is null or closed is fatal for these four.

  static HyxQelLoadStatus GetQelContainerLoadStatus(HyxGeoFactory*);
  // Answers 1 unless the factory is partly loaded. So it answers 1 for one that was created, too.
  static unsigned char IsFullLoaded(HyxGeoFactory*);
  // Does nothing if IsFullLoaded answers 1. Otherwise it raises HyxTalvexInternalError, as the rest of a factory is no
  // longer loaded on demand.
  static void MakeSureFullLoad(HyxGeoFactory*);
  // Notes how much of the factory is to be loaded (HyxQelContainer::SetHowToLoadMode). It is fatal once the factory has
  // been loaded, and for HyxQelNotLoaded.
  static void SetQelContainerToLoadStatus(HyxGeoFactory*, HyxQelLoadStatus);

  // The name of the event that tells of a dual loading.
  static const char* GetDualLoadingJustOccuredCode() { return "QelDualLoadingJustOccured"; }

  // What IfWePurgeNonPersistent counts, as places in its `counters`.
  enum PurgeCounter {
    PurgeFound,         // how many persistent objects more there are than the factory must keep; may be below 0
    PurgeRemoved,       // how many persistent objects have gone
    PurgeMemoryGrowth   // by how many bytes the process has grown meanwhile
  };
  // Removes the objects that nothing reaches any more, as the factory's HyxOGMCoreIContent tells. If that names no
  // objects at all, everything stays. An object that others still refer to becomes implicit, and goes with the last of
  // them. `names` becomes a list of those that have gone by themselves. It answers how many persistent objects have
  // gone. A null or closed factory is fatal.
  static int IfWePurgeNonPersistent(HyxGeoFactory*, unsigned char wideClosure, HyxListValHyxUnicodeString& names,
                                    long long (&counters)[3]);
  // Purges the factories of all documents that have changed since their last purge. It does so at the end of an
  // operation on features only: when `event` is -1 and `domain` is "Feat". If it finds anything, it adds a row to the
  // table Model/HyxIfWePurgeNonPersistent.csv in the log folder of the test harness.
  static void HyxIfWePurgeNonPersistent(int event, const char* operation, const char* domain);

protected:
  // The service installs itself when it is made, in place of any earlier one.
  HyxQelExtensionsForPart();
  virtual ~HyxQelExtensionsForPart();
  HYX_PART_SERVICES(HYX_BRIDGE_VIRTUAL)

private:
  static HyxQelExtensionsForPart* GetQelImplement() { return _Gateway.Get(); }
  static HyxBridge<HyxQelExtensionsForPart> _Gateway;
};

// The same as HyxQelExtensionsForPart::HyxIfWePurgeNonPersistent, for those who look it up by name.
extern "C" void HyxIfWePurgeNonPersistent(int event, const char* operation, const char* domain);
