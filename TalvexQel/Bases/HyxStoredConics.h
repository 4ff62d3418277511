#pragma once
#include "HyxConicShapes.h"
#include "HyxStoredValues.h"

// Writes the shape of a conic, or reads it (HyxStoredValues.h).
void HyxStoreConic(HyxStoredValues&, HyxEllipseShape&);
void HyxStoreConic(HyxStoredValues&, HyxParabolaShape&);
void HyxStoreConic(HyxStoredValues&, HyxHyperbolaShape&);
