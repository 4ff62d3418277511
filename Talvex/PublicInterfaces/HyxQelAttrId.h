#pragma once

class HyxQelAttribute;
class HyxQelAttributeDef;
class HyxUnicodeString;

typedef HyxQelAttribute* (*HyxQelAttrCreator)();   // makes an empty attribute; null for a class that can't be made so

// Identity of an attribute class: each class has one, and its address tells the class. Macros in HyxQelAttribute.h make
// and register it.
class HyxQelAttrId {
public:
  // Registers the class for the life of the process, which the identity must share. The texts are copied; a null one is
  // fatal. Of two classes with the same domain and name the first is found. The modes are two-bit numbers, -2 to 1; the
  // short is not used.
  void SecureInit(const char* name, const char* domain, const HyxQelAttrId* parent, int version, int readMode,
                  int compactMode, HyxQelAttrCreator, short, HyxQelAttributeDef*& definition);
  void SecureInit(const char* name, const char* domain, const HyxQelAttrId* parent, int version, int readMode,
                  HyxQelAttrCreator creator, short mark, HyxQelAttributeDef*& definition) {
    SecureInit(name, domain, parent, version, readMode, 0, creator, mark, definition);
  }
  void SecureInit(const char* name, const char* domain, const HyxQelAttrId* parent, int version,
                  HyxQelAttrCreator creator, short mark, HyxQelAttributeDef*& definition) {
    SecureInit(name, domain, parent, version, 1, 0, creator, mark, definition);
  }

  // as HyxQelAttributeDef::FindDefinition, binding allowed
  static const HyxQelAttrId* FindAttrId(const char* name, const char* domain);

  const char* GetAttributeClassName() const { return _name; }   // null until it is registered, as the domain
  const char* GetDomainName() const { return _domain; }
  const HyxQelAttrId* GetParent() const { return _parent; }   // null for the root
  int GetVersion() const { return _version; }
  HyxQelAttrCreator GetCreator() const { return _creator; }
  void GetFullName(HyxUnicodeString&) const;   // "domain.name.version"

private:
  const char *_name = nullptr, *_domain = nullptr;
  const HyxQelAttrId* _parent = nullptr;
  int _version = 0;
  HyxQelAttrCreator _creator = nullptr;
};

// What is known of a registered attribute class. It is never freed.
class HyxQelAttributeDef {
public:
  // Null when there is none. Unless noBind is set, the binder of the domain is asked first to load the library of its
  // classes.
  static void FindDefinition(const char* domain, const char* name, const HyxQelAttributeDef*& definition,
                             int noBind = 0);

  const HyxQelAttrId* GetAttrId() const { return _id; }
  bool IsKindOf(const HyxQelAttrId*) const;                   // the class itself or one of its bases
  int IsPersistent() const;                                   // it derives from HyxQelStreamAttribute
  int GetReadMode() const { return _readMode; }               // 0: the complementary load skips it
  int GetStreamCompactMode() const { return _compactMode; }   // not 0: a compact stream must hold it

private:
  friend class HyxQelAttrId;
  friend class HyxQelStreamAttribute;
  HyxQelAttributeDef(const HyxQelAttrId* id, int readMode, int compactMode)
      : _id(id), _readMode(readMode), _compactMode(compactMode) {}

  const HyxQelAttrId* _id;
  signed _readMode : 2;
  mutable signed _compactMode : 2;
};
