/*
 * Reads from a setting which actions are wanted at which events, as one mask of actions per event.
 * The text is a list such as "clean=CloseAfter,Dummy=All": HyxJorEvt cuts it at the commas and
 * ReadItem cuts an item at '=' and '+', which here adds Clean to CloseAfter and Dummy to all ten
 * events. IsActive does this on its first call, loads a library if anything is wanted, and later
 * answers the stored masks.
 */
#include "HyxJorEvtAction.h"
#include "HyxQelDynamic.h"
#include "HyxQelOutput.h"
#include "HyxSettings.h"
#include <cctype>
#include <string_view>
#include <utility>

namespace {

using Actions = HyxJorEvtActions;
using std::string_view;

constexpr size_t maxLength = 1024;

constexpr struct {
  string_view name;
  Actions::Action action;
} actionNames[] = {{"DeltaMem", Actions::DeltaMem},     {"Clean", Actions::Clean},
                   {"Dummy", Actions::Dummy},           {"DumpMemory", Actions::DumpMemory},
                   {"CheckClean", Actions::CheckClean}, {"Tessellate", Actions::Tessellate}};

// An empty moment is found in any text, so those events need the name alone.
constexpr struct {
  string_view name, moment;   // the moment may stand anywhere behind the name
  unsigned Actions::*wanted;
} events[] = {{"Create", "", &Actions::Create},         {"Close", "Before", &Actions::CloseBefore},
              {"Close", "After", &Actions::CloseAfter}, {"Open", "Before", &Actions::OpenBefore},
              {"Open", "After", &Actions::OpenAfter},   {"Save", "Before", &Actions::SaveBefore},
              {"Save", "After", &Actions::SaveAfter},   {"Completed", "", &Actions::Completed},
              {"Extrapol", "", &Actions::Extrapol},     {"GenericNamed", "", &Actions::GenericNamed}};

// Splits off the part before the first separator, and leaves what stands behind it.
string_view TakePart(string_view& text, char separator) {
  const size_t end = text.find(separator);
  const string_view part = text.substr(0, end);
  text = end == string_view::npos ? string_view() : text.substr(end + 1);
  return part;
}

// The first letter may be small. Answers 0 for an unknown name.
unsigned ActionOf(string_view name) {
  if (name.empty()) return 0;
  const int capital = std::toupper(static_cast<unsigned char>(name[0]));
  for (const auto& [known, action] : actionNames)
    if (capital == known[0] && name.substr(1) == known.substr(1)) return action;
  return 0;
}

void ReadItem(string_view item, Actions& actions) {
  string_view rest = item;
  const unsigned action = ActionOf(TakePart(rest, '='));
  // An unknown name, or an empty item as between two commas, drops this item only; the next ones
  // are still read.
  if (!action) {
    HyxQelOutput& harness = HyxQelOutput::GetYbo();
    (harness.IsActive() ? harness : HyxQelOutput::GetOut()) << "<**HyxJorEvt ? \"" << item << "\"\n";
    return;
  }
  // Event names that match nothing are passed over in silence.
  for (; !rest.empty(); TakePart(rest, '+'))
    for (const auto& [name, moment, wanted] : events)
      if (rest.starts_with("All") || (rest.starts_with(name) && rest.find(moment) != string_view::npos))
        actions.*wanted |= action;
}

}

short HyxJorEvtAction::HyxJorEvt(const char* text, HyxJorEvtActions& actions) {
  // Cleared first, so that a null or overlong text leaves no action.
  actions = {};
  string_view rest = text ? text : "";
  if (rest.size() > maxLength) return 0;
  while (!rest.empty()) ReadItem(TakePart(rest, ','), actions);
  return actions != Actions();
}

short HyxJorEvtAction::IsActive(HyxJorEvtActions* actions) {
  // Both are initialized at compile time, so they are ready even for a call made while libraries
  // are still being initialized.
  static constinit Actions wanted;
  static constinit bool isRead = false;
  // The library may ask while it is being loaded.
  if (!std::exchange(isRead, true) && HyxJorEvt(HyxSettings::Get().HyxJorEvt, wanted)) {
    // A nested call during Load finds isRead set and gets the parsed masks. If the function is
    // missing, the masks are cleared for good, as the setting isn't read again.
    if (const LibraryFunction start = HyxQelDynamic::Load(HyxQelDynamic::DebugEvt)) start();
    else wanted = {};
  }
  if (actions) *actions = wanted;
  return wanted != Actions();
}
