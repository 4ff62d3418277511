#pragma once
#include "HyxQelAttribute.h"
#include "HyxQelStreamAttrData.h"
#include <memory>

class HyxQelStream;

// The base of attributes that are to be saved and loaded with their object, and that may link to other objects.
// HyxQelAttribute.h tells how to write an attribute class.
class HyxQelStreamAttribute : public HyxQelAttribute {
  HyxDeclareAttribute(HyxQelStreamAttribute)

  short IsDirty() const override { return 1; }

  // Stream writes the attribute's own values, and UnStream reads them back in the same order. Neither deals with the
  // links, which are there when UnStream is called. An attribute names other objects by these links alone. A program
  // that lacks its class saves the values as they are, and can't correct an object's tag among them. With its links, an
  // attribute has room for 4 GiB; a save of more raises HyxMathStreamError::InvalidValue.
  //
  // The data of an older program may be shorter. HyxQelStream::GetNumberOfBytesToRead tells how much is left of it. A
  // read beyond that gives bytes of what stands behind the attribute.
  virtual void Stream(HyxQelStream&) const = 0;
  virtual void UnStream(HyxQelStream&) = 0;

  // Whether the attribute can be written in the given, older version of the stream. A save in such a version leaves out
  // the attributes that answer 0, as they do by default. This library doesn't read what is put in `mustStream`.
  virtual unsigned char IsStreamable(int /*streamVersion*/, unsigned char& mustStream) const {
    mustStream = 0;
    return 0;
  }

  // Adds a link to an object; null is ignored. Each link is an internal reference, which keeps the object in its
  // factory: removing the object then only makes it implicit. An object may be linked more than once. A link to an
  // object of another factory is saved as null.
  void AddLink(HyxIQelObject*);

  // Drops the first link to the object, if there is one. An implicit object may be removed with its last link.
  void RemoveLink(HyxIQelObject*);

  // SetLinks replaces all links. GetLinks replaces the contents of the list by the linked objects, in order.
  void SetLinks(const HyxListPtrHyxIQelObject&);
  void GetLinks(HyxListPtrHyxIQelObject&) const;

  // These two read and set the compact mode (HyxQelAttrId.h) of the attribute's whole class, not of this one attribute.
  int MustStreamForStreamCompact() const { return Definition().GetStreamCompactMode(); }
  void SetMustStreamForStreamCompact(int mode) { Definition()._compactMode = HyxQelAttributeDef::InTwoBits(mode); }

protected:
  HyxQelStreamAttribute() = default;
  // A copy has links of its own to the same objects.
  HyxQelStreamAttribute(const HyxQelStreamAttribute&);
  HyxQelStreamAttribute& operator=(const HyxQelStreamAttribute&);

  // For an UnStream that takes memory for a number of entries which it has just read. It raises
  // HyxMathStreamError::Damaged if the rest of the attribute's data can't hold that many.
  void CheckCount(const HyxQelStream&, unsigned long long count, unsigned bytesEach) const;

private:
  HyxQelStreamAttrData& Links();

  std::unique_ptr<HyxQelStreamAttrData> _links;   // null until the first link is made
};

// Sets `result` to the attribute if it is a HyxQelStreamAttribute, and to null if not. A null attribute raises
// HyxFatalError.
void CastTo(HyxQelAttribute*, HyxQelStreamAttribute*& result);

// The base of stream attributes that follow their object into a copy. They override ReportClonableAttributes.
class HyxQelStreamClonableAttribute : public HyxQelStreamAttribute {
public:
  int IsClonableAttribute() const override { return 1; }
};
