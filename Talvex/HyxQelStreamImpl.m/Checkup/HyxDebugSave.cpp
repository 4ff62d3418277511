/*
 * Saves the objects of a debug case as a small model, either in a file of its own or as a link in
 * the current recording. HyxSaveDebugCase picks the objects that can be saved and hands them to a
 * Save, which chooses a name, adds a line to a text file of notes unless the options are for
 * records, and then writes the model. While that lasts, Appearance makes the objects visible and
 * may colour them, and it puts their look back at the end. Errors during the writing are
 * swallowed, so a failed debug save doesn't disturb the operation that asked for it.
 */
#include "HyxDebugSave.h"
#include "HyxDebuggerHooks.h"
#include "HyxFile.h"
#include "HyxGuards.h"
#include "HyxMathDebug.h"
#include "HyxQelContainer.h"
#include "HyxQelName.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelStreamVersion.h"
#include "HyxTextStream.h"
#include "HyxVd_NQel.h"
#include "HyxechSet.h"
#include "HyxechSetup.h"
#include <algorithm>
#include <atomic>
#include <iomanip>

namespace {

using Options = HyxDebugSaveOptions;
using Objects = std::vector<HyxKept<HyxQelObject>>;   // kept, since those who hear of a change may remove them

constexpr const char* defaultPrefix = "VORPA";
constexpr const char* ending = ".NQel";

// How a save shows its objects. They get back their own look at the end.
class Appearance {
public:
  // Notes each look before anything is changed. The looks refer to the objects without keeping
  // them, so the list given here must outlive this one.
  explicit Appearance(const Objects& objects) {
    for (const HyxKept<HyxQelObject>& object : objects) {
      Look look{*object, object->IsExplicit() != 0, object->IsNoShow() != 0, object->HasColor() != 0, {}};
      object->GetColor(look.color.red, look.color.green, look.color.blue);
      _looks.push_back(look);
    }
  }
  Appearance(const Appearance&) = delete;
  ~Appearance() {
    // Each object is restored under its own guard: an error on one doesn't stop the others, nor
    // leave the destructor.
    for (const Look& look : _looks) HyxIgnoringErrors([&] { Restore(look); });
  }

  void Show() {
    for (const Look& look : _looks) {
      look.object.SetExplicit();
      look.object.Show();
    }
  }

  // Without a federator the number of objects picks a row: three get blue, yellow and magenta.
  // With one, the first object is blue, the federator green and the rest yellow; a federator that
  // comes first is blue.
  void Color(const HyxQelObject* federator) {
    constexpr unsigned bright = 14;
    constexpr Rgb green{0, bright, 0}, blue{0, 0, bright}, yellow{bright, bright, 0}, magenta{bright, 0, bright},
        cyan{0, bright, bright};
    constexpr size_t most = 5;
    constexpr Rgb byCount[most][most] = {{green},
                                         {blue, yellow},
                                         {blue, yellow, magenta},
                                         {blue, yellow, green, magenta},
                                         {blue, yellow, green, cyan, magenta}};
    // The list must not be empty, or the row would be -1. Seven objects use the fifth row, and the
    // fifth to the seventh are all magenta.
    const Rgb* const colors = byCount[std::min(_looks.size(), most) - 1];
    for (size_t i = 0; i < _looks.size(); ++i) {
      HyxQelObject& object = _looks[i].object;
      if (!federator) Paint(object, colors[std::min(i, most - 1)]);
      else if (i == 0) Paint(object, blue);
      else Paint(object, &object == federator ? green : yellow);
    }
  }

private:
  struct Rgb {
    unsigned red, green, blue;
  };
  struct Look {
    HyxQelObject& object;
    bool wasExplicit, wasHidden, hadColor;
    Rgb color;
  };

  static void Paint(HyxQelObject& object, const Rgb& color) {
    object.PutColor(color.red, color.green, color.blue, /*notify*/ 0);
  }
  static void Restore(const Look& look) {
    // An object without a colour of its own is reset, not painted with what GetColor gave, or it
    // would end up with one.
    if (look.hadColor) Paint(look.object, look.color);
    else look.object.ResetColor(/*notify*/ 0);
    if (look.wasHidden) look.object.NoShow();
    if (!look.wasExplicit) look.object.SetMode(HyxQelImplicit);
  }

