/*
 * Keeps a value with its precision and perhaps a colour, and writes them to streams. Stream and
 * UnStream must keep the same order and types.
 */
#include "HyxFilletValueAttr.h"
#include "HyxQelOutput.h"
#include "HyxQelStream.h"

HyxDefineAttribute(HyxFilletValueAttr, HyxQelStreamAttribute, "NoAppDef", 1)

void HyxFilletValueAttr::Dump(HyxQelOutput& out) const {
  out << "\n----------DebugAttr---------------------------------------------\n";
  // The precision also tells whether there is a value at all.
  if (_precision == NoValue) out << "  _Value = No value record\n";
  else out << "  _Value =" << _value << "  _PrecisionValue = " << _precision << "\n";
  out << "--------------------------------------------------------------------\n";
}

void HyxFilletValueAttr::Stream(HyxQelStream& stream) const {
  stream.WriteShort(_precision);
  stream.WriteDouble(_value);
  // This flag tells the reader whether three numbers follow: 1 and the colour, or 0 alone.
  stream.WriteShort(_colour.has_value());
  if (_colour) stream.WriteShort(_colour->data(), 3);
}

void HyxFilletValueAttr::UnStream(HyxQelStream& stream) {
  stream.ReadShort(_precision);
  stream.ReadDouble(_value);
  short hasColour;
  stream.ReadShort(hasColour);
  // Otherwise a colour from before would outlast a stream that has none.
  _colour.reset();
  if (hasColour) stream.ReadShort(_colour.emplace().data(), 3);
}
