#pragma once

class HyxQelStreamVersionTools {
public:
  // the name of a stream type, "CartesianPoint" for 10; "?????" for an unknown one
  static const char* ShowType(short type);
};
