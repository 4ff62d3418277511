/*
 * Holds one event of a check, words it and puts it in order among others. One constructor takes
 * what an ordinary check found, the other takes an error of the cleaner, and isFromCleaner later
 * decides whether BuildMessage joins the stored texts or looks the index up in a message catalog.
 * The main object is stored first and the further ones after it. SortHyxVdReport gives a full
 * order by object and content, while TrivialIndexSortHyxVdReport looks only at the index and
 * isForced.
 */
#include "HyxVdReport.h"
#include "HyxError.h"
#include "HyxListOfHyxQelObjects.h"
#include "HyxMsgCatalog.h"
#include "HyxQelContainer.h"
#include "HyxQelName.h"
#include "HyxQelnull.h"
#include <algorithm>
#include <tuple>

namespace {

constexpr const char* catalogEnding = ".HyxVd_CHECKUP";

// A null array adds nothing, nor does a count of zero or less. What goes beyond MaxFurtherObjects
// is dropped.
void AppendObjects(std::vector<HyxKept<HyxQelObject>>& objects, int count, HyxQelObject* const* added) {
  if (!added) return;
  for (int i = 0; i < std::min(count, HyxVdReport::MaxFurtherObjects); ++i) objects.push_back(HyxKeep(added[i]));
}

HyxUnicodeString NameOf(const HyxQelObject* object, short format = HyxQelNameForReport) {
  HyxUnicodeString name;
  HyxVdName(object, name, format);
  return name;
}

// The names of the first objects, the integers and the texts: what {1}, {2} and so on stand for in a message.
std::vector<HyxUnicodeString> MessageParameters(const HyxVdReport& report) {
  // A confusion may have found hundreds of objects. Its first ones tell enough.
  constexpr size_t mostConfusedObjects = 3;
  const bool isConfusion = report.index.find("ConfusionOnGeometry") != std::string::npos;
  // The limit also moves the numbers of what follows: with 200 confused objects, {1} to {3} are
  // names and {4} is the first integer.
  const size_t named = std::min(report.objects.size(), isConfusion ? mostConfusedObjects : report.objects.size());

  std::vector<HyxUnicodeString> parameters;
  for (size_t i = 0; i < named; ++i) parameters.push_back(NameOf(report.objects[i].get()));
  for (const int integer : report.integers) parameters.emplace_back(std::to_string(integer));
  parameters.insert(parameters.end(), report.texts.begin(), report.texts.end());
  return parameters;
}

std::string MessageWithoutObject(const HyxVdReport& report) {
  if (!report.invalidAddress) return "*** Address.NULL " + report.index;
  return HyxUnicodeString::Format("*** Address.Invalid %p ", report.invalidAddress).CastToCharPtr() + report.index;
}

// Objects A and B with the text "gap" give "A, B : gap", or just "gap" without names. The texts
// are joined with nothing between them.
HyxUnicodeString MessageOfCleaner(const HyxVdReport& report, bool withNames) {
  HyxUnicodeString message;
  for (size_t i = 0; withNames && i < report.objects.size(); ++i) {
    message += i ? ", " : "";
    message += NameOf(report.objects[i].get());
  }
  message += withNames ? " : " : "";
  for (const HyxUnicodeString& text : report.texts) message += text;
  return message;
}

// The catalog is chosen by the class name of the main object, so each class brings its own texts.
// Without a catalog the answer names the one that was looked for, and leaves out the index and the
// object.
HyxUnicodeString MessageOfCatalog(const HyxVdReport& report, bool withNames) {
  const HyxQelObject* const object = report.GetMainObject();
  const HyxUnicodeString catalogName = NameOf(object, HyxQelNameOfClass) + catalogEnding;
  const HyxMsgCatalog* const catalog = HyxMsgCatalog::LoadMsgCatalog(catalogName.CastToCharPtr());
  if (!catalog) return catalogName + " : msg catalog can not be found ";

  HyxUnicodeString message = withNames ? NameOf(object) + " " : "";
  const std::vector<HyxUnicodeString> parameters = MessageParameters(report);
  const HyxUnicodeString text = catalog->BuildMessage(report.index.c_str(), parameters.data(), int(parameters.size()));
  // An empty text means that the catalog has no use for this index. The index itself then stands
  // in for it, followed by the first text when the report comes from a rule.
  if (text.GetLengthInChar()) return message + text;
  message += HyxUnicodeString(report.index);
  if (report.rule != HyxGeoClnIDs::RuleID() && !report.texts.empty()) message += report.texts.front();
  return message;
}

const char* PrefixOf(const HyxVdReport& report) {
  switch (report.event) {
    case HyxVdReport::Error: return report.isTolerated ? "$$$ " : "*** ";
    case HyxVdReport::Warning: return "??? ";
    default: return "";
  }
}

// What reports are sorted by first.
struct Place {
  // The report must have a main object. SortHyxVdReport sees to that before it makes a Place.
  explicit Place(const HyxVdReport& report)
      : tag(report.GetMainObject()->GetPersistentTag()), objects(report.objects.size()),
        integers(report.integers.size()), texts(report.texts.size()) {
    const HyxQelContainer* const container = report.GetMainObject()->GetContainerImpl();
    factory = container ? container->GetSessionIdNumber() : 0;
  }
  auto operator<=>(const Place&) const = default;

  // The defaulted comparison goes through the members as they are declared, so moving one changes
  // the sort. Session comes before tag, and the three sizes count only for reports on the same
  // object.
  unsigned factory, tag;
  size_t objects, integers, texts;
};

int Sign(std::strong_ordering order) { return (order > 0) - (order < 0); }

}

