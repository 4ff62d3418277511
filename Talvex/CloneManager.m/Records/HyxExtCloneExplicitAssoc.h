#pragma once
#include "HyxKept.h"
#include "HyxQelIndex.h"
#include "HyxRawColl.h"

class HyxExtCloneManager;
class HyxIQelObject;

// The inputs that are new to the next run of a clone manager, with the images that came with them. A record names them
// by the numbers that an index gives them.
class HyxExtCloneExplicitAssoc {
public:
  HyxDeclareClassPool(HyxExtCloneExplicitAssoc, 100, hyxqelPoolTEMP)

  explicit HyxExtCloneExplicitAssoc(HyxExtCloneManager*);   // null is fatal
  HyxExtCloneExplicitAssoc(const HyxExtCloneExplicitAssoc&) = delete;

  // Adds an input. The image may be null.
  void UpdateVariationalCache(HyxIQelObject* input, HyxIQelObject* image);
  // Takes all that the manager has, in place of what is there.
  void FullGenerationFromAssocList();
  void ClearAll();

  HyxQelIndex& GetIndex();
  // Both have the same length. The number of an image is 0 where there is none.
  const HyxRawCollint& GetInputs() const { return _inputs; }
  const HyxRawCollint& GetImages() const { return _images; }

private:
  HyxExtCloneManager& _extension;
  HyxRawCollint _inputs, _images;
  HyxKept<HyxQelIndex> _index;   // null until it is needed
};
