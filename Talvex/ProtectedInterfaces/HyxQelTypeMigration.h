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
  using Correction = void (*)(HyxQelObject&);   // repairs an object after it has been read

  explicit HyxQelTypeMigration(short /*type*/) {}

  // The keys of the HyxTalvexInternalError that the setters raise.
  static constexpr unsigned NullFunctionError = 1515;
  static constexpr unsigned SecondFunctionError = 1516;

  // Each function can be set once. Null raises NullFunctionError, and a second function SecondFunctionError.
  void SetStreamFct(StreamFct);
  void SetUnstreamFct(UnstreamFct);
  void SetCorrection(Correction);

  // Each of the three getters answers null if its function has not been set.
  StreamFct GetStreamFct() const { return _stream; }
  UnstreamFct GetUnstreamFct() const { return _unstream; }
  Correction GetCorrection() const { return _correction; }

private:
  StreamFct _stream = nullptr;
  UnstreamFct _unstream = nullptr;
  Correction _correction = nullptr;
};
