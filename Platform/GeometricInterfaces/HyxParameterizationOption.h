#pragma once

// An argument of the operations that create or redefine NURBS geometry. The geometry is the same for both values.
enum HyxParameterizationOption {
  HyxParameterizationNew = 0,   // usual when geometry is created
  HyxParameterizationKept = 1   // usual when a definition is replaced
};
