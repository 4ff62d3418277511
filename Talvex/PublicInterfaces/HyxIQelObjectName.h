#pragma once

class HyxIQelObject;
class HyxUnicodeString;

// A user may give any object of a factory a name, which shows in its dump. The name is kept in an attribute of the
// class HyxDebugBodyNameAttr. Each of these functions raises HyxFatalError for a null object.

// Answers false and empties `name` when the object has none. When the object carries several such attributes, the last
// one gives the name, and the others are released.
bool HyxIQelObjectGetName(HyxIQelObject*, HyxUnicodeString& name);

// Replaces the name that the object had before.
void HyxIQelObjectPutName(HyxIQelObject*, const HyxUnicodeString& name);

// Does nothing when the object has no name.
void HyxIQelObjectRemoveName(HyxIQelObject*);