HyxVdReport::HyxVdReport(HyxQelCheck::Category category, HyxQelObject* mainObject, const char* family,
                         KindOfEvent event, const char* name, int objectCount, HyxQelObject* const* furtherObjects,
                         int integerCount, const int* givenIntegers, int textCount, const HyxUnicodeString* givenTexts,
                         short isTolerated, HyxGeoClnIDs::RuleID rule, unsigned char isForCompletion)
    : index(BuildIndex(mainObject, family, name)), event(event), category(category), rule(rule),
      isTolerated(isTolerated), isForced(event == Error), isForCompletion(isForCompletion) {
  // The clamp keeps a negative count from turning into a huge size. The 1 is for the main object.
  objects.reserve(1 + std::clamp(objectCount, 0, MaxFurtherObjects));
  objects.push_back(HyxKeep(mainObject));
  AppendObjects(objects, objectCount, furtherObjects);
  // More integers than MaxIntegers are all dropped, whereas objects and texts are cut to their
  // limits.
  if (givenIntegers && integerCount > 0 && integerCount <= MaxIntegers)
    integers.assign(givenIntegers, givenIntegers + integerCount);
  if (givenTexts && textCount > 0) texts.assign(givenTexts, givenTexts + std::min(textCount, MaxTexts));
}

// The event starts as an error and is lowered to a warning for the two milder types of error.
// isForced stays true in either case. The message is taken from the error at once, so BuildMessage
// doesn't need it later.
HyxVdReport::HyxVdReport(HyxQelObject* mainObject, HyxQelObject* secondObject, HyxError* error,
                         HyxQelCheck::Category category, unsigned char isForCompletion)
    : event(Error), category(category), isForced(true), isFromCleaner(true), isForCompletion(isForCompletion) {
  if (!error) HyxQelnull();
  objects.push_back(HyxKeep(mainObject));
  if (secondObject) objects.push_back(HyxKeep(secondObject));
  const int type = error->GetInformationOnErrorType();
  if (type == HyxError::AboutWarning || type == HyxError::AboutInformation) event = Warning;
  index = BuildIndex(nullptr, error->GetMsgId(), nullptr);
  texts.push_back(error->GetNLSMessage());
}

std::string HyxVdReport::BuildIndex(const HyxQelObject* object, const char* family, const char* name) {
  std::string index = family ? family : "";
  // Leaves room for the point and at least one character of the name; the final cut shortens the
  // rest. "Face" and "Gap" give "Face.Gap", but only "Face" when there is no object.
  const bool hasRoomForName = index.size() < MaxIndexLength - 1;
  if (object && name && hasRoomForName) index.append(".").append(name);
  if (index.size() > MaxIndexLength) index.resize(MaxIndexLength);
  return index;
}

void HyxVdReport::BuildMessage(int withNames, HyxUnicodeString& message) const {
  const HyxQelObject* const object = GetMainObject();
  if (!object) {
    message = HyxUnicodeString(MessageWithoutObject(*this));
    return;
  }
  message = PrefixOf(*this);
  // Without an interface the message is made of the index alone, and neither the names nor the
  // catalog are asked for.
  if (!object->GetInterface()) message += HyxUnicodeString("INVALID OBJECT : " + index);
  else message += isFromCleaner ? MessageOfCleaner(*this, withNames) : MessageOfCatalog(*this, withNames);
}

void HyxVdReport::BuildMessage(HyxListPtrHyxQelObject& named, KindOfEvent& kind, int withNames,
                               HyxUnicodeString& message) const {
  named.RemoveAll();
  for (const auto& object : objects) named.Append(object.get());
  kind = event;
  BuildMessage(withNames, message);
}

HyxQelObject* HyxVdReport::GetMainObject(KindOfEvent& kind) const {
  HyxQelObject* const object = GetMainObject();
  // Without a main object the caller's kind is left as it was.
  if (object) kind = event;
  return object;
}

bool HyxVdReport::IsConcernedBy(const HyxQelObject* object) const {
  return std::ranges::any_of(objects, [&](const auto& kept) { return kept.get() == object; });
}

int SortHyxVdReport(const HyxVdReport* first, const HyxVdReport* second) {
  const HyxVdReport& a = HyxRequired(first);
  const HyxVdReport& b = HyxRequired(second);
  // Reports without a main object come first and are equal among themselves. This must precede the
  // Place, which reads the main object.
  if (!a.GetMainObject() || !b.GetMainObject()) return !!a.GetMainObject() - !!b.GetMainObject();

  if (const int order = Sign(Place(a) <=> Place(b))) return order;
  const auto rest = [](const HyxVdReport& report) { return std::tie(report.objects, report.integers, report.texts); };
  if (const int order = Sign(rest(a) <=> rest(b))) return order;
  // Shorter indexes come first and the alphabet decides only between equal lengths, so "Z"
  // precedes "AB".
  return Sign(std::tuple(a.index.size(), std::string_view(a.index)) <=>
              std::tuple(b.index.size(), std::string_view(b.index)));
}

int TrivialIndexSortHyxVdReport(const HyxVdReport* first, const HyxVdReport* second) {
  const HyxVdReport& a = HyxRequired(first);
  const HyxVdReport& b = HyxRequired(second);
  // For the same index, reports that aren't forced come before forced ones.
  return Sign(std::tie(a.index, a.isForced) <=> std::tie(b.index, b.isForced));
}
