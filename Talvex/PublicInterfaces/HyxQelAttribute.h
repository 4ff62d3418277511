#pragma once
#include "HyxQelAttrId.h"
#include "HyxQelVirtual.h"

class HyxExtClonableManager;
class HyxGeometry;
class HyxHashDico;
class HyxIQelObject;
class HyxQelOutput;

// The base of all attributes: data that a client attaches to an object of a factory.
//
// To write an attribute of your own, derive from this class and begin the body with HyxDeclareAttribute:
//
//   class Weight : public HyxQelAttribute {
//     HyxDeclareAttribute(Weight)
//     double grams = 0;
//   };
//
// In one source file, outside any function, name the class, its base, its domain and its version. The domain is a name
// of your choice that keeps your classes apart from those of other applications:
//
//   HyxImplementAttribute(Weight, HyxQelAttribute, "MyApplication", 1)
//
// Then put one on an object, and find it again by the identity of its class:
//
//   point->PutAttribute(new Weight);
//   auto* weight = static_cast<Weight*>(point->GetAttribute(Weight::GetId()));   // null if the point has none
//   point->ReleaseAttribute(weight);                                             // takes it off and deletes it
//
// An attribute is made with new, and counts its holders, starting at 0. Every object that carries it is a holder, and
// several objects may carry the same one. It deletes itself when its last holder lets go, as happens when the object is
// removed or its factory is closed. So delete an attribute yourself only if it never had a holder. A copy of an
// attribute starts without holders.
//
// An attribute that is to be saved with its object, or that refers to other objects, derives from
// HyxQelStreamAttribute.
class HyxQelAttribute : public HyxQelVirtual {
public:
  // Makes an attribute of the given class with its default constructor; it has no holder yet. The answer is null if the
  // identity is null or not registered, or if the class is abstract or has no default constructor.
  static HyxQelAttribute* CreateAttribute(const HyxQelAttrId*);

  // Deleting an attribute that still has holders writes a complaint on HyxQelOutput::GetErr.
  ~HyxQelAttribute() override;

  // Whether the attribute is one to be saved with its object. By default that is so for a HyxQelStreamAttribute.
  virtual int IsPersistent() const;

  // Answers the identity of the attribute's class. HyxDeclareAttribute implements it.
  virtual const HyxQelAttrId* GetQelAttrId() const = 0;

  // Answers 1 if the other attribute, which is of the same class, is equal to this one, and 0 if not. By default all
  // attributes of a class are equal, so a class with data overrides it.
  virtual int Compare(const HyxQelAttribute&) const { return 1; }

  // An attribute that follows its object into a copy answers 1 to IsClonableAttribute. Its ReportClonableAttributes
  // then puts an attribute on `target`, the copy of `source`, and answers that attribute. The topology library calls
  // it when it copies bodies. Geometry is copied without attributes.
  virtual int IsClonableAttribute() const { return 0; }
  virtual HyxQelAttribute* ReportClonableAttributes(HyxExtClonableManager*, HyxIQelObject* /*source*/,
                                                    HyxIQelObject* /*target*/) {
    return nullptr;
  }

  // By default this writes the class and the domain. It adds the version and the number of holders, unless the output
  // is dedicated to persistent data.
  virtual void Dump(HyxQelOutput&) const;

  // Whether putting the attribute on an object, or taking it off, counts as a modification of the document that the
  // factory belongs to.
  virtual short IsDirty() const { return 0; }

  // Answers what is registered about the attribute's class. HyxDeclareAttribute implements it.
  virtual const HyxQelAttributeDef* GetAttributeDef() const = 0;

  // AddRef and Release count a holder as AddAttrRef and ReleaseAttrRef do, but answer the new count PLUS ONE. So
  // Release answers 0 when it has deleted the attribute.
  virtual int AddRef();
  virtual int Release();

  // Is called each time the attribute has been put on an object. The argument is null if that object is the session.
  virtual void PutObject(HyxIQelObject*) {}

  // A hook for a topology library. This library never calls it.
  virtual void InvalidateExtendedCachesOnTopology(HyxGeometry*) {}

  // Counts one more holder, and answers the new count.
  unsigned AddAttrRef() { return ++_holders.count; }

  // Counts one holder less, and answers the new count. With the last holder it deletes the attribute and answers
  // 0xFFFFFFFF. Without any holder it raises HyxFatalError.
  unsigned ReleaseAttrRef();

  unsigned GetNbAttrRef() const { return _holders.count; }

  // Two attributes are equal if they are of the very same class and Compare says so.
  int operator==(const HyxQelAttribute& other) const {
    return GetAttributeDef() == other.GetAttributeDef() ? Compare(other) : 0;
  }
  int operator!=(const HyxQelAttribute& other) const { return !(*this == other); }

