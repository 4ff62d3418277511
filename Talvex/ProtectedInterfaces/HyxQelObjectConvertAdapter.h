#pragma once

class HyxIQelObject;
class HyxListPtrHyxIQelObject;

// Replaces objects that an older version of the stream can't hold, while they are copied for a save in that version. A
// client derives from it and gives it to the extension of a clone manager (HyxExtCloneManager). The manager calls the
// operations in this order.
class HyxQelObjectConvertAdapter {
public:
  virtual ~HyxQelObjectConvertAdapter() = default;

  // Is given the objects that the version can't hold, one call for each.
  virtual void AddObjectsToConvert(const HyxListPtrHyxIQelObject&) = 0;
  virtual void SetTargetVersion(const int* version) = 0;
  virtual void Convert() = 0;
  // Fills the list with the objects that are to be replaced.
  virtual void GetObjectsToReplace(HyxListPtrHyxIQelObject&) = 0;
  // Answers what replaces the object. With null the object is copied like any other, and the copy is handed to
  // ConvertImages.
  virtual HyxIQelObject* GetReplacement(HyxIQelObject&) = 0;
  virtual void ConvertImages(const HyxListPtrHyxIQelObject& images) = 0;
};
