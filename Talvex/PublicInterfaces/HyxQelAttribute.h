#pragma once
#include "HyxQelAttrId.h"
#include "HyxQelVirtual.h"

class HyxExtClonableManager;
class HyxGeometry;
class HyxHashDico;
class HyxIQelObject;
class HyxQelOutput;

// Base of what can be put on an object. An attribute is made with new and count 0; each holder counts itself, and the
// last one to leave deletes it. A class of attributes takes one line in its body and one in a source file:
//
//   class Weight : public HyxQelAttribute {
//     HyxDeclareAttribute(Weight)
//     double grams = 0;
//   };
//   HyxImplementAttribute(Weight, HyxQelAttribute, "MyApplication", 1)
//
//   point->PutAttribute(new Weight);
//   auto* weight = static_cast<Weight*>(point->GetAttribute(Weight::GetId()));
class HyxQelAttribute : public HyxQelVirtual {
public:
  // an empty one; null when the class is unknown or can't be made
  static HyxQelAttribute* CreateAttribute(const HyxQelAttrId*);
  ~HyxQelAttribute() override;   // complains on the error output when it is still held

  virtual int IsPersistent() const;   // it is saved with its object
  virtual const HyxQelAttrId* GetQelAttrId() const = 0;
  virtual int Compare(const HyxQelAttribute&) const { return 1; }   // with one of the same class: 1 = equal
  virtual int IsClonableAttribute() const { return 0; }   // it follows its object into a copy, by the next operation
  virtual HyxQelAttribute* ReportClonableAttributes(HyxExtClonableManager*, HyxIQelObject* /*source*/,
                                                    HyxIQelObject* /*target*/) {
    return nullptr;
  }
  virtual void Dump(HyxQelOutput&) const;
  virtual short IsDirty() const { return 0; }   // putting or releasing it modifies the document
  virtual const HyxQelAttributeDef* GetAttributeDef() const = 0;
  virtual int AddRef();                       // the new count PLUS ONE
  virtual int Release();                      // the same; 0 when it deleted itself
  virtual void PutObject(HyxIQelObject*) {}   // it was put on that object
  virtual void InvalidateExtendedCachesOnTopology(HyxGeometry*) {}

  unsigned AddAttrRef() { return ++_holders.count; }
  unsigned ReleaseAttrRef();   // the new count; 0xFFFFFFFF when it deleted itself. Fatal without a holder
  unsigned GetNbAttrRef() const { return _holders.count; }

  int operator==(const HyxQelAttribute& other) const {
    return GetAttributeDef() == other.GetAttributeDef() ? Compare(other) : 0;
  }
  int operator!=(const HyxQelAttribute& other) const { return !(*this == other); }
  int IsATypeOf(const HyxQelAttrId*) const;   // its class or one of the bases; null is fatal
  HyxQelAttrCreator GetAttrFunc() const;

  unsigned char IsReportedAsClonableAttributes() const { return _isReported; }
  void SetReportedClonableAttributes() { _isReported = true; }

  static HyxQelAttrId _UAID;   // the root of all identities
  static const HyxQelAttrId* GetId();
  static void InitStaticHyxQelAttributeDef() { HyxQelAttrIdSecureInit(); }

protected:
  HyxQelAttribute() = default;
  HyxQelAttribute(const HyxQelAttribute&) = default;
  HyxQelAttribute& operator=(const HyxQelAttribute&) = default;

  static short HyxQelAttrIdSecureInit();
  const HyxQelAttributeDef& Definition() const;   // fatal without one

private:
  struct Holders {   // they hold one attribute, not its copies
    Holders() = default;
    Holders(const Holders&) {}
    Holders& operator=(const Holders&) { return *this; }
    unsigned count = 0;
  } _holders;
  bool _isReported = false;
};

// The first line of an attribute class; leaves the access public. CreateAttribute and loads make its attributes with
// the default constructor, if any.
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

// In one source file. Behind the version may stand the read mode (1) and the compact mode (0). The class is registered
// when its library is loaded.
#define HyxImplementAttribute(Class, Base, domain, ...)                                                                \
  HyxDefineAttribute(Class, Base, domain, __VA_ARGS__)                                                                 \
  [[maybe_unused]] static const short isRegistered##Class = Class::HyxQelAttrIdSecureInit();

// The same for a library that calls HyxQelAttrIdSecureInit in its own start-up.
#define HyxDefineAttribute(Class, Base, domain, ...)                                                                   \
  constinit HyxQelAttrId Class::_UAID;                                                                                 \
  HyxQelAttributeDef* Class::_Definition = nullptr;                                                                    \
  short Class::HyxQelAttrIdSecureInit() {                                                                              \
    static const short done =                                                                                          \
        (_UAID.SecureInit(#Class, domain, Base::GetId(), __VA_ARGS__, CreateEmpty<>, 0, _Definition), 1);              \
    return done;                                                                                                       \
  }

// A dictionary that a client may install for the process, to learn the full names of the attribute classes that loads
// meet. Not owned.
class HyxQelAttributeTypesHashDico {
public:
  static HyxHashDico* GetAttributeTypesHashDico() { return _dictionary; }
  static void SetAttributeTypesHashDico(HyxHashDico* dictionary) { _dictionary = dictionary; }

private:
  static HyxHashDico* _dictionary;
};
