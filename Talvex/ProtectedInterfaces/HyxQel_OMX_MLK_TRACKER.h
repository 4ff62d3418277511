#pragma once
#include "HyxBridge.h"

class HyxBaseUnknown;
class HyxMetaClass;

// What a debugging library does that looks for objects which are never released. `count` is the number of references
// that the object has before the call.
class HyxQel_OMX_MLK_TRACKER_Internal {
public:
  virtual ~HyxQel_OMX_MLK_TRACKER_Internal();
  virtual void Create(const HyxBaseUnknown*, HyxMetaClass*, const char* framework) = 0;
  virtual void AddRef(const HyxBaseUnknown*, long count) = 0;
  virtual void Release(const HyxBaseUnknown*, long count) = 0;
  virtual void Destroy(const HyxBaseUnknown*) = 0;

protected:
  // A tracker installs itself when it is made. It is deleted when the process ends.
  HyxQel_OMX_MLK_TRACKER_Internal();
};

// The bridge to that library (HyxQelDynamic::DebugFmiLeaks). It is looked for when the first object is made, and only
// while debugging is available. Without it, nothing is tracked.
class HyxQel_OMX_MLK_TRACKER {
public:
  // Answers 1 when the object is tracked, and 0 otherwise. It is meant for the constructor of the object.
  static int Create(const HyxBaseUnknown*, HyxMetaClass*, const char* framework);
  static void AddRef(const HyxBaseUnknown*, long count);
  static void Release(const HyxBaseUnknown*, long count);
  static void Destroy(const HyxBaseUnknown*);

  // Deletes the tracker, which may then report what is left.
  static void End();

private:
  friend HyxQel_OMX_MLK_TRACKER_Internal;
  static HyxBridge<HyxQel_OMX_MLK_TRACKER_Internal> _Tracker;
};
