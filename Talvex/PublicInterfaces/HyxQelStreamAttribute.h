#pragma once
#include "HyxQelAttribute.h"
#include "HyxQelStreamAttrData.h"
#include <memory>

class HyxQelStream;

// Base of the attributes that are saved and loaded with their object.
class HyxQelStreamAttribute : public HyxQelAttribute {
  HyxDeclareAttribute(HyxQelStreamAttribute)

  short IsDirty() const override { return 1; }
  virtual void Stream(HyxQelStream&) const = 0;
  virtual void UnStream(HyxQelStream&) = 0;
  // in a save for that older version
  virtual unsigned char IsStreamable(int /*streamVersion*/, unsigned char& flag) const { return flag = 0; }

  // Links are saved with the attribute and keep their objects alive: each is an internal reference. An object may be
  // linked more than once.
  void AddLink(HyxIQelObject*);      // null is ignored
  void RemoveLink(HyxIQelObject*);   // the first link to it, if any; an implicit object may go with it
  void SetLinks(const HyxListPtrHyxIQelObject&);
  void GetLinks(HyxListPtrHyxIQelObject&) const;   // refills the list

  // A setting of its whole class.
  int MustStreamForStreamCompact() const { return Definition().GetStreamCompactMode(); }
  void SetMustStreamForStreamCompact(int mode) { Definition()._compactMode = mode; }

protected:
  HyxQelStreamAttribute() = default;
  HyxQelStreamAttribute(const HyxQelStreamAttribute&);   // with links of its own to the same objects
  HyxQelStreamAttribute& operator=(const HyxQelStreamAttribute&);

private:
  HyxQelStreamAttrData& Links();

  std::unique_ptr<HyxQelStreamAttrData> _links;   // made for the first link
};

void CastTo(HyxQelAttribute*, HyxQelStreamAttribute*& result);   // null for another kind; a null attribute is fatal

// Base of those that follow their object into a copy; they override ReportClonableAttributes.
class HyxQelStreamClonableAttribute : public HyxQelStreamAttribute {
public:
  int IsClonableAttribute() const override { return 1; }
};
