#pragma once
#include "Client.h"
#include "HyxQelStreamQelImpl.h"
#include "StoredData.h"
#include "Talvex/Model.h"

typedef std::vector<unsigned char> Bytes;

// What somebody knows of an object. The stream versions before 1700 hold whole numbers only. The object that it was
// measured from is a link of the attribute, and stands in its data too.
class Measure : public HyxQelStreamAttribute {
  HyxDeclareAttribute(Measure)

  explicit Measure(double value = 0, HyxIQelObject* from = nullptr) : value(value), from(from) { AddLink(from); }
  void Stream(HyxQelStream&) const override;
  void UnStream(HyxQelStream&) override;
  unsigned char IsStreamable(int, unsigned char& mustStream) const override { return mustStream = 1; }

  double value;
  HyxIQelObject* from;
};

Bytes BytesIn(const HyxQelStream&);

// Saves all that is explicit, with what it depends on.
Bytes Save(Model&, int version);
HyxListPtrHyxIQelObject ExplicitObjectsOf(HyxGeoFactory*);
// Answers the tags of all objects, in the order of these.
std::vector<unsigned> TagsOf(const Model&);
// Puts the objects into the order of their tags, as two models must have it before their saves can be compared.
void Reorder(Model&);
// Answers the error of the load, or null.
HyxKept<HyxError> Load(Model&, Bytes&, HyxQelUnserialize = Full);

// Makes an object of every kind that can be saved in that version, with a colour on every other one. The factory and
// two of the objects have a Measure.
void MakeEveryKind(HyxGeoFactory*, int version = CurrentVersion);

// Loads bytes that may be damaged. That must end in an error, or in a model that can be evaluated, saved and closed. It
// answers whether the load has succeeded, and a fault of the library raises std::logic_error.
bool LoadAndUse(Bytes);
