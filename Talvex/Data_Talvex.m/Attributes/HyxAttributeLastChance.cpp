/*
 * Reads once, from a setting, what is to become of attributes, and answers questions about it from
 * then on. The setting is either the word NoSave or the path of a folder, whose OnRead.txt gives
 * actions by class name. The three functions at the end all go through GetPolicy, so whichever is
 * called first reads the table.
 */
#include "HyxAttributeLastChance.h"
#include "HyxFile.h"
#include "HyxHashDico.h"
#include "HyxMathStreamError.h"
#include "HyxQelAttrId.h"
#include "HyxSettings.h"
#include <string_view>

namespace {

// The first word that the text contains decides, in this order.
HyxAttributeLastChance FindAction(std::string_view text) {
  constexpr std::pair<std::string_view, HyxAttributeLastChance> words[] = {{"Delete", HyxAttributeDelete},
                                                                           {"Forbidden", HyxAttributeForbidden},
                                                                           {"Mandatory", HyxAttributeMandatory},
                                                                           {"BlackBox", HyxAttributeBlackBox}};
  // The order of the words counts, not their place in the text: "BlackBox, Delete" gives
  // HyxAttributeDelete.
  for (const auto& [word, action] : words)
    if (text.find(word) != text.npos) return action;
  return HyxAttributeNoPolicy;
}

struct Policy {
  Policy();
  void ReadTable(const char* path);

  bool savesNone = false, hasFolder = false;
  HyxUnicodeString folder;
  HyxHashDico actions;   // from the full name of a class to its action
};

Policy::Policy() {
  const char* const setting = HyxSettings::Get().HyxQelStreamAttributeLastChance;
  if (!setting) return;
  savesNone = std::string_view(setting) == "NoSave";
  if (savesNone) return;
  // The folder is created only if it can't be accessed. If that fails too, the policy stays empty,
  // as without a setting.
  if (_HyxFileAccess(setting) && _HyxCreateDirectory(setting)) return;
  hasFolder = true;
  folder = setting;
  ReadTable(HyxJoinPath(setting, "OnRead.txt").CastToCharPtr());
}

void Policy::ReadTable(const char* path) {
  const auto lines = HyxReadLines(path);
  if (!lines) {
    if (_HyxFileAccess(path, HyxFileReadable) != 0) return;   // there is no table
    // Such as for want of file handles. Without its table, the policy would let pass what the user has forbidden.
    HyxMathStreamError::Raise(HyxMathStreamError::File, path, 0);
  }
  for (const std::string& line : *lines) {
    // The first '=' splits the line and nothing is trimmed, so a blank before it becomes part of
    // the class name.
    const size_t end = line.find('=');
    if (end == line.npos) continue;
    const HyxAttributeLastChance action = FindAction(std::string_view(line).substr(end + 1));
    if (action == HyxAttributeNoPolicy) continue;
    // The number of the action itself is stored in place of an address, so this pointer must never
    // be followed.
    actions.Insert(HyxUnicodeString(line.substr(0, end)), reinterpret_cast<void*>(std::uintptr_t(action)));
  }
}

const Policy& GetPolicy() {
  // Never deleted, so the table that callers get a pointer to stays valid until the process ends.
  // If the constructor throws, the next call tries again.
  static const Policy& policy = *new Policy;
  return policy;
}

}

bool GetAttributeLastChancePolicy(HyxUnicodeString* folder, const HyxHashDico** table) {
  const Policy& policy = GetPolicy();
  if (!policy.hasFolder) return false;
  if (folder) *folder = policy.folder;
  // A folder without actions still answers true, but with a null table.
  if (table) *table = policy.actions.Size() > 0 ? &policy.actions : nullptr;
  return true;
}

HyxAttributeLastChance GetAttributeLastChance(const HyxQelAttrId& id) {
  const Policy& policy = GetPolicy();
  // Spares the making of the full name when there is nothing to look up.
  if (policy.actions.Size() == 0) return HyxAttributeNoPolicy;
  HyxUnicodeString name;
  id.GetFullName(name);
  return HyxAttributeLastChance(reinterpret_cast<std::uintptr_t>(policy.actions.Locate(name)));
}

bool IsAttributeLastChanceNoSave() { return GetPolicy().savesNone; }
