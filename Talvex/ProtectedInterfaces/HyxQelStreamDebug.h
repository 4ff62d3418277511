#pragma once

class HyxQelHashTableWithAssoc;

// Keeps what the engine of saves and loads has to remember of a factory between two of its streams: the bits of the
// geometry utilities, and which of them belong to which object. Only one thread at a time may work on one container.
class HyxQelStreamDebug {
public:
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
