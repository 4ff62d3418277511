/*
 * Supplies the metaclasses that tie two operator interfaces to HyxQelOperator, and gives access to
 * the topological interface of an operator. Each metaclass is built on the first call, which also
 * builds the parent metaclass that it refers to.
 */
#include "HyxOperatorAdapter.h"

const HyxQelItfMetaClass& HyxIQelOperatorImpl::HyxIQelOperator_MetaClass() {
  static const HyxQelItfMetaClass meta(IID_HyxIQelOperator, HyxIQelVirtualImpl::HyxIQelVirtual_MetaClass(),
                                       HyxQelOperator::StaticMetaClass(), MakeRootItf, MakeLinkedItf);
  return meta;
}

const HyxQelItfMetaClass& HyxIPrtOperatorImpl::HyxIPrtOperator_MetaClass() {
  static const HyxQelItfMetaClass meta(IID_HyxIPrtOperator, HyxIPrtVirtualImpl::HyxIPrtVirtual_MetaClass(),
                                       HyxQelOperator::StaticMetaClass(), MakeRootItf, MakeLinkedItf);
  return meta;
}

// Topological operators and their interface belong to another library, so only their addresses can be compared.
HyxIPrtTopOperator* HyxIPrtOperatorImpl::IsTopological() {
  const void* const topological = GetOperator().IsTopological();
  if (!topological) return nullptr;
  // The cast below changes no address, so the topological part has to start where the operator
  // does.
  if (topological != &GetOperator()) HyxQelnull();
  return reinterpret_cast<HyxIPrtTopOperator*>(this);
}
