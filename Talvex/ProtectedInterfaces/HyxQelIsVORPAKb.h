#pragma once

class HyxGeoFactory;
class HyxIQelObject;

// Both answer 1 if a kernel object of this library stands behind the interface. They answer 0 for null, and for
// geometry that a client implements itself.
unsigned char HyxQelIsVORPAKb(const HyxGeoFactory*);
unsigned char HyxQelIsVORPAKb(const HyxIQelObject*);
