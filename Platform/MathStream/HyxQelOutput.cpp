#include "HyxQelOutput.h"
#include "HyxMathBox.h"
#include "HyxQelStreamVersion.h"
#include "HyxString.h"
#include "HyxUnicodeString.h"
#include <iostream>
#include <string_view>

namespace {
bool showsStatus = false;
}

HyxQelOutput::HyxQelOutput(std::ostream* stream) : _stream(stream), _version(HyxQelStreamVersionOfHyxPartSaved()) {}

HyxQelOutput& HyxQelOutput::GetOut() {
  static HyxQelOutput output(&std::cout);
  return output;
}

HyxQelOutput& HyxQelOutput::GetErr() {
  static HyxQelOutput output(&std::cerr);
  return output;
}

HyxQelOutput& HyxQelOutput::GetYbo() {
  static HyxQelOutput output(nullptr);
  return output;
}

HyxQelOutput& HyxQelOutput::GetStatus() {
  static HyxQelOutput none(nullptr);
  return showsStatus ? GetOut() : none;
}

void HyxQelOutput::SetStatusMode(int on) { showsStatus = on; }

int HyxQelOutput::precision(int digits) { return _stream ? static_cast<int>(_stream->precision(digits)) : digits; }

void HyxQelOutput::SetFormat(int width) {
  if (_stream) _stream->width(width);
}

void HyxQelOutput::Flush() {
  if (_stream) _stream->flush();
}

HyxQelOutput& operator<<(HyxQelOutput& output, const HyxString& text) {
  return output << std::string_view(text.CastToCharPtr(), text.GetLength());
}

HyxQelOutput& operator<<(HyxQelOutput& output, const HyxUnicodeString& text) {
  return output << std::string_view(text.CastToCharPtr(), text.GetLengthInChar());
}

HyxQelOutput& operator<<(HyxQelOutput& output, const HyxMathPoint& p) {
  return output << p.x << ' ' << p.y << ' ' << p.z;
}
HyxQelOutput& operator<<(HyxQelOutput& output, const HyxMathVector& v) {
  return output << v.x << ' ' << v.y << ' ' << v.z;
}

HyxQelOutput& operator<<(HyxQelOutput& output, const HyxMathBox& box) {
  double xmin, xmax, ymin, ymax, zmin, zmax;
  box.GetExtremities(xmin, xmax, ymin, ymax, zmin, zmax);
  return output << xmin << ' ' << xmax << ' ' << ymin << ' ' << ymax << ' ' << zmin << ' ' << zmax;
}
