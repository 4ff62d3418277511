/*
 * Lets tests see an attribute's streamed data as a string, and fill an attribute from such a
 * string.
 */
#pragma once
#include "HyxQelStream.h"
#include "HyxQelStreamAttribute.h"
#include <string>

inline std::string BytesOf(const HyxMathStream& stream) {
  std::string bytes(stream.GetLength(), '\0');
  HyxMathStream::u64 copied;
  stream.GetMemoryCopy(bytes.size(), bytes.data(), copied);
  return bytes;
}

// The data that a save would write for the attribute.
inline std::string BytesOf(const HyxQelStreamAttribute& attribute) {
  HyxQelStream stream;
  attribute.Stream(stream);
  return BytesOf(stream);
}

// Takes the string by value, since the stream gets a pointer to its writable bytes.
inline void ReadFrom(std::string bytes, HyxQelStreamAttribute& attribute) {
  HyxQelStream stream(bytes.data(), bytes.size());
  attribute.UnStream(stream);
}
