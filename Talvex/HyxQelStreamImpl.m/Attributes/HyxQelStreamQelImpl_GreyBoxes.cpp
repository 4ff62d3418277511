/*
 * Answers two questions for the process: whether grey boxes are on, which a setting decides once,
 * and whether new ones are forbidden, a flag that the code here can raise but not lower.
 */
#include "HyxGetFunctionAddress.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxSettings.h"
#include <atomic>
#include <string_view>

namespace {

constinit std::atomic<bool> isNewGreyBoxForbidden = false;

bool ReportCreator() {
  const bool isFound = HyxGetFunctionAddress("HyxQelAttributeGreyBoxes", "HyxQelAttributeGreyBoxesCreator");
  HyxQelOutput::GetOut() << "<-- About HyxQelAttributeGreyBox=2 : " << (isFound ? " <OKAY> " : " **FAILED** ") << "\n";
  return true;
}

bool ReadGreyBoxMode() {
  const char* const setting = HyxSettings::Get().HyxQelAttributeGreyBox;
  const std::string_view mode = setting ? setting : "";
  // Mode 2 also reports whether the creator is found, but counts as on even if it isn't.
  if (mode == "2") return ReportCreator();
  return mode != "0";
}

}

unsigned char HyxQelStreamQelImpl::IsGreyBox() {
  static const bool isOn = ReadGreyBoxMode();
  return isOn;
}

unsigned char HyxQelStreamQelImpl::IsNewGreyBoxForbidden() { return isNewGreyBoxForbidden; }
void HyxQelStreamQelImpl::SetNewGreyBoxForbidden() { isNewGreyBoxForbidden = true; }
