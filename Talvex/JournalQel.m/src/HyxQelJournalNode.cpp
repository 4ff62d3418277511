/*
 * Maintains the links between the objects of a journal while they are added, removed or rerouted.
 * Each link is entered in the lists of both its nodes, so a change on one side needs its
 * counterpart on the other. Detach and BypassAsFormer take a node out of a history and reconnect
 * its neighbours.
 */
#include "HyxQelJournalNode.h"
#include <vector>

void HyxQelJournalNode::SetInfo(HyxQelJournalInfo* info) {
  if (info == _info) return;
  // Nodes share an information by counting its holders; the one that brings the count to zero
  // deletes it.
  if (info) info->IncCounter();
  if (_info && _info->DecCounter() == 0) delete _info;
  _info = info;
}

void HyxQelJournalNode::AddModifiedInto(HyxQelJournalNode& node, HyxQelJournalEnd end) {
  if (&node == this) return;
  _modifiedInto.Add(&node, end);
  node._modifiedFrom.Add(this, end);
}

void HyxQelJournalNode::RemoveModifiedInto(HyxQelJournalNode& node) {
  _modifiedInto.Remove(&node);
  node._modifiedFrom.Remove(this);
}

void HyxQelJournalNode::AddConstructedFrom(HyxQelJournalNode& node, HyxQelJournalEnd end) {
  // There is no test for the node itself: an object may be constructed from itself, and then
  // stands in both of its own lists.
  _constructedFrom.Add(&node, end);
  node._constructedInto.Add(this, end);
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
  // Works on a copy, since removing the links below changes _constructedInto.
  for (HyxQelJournalNode* result : _constructedInto) results.push_back(result);
  for (HyxQelJournalNode* result : results) {
    if (result == this) continue;   // stays until the end, so that all results get the origins in the same order
    if (_info) result->SetCreationInfo(_info);
    for (HyxQelJournalNode* origin : _constructedFrom) result->AddConstructedFrom(*origin);
    result->RemoveConstructedFrom(*this);
  }
  while (!_modifiedInto.IsEmpty()) RemoveModifiedInto(*_modifiedInto.Last());
  while (!_constructedFrom.IsEmpty()) RemoveConstructedFrom(*_constructedFrom.Last());
}

void HyxQelJournalNode::BypassAsFormer() {
  HyxQelJournalNode& former = *_modifiedFrom[0];
  // Done while _modifiedInto still holds just the results of this node. Modified results keep
  // information of their own, but created objects have theirs replaced.
  if (_info) {
    for (HyxQelJournalNode* result : _modifiedInto) {
      if (!result->_info) result->SetInfo(_info);
    }
    for (HyxQelJournalNode* created : _constructedInto) created->SetCreationInfo(_info);
  }

  // The last result takes the place that this node had among those of the former one. The others follow at the end.
  former._modifiedInto.Replace(this, _modifiedInto.Last());
  _modifiedInto.Remove(_modifiedInto.Last());
  // Suppose the former node had [this, S] and this one [R1, R2]. The former now has [R2, S], and
  // the loop puts these in front of R1, giving [R2, S, R1]. Going backwards keeps their order.
  for (int i = former._modifiedInto.Size() - 1; i >= 0; --i) {
    HyxQelJournalNode& result = *former._modifiedInto[i];
    if (!result._modifiedFrom.Contains(this)) result._modifiedFrom.Replace(&former, this);
    _modifiedInto.AddFirst(&result);
  }
  for (HyxQelJournalNode* created : former._constructedInto) {
    // An object constructed from both nodes would otherwise list this one twice.
    created->_constructedFrom.Remove(this);
    created->_constructedFrom.Replace(&former, this);
    _constructedInto.Add(created);
  }
  for (HyxQelJournalNode* before : former._modifiedFrom) before->_modifiedInto.Replace(&former, this);

  _modifiedFrom.Swap(former._modifiedFrom);
  // The swap has left the former node with a link to itself, which must go.
  former._modifiedFrom.Clear();
  former._modifiedInto.Clear();
  former._constructedInto.Clear();
  std::swap(_object, former._object);
  std::swap(_info, former._info);
  std::swap(isCreated, former.isCreated);
  std::swap(isDeleted, former.isDeleted);
  std::swap(isKept, former.isKept);
  std::swap(place, former.place);
}
