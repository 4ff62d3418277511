#pragma once

class HyxHashDico;
class HyxQelAttrId;
class HyxUnicodeString;

// What a user may ask for when attributes of unknown or unwanted classes spoil a model. The environment variable
// HyxQelStreamAttributeLastChance holds the word NoSave, or the path of a folder, which is created if it is missing.
//
// With NoSave, models are saved without any attributes. That also drops what defines foreign geometry
// (HyxForeignGeometryData.h): once loaded, it raises an error at each evaluation.
//
// In a folder, the file OnRead.txt has a line for each class:
//
//   MyApplication.Weight.1=BlackBox
//
// The number is the version of the class in this program. Attributes that the program can't read, since it lacks their
// class or has an older version of it, are black boxes in any case. Forbidden and Delete don't reach them, and
// Mandatory takes them for missing.
//
// Variable and file are read once, at the first question.
enum HyxAttributeLastChance {
  HyxAttributeNoPolicy = 0,
  HyxAttributeBlackBox = 3,    // a load keeps the attributes as black boxes
  HyxAttributeForbidden = 4,   // a load refuses a stream that holds such an attribute
  HyxAttributeMandatory = 5,   // a load refuses a stream that has attributes, but none of this class
  HyxAttributeDelete = 7       // a load drops the attributes
};

// Answers whether there is a policy folder, and then gives its path and the table, which leads from the full names of
// classes to values of HyxAttributeLastChance. The table is null when the file names no class. Either output may be
// null.
bool GetAttributeLastChancePolicy(HyxUnicodeString* folder, const HyxHashDico** table);

// Answers what the table says of one class.
HyxAttributeLastChance GetAttributeLastChance(const HyxQelAttrId&);

// Whether saves leave out all attributes.
bool IsAttributeLastChanceNoSave();
