/*
 * Gives the root class its description, made at the first call, without a base.
 */
#include "HyxQelVirtual.h"

const HyxQelVirtualMetaClass& HyxQelVirtual::GetMetaClass() const { return StaticMetaClass(); }

const HyxQelVirtualMetaClass& HyxQelVirtual::StaticMetaClass() {
  static const HyxQelVirtualMetaClass meta("HyxQelVirtual", nullptr);
  return meta;
}
