#pragma once
#include "HyxGeometry.h"
#include "HyxKept.h"
#include "HyxQelJournalInfo.h"
#include "HyxQelJournalLinks.h"

// What the reports of a journal say of one object: what it was modified into, what was constructed from it, and the
// same the other way round. Each link stands in both of its nodes.
class HyxQelJournalNode {
public:
  explicit HyxQelJournalNode(HyxGeometry* object) : _object(HyxKeep(object)) {}
  HyxQelJournalNode(const HyxQelJournalNode&) = delete;
  ~HyxQelJournalNode() { SetInfo(nullptr); }

  HyxGeometry* GetObject() const { return _object.get(); }
  HyxQelJournalInfo* GetInfo() const { return _info; }   // null when there is none
  void SetInfo(HyxQelJournalInfo*);
  void SetCreationInfo(HyxQelJournalInfo* info) {
    SetInfo(info);
    isCreated = true;
  }

  const HyxQelJournalLinks& ModifiedInto() const { return _modifiedInto; }
  const HyxQelJournalLinks& ModifiedFrom() const { return _modifiedFrom; }
  const HyxQelJournalLinks& ConstructedInto() const { return _constructedInto; }
  const HyxQelJournalLinks& ConstructedFrom() const { return _constructedFrom; }   // may hold the node itself

  // Does nothing for the node itself.
  void AddModifiedInto(HyxQelJournalNode&, HyxQelJournalEnd = HyxQelJournalLast);
  void RemoveModifiedInto(HyxQelJournalNode&);
  void AddConstructedFrom(HyxQelJournalNode&, HyxQelJournalEnd = HyxQelJournalLast);
  void RemoveConstructedFrom(HyxQelJournalNode&);
  void ClearCreation();

  // Removes all links. What was constructed from this node is then constructed from what the node itself was.
  void Detach();

  // Takes this node out between the one node that it comes from and its results. The work depends on the links of the
  // former node alone: this node goes on as that one, which takes over the object of this one and loses all links.
  // Neither may be constructed from others, and they may have no result in common.
  void BypassAsFormer();

  bool isCreated = false;
  bool isDeleted = false;
  bool isKept = false;
  // Notes of walks and of compaction.
  bool isBypassed = false;
  int place = 0;           // in the order of all nodes
  int origins = -1;        // the place of what a search for origins has found here
  unsigned lastWalk = 0;   // the number of the last walk that came here

private:
  HyxKept<HyxGeometry> _object;
  HyxQelJournalInfo* _info = nullptr;
  HyxQelJournalLinks _modifiedInto, _modifiedFrom, _constructedInto, _constructedFrom;
};
