#pragma once
#include <ostream>
#include <type_traits>

class HyxMathBox;
class HyxString;
class HyxUnicodeString;
struct HyxMathPoint;
struct HyxMathVector;

// Channel of traces and dumps: writes on a std::ostream, or on none, which drops everything given to it.
class HyxQelOutput {
public:
  explicit HyxQelOutput(std::ostream*);   // not owned

  static HyxQelOutput& GetOut();      // standard trace: std::cout
  static HyxQelOutput& GetErr();      // errors: std::cerr
  static HyxQelOutput& GetYbo();      // test harness: none until SetStream
  static HyxQelOutput& GetStatus();   // status lines: GetOut while their mode is on, else none
  static void SetStatusMode(int on);

  void SetStream(std::ostream* stream) { _stream = stream; }   // sends the channel elsewhere
  std::ostream* GetStream() const { return _stream; }          // null when it has none
  int IsActive() const { return _stream != nullptr; }

  int precision(int digits);   // stays set; answers the former one
  void SetFormat(int width);   // least width of the next value
  void Flush();

  // What a dump leaves out, for the dumping code to ask.
  void SetDedicatedToPersistentData(bool on) { _persistentOnly = on; }
  bool IsDedicatedToPersistentData() const { return _persistentOnly; }   // session data: versions, counts, addresses
  void SetPartialPersistentData(bool on) { _partial = on; }
  bool IsPartialPersistentData() const { return _partial; }   // dependency lists
  void SetVersionNumber(int version) { _version = version; }
  int GetVersionNumber() const { return _version; }   // what this stream version doesn't hold; at first the saved version

private:
  std::ostream* _stream;
  int _version;
  bool _persistentOnly = false, _partial = false;
};

// Whatever std::ostream prints, as it prints it, but an unsigned char as a number and a null text as nothing.
template <class T>
requires requires(std::ostream& stream, const T& value) { stream << value; }
HyxQelOutput& operator<<(HyxQelOutput& output, const T& value) {
  if (std::ostream* stream = output.GetStream()) {
    if constexpr (std::is_same_v<T, unsigned char>) *stream << static_cast<int>(value);
    else if constexpr (std::is_convertible_v<const T&, const char*>) {
      if (const char* text = value) *stream << text;
    } else *stream << value;
  }
  return output;
}
HyxQelOutput& operator<<(HyxQelOutput&, std::ostream& (*manipulator)(std::ostream&));   // std::endl
HyxQelOutput& operator<<(HyxQelOutput&, const HyxString&);
HyxQelOutput& operator<<(HyxQelOutput&, const HyxUnicodeString&);
HyxQelOutput& operator<<(HyxQelOutput&, const HyxMathPoint&);    // "x y z"
HyxQelOutput& operator<<(HyxQelOutput&, const HyxMathVector&);   // the same, directions too
HyxQelOutput& operator<<(HyxQelOutput&, const HyxMathBox&);      // six numbers in the order of GetExtremities