  std::vector<Look> _looks;
};

HyxQelObject* UsableObject(const HyxIQelObject* object) {
  // The address is tested before the first call through the pointer, since a debug case may name
  // objects that are gone.
  if (HyxQelNameBadAddressKb(object)) return nullptr;
  HyxQelObject* const kernel = object->IsQelKb();
  const bool isUsable = kernel && !kernel->IsContainer() && !kernel->IsRemoved() && kernel->GetSharedData();
  return isUsable ? kernel : nullptr;
}

// Answers the objects that can be saved, each once. They belong to one factory.
Objects UsableObjects(HyxListPtrHyxIQelObject wanted) {
  wanted.RemoveDuplicates();
  Objects objects;
  for (const HyxIQelObject* candidate : wanted) {
    HyxQelObject* const object = UsableObject(candidate);
    // The first usable object sets the factory, and later ones from another are left out.
    if (object && (objects.empty() || objects[0]->GetSharedData() == object->GetSharedData()))
      objects.push_back(HyxKeep(object));
  }
  return objects;
}

HyxListPtrHyxIQelObject InterfacesOf(const Objects& objects) {
  HyxListPtrHyxIQelObject interfaces;
  for (const auto& object : objects) interfaces.Append(static_cast<HyxIQelObject*>(object->GetInterface()));
  return interfaces;
}

std::string NameOf(const HyxQelObject& object, short format = HyxQelNameForReport) {
  HyxUnicodeString name;
  HyxVdName(&object, name, format);
  return name.CastToCharPtr();
}

class Save {
public:
  Save(const HyxDebugCase& what, const Objects& objects, Options& options, unsigned number)
      : _case(what), _objects(objects), _options(options), _number(number),
        _federator(what.federator ? UsableObject(what.federator) : nullptr),
        _prefix(options.prefix.empty() ? defaultPrefix : options.prefix) {}

  void Run() {
    const std::string scenario = HyxMathYbo::GetScenarioOr("");
    const bool isFrozen = _federator && _federator->IsPermanentFrozen();
    // A scenario always wins over the federator. Without one, the federator gives the name if it
    // is frozen or if each save is kept.
    const bool isNamedAfterFederator = _federator && scenario.empty() && (_options.keepsEachSave || isFrozen);
    _name = HyxAsPlainName(isNamedAfterFederator ? FederatorName(isFrozen) : OperatorName(scenario));
    if (!_options.isForRecords) AddNote();

    const bool isOnlyOnce = isNamedAfterFederator && !_options.keepsEachSave;
    // The note is already written by now, so a repeated case still leaves its line though the
    // model isn't saved again.
    if (isOnlyOnce && _federator->IsNQelAlreadyFrozenSaved()) return;
    const bool isSaved = SaveModel();
    // The mark is set only after success, so a failed save is tried again next time.
    if (isOnlyOnce && isSaved) _federator->SetNQelAlreadyFrozenSaved(1);
  }

private:
  // With prefix P, number 12 and a federator F, this gives P_000012_F, or PF if it is frozen. An
  // empty prefix is not replaced by the default here.
  std::string FederatorName(bool isFrozen) const {
    std::string name = _options.prefix;
    if (_options.keepsEachSave && !isFrozen) name.append("_").append(Number()).append("_");
    return name + NameOf(*_federator);
  }

  // Records get a counter in hexadecimal: 26 gives 0000001A_ before the operator. Otherwise number
  // 12 gives VORPA_000012_ and the operator if each save is kept, and without the number the same
  // operator gets the same name again.
  std::string OperatorName(const std::string& scenario) const {
    const std::string& operatorName = _options.currentOperator;
    if (_options.isForRecords) {
      // The counter is shared by the process, so it is raised atomically and two records don't get
      // the same number.
      const unsigned number = ++std::atomic_ref(HyxechSetup::_AvoidSameNameCounter);
      const HyxUnicodeString counter = HyxUnicodeString::Format("%08X_", number);
      return counter.CastToCharPtr() + operatorName;
    }
    if (_options.keepsEachSave) return _prefix + "_" + Number() + "_" + operatorName;
    return _prefix + "_" + (scenario.empty() ? "" : scenario + "_") + operatorName;
  }

  std::string Number() const { return HyxUnicodeString::Format("%06u", _number).CastToCharPtr(); }

  HyxUnicodeString PathOf(const std::string& fileName) const {
    return HyxJoinPath(_options.folder.c_str(), fileName.c_str());
  }

  void AddNote() const {
    HyxTextStream line;
    line << std::setw(6) << _number << " # Open(" << _name << ");  " << NameOf(*_objects[0]) << " "
         << _options.currentOperator << " ( ";
    for (size_t i = 1; i < _objects.size(); ++i) line << (i > 1 ? " " : "") << NameOf(*_objects[i]);
    line << " )";
    if (_case.text && *_case.text) line << " " << _case.text;
    if (_case.dumper) _case.dumper->DumpOneLine(line << " ");
    line << "\n";

    const HyxUnicodeString path = PathOf("HyxVd_NQel_" + HyxAsPlainName(_prefix) + ".txt");
    // Being static, the mode is "w" for the first note only; from the second on it is "a", and the
    // lines add up.
    static const char* mode = "w";   // the notes of an earlier process go
    hyxvdio();
    const HyxFile file = HyxFOpenAmongOthers(path.CastToCharPtr(), mode);
    mode = "a";
    // If the file can't be opened the note is dropped and the save goes on.
    if (file) std::fputs(line.str().c_str(), file.get());
  }

  // Answers whether the model has been saved.
  bool SaveModel() const {
    const HyxScopedValue saving(_options.isSaving, true);
    // Declared after the flag, so the looks are restored before saving ends.
    Appearance appearance(_objects);
    bool isSaved = false;
    HyxIgnoringErrors([&] {
      // The look must change before the model is made, since the model is taken from the objects
      // as they are then.
      appearance.Show();
      if (_case.withColors) appearance.Color(_federator);
      isSaved = HyxechSetup::IsRecording(HyxechSetup::DebugSaves) ? Record() : WriteFile();
    });
    return isSaved;
  }

