#pragma once

// A family of iso-parametric curves of a surface, named after the parameter that is fixed along them.
enum HyxIsoParameter {
  HyxIsoNone = 0,   // neither family; where the value selects among families, both
  HyxIsoU = 1,      // u is fixed, the curve runs in v
  HyxIsoV = 2       // v is fixed, the curve runs in u
};
