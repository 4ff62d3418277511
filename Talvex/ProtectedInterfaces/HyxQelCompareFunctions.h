#pragma once

class HyxGeometricTypeEntry;
class HyxQelObject;

// Functions for sorting in ascending order. Each answers -1 when its first argument comes first, 1 when the second one
// does, and 0 when neither does.

// Orders objects by their tags. Null is fatal.
int HyxQelObjectTagCompareFunction(const HyxQelObject*, const HyxQelObject*);

// These three order the entries of statistics by type; null is fatal. Names are compared byte by byte, and the answer
// is -1 when either of two different entries has no name.
int QelTypeSortByName(const HyxGeometricTypeEntry*, const HyxGeometricTypeEntry*);
int QelTypeSortByNumberOfObjects(const HyxGeometricTypeEntry*, const HyxGeometricTypeEntry*);
int QelTypeSortByCumulated(const HyxGeometricTypeEntry*, const HyxGeometricTypeEntry*);

// These four order the statistics records of the kernel's other libraries. A record is read as a row of 32-bit words,
// counted from 1. Null equals every record.
int HyxQelOptUDStatCompareFunction(const void*, const void*);     // by the sum of words 4 and 5
int HyxQelOptUDStatHDCompareFunction(const void*, const void*);   // by the sum of words 3 and 4; here they have 64 bits
int HyxQelOptUDStatObjCompareFunction(const void*, const void*);   // by word 5, then by word 4, which alone is signed
int HyxQelOptUDStatSPCompareFunction(const void*, const void*);    // by word 2
