/*
 * Gives the tests small operators that can be recorded, run again and compared. DrapedLine builds
 * a real model for a Drape, while Doubler needs no geometry and turns its input into twice that
 * number. A Doubler names DoublerReplay as its replay, which points to the library "TestDoubler",
 * and Loader declares the loading function under that same name. Repeating adds the record of
 * several runs to a Doubler.
 */
#pragma once
#include "HyxCircle.h"
#include "HyxExtGeoOperator.h"
#include "HyxExtQelReplay.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxGetFunctionAddress.h"
#include "HyxLine.h"
#include "HyxMathAxis.h"
#include "HyxQelContainerFunctions.h"
#include "HyxQelOutput.h"
#include "HyxTabulatedCylinder.h"
#include "HyxTalvexError.h"
#include "Talvex/Replay/Drape.h"

// Operators whose runs can be recorded.

// A model with a quarter of a cylinder, and an operator that drapes a line over it.
struct DrapedLine {
  // The cylinder has radius 50 and covers the quarter where x and y are positive, from 0 to 40
  // along K. The line runs just outside it: its ends are about 58 and 57 from the axis and its z
  // goes from 5 to 30, so it lies over the surface along its whole length.
  DrapedLine() {
    auto& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
    HyxCircle* const profile = HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory->GetImplicitGeoFactory())
                                   ->CreateCircle(50, HyxMathOIJ, 0, HyxPI / 2);
    op->surfaces = {creator.CreateTabulatedCylinder(profile, HyxMathK, 0, 40)};
    op->curves = {factory->CreateLine(HyxMathPoint(50, 30, 5), HyxMathPoint(35, 45, 30))};
  }
  DrapedLine(const DrapedLine&) = delete;
  ~DrapedLine() {
    // The operator goes before the container that it works on.
    op.reset();
    HyxCloseQelContainer(factory);
  }

  // Declared before the operator, whose initializer already uses it.
  HyxGeoFactory* const factory = HyxCreateQelContainer();
  std::unique_ptr<Drape> op = MakeDrape(factory);
};

// Finds the loaders that a test offers (Loader).
class DoublerReplay : public HyxExtQelReplay {
  HyxDeclareClass(DoublerReplay, HyxExtQelReplay)

  int GetSharedlibOfOperator(const char*, char*& library) override {
    // The name must be the one under which Loader declares its functions. Each call gives a new
    // array.
    library = new char[]{"TestDoubler"};
    return 0;
  }
  int GetAvailableOperators(HyxListValHyxString&) override { return 0; }
  bool IsTopological() override { return false; }
};

// An operator without geometry, whose input and output are a number.
class Doubler : public HyxQelOperator {
public:
  explicit Doubler(int input, HyxExtGeoOperator* extension = nullptr)
      : HyxQelOperator(nullptr, extension), input(input) {
    SetOperatorId("Doubler");
  }
  // The unique pointer frees the operator if reading raises an error; afterwards the caller owns
  // it.
  static HyxQelOperator* Load(HyxQelStream& stream, short, short) {
    auto op = std::make_unique<Doubler>(0);
    stream.ReadLong(op->input);
    return op.release();
  }

  int input, output = 0;
  bool isTopological = false, isOfApplication = false;
  // Places where a test can step in, for example to raise an error or to run another operator.
  // They are empty functions by default, so they can be called without a check.
  std::function<void()> onWriteInput = [] {}, onWriteOutput = [] {}, duringRun = [] {};

  bool IsAHyxTopOperator() override { return isTopological; }
  HyxTopOperator* IsTopological() override { return isTopological ? reinterpret_cast<HyxTopOperator*>(this) : nullptr; }
  void WriteInput(HyxQelStream& stream) override {
    // Comes before the number is written, so a failure here leaves no input in the stream.
    onWriteInput();
    stream.WriteLong(input);
  }
  void WriteOutput(HyxQelStream& stream) override {
    onWriteOutput();
    stream.WriteLong(output);
  }
  bool ValidateOutput(HyxQelStream& stream, HyxQelOutput&, int) override {
    int recorded;
    stream.ReadLong(recorded);
    return output == recorded;
  }

protected:
  bool IsNotAppli() override { return !isOfApplication; }
  HyxExtQelReplay* IsRecordable(short& version, short& subVersion) override {
    version = 3;
    subVersion = 4;
    return new DoublerReplay;
  }
  int RunOperator() override {
    duringRun();
    // Doubling in a wider type avoids an overflow of int: 2147483647 becomes 4294967294 and is
    // then cut to -2.
    output = static_cast<int>(2LL * input);   // a damaged record may hold any number
    return 0;
  }
};

// Lets an operator be recorded with several runs.
struct Repeating : HyxExtGeoOperator {
  explicit Repeating(Doubler* op) : HyxExtGeoOperator(op) { SetMultipleRun(); }
  bool IsMultipleRun() override { return true; }
  // Updates the operator in place instead of making a new one, so whoever steps through the runs
  // sees each input in the same object.
  HyxQelOperator* CreateOrUpdate(HyxQelStream& stream, short, short) override {
    stream.ReadLong(static_cast<Doubler*>(GetGMOperator())->input);
    return GetGMOperator();
  }
  void DumpMultipleRun(HyxQelStream& stream, HyxQelOutput& output) override {
    int input;
    stream.ReadLong(input);
    output << input << std::endl;
  }
};

struct RepeatedDoubler : Doubler {
  explicit RepeatedDoubler(int input) : Doubler(input, new Repeating(this)) { SetOperatorId("RepeatedDoubler"); }
  // Doubler::Load wouldn't do, because the operator that it makes lacks the extension for several
  // runs.
  static HyxQelOperator* Load(HyxQelStream& stream, short, short) {
    int input;
    stream.ReadLong(input);
    return new RepeatedDoubler(input);
  }
};

// Offers the loader of an operator, as its library would.
struct Loader {
  // Only the pointer to the name is kept for the destructor, so the name must outlive this object,
  // as a literal does.
  Loader(const char* name, HyxQelOperator* (*load)(HyxQelStream&, short, short)) : _name(name) {
    HyxDeclareFunction("TestDoubler", name, reinterpret_cast<LibraryFunction>(load));
  }
  // Withdraws the loader by declaring null under the same name.
  ~Loader() { HyxDeclareFunction("TestDoubler", _name, nullptr); }

private:
  const char* _name;
};

inline void Fail() { HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInput, "number"); }
