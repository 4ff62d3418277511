#include "HyxQelAttribute.h"
#include "HyxQelDomainBinder.h"

// A client's library of attributes, loaded when one of its domain is looked for.
class Finish : public HyxQelAttribute {
  HyxDeclareAttribute(Finish)
};

HyxImplementAttribute(Finish, HyxQelAttribute, "Workshop", 4)
HyxImplementDomainBinder(Workshop)
