/*
 * Provides nodes whose check is a function chosen by the test, ready-made checks that report a
 * defect, and helpers that turn a checkup's reports into text. A checkup calls the node's check,
 * which writes its findings back into that same checkup, and the test then reads them as a count
 * or as messages.
 */
#pragma once
#include "HyxVd_CHECKUP.h"
#include "Talvex/Linked.h"
#include <functional>
#include <sstream>

// A node with a check of its own.
class CheckedNode : public Node {
public:
  typedef std::function<void(HyxVd_CHECKUP&, CheckedNode&)> OwnCheck;

  explicit CheckedNode(OwnCheck check = {}, unsigned type = HyxOrientableType) : Node(type), check(std::move(check)) {}
  void CheckUp(HyxVd_CHECKUP* checkup) override {
    // Must come before the count, so that checkCount tells how often the check really ran and not
    // how often the node was met.
    if (HasBeenCheckup()) return;
    ++checkCount;
    if (check) check(*checkup, *this);
  }

  OwnCheck check;
  int checkCount = 0;
};

// Checks that find a defect.
inline void FindGap(HyxVd_CHECKUP& checkup, CheckedNode& node) {
  const HyxUnicodeString gap("0.5");
  checkup.PotDeVin(HyxQelCheck::Geometry, &node, "Geometry", "Gap", 0, nullptr, 0, nullptr, 1, &gap);
}
inline void FindOffense(HyxVd_CHECKUP& checkup, CheckedNode& node) {
  checkup.Offense(HyxQelCheck::Geometry, &node, "EdgeCurve", "MappingLimits");
}

inline std::string TextOf(const HyxVd_CHECKUP& checkup) {
  std::ostringstream text;
  checkup.DumpStream(text);
  return text.str();
}

// The messages of the reports, each with a line end.
inline std::string MessagesOf(const HyxVd_CHECKUP& checkup) {
  std::string messages;
  const auto reports = checkup.GetReportOn(nullptr, HyxVd_CHECKUP::Everything);
  HyxUnicodeString message;
  // The reports are numbered from 1, and a null list gives an empty text.
  for (int i = 1; reports && i <= reports->Size(); ++i) {
    (*reports)[i]->BuildMessage(1, message);
    messages += message.CastToCharPtr() + std::string("\n");
  }
  return messages;
}
