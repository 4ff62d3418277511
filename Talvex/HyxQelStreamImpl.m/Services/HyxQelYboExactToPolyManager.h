#pragma once
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelConvertMultiBodyToPoly.h"
#include <memory>

class HyxCloneManager;
class HyxGeoFactory;
class HyxMapVoidToVoid;

// Fills a new factory with a polyhedral model: with the polyhedral forms of all exact bodies of another factory, and
// with copies of the geometry that is more than a part of a body. The new objects have the tags of those that they
// stand for.
class HyxQelYboExactToPolyManager {
public:
  HyxQelYboExactToPolyManager(HyxGeoFactory* input, HyxGeoFactory* output);
  HyxQelYboExactToPolyManager(const HyxQelYboExactToPolyManager&) = delete;
  ~HyxQelYboExactToPolyManager();

  // To be called once. Without a converter of bodies, and when it fails, this raises HyxTalvexInternalError with the
  // key ConversionFailed.
  void ConvertToPoly();
  static constexpr unsigned ConversionFailed = 11;

private:
  void SelectObjects();
  void ConvertBodies();
  void Copy(HyxIQelObject*);
  HyxIQelObject* ImageOf(HyxIQelObject*);

  HyxGeoFactory *const _InputFactory, *const _OutputFactory;
  std::unique_ptr<HyxMapVoidToVoid> _contents;                    // of the input
  HyxListPtrHyxIQelObject _bodies;                                // with other topology that stands alone
  std::unique_ptr<HyxQelConvertMultiBodyToPoly> _PolyConverter;   // null without bodies
  std::unique_ptr<HyxCloneManager> _copies;                       // null until there is something to copy
};
