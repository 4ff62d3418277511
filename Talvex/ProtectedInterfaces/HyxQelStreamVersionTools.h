#pragma once

class HyxQelStreamVersionTools {
public:
  // Answers the name of a stream type, such as "CartesianPoint" for 10, and "?????" for an unknown type.
  static const char* ShowType(short type);
};
