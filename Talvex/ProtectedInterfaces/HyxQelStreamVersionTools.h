#pragma once

class HyxQelStreamVersionTools {
public:
  static const char* ShowType(short type);   // the name of a stream type, "CartesianPoint" for 10; "?????" for an unknown one
};
