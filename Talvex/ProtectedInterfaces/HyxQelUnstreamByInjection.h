#pragma once
#include "HyxGeoFactory.h"
#include "HyxQelClassPool.h"
#include "HyxQelInjectionTagMap.h"
#include "HyxQelTransaction.h"

class HyxQelStream;

// The scope of an injection into a factory, on which it holds a reference. It leads to the map that the injection has
// made, if it has needed one.
class HyxQelUnstreamByInjection : public HyxQelTransaction {
  HyxDeclareClassPool(HyxQelUnstreamByInjection, 10, hyxqelPoolTEMP)

  // Null is fatal.
  explicit HyxQelUnstreamByInjection(HyxGeoFactory*);
  // The caller deletes the answer.
  static HyxQelUnstreamByInjection* Create(HyxGeoFactory* factory) { return new HyxQelUnstreamByInjection(factory); }
  HyxQelUnstreamByInjection(const HyxQelUnstreamByInjection&) = delete;
  HyxQelUnstreamByInjection& operator=(const HyxQelUnstreamByInjection&) = delete;
  ~HyxQelUnstreamByInjection() override;

  void Clean() override;

  // Answers null when there is no map. With 0 the caller takes over the reference of this scope, and must release the
  // map.
  HyxQelInjectionTagMap* GetMapping(int keeps);
  // Takes the map of the stream that is being read, or null when that has none.
  void SetMapping(HyxQelStream&);

private:
  HyxKept<HyxGeoFactory> _factory;
  HyxKeptInjectionTagMap _map;
  bool _isMapOfCaller = false;   // who has taken over the reference
};
