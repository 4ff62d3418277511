#pragma once

// Treatments that a model may have been given. A factory only remembers them: DefineIsDoing notes one for good, and
// HasBeenDone asks for it. Pass one value at a time: a combination of several is ignored.
enum HyxQelFactoryStatus : unsigned {
  HyxQelFactoryC1 = 1,
  HyxQelFactoryLightDesignMode = 2,
  HyxQelFactoryGeometryInjected = 4,
  HyxQelFactoryCleanedFatVertex = 8,
  HyxQelFactoryCleanedFatEdge = 16,
  HyxQelFactoryCleanedFatExtrapol = 32,
  HyxQelFactoryPropagateHiddenSeam = 64,
  HyxQelFactoryOtherStatus = 128
};

// How much of a factory has been loaded.
enum HyxQelLoadStatus {
  HyxQelNotLoaded = 0,   // it was created, or its load hasn't begun
  HyxQelPartlyLoaded = 1,
  HyxQelFullyLoaded = 2
};
