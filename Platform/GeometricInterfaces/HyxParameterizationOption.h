#pragma once

// The geometry is the same for both.
enum HyxParameterizationOption {
  HyxParameterizationNew = 0,   // with creations
  HyxParameterizationKept = 1   // with replaced definitions
};
