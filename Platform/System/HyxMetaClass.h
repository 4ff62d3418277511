#pragma once
#include "HyxGuid.h"
#include "HyxStandardLibrary.h"
#include <string>

class HyxString;
template <class T> class HyxRawColl;
typedef HyxRawColl<HyxString> HyxListValHyxString;

// Description of a class at run time: one for each class name in the process, never freed.
class HyxMetaClass {
public:
  HyxMetaClass(const HyxMetaClass&) = delete;

  const char* IsA() const { return _name.c_str(); }   // the class name
  const GUID& GetClassId() const { return _id; }

  // All three answer 1 when the argument stands for this class or for one of its bases.
  int IsAKindOf(const char* name) const;
  int IsAKindOf(const GUID&) const;
  int IsAKindOf(const HyxMetaClass*) const;

  const HyxMetaClass* GetBase() const { return _base; }   // null for the root
  // The name of the class that an extension extends; "HyxNull" for a class that is no extension.
  const char* GetExtendedName() const { return _extendedName.c_str(); }

  // Appends the names of all classes that have the interface in the dictionary (HyxFillDictionary.h), in alphabetical
  // order. An extension counts for the class or late type that it extends. Where a library is only declared for a name,
  // the name is in the list, and the library isn't loaded for it.
  static void ListOfSupportedClass(const char* interfaceName, HyxListValHyxString& classes);

private:
  friend HyxMetaClass* fct_RetrieveMetaObject(const char*, HyxMetaClass*, const char*, const GUID*);
  HyxMetaClass(const char* name, const HyxMetaClass* base, const char* extendedName, const GUID& id)
      : _name(name), _extendedName(extendedName), _base(base), _id(id) {}

  std::string _name, _extendedName;
  const HyxMetaClass* _base;
  GUID _id;
};

// The description of that class, made when it isn't there yet. Without an id it gets HyxNameToGuid(className).
HyxMetaClass* fct_RetrieveMetaObject(const char* className, HyxMetaClass* base, const char* extendedName = "HyxNull",
                                     const GUID* id = nullptr);

// The description of that class; null when there is none yet.
HyxMetaClass* fct_FindMetaObject(const char* className);

// The id of the class or interface of that name; HyxNameToGuid(name) as long as it has no description.
GUID HyxClassIdOf(const char* name);

// One of the three HyxDeclare macros below stands first in the body of a class. It leaves the access public.
#define HYX_DECLARE_META(Class, Base, ...)                                                                             \
public:                                                                                                                \
  static HyxMetaClass* MetaObject() {                                                                                  \
    static HyxMetaClass* const meta = fct_RetrieveMetaObject(#Class, Base::MetaObject() __VA_OPT__(, ) __VA_ARGS__);   \
    return meta;                                                                                                       \
  }                                                                                                                    \
  static const GUID& ClassId() { return MetaObject()->GetClassId(); }                                                  \
  static const char* ClassName() { return #Class; }                                                                    \
  HyxMetaClass* GetMetaObject() const override { return MetaObject(); }

#define HyxDeclareClass(Class, Base) HYX_DECLARE_META(Class, Base)
// For an interface, which needs a constant IID_<Interface>.
#define HyxDeclareInterface(Interface, Base) HYX_DECLARE_META(Interface, Base, "HyxNull", &IID_##Interface)
// For an extension of the class, or of the late type, that has the name `Extended`.
#define HyxDeclareExtension(Class, Interface, Extended) HYX_DECLARE_META(Class, Interface, Extended)
