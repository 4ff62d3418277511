#pragma once
#include "HyxListOfHyxGeometries.h"
#include "HyxListOfHyxIQelObjects.h"
#include <iosfwd>

class HyxGeometry;

// Whoever saves a case may add a line about it to the notes.
class HyxVdDumpOneLine {
public:
  virtual ~HyxVdDumpOneLine() = default;
  virtual void DumpOneLine(std::ostream&) const = 0;   // without a line end
};

// Saves the objects of a case that is worth a developer's look, such as the inputs of an operator that went wrong:
//
//   if (const HyxVd_NQel* saves = HyxVd_NQel::GetDebug("Fillet")) saves->Save(edge, face, "no support found");
//
// Each case becomes a model file with the ending ".NQel", and one line in the notes beside it, the file
// HyxVd_NQel_<prefix>.txt. While debug saves are recorded (HyxechSetup::DebugSaves), the models go into the records
// instead. An error ends a save quietly, and leaves no file.
//
// Saves are off unless the environment variable HyxVd_NQel is set. Its value is a list of options with ',' between
// them:
//
//   0, 1         off, on; on is the default
//   home=FOLDER  where the files go; by default the folder in Zud_Ybo_OUT, in Zud_TMP, or that of temporary files
//   keep=TEXT    saves only for operators whose name contains the text
//   extra=WORD   saves also for those who ask for that word
//   all          keeps each save, under a name with its number
//   last         keeps the last save of each operator, which is the default
//   prefix=TEXT  begins the names of files; by default the case of the test harness, or VORPA
//
// One thread at a time may save.
class HyxVd_NQel {
public:
  HyxVd_NQel(const HyxVd_NQel&) = delete;
  HyxVd_NQel& operator=(const HyxVd_NQel&) = delete;

  // Answers the object that saves for this operator, or null when nothing is to be saved. An extra name that is neither
  // null nor empty must be the word of the option "extra". With `force` the answer is never null, and the saves go by
  // the name of the operator that was answered last.
  static const HyxVd_NQel* GetDebug(const char* operatorName, const char* extraName = nullptr, int force = 0);

  // The saves. The text, which may be null, and the line of `dumper` stand in the notes. With `withColors`, the objects
  // are saved in colours that tell them apart. Objects that are null or removed are left out, and so are those of
  // another factory than the first one's. Nothing is saved when no object is left.

  void Save(const HyxListPtrHyxGeometry&, const char* text = nullptr, const HyxVdDumpOneLine* dumper = nullptr,
            int withColors = 0) const;
  // The array ends with a null.
  void Save(HyxGeometry* const* geometries, const char* text = nullptr, const HyxVdDumpOneLine* dumper = nullptr,
            int withColors = 0) const;
  // The second geometry may be null. Without the first one nothing is saved.
  void Save(HyxGeometry* first, HyxGeometry* second, const char* text = nullptr,
            const HyxVdDumpOneLine* dumper = nullptr, int withColors = 0) const;
  // The case is named after the federator, when that is frozen or each save is kept. A frozen one is saved only once.
  void SaveFederator(HyxGeometry* federator, HyxGeometry* second, const HyxListPtrHyxGeometry& others,
                     const char* text = nullptr, const HyxVdDumpOneLine* dumper = nullptr, int withColors = 0) const;
  void SaveObjects(const HyxListPtrHyxIQelObject&, const char* text = nullptr, const HyxVdDumpOneLine* dumper = nullptr,
                   int withColors = 0) const;
  void SaveObjects(HyxIQelObject* first, HyxIQelObject* second, const char* text = nullptr,
                   const HyxVdDumpOneLine* dumper = nullptr, int withColors = 0) const;

  // The same for an operator that hasn't asked GetDebug.

  static void Save(const char* operatorName, const HyxListPtrHyxGeometry& geometries, const char* text = nullptr,
                   const HyxVdDumpOneLine* dumper = nullptr, const char* extraName = nullptr, int withColors = 0) {
    if (const HyxVd_NQel* saves = GetDebug(operatorName, extraName)) saves->Save(geometries, text, dumper, withColors);
  }
  static void Save(const char* operatorName, HyxGeometry* const* geometries, const char* text = nullptr,
                   const HyxVdDumpOneLine* dumper = nullptr, const char* extraName = nullptr, int withColors = 0) {
    if (const HyxVd_NQel* saves = GetDebug(operatorName, extraName)) saves->Save(geometries, text, dumper, withColors);
  }
  static void Save(const char* operatorName, HyxGeometry* first, HyxGeometry* second, const char* text = nullptr,
                   const HyxVdDumpOneLine* dumper = nullptr, const char* extraName = nullptr, int withColors = 0) {
    if (const HyxVd_NQel* saves = GetDebug(operatorName, extraName))
      saves->Save(first, second, text, dumper, withColors);
  }
  static void SaveFederator(const char* operatorName, HyxGeometry* federator, HyxGeometry* second,
                            const HyxListPtrHyxGeometry& others, const char* text = nullptr,
                            const HyxVdDumpOneLine* dumper = nullptr, const char* extraName = nullptr,
                            int withColors = 0) {
    if (const HyxVd_NQel* saves = GetDebug(operatorName, extraName))
      saves->SaveFederator(federator, second, others, text, dumper, withColors);
  }
  static void SaveObjects(const char* operatorName, const HyxListPtrHyxIQelObject& objects, const char* text = nullptr,
                          const HyxVdDumpOneLine* dumper = nullptr, const char* extraName = nullptr,
                          int withColors = 0) {
    if (const HyxVd_NQel* saves = GetDebug(operatorName, extraName))
      saves->SaveObjects(objects, text, dumper, withColors);
  }
  static void SaveObjects(const char* operatorName, HyxIQelObject* first, HyxIQelObject* second,
                          const char* text = nullptr, const HyxVdDumpOneLine* dumper = nullptr,
                          const char* extraName = nullptr, int withColors = 0) {
    if (const HyxVd_NQel* saves = GetDebug(operatorName, extraName))
      saves->SaveObjects(first, second, text, dumper, withColors);
  }

  // The options may be changed at any time. A text that isn't set is null, and null or "" unsets it.

  // Whether saves are on.
  static int GetMode();
  // Switches the saves on or off, and answers whether they were on. It does nothing in a process in which neither the
  // variable nor a recording has asked for saves.
  static int TemporaryDesactivate(int on);
  static int GetDifferentName();   // the option "all"
  static void SetDifferentName(short on);
  static const char* GetExtraName();   // the option "extra"
  static void SetExtraName(const char*);
  static const char* GetPrefixeName();   // in spite of the name, the option "keep"
  static void SetPrefixeName(const char*);
  static const char* GetRecordDirectory();       // the option "home"
  static void SetRecordDirectory(const char*);   // ignores a folder that can't be written

private:
  HyxVd_NQel() = default;
};
