#pragma once

class HyxIQelObject;

// HyxQelStreamAttrData calls these for the links of an attribute. Such a link is an internal reference on the object,
// which the object's factory counts too; an implicit object may go when it is released. Both answer 0, or -1 for null.
// An interface without a kernel object behind it is fatal.
int HyxQelAddAttributeLink(HyxIQelObject*);
int HyxQelReleaseAttributeLink(HyxIQelObject*);
