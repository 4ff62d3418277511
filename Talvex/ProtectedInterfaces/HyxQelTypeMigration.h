#pragma once
#include "HyxQelClassPool.h"

class HyxListPtrHyxIQelObject;
class HyxQelObject;
class HyxQelStream;

// How objects of one type are written and read in one stream version, where their own Stream and UnStream won't do.
class HyxQelTypeMigration {
  HyxDeclareClassPool(HyxQelTypeMigration, 40, hyxqelPoolPERM)

  using StreamFct = void (*)(HyxQelObject&, HyxQelStream&);
  using UnstreamFct = void (*)(HyxQelObject&, HyxListPtrHyxIQelObject& links, HyxQelStream&);
  using Correction = void (*)(HyxQelObject&);   // repairs it once it is read

  explicit HyxQelTypeMigration(short type) : _type(type) {}

  // Null is internal error 1515, a second one 1516.
  void SetStreamFct(StreamFct);
  void SetUnstreamFct(UnstreamFct);
  void SetCorrection(Correction);

  StreamFct GetStreamFct() const { return _stream; }   // null when there is none, as the next two
  UnstreamFct GetUnstreamFct() const { return _unstream; }
  Correction GetCorrection() const { return _correction; }

private:
  short _type;
  StreamFct _stream = nullptr;
  UnstreamFct _unstream = nullptr;
  Correction _correction = nullptr;
};
