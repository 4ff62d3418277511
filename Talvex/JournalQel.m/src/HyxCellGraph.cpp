/*
 * Builds a graph that tells which vertices, edges and faces were made or modified from which
 * others. One constructor reads it from text and the other from a journal; both get their nodes
 * from CreateNode, which keeps one node for each tag, and join them through AddOrigin. The graph
 * owns its nodes through the table. Input that can't be used at all leaves it without a table, and
 * lookups then answer null.
 */
#include "HyxCellGraph.h"
#include "HyxGeometry.h"
#include "HyxQelJournalInfo.h"
#include "HyxQelJournalItem.h"
#include "HyxQelJournalList.h"
#include "HyxQelnull.h"
#include "HyxQuietInput.h"
#include "HyxReferenceLine.h"
#include <cstring>
#include <fstream>

namespace {

// The limits of HyxCellGraph::SplitWords.
constexpr size_t maxSplitLine = 10240, maxSplitWord = 1024;

// Links both ends. Of the two lists, the shorter one tells whether they are linked already.
void Link(HyxCellNode* origin, HyxListPtrHyxCellNode& into, HyxCellNode* result, HyxListPtrHyxCellNode& from) {
  // Asking one list is enough because both are always extended together. With 500 results of the
  // origin and 2 origins of the result, only the 2 are searched.
  const bool isKnown = into.Size() < from.Size() ? into.Locate(result) : from.Locate(origin);
  if (isKnown) return;
  from.Append(origin);
  into.Append(result);
}

std::optional<HyxCellNode::CellType> TypeOfLetter(char letter) {
  switch (letter) {
    case 'V': return HyxCellNode::Vertex;
    case 'E': return HyxCellNode::Edge;
    case 'F': return HyxCellNode::Face;
    default: return std::nullopt;
  }
}

void AddOrigin(HyxCellNode& result, HyxCellNode* origin, bool isCreation) {
  if (isCreation) result.AddConstructedFrom(origin);
  else result.AddModifiedFrom(origin);
}

std::optional<HyxCellNode::CellType> TypeOf(const HyxGeometry& object) {
  if (object.IsATypeOf(HyxVertexType)) return HyxCellNode::Vertex;
  if (object.IsATypeOf(HyxEdgeType)) return HyxCellNode::Edge;
  if (object.IsATypeOf(HyxFaceType)) return HyxCellNode::Face;
  return std::nullopt;
}

}

unsigned HyxHTabHyxCellNode::HashKeyTag(void* node) {
  if (!node) HyxQelnull();
  // Must convert the tag just as Locate does, or nodes would not be found again. A tag of -1
  // becomes 4294967295 in both.
  return static_cast<unsigned>(static_cast<HyxCellNode*>(node)->GetTag());
}

void HyxCellNode::AddConstructedFrom(HyxCellNode* origin) {
  if (origin) Link(origin, origin->_constructedInto, this, _constructedFrom);
}

void HyxCellNode::AddModifiedFrom(HyxCellNode* origin) {
  if (origin) Link(origin, origin->_modifiedInto, this, _modifiedFrom);
}

HyxCellGraph::HyxCellGraph(std::fstream* text) {
  if (!text || !text->is_open()) return;
  _nodes = std::make_unique<HyxHTabHyxCellNode>();
  const HyxQuietInput quiet(*text);
  bool hasBegun = false;
  std::string line;
  // The words are views into this line, so they hold only until the next one is read.
  while (std::getline(*text, line)) {
    std::vector<std::string_view> words = HyxWordsOf(line);
    if (words.empty()) continue;
    // Lines before the one that begins with List are skipped, and that line itself holds no cells.
    // Later, EndList or a line that Read gives up ends the reading, and the graph keeps what it
    // has so far.
    if (!hasBegun) hasBegun = words[0] == "List";
    else if (words[0] == "EndList" || !Read({line, std::move(words), "ERROR: ", HyxQelOutput::GetYbo()})) return;
  }
}

