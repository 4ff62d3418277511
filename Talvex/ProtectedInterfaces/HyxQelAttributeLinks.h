#pragma once

class HyxIQelObject;

// The hooks of HyxQelStreamAttrData: a link of an attribute is an internal reference on its object, which the object's
// factory counts too. They answer 0, or -1 for null; an interface without kernel object is fatal.
int HyxQelAddAttributeLink(HyxIQelObject*);
int HyxQelReleaseAttributeLink(HyxIQelObject*);   // an implicit object may go with it
