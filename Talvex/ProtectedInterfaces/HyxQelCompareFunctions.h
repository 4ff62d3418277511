#pragma once

class HyxGeometricTypeEntry;
class HyxQelObject;

// Ascending orders for sorting: -1 when the first comes first, 1 when the second does, else 0.

// Null is fatal.
int HyxQelObjectTagCompareFunction(const HyxQelObject*, const HyxQelObject*);
// by bytes; -1 when one of two entries has no name
int QelTypeSortByName(const HyxGeometricTypeEntry*, const HyxGeometricTypeEntry*);
int QelTypeSortByNumberOfObjects(const HyxGeometricTypeEntry*, const HyxGeometricTypeEntry*);
int QelTypeSortByCumulated(const HyxGeometricTypeEntry*, const HyxGeometricTypeEntry*);

// For the statistics records of the kernel's other libraries, read as words of 32 bits, counted from 1. Null equals
// everything.
int HyxQelOptUDStatCompareFunction(const void*, const void*);      // by the sum of words 4 and 5
int HyxQelOptUDStatHDCompareFunction(const void*, const void*);    // by the sum of words 3 and 4, of 64 bits here
int HyxQelOptUDStatObjCompareFunction(const void*, const void*);   // by word 5, then by word 4, which alone is signed
int HyxQelOptUDStatSPCompareFunction(const void*, const void*);    // by word 2