  // Whether the attribute is of the given class, or of one derived from it. Null raises HyxFatalError.
  int IsATypeOf(const HyxQelAttrId*) const;

  // Answers the function that makes empty attributes of this class.
  HyxQelAttrCreator GetAttrFunc() const;

  // A mark for whoever clones objects, to note that the attribute has been dealt with. Nothing clears it.
  unsigned char IsReportedAsClonableAttributes() const { return _isReported; }
  void SetReportedClonableAttributes() { _isReported = true; }

  // The identity of this base class, which is the root of all identities. GetId registers it first if need be, so
  // prefer GetId to _UAID.
  static HyxQelAttrId _UAID;
  static const HyxQelAttrId* GetId();
  static void InitStaticHyxQelAttributeDef() { HyxQelAttrIdSecureInit(); }

protected:
  HyxQelAttribute() = default;
  HyxQelAttribute(const HyxQelAttribute&) = default;
  HyxQelAttribute& operator=(const HyxQelAttribute&) = default;

  static short HyxQelAttrIdSecureInit();
  // Raises HyxFatalError if GetAttributeDef answers null.
  const HyxQelAttributeDef& Definition() const;
  // Counts one holder less, as ReleaseAttrRef does, but never deletes the attribute.
  void GiveBackAttrRef() { --_holders.count; }

private:
  // The number of holders. Copying leaves it alone, for they hold one attribute and not its copies.
  struct Holders {
    Holders() = default;
    Holders(const Holders&) {}
    Holders& operator=(const Holders&) { return *this; }
    unsigned count = 0;
  } _holders;
  bool _isReported = false;
};

// The first line in the body of an attribute class. It declares the static GetId(), which answers the identity of the
// class, and leaves the access public. CreateAttribute uses the default constructor of the class, which may be private.
#define HyxDeclareAttribute(Class)                                                                                     \
private:                                                                                                               \
  static HyxQelAttributeDef* _Definition;                                                                              \
  template <class T = Class> static HyxQelAttribute* CreateEmpty() {                                                   \
    if constexpr (requires { new T; }) return new T;                                                                   \
    else return nullptr;                                                                                               \
  }                                                                                                                    \
                                                                                                                       \
public:                                                                                                                \
  static HyxQelAttrId _UAID;                                                                                           \
  static short HyxQelAttrIdSecureInit(); /* registers the class once */                                                \
  static const HyxQelAttrId* GetId() {                                                                                 \
    HyxQelAttrIdSecureInit();                                                                                          \
    return &_UAID;                                                                                                     \
  }                                                                                                                    \
  const HyxQelAttrId* GetQelAttrId() const override { return GetId(); }                                                \
  const HyxQelAttributeDef* GetAttributeDef() const override {                                                         \
    HyxQelAttrIdSecureInit();                                                                                          \
    return _Definition;                                                                                                \
  }

// Stands in one source file for each attribute class, and registers the class when its program or library is loaded:
//
//   HyxImplementAttribute(Class, Base, "domain", version)
//
// A read mode, 1 by default, and a compact mode, 0 by default, may follow the version. HyxQelAttributeDef explains
// them.
#define HyxImplementAttribute(Class, Base, domain, ...)                                                                \
  HyxDefineAttribute(Class, Base, domain, __VA_ARGS__)                                                                 \
  [[maybe_unused]] static const short isRegistered##Class = Class::HyxQelAttrIdSecureInit();

// Takes the place of HyxImplementAttribute in a library that has a start-up of its own. The class is not registered at
// load, but when that start-up calls Class::HyxQelAttrIdSecureInit(), or at its first use.
#define HyxDefineAttribute(Class, Base, domain, ...)                                                                   \
  constinit HyxQelAttrId Class::_UAID;                                                                                 \
  HyxQelAttributeDef* Class::_Definition = nullptr;                                                                    \
  short Class::HyxQelAttrIdSecureInit() {                                                                              \
    static const short done = [] {                                                                                     \
      _UAID.SecureInit(#Class, domain, Base::GetId(), __VA_ARGS__, CreateEmpty<>, 0, _Definition);                     \
      return 1;                                                                                                        \
    }();                                                                                                               \
    return done;                                                                                                       \
  }

// A client may install a dictionary here, one for the whole process, to learn the full names of the attribute classes
// that are met while loading. The dictionary stays the client's.
class HyxQelAttributeTypesHashDico {
public:
  static HyxHashDico* GetAttributeTypesHashDico() { return _dictionary; }
  static void SetAttributeTypesHashDico(HyxHashDico* dictionary) { _dictionary = dictionary; }

private:
  static HyxHashDico* _dictionary;
};
