/*
 * Ties an object to at most one nickname, kept in the owner part of its dynamic data, and can
 * subscribe the object's interface to it. Changing to a different nickname needs UnsetNickName
 * first, because SetNickName fails while another is set.
 */
#include "HyxKept.h"
#include "HyxQelDynObject.h"
#include "HyxQelNickName.h"
#include "HyxQelObject.h"
#include "HyxQelnull.h"

void HyxQelObject::SetNickName(HyxQelNickName* nickName, unsigned char subscribe) {
  // Setting the nickname already held does nothing, whatever subscribe says.
  if (!nickName || nickName == IsNickName()) return;
  if (IsNickName()) HyxQelnull();
  if (subscribe) nickName->Subscribe(GetInterface());
  RequireDynObject().GetOwner(/*create*/ 1)->_NickName = nickName;
}

void HyxQelObject::UnsetNickName(unsigned char unsubscribe) {
  HyxQelNickName* const nickName = IsNickName();
  if (!nickName) return;
  const HyxKept<HyxQelObject> alive = HyxKeep(this);   // the nickname's reference may be the last
  if (unsubscribe) nickName->Unsubscribe(GetInterface());
  _DynObject->GetOwner()->_NickName = nullptr;
  FreeIfUselessDynObject();
}

HyxQelNickName* HyxQelObject::IsNickName() const { return _DynObject ? _DynObject->GetNickName() : nullptr; }
