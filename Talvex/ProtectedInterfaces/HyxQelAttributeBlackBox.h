#pragma once
#include "HyxQelClassPool.h"
#include "HyxQelGreyBoxHeader.h"
#include "HyxQelStreamAttribute.h"
#include <vector>

// An attribute that can't be read in this process, because its class is unknown or too old, or because the user wants
// it so. It keeps the bytes of the attribute's data, and a save writes them back unchanged under the class they were
// stored with. That stored class has a definition of its own, which lasts as long as the process:
//
//   const HyxQelAttributeDef* stored;
//   HyxQelAttributeBlackBox::SearchAttributeDef(domain, name, version, stored);
//   auto* const box = HyxQelAttributeBlackBox::CreateForDefinition(stored, header);
//   box->UnstreamBox(stream, length);
//
// A copy has bytes, header and links of its own.
class HyxQelAttributeBlackBox : public HyxQelStreamAttribute {
  HyxDeclareAttribute(HyxQelAttributeBlackBox)
  HyxDeclareClassPool(HyxQelAttributeBlackBox, 10, hyxqelPoolTEMP)

  // Gives the definition that stands for a stored class of that domain, name and version, and makes it at the first
  // request. It has no creator, and no relation to a registered class of the same name.
  static void SearchAttributeDef(const char* domain, const char* name, int version, const HyxQelAttributeDef*&);

  // Gives the number of the definition that SearchAttributeDef has made for the same domain, name and version; 0 when
  // there is none. Numbers count from 1.
  static void FindDefFromID(const HyxQelAttributeDef*, unsigned& number);

  // Makes a box for a definition of SearchAttributeDef. The answer is null when FindDefFromID gives 0, as it does for a
  // registered class until SearchAttributeDef has been asked for it.
  static HyxQelAttributeBlackBox* CreateForDefinition(const HyxQelAttributeDef*,
                                                      const std::optional<HyxQelGreyBoxHeader>&);

  // Sets `box` to the attribute if it is a black box, and to null if not. Answers whether it is one. A null attribute
  // raises HyxFatalError.
  static int CastToBlackBox(HyxQelAttribute*, HyxQelAttributeBlackBox*& box);

  // The definition of the class that the box stands for; null without one. GetAttributeDef answers that of black boxes.
  void FindDef(const HyxQelAttributeDef*&) const;
  void SetDef(unsigned number);

  // Empty when the version in which the data was written isn't known.
  const std::optional<HyxQelGreyBoxHeader>& GetGreyBox() const { return _header; }
  void SetGreyBox(const std::optional<HyxQelGreyBoxHeader>& header) { _header = header; }

  // Takes the next `length` bytes of the stream as the data.
  void UnstreamBox(HyxQelStream&, unsigned length);
  unsigned GetDataLength() const;

  // Writes the bare data. A box that has never got any raises HyxFatalError.
  void Stream(HyxQelStream&) const override;
  // Gives the box empty data, and reads nothing: only who knows the length can read it, with UnstreamBox.
  void UnStream(HyxQelStream&) override;
  // Black boxes exist from the stream version 1002 on.
  unsigned char IsStreamable(int streamVersion, unsigned char& mustStream) const override;
  // Boxes are equal when they have the same data, of classes with the same domain and name in any version. The other
  // attribute must be a black box too, or HyxFatalError is raised.
  int Compare(const HyxQelAttribute&) const override;
  // Also names the class that the box stands for, unless the output is dedicated to persistent data.
  void Dump(HyxQelOutput&) const override;

private:
  std::optional<std::vector<unsigned char>> _data;
  std::optional<HyxQelGreyBoxHeader> _header;
  const HyxQelAttributeDef* _stored = nullptr;
};
