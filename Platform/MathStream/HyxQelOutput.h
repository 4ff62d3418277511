#pragma once
#include <ostream>
#include <type_traits>

class HyxString;
class HyxUnicodeString;
struct HyxMathBox;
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

  // Whatever std::ostream prints, as it prints it, but an unsigned char as a number and a null text as nothing.
  template <class T>
  requires requires(std::ostream& stream, const T& value) { stream << value; }
  HyxQelOutput& operator<<(const T& value) {
    if (!_stream) return *this;
    if constexpr (std::is_same_v<T, unsigned char>) *_stream << static_cast<int>(value);
    else if constexpr (std::is_convertible_v<const T&, const char*>) {
      if (const char* text = value) *_stream << text;
    } else *_stream << value;
    return *this;
  }
  HyxQelOutput& operator<<(std::ostream& (*manipulator)(std::ostream&)) {   // std::endl
    if (_stream) manipulator(*_stream);
    return *this;
  }

  int precision(int digits);   // stays set; answers the former one
  void SetFormat(int width);   // least width of the next value
  void Flush();

  // For the dumping code to ask. At first nothing is left out but what the saved version doesn't hold.
  void SetDedicatedToPersistentData(bool on) { _leavesOutSession = on; }
  bool IsDedicatedToPersistentData() const { return _leavesOutSession; }   // without versions, counts and addresses
  void SetPartialPersistentData(bool on) { _leavesOutDependencies = on; }
  bool IsPartialPersistentData() const { return _leavesOutDependencies; }   // without dependency lists
  void SetVersionNumber(int version) { _version = version; }
  int GetVersionNumber() const { return _version; }   // without what this stream version doesn't hold

private:
  std::ostream* _stream;
  int _version;
  bool _leavesOutSession = false, _leavesOutDependencies = false;
};

HyxQelOutput& operator<<(HyxQelOutput&, const HyxString&);
HyxQelOutput& operator<<(HyxQelOutput&, const HyxUnicodeString&);
HyxQelOutput& operator<<(HyxQelOutput&, const HyxMathPoint&);    // "x y z"
HyxQelOutput& operator<<(HyxQelOutput&, const HyxMathVector&);   // the same, directions too
HyxQelOutput& operator<<(HyxQelOutput&, const HyxMathBox&);      // six numbers in the order of GetExtremities