  std::unique_ptr<HyxQelStream> MakeModel() const {
    auto stream = std::make_unique<HyxQelStream>(0, HyxQelStreamMemory);
    HyxQelStreamQelImpl& engine = stream->GetEngine();
    engine.SetCleanAuthorization(0);
    engine.Serialize_Aside(*stream, InterfacesOf(_objects), HyxQelStreamVersionOfNQelSaved());
    return stream;
  }

  bool WriteFile() const {
    const HyxUnicodeString path = PathOf(_name + ending);
    HyxQelOutput::GetYbo() << "HyxVd_NQel " << std::setw(6) << _number << " \"" << path << "\"\n";
    // The bytes belong to the stream, so the model must live until they are stored.
    const std::unique_ptr<HyxQelStream> model = MakeModel();
    unsigned long long length;
    const void* const bytes = model->GetImpl()->GetBuffer(length);
    return HyxStoreFileAmongOthers(path.CastToCharPtr(), bytes, length);
  }

  bool Record() const {
    HyxechSet* const set = HyxechSetup::GetPlackBackForRecording();
    const bool isInside = HyxechSetup::GetCurrentApplicativeStack();
    // Within an applicative stack a record is made only if the recording allows those without an
    // enclosing one.
    if (!set || (isInside && !HyxechSetup::IsRecording(HyxechSetup::WithoutEnclosingRecord))) return false;
    HyxechAttribute* const record =
        HyxGMayday::BeforePublishOperator(HyxechSetup::DebugSaves, _options.currentOperator.c_str());
    if (!record) return false;
    // Publishes the record on each way out from here, also when the model can't be added.
    const HyxAtScopeEnd publish([&] { HyxGMayday::PublishOperator(record, 1, 0); });

    const unsigned factory = _objects[0]->GetContainerImpl()->GetSessionIdNumber();
    const std::vector<HyxBaseUnknown*> inputs = [&] {
      const HyxListPtrHyxIQelObject interfaces = InterfacesOf(_objects);
      return std::vector<HyxBaseUnknown*>(interfaces.begin(), interfaces.end());
    }();
    record->SetInteger(HyxechSetup::GeoSessionIdOutput(), static_cast<int>(factory));
    record->SetValue(HyxechMeta(HyxechSetup::InputNeutral(), static_cast<int>(inputs.size())), inputs.data());
    return AddModel(*set, *record, factory);
  }

  // A few frozen objects are recorded once, under their own names.
  bool AddModel(HyxechSet& set, HyxechAttribute& record, unsigned factory) const {
    constexpr size_t mostNames = 3;
    const bool isNamedAfterObjects =
        _objects.size() <= mostNames &&
        std::ranges::all_of(_objects, [](const auto& object) { return object->IsPermanentFrozen(); });
    const HyxUnicodeString name((isNamedAfterObjects ? NamesOfObjects() : _name) + ending);
    const HyxUnicodeString key = HyxUnicodeString::Format("GeoFactory_%u", factory);
    // Up to three objects, all frozen, share a model: if their name is known for this factory, the
    // record is linked to the existing data and no new model is made.
    if (HyxechData* const known = isNamedAfterObjects ? set.GetDataLink(key, name) : nullptr) {
      set.SetDataLink(key, name, known, &record);
      return true;
    }
    std::unique_ptr<HyxQelStream> model;
    // The model is made before anything is linked. If that fails, the record gets the error and no
    // link to a model.
    if (HyxError* error = HyxErrorRaisedBy([&] { model = MakeModel(); })) {
      HyxGMayday::NoteFailure(record, *error);
      HyxError::Flush(error);
      return false;
    }
    // The new data takes the stream over, hence release().
    set.SetDataLink(key, name, new HyxechDataHyxMathStream(model.release(), name, factory, &set, &record), &record);
    return true;
  }

  std::string NamesOfObjects() const {
    constexpr short format = HyxQelNameTag | HyxQelNameAbbreviate | HyxQelNameFactory;
    std::string names = NameOf(*_objects[0], format);
    for (size_t i = 1; i < _objects.size(); ++i) names.append(".").append(NameOf(*_objects[i], format));
    return names;
  }

  const HyxDebugCase& _case;
  const Objects& _objects;
  // A reference, so that isSaving is set in the options of the caller and not in a copy.
  Options& _options;
  const unsigned _number;
  HyxQelObject* const _federator;   // null when there is none that can be saved
  const std::string _prefix;
  std::string _name;   // of the model, without its ending
};

}

void HyxSaveDebugCase(const HyxDebugCase& what) {
  static unsigned count = 0;
  const Objects objects = UsableObjects(what.objects);
  if (objects.empty()) return;
  // Counted only when there is something to save, so the numbers in notes and names have no gaps
  // for empty cases.
  ++count;
  Save(what, objects, Options::OfProcess(), count).Run();
}
