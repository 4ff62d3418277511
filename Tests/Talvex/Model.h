#pragma once
#include "ErrorOf.h"
#include "HyxAdapter.h"
#include "HyxGeometryQel.h"
#include "HyxGeometrySubdType.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelContainerFunctions.h"
#include "HyxRootContainerQel.h"
#include "HyxRootSharedDataQel.h"
#include "HyxStreamedType.h"
#include <functional>
#include <vector>

// A geometry of any type that refers to any others, as a client's class would.
class Node : public HyxGeometryQel {
public:
  static inline int alive = 0;

  explicit Node(unsigned type = HyxOrientableType) : Node(type, std::type_identity<HyxGeometry>()) {}
  // With another interface than HyxGeometry.
  template <class Interface> Node(unsigned type, std::type_identity<Interface>) : _type(type) {
    EmbedInterface<HyxGeometryAdapter<Interface, Node>>(this);
    ++alive;
  }
  ~Node() override { --alive; }

  HyxGeometry* Interface() const { return static_cast<HyxGeometry*>(GetInterface()); }
  // Is called before container->Add(node, 0), which keeps the tag.
  void SetTag(unsigned tag) { _Tag = tag; }
  void LinkTo(HyxIQelObject* other) {
    other->IsQelKb()->AddReference(Interface());
    _links.Append(other);
  }
  void LinkTo(const Node* other) { LinkTo(other->Interface()); }

  std::function<void()> beforeClear;

  void Clear() override {
    if (beforeClear) beforeClear();
    for (HyxIQelObject* link : std::exchange(_links, {})) link->IsQelKb()->ReleaseReference(Interface(), 1, nullptr);
    HyxGeometryQel::Clear();
  }
  void GetLinksQel(HyxListPtrHyxIQelObject& links, HyxQelLinkType, HyxRawCollint*, HyxListValHyxString*) override {
    links = _links;
  }

  int IsATypeOf(unsigned type) const override { return HyxGeometrySubdType(_type, type); }
  unsigned GetVolatileType() const override { return _type; }
  short GetType() const override { return HyxStreamedType::Orientable; }
  HyxQelObject* NewSameType(HyxQelContainer*) const override { return new Node(_type); }
  size_t GetStaticMemoryBytes() const override { return sizeof *this; }
  void GetBoundingBox(HyxMathBox& box) const override { box.SetEmpty(); }
  unsigned char _IsStreamable(int, unsigned char& mustStream) const override {
    mustStream = 1;
    return 1;
  }
  void Stream(HyxQelStream&) override {}
  void UnStream(HyxQelStream&, HyxListPtrHyxIQelObject&) override {}

private:
  unsigned _type;
  HyxListPtrHyxIQelObject _links;
};

// A real factory, closed at the end unless the test has done so.
struct Model {
  Model() = default;
  Model(const Model&) = delete;
  ~Model() { Close(); }
  void Close() { HyxCloseQelContainer(std::exchange(factory, nullptr)); }

  // Point makes an explicit object, and Add an implicit one.
  HyxCartesianPoint* Point(double x = 0) { return factory->CreateCartesianPoint(x, 0, 0); }
  template <class T = Node, class... A> T* Add(A... arguments) {
    T* const node = new T(arguments...);
    container->Add(node, 1);
    return node;
  }

  HyxGeoFactory* factory = HyxCreateQelContainer(0.001);
  HyxRootContainerQel* const container =
      static_cast<HyxRootContainerQel*>(HyxQelContainer::GetContainer(factory, HyxQelImplicit));
  HyxRootSharedDataQel* const shared = container->GetSharedData();
};

// The key of the error that the action raises; 0 without one.
template <class Action> unsigned KeyOf(Action action) {
  const HyxKept<HyxError> error = Caught(action);
  return error ? error->GetId() : 0;
}
