#pragma once

// A family of iso-parametric curves of a surface.
enum HyxIsoParameter {
  HyxIsoNone = 0,   // neither; as a selector: both
  HyxIsoU = 1,      // u is fixed, the curve runs in v
  HyxIsoV = 2       // v is fixed, the curve runs in u
};
