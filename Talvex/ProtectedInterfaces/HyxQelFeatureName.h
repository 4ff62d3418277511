#pragma once

class HyxIQelObject;
class HyxUnicodeString;

// These two ask the library of features which feature of a part uses an object. They answer 1 if that library knows it.
// They answer 0 if no feature uses the object (HyxQelDebug::GetUsageContext), if the library raises a HyxError, and if
// there is no such library. The texts are emptied first.
unsigned char HyxQelFeatureName(HyxIQelObject*, HyxUnicodeString& name);
unsigned char HyxQelFeatureTypeName(HyxIQelObject*, HyxUnicodeString& type, HyxUnicodeString& subtype);
