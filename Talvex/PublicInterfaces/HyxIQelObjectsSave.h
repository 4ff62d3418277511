#pragma once
#include "HyxGuid.h"
#include "HyxListOfHyxIQelObjects.h"

class HyxQelStream;

enum HyxIQelObjectsSaveDiagnosis {
  HyxIQelObjectsSaveNoFailure = 0,
  HyxIQelObjectsSaveFailed = 1,
  HyxIQelObjectsSaveOutOfMemory = 2,
  HyxIQelObjectsSaveIncompatible = 3   // the version can't hold all objects
};

// Writes chosen objects of a factory with all that they depend on. Some of them may be marked as light:
// HyxIQelObjectsLoad can read these first, and the rest when it is needed.
class HyxIQelObjectsSave {
public:
  explicit HyxIQelObjectsSave(HyxQelStream& stream) : _stream(&stream) {}

  // Sets the version of the stream. Without it, and with 999, the objects are written in the current one.
  void SetTargetVersion(int& version) { _version = version; }
  // Answers S_OK, and E_FAIL after an error or for an empty list. The objects must belong to one factory, and none may
  // be null; otherwise HyxFatalError is raised. Those of the second list, which may be null, are marked as light if
  // they are saved. While a factory is only partly loaded, no save of it replaces the file that has the rest: that is
  // an error. After an error the stream stores nothing, and after an empty list only if it has a model, or gets one.
  HRESULT Save(const HyxListPtrHyxIQelObject& objects, const HyxListPtrHyxIQelObject* light = nullptr);
  // Tells why a save has failed. A later success doesn't change it, nor does an input error other than an
  // incompatibility.
  HyxIQelObjectsSaveDiagnosis GetDiagnosis() const { return _diagnosis; }

private:
  void Diagnose(HyxError&);

  HyxQelStream* _stream;
  int _version = 999;
  HyxIQelObjectsSaveDiagnosis _diagnosis = HyxIQelObjectsSaveNoFailure;
};
