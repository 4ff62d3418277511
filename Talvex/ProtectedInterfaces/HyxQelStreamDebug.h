#pragma once

class HyxIQelObject;
class HyxListPtrHyxIQelObject;
class HyxQelHashTableWithAssoc;

// What saves and loads note for those who follow them, and what the engine has to remember of a factory between two of
// its streams.
class HyxQelStreamDebug {
public:
  // The objects that saves to older versions have refused, from StartHyxBackTrace to EndHyxBackTrace. `cause` is the
  // object that the version can't hold: the refused one itself, or another that it needs. The refused ones are kept in
  // memory.
  static void StartHyxBackTrace();
  static void AddIncompatibleObject(HyxIQelObject*& refused, HyxIQelObject*& cause);
  // Appends the refused objects, and gives the number of causes. Outside a trace it does nothing.
  static void GetIncompatibleObject(HyxListPtrHyxIQelObject& refused, int& causeCount);
  static void EndHyxBackTrace();

  // What the engine remembers of a container: the bits of the geometry utilities, and which of them belong to which
  // object. Only one thread at a time may work on one container.

  // Keeps `data`, made with new[], in place of what was kept for the container. Does nothing for a null or empty one.
  static void WriteBuffer(void* container, unsigned long long length, unsigned char* data);
  // Gives what is kept, which stays owned by the table; 0 and null if there is nothing.
  static void ReadBuffer(void* container, unsigned long long& length, unsigned char*& data);

  // The same for the mapping, made with new. Without one, ReadMapping leaves its argument alone.
  static void WriteMapping(void* container, HyxQelHashTableWithAssoc*);
  static void ReadMapping(void* container, HyxQelHashTableWithAssoc*&);

  // Forgets all that is kept for the container, as the container does when it ends.
  static void Clean(void* container);
};
