#pragma once

class HyxIQelObject;
class HyxUnicodeString;

// The name that a user gives an object, kept in a HyxDebugBodyNameAttr. A null object is fatal.
// false and empty without one. Of several the last one stays, the others go
bool HyxIQelObjectGetName(HyxIQelObject*, HyxUnicodeString& name);
void HyxIQelObjectPutName(HyxIQelObject*, const HyxUnicodeString& name);   // in place of any other
void HyxIQelObjectRemoveName(HyxIQelObject*);
