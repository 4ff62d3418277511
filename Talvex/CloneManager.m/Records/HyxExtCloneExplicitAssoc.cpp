/*
 * Gathers the inputs of a clone manager and their images as pairs of numbers. Both objects of a
 * pair go into one index, and their numbers go into two lists that grow in step. Lists and index
 * are cleared together, because the numbers mean nothing without the index that gave them.
 */
#include "HyxExtCloneExplicitAssoc.h"
#include "HyxExtCloneManager.h"
#include "HyxQelnull.h"
#include "HyxRecordedInputs.h"

HyxExtCloneExplicitAssoc::HyxExtCloneExplicitAssoc(HyxExtCloneManager* extension)
    : _extension(HyxRequired(extension)) {}

HyxQelIndex& HyxExtCloneExplicitAssoc::GetIndex() {
  if (!_index) _index.reset(new HyxQelIndex);
  return *_index;
}

void HyxExtCloneExplicitAssoc::UpdateVariationalCache(HyxIQelObject* input, HyxIQelObject* image) {
  unsigned numberOfInput, numberOfImage = 0;
  if (GetIndex().InsertGeometryAndGetIndex(&HyxRequired(input), numberOfInput) != S_OK) HyxQelnull();
  if (image) GetIndex().InsertGeometryAndGetIndex(image, numberOfImage);
  _inputs.Append(static_cast<int>(numberOfInput));
  _images.Append(static_cast<int>(numberOfImage));
}

void HyxExtCloneExplicitAssoc::FullGenerationFromAssocList() {
  ClearAll();
  _extension.GetRecordedInputs().ForEach(
      [this](HyxIQelObject* input, HyxIQelObject* image) { UpdateVariationalCache(input, image); });
}

void HyxExtCloneExplicitAssoc::ClearAll() {
  _inputs.Size(0);
  _images.Size(0);
  _index.reset();
}
