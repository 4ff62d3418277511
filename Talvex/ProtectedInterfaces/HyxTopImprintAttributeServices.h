#pragma once

class HyxGeoFactory;

// Whether a factory works with imprint attributes. Once it does, it does so for good, and saves and loads keep that.
class HyxTopImprintAttributeServices {
public:
  // Whether all factories do, because the variable HyxTopForceImprintActivation is defined.
  static unsigned char ForceImprintActivation();

  // Whether the factory itself has been set to it. Null answers 0.
  static unsigned char HasOldImprintAttribute(HyxGeoFactory*);
  // The same, or the topology library finds an imprint attribute in the factory.
  static unsigned char IsActive(HyxGeoFactory*);
  // Does nothing for null, and none at all while the variable HyxTopForceOldImprintInactivation is defined.
  static void SetActive(HyxGeoFactory*);

  // Whether an imprint attribute of that class comes from an older release.
  static unsigned char IsOldImprintAttribute(const char* className);
};
