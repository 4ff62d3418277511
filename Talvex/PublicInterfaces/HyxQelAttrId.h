#pragma once
#include <atomic>

class HyxQelAttribute;
class HyxQelAttributeDef;
class HyxUnicodeString;

// A function that makes an empty attribute of one class. It answers null if the class is abstract or has no default
// constructor.
typedef HyxQelAttribute* (*HyxQelAttrCreator)();

// The identity of an attribute class. Each class has exactly one, which its static GetId() answers, so identities are
// compared by their addresses. The macros in HyxQelAttribute.h make and register it.
class HyxQelAttrId {
public:
  constexpr HyxQelAttrId() = default;
  // An identity that is not registered, of a class that can't be created. The texts must live as long as it does.
  HyxQelAttrId(const char* name, const char* domain, int version) : _name(name), _domain(domain), _version(version) {}

  // Registers the class for the rest of the process, and sets `definition` to its entry. The identity must live that
  // long too. The name and the domain are copied; a null one raises HyxFatalError. If two classes have the same domain
  // and name, lookups find the one that was registered first.
  //
  // The two modes, which HyxQelAttributeDef explains, are kept in two bits each and so range from -2 to 1. The shorter
  // overloads take 0 for the compact mode and 1 for the read mode.
  void SecureInit(const char* name, const char* domain, const HyxQelAttrId* parent, int version, int readMode,
                  int compactMode, HyxQelAttrCreator, short unused, HyxQelAttributeDef*& definition);
  void SecureInit(const char* name, const char* domain, const HyxQelAttrId* parent, int version, int readMode,
                  HyxQelAttrCreator creator, short unused, HyxQelAttributeDef*& definition) {
    SecureInit(name, domain, parent, version, readMode, 0, creator, unused, definition);
  }
  void SecureInit(const char* name, const char* domain, const HyxQelAttrId* parent, int version,
                  HyxQelAttrCreator creator, short unused, HyxQelAttributeDef*& definition) {
    SecureInit(name, domain, parent, version, 1, 0, creator, unused, definition);
  }

  // Finds the identity of a registered class, and answers null if there is none. For a class that is not registered
  // yet, it first loads the library of the domain, if one is declared (HyxQelDomainBinder.h).
  static const HyxQelAttrId* FindAttrId(const char* name, const char* domain);

  // The name and the domain are null until the class is registered.
  const char* GetAttributeClassName() const { return _name; }
  const char* GetDomainName() const { return _domain; }

  // Answers the identity of the base class, and null for HyxQelAttribute itself.
  const HyxQelAttrId* GetParent() const { return _parent; }
  int GetVersion() const { return _version; }
  HyxQelAttrCreator GetCreator() const { return _creator; }

  // Sets `fullName` to "domain.name.version".
  void GetFullName(HyxUnicodeString& fullName) const;

private:
  const char* _name = nullptr;
  const char* _domain = nullptr;
  const HyxQelAttrId* _parent = nullptr;
  int _version = 0;
  HyxQelAttrCreator _creator = nullptr;
};

// What is known of a registered attribute class. It is never freed.
class HyxQelAttributeDef {
public:
  explicit HyxQelAttributeDef(const HyxQelAttrId* id, int readMode = 1, int compactMode = 0)
      : _id(id), _readMode(InTwoBits(readMode)), _compactMode(InTwoBits(compactMode)) {}

  // Sets `definition` to that of the named class, or to null if there is none. For a class that is not registered yet,
  // it first loads the library of the domain (HyxQelDomainBinder.h), unless `noBind` is set. Note that the domain comes
  // first here, while HyxQelAttrId::FindAttrId takes the name first.
  static void FindDefinition(const char* domain, const char* name, const HyxQelAttributeDef*& definition,
                             int noBind = 0);

  const HyxQelAttrId* GetAttrId() const { return _id; }

  // Whether the identity is that of this class or of one of its bases.
  bool IsKindOf(const HyxQelAttrId*) const;

  // Whether the class is a HyxQelStreamAttribute.
  int IsPersistent() const;

  // A light load leaves attributes of a class with the read mode 0 for the load of the rest. The compact mode is only
  // kept: other than 0, it says that even a compact stream must hold them. A class that is registered with 0 has the
  // compact mode of its base.
  int GetReadMode() const { return _readMode; }
  int GetStreamCompactMode() const { return _compactMode; }

  // Whether a load must keep the attributes of this class as black boxes, although the class could read them. The user
  // says so in the policy file (HyxAttributeLastChance.h).
  bool IsForcedBlackBox() const;

  // Whether an object may carry only one attribute of this class. So it is for a few of the kernel's classes, and for
  // those that have a file <domain>.<name>.<version>.txt in code/HyxQelAttribute/SingleExclusiveOwnership of the
  // runtime view. The variable HyxQelSingleOwnershipSingleAttribute with the value "NULL" turns the rule off.
  bool IsSingleExclusiveOwnership() const;

  // Warns the test harness of a class that a stream names and that can't be had.
  static void Lost(const char* domain, const char* name);

private:
  friend class HyxQelStreamAttribute;

  // The number that the two lowest bits stand for, with their sign.
  static signed char InTwoBits(int mode) { return static_cast<signed char>((mode & 1) - (mode & 2)); }

  const HyxQelAttrId* _id;
  signed char _readMode;
  mutable signed char _compactMode;
  // The answers to the two questions above, or -1 until each is asked for the first time.
  mutable std::atomic<signed char> _isForcedBlackBox = -1, _isSingleOwnership = -1;
};
