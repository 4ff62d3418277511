#pragma once
#include "HyxGeometryQel.h"

// A geometry has one place in a ring of subscribers. For each further support that it must hear from, one of these
// subscribes in its place and hands the notices on. It is in no container and has no interface; it hangs on its owner
// as an extension, so that others pay nothing for it.
class HyxSupportQel final : public HyxGeometryQel {
  HyxDeclareClass(HyxSupportQel, HyxGeometryQel)

  // Moves the owner's stand-in from one support to another. When `from` is null a stand-in is made, and when `to` is
  // null it lets go. When the owner has no stand-in at `from`, nothing is done and the answer is false. The caller has
  // checked the new support: the reference of a stand-in has no holder whose factory could be compared.
  static bool Move(HyxGeometryQel& owner, const HyxGeometry* from, const HyxGeometry* to);

  static HyxGeometryQel& Behind(HyxGeometryQel& subscriber);   // the owner of a stand-in; any other is itself

  void IsModified() override { _owner.IsModified(); }
  void IsTrimmed(unsigned char mustBeSaved) override { _owner.IsTrimmed(mustBeSaved); }

  void NextSubscriber(HyxGeometryQel* next) override { _next = next; }
  HyxGeometryQel* NextSubscriber() const override { return _next; }
  void PreviousSubscriber(HyxGeometryQel* previous) override { _previous = previous; }
  HyxGeometryQel* PreviousSubscriber() const override { return _previous; }

private:
  struct Set;

  explicit HyxSupportQel(HyxGeometryQel& owner) : _owner(owner) {}

  // It is never filed, so nobody asks these.
  unsigned GetVolatileType() const override { return HyxGeometryType; }
  int IsATypeOf(unsigned) const override { return 0; }
  short GetType() const override { return 0; }
  HyxQelObject* NewSameType(HyxQelContainer*) const override { return nullptr; }
  size_t GetStaticMemoryBytes() const override { return sizeof(HyxSupportQel); }
  void GetBoundingBox(HyxMathBox& box) const override { box.SetEmpty(); }
  unsigned char _IsStreamable(int, unsigned char& mustStream) const override {
    mustStream = 0;
    return 0;
  }
  void Stream(HyxQelStream&) override {}
  void UnStream(HyxQelStream&, HyxListPtrHyxIQelObject&) override {}

  HyxGeometryQel& _owner;
  const HyxGeometry* _support = nullptr;
  HyxGeometryQel* _next = nullptr;
  HyxGeometryQel* _previous = nullptr;
};
