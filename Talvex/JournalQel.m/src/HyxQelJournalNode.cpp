#include "HyxQelJournalNode.h"
#include <vector>

void HyxQelJournalNode::SetInfo(HyxQelJournalInfo* info) {
  if (info == _info) return;
  if (info) info->IncCounter();
  if (_info && _info->DecCounter() == 0) delete _info;
  _info = info;
}

void HyxQelJournalNode::AddModifiedInto(HyxQelJournalNode& node) {
  if (&node == this) return;
  _modifiedInto.Add(&node);
  node._modifiedFrom.Add(this);
}

void HyxQelJournalNode::RemoveModifiedInto(HyxQelJournalNode& node) {
  _modifiedInto.Remove(&node);
  node._modifiedFrom.Remove(this);
}

void HyxQelJournalNode::AddConstructedFrom(HyxQelJournalNode& node) {
  _constructedFrom.Add(&node);
  node._constructedInto.Add(this);
  isCreated = true;
}

void HyxQelJournalNode::RemoveConstructedFrom(HyxQelJournalNode& node) {
  _constructedFrom.Remove(&node);
  node._constructedInto.Remove(this);
}

void HyxQelJournalNode::ClearCreation() {
  while (!_constructedFrom.IsEmpty()) RemoveConstructedFrom(*_constructedFrom.Last());
  isCreated = false;
}

void HyxQelJournalNode::Detach() {
  while (!_modifiedFrom.IsEmpty()) _modifiedFrom.Last()->RemoveModifiedInto(*this);
  std::vector<HyxQelJournalNode*> results;
  for (HyxQelJournalNode* result : _constructedInto) results.push_back(result);
  for (HyxQelJournalNode* result : results) {
    if (_info) result->SetCreationInfo(_info);
    for (HyxQelJournalNode* origin : _constructedFrom) result->AddConstructedFrom(*origin);
    result->RemoveConstructedFrom(*this);
  }
  while (!_modifiedInto.IsEmpty()) RemoveModifiedInto(*_modifiedInto.Last());
  while (!_constructedFrom.IsEmpty()) RemoveConstructedFrom(*_constructedFrom.Last());
}
