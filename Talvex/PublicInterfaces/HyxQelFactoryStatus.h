#pragma once

// What has been done to a model; a factory remembers each (DefineIsDoing, HasBeenDone).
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
