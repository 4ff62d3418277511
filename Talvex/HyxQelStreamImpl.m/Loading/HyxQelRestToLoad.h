#pragma once
#include "HyxKept.h"
#include "HyxQelContents.h"
#include "HyxQelHashTable.h"
#include "HyxQelObject.h"
#include <optional>
#include <unordered_map>

// Limits that objects of other libraries have read in a light load, and need again when the rest is loaded. They are
// kept by the tags of the objects.
struct HyxQelLimitDataRecord {
  struct Limits {
    double doubles[4];   // a curve has two of them
    int integers[2];     // of a curve
  };
  std::unordered_map<unsigned, Limits> limits;
};

// What a partly loaded factory remembers of the record that it comes from, until the rest is loaded too.
struct HyxQelRestToLoad {
  HyxQelContents::Identity record;
  std::vector<unsigned> objects;      // the tags of all objects in it, in ascending order
  std::vector<unsigned> loaded;       // the tags of those that the light load has made, in ascending order
  std::vector<unsigned> attributes;   // the numbers of those that are loaded, in ascending order
  std::optional<HyxQelLimitDataRecord> limitData;

  // The attributes that the load of the rest has put on objects that were there before.
  struct NewAttribute {
    HyxKept<HyxQelObject> object;
    HyxQelAttribute* attribute;
  };
  std::vector<NewAttribute> newAttributes;

  // The tables of topology in the stream's engine (HyxQelStreamQelImpl).
  std::vector<unsigned> lyingOn, sharpness;   // the tags of their objects
  std::unique_ptr<HyxQelHashTable> sharpnessLoadTable;
};
