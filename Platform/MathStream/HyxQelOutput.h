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

  // Sends the channel elsewhere. The stream isn't owned: keep it until another one is set, or null.
  void SetStream(std::ostream* stream) { _stream = stream; }
  std::ostream* GetStream() const { return _stream; }   // null when it has none
  int IsActive() const { return _stream != nullptr; }

  // Prints what a std::ostream prints, in the same way, except an unsigned char as a number and a null text as nothing.
  template <class T>
  requires requires(std::ostream& stream, const T& value) { stream << value; }
  HyxQelOutput& operator<<(const T& value) {
    if (!_stream) return *this;
    if constexpr (std::is_same_v<T, unsigned char>) {
      *_stream << static_cast<int>(value);
    } else if constexpr (std::is_convertible_v<const T&, const char*>) {
      if (const char* text = value) *_stream << text;
    } else {
      *_stream << value;
    }
    return *this;
  }
  HyxQelOutput& operator<<(std::ostream& (*manipulator)(std::ostream&)) {   // std::endl
    if (_stream) manipulator(*_stream);
    return *this;
  }

  int precision(int digits);   // stays set; answers the former one
  void SetFormat(int width);   // least width of the next value
  void Flush();

  // The code that dumps asks these what to leave out. At first that is only what the saved version doesn't hold.

  // A dump that is dedicated to persistent data leaves out versions, counts and addresses.
  void SetDedicatedToPersistentData(bool on) { _leavesOutSession = on; }
  bool IsDedicatedToPersistentData() const { return _leavesOutSession; }
  // A partial dump leaves out the lists of dependencies.
  void SetPartialPersistentData(bool on) { _leavesOutDependencies = on; }
  bool IsPartialPersistentData() const { return _leavesOutDependencies; }
  // A dump leaves out what this stream version doesn't hold.
  void SetVersionNumber(int version) { _version = version; }
  int GetVersionNumber() const { return _version; }

private:
  std::ostream* _stream;
  int _version;
  bool _leavesOutSession = false, _leavesOutDependencies = false;
};

HyxQelOutput& operator<<(HyxQelOutput&, const HyxString&);
HyxQelOutput& operator<<(HyxQelOutput&, const HyxUnicodeString&);
HyxQelOutput& operator<<(HyxQelOutput&, const HyxMathPoint&);    // "x y z"
HyxQelOutput& operator<<(HyxQelOutput&, const HyxMathVector&);   // "x y z", for directions too
HyxQelOutput& operator<<(HyxQelOutput&, const HyxMathBox&);      // six numbers in the order of GetExtremities