bool HyxCellGraph::Read(const HyxReferenceLine& line) {
  const bool isCreation = line.GetFirstWord() == "Creation";
  if (!isCreation && line.GetFirstWord() != "Modification") {
    // An unknown first word costs only this line; the answer true lets the reading go on.
    line.Refuse("Cannot understand ");
    return true;
  }
  std::vector<HyxCellNode*> results, origins;
  std::optional<int> info;
  const auto takeCell = [&](std::string_view word, bool isOrigin) {
    // The letter gives the type and the rest the tag, so F12 is the face 12. For a tag that is
    // already known, the node keeps its first type.
    const std::optional<HyxCellNode::CellType> type = TypeOfLetter(word[0]);
    const std::optional<unsigned> tag = type ? line.ReadTag(word, /*start*/ 1) : std::nullopt;
    if (tag) (isOrigin ? origins : results).push_back(CreateNode(static_cast<int>(*tag), *type));
    return tag.has_value();
  };
  const auto takeInfo = [&](std::string_view word) {
    return HyxReadInfoNumber(word, info.emplace()) || line.RefuseNumber(word, " after Info");
  };
  // Links wait until the whole line is read. If it fails, nodes made for its earlier words stay in
  // the graph, without links from this line.
  if (!line.Read(takeCell, takeInfo)) return false;
  for (HyxCellNode* result : results) {
    if (info) result->SetInfo(*info);
    // Each result is linked to each origin: 2 results and 3 origins give 6 links.
    for (HyxCellNode* origin : origins) AddOrigin(*result, origin, isCreation);
  }
  return true;
}

HyxCellGraph::HyxCellGraph(const HyxQelJournal* journal) {
  if (!journal) HyxQelnull();
  if (journal->GetType() != HyxQelJournal::List) return;
  _nodes = std::make_unique<HyxHTabHyxCellNode>();
  // Tass may change the list, so it works on a copy and the caller's journal stays as it was.
  const HyxKeptJournal<HyxQelJournal> copy(journal->Duplicate(nullptr, 1));
  HyxQelJournalList& list = *copy->CastToReportList();
  list.Tass();
  for (const HyxQelJournal* entry = list.Next(nullptr); entry; entry = list.Next(entry))
    if (const HyxQelJournalItem* const item = entry->CastToReportItem()) Read(*item);
}

void HyxCellGraph::Read(const HyxQelJournalItem& item) {
  const bool isCreation = item.GetType() == HyxQelJournal::Creation;
  // Whatever isn't a creation is read as a modification, provided that it has new objects.
  if (!isCreation && !item.GetNewObjects()) return;
  for (HyxGeometry* object : item.GetLastObjs()) {
    HyxCellNode* const result = CreateNode(object);
    if (!result) continue;
    if (const HyxQelJournalInfo* const info = item.GetAssociatedInfo()) result->SetInfo(info->GetNumber());
    // A former object that is no vertex, edge or face has no node, and the null is passed over
    // when linking.
    for (HyxGeometry* former : item.GetFirstObjs()) AddOrigin(*result, CreateNode(former), isCreation);
  }
}

HyxCellGraph::~HyxCellGraph() {
  for (int i = 0; i < Size(); ++i) delete Get(i);
}

HyxCellNode* HyxCellGraph::Get(int index) const {
  return _nodes ? static_cast<HyxCellNode*>(_nodes->Get(index)) : nullptr;
}

HyxCellNode* HyxCellGraph::Locate(int tag) const {
  return _nodes ? static_cast<HyxCellNode*>(_nodes->KeyLocate(static_cast<unsigned>(tag))) : nullptr;
}

HyxCellNode* HyxCellGraph::CreateNode(int tag, HyxCellNode::CellType type) {
  if (HyxCellNode* const node = Locate(tag)) return node;
  auto node = std::make_unique<HyxCellNode>(tag, type);
  // Needs the table, which the constructors make before they read. The node is released only after
  // the insertion, so an error there doesn't leak it.
  _nodes->Insert(node.get());
  return node.release();
}

HyxCellNode* HyxCellGraph::CreateNode(HyxGeometry* object) {
  if (!object) HyxQelnull();
  const int tag = static_cast<int>(object->GetPersistentTag());
  if (HyxCellNode* const node = Locate(tag)) return node;
  const std::optional<HyxCellNode::CellType> type = TypeOf(*object);
  return type ? CreateNode(tag, *type) : nullptr;
}

void HyxCellGraph::SplitWords(char* line, HyxListValHyxString& words) {
  if (!line) return;
  // Characters of the line beyond 10240 are ignored. A word of 1500 characters yields its first
  // 1024, and the rest doesn't become another word. Words already in the list stay.
  for (const std::string_view word : HyxWordsOf({line, strnlen(line, maxSplitLine)}))
    words.Append(HyxString(std::string(word.substr(0, maxSplitWord)).c_str()));
}
