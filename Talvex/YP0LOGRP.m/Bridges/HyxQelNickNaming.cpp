/*
 * Installs a nickname service from HyxMorvane, but only if the environment variable
 * HyxQelNickNaming is set; its value goes to the creator.
 */
#include "HyxGetEnv.h"
#include "HyxGetFunctionAddress.h"
#include "HyxQelNickName.h"

constinit HyxBridge<HyxQelNickNaming> HyxQelNickNaming::_Service([] { return &Create; });

void HyxQelNickNaming::Create() {
  typedef HyxQelNickNaming* (*Creator)(const char* setting);
  const char* const setting = HyxGetEnv("HyxQelNickNaming");
  if (!setting) return;
  if (const auto create = reinterpret_cast<Creator>(HyxGetFunctionAddress("HyxMorvane", "HyxQelNickNaming_CREATOR")))
    _Service.Install(create(setting));
}
