#pragma once
#include "HyxListPtr.h"
#include "HyxQelHashTable.h"
#include "HyxRawColl.h"
#include <iosfwd>
#include <memory>
#include <optional>

class HyxCellNode;
class HyxGeometry;
class HyxQelJournal;
class HyxQelJournalItem;
class HyxReferenceLine;
class HyxString;

// A list of nodes, which it doesn't own. Positions count from 1; HyxListPtr.h has the operations.
class HyxListPtrHyxCellNode : public HyxListPtr<HyxCellNode> {
public:
  using HyxListPtr::HyxListPtr;
};

// Nodes by their tag. It doesn't own them.
class HyxHTabHyxCellNode : public HyxQelHashTable {
public:
  explicit HyxHTabHyxCellNode(int size = 0) : HyxQelHashTable(HashKeyTag, nullptr, size) {}
  static unsigned HashKeyTag(void* node);   // null raises HyxFatalError
};

// A cell of a HyxCellGraph.
class HyxCellNode {
public:
  enum CellType { Vertex = 0, Edge = 1, Face = 2 };

  HyxCellNode(int tag, CellType type) : _tag(tag), _type(type) {}
  HyxCellNode(const HyxCellNode&) = delete;

  int GetTag() const { return _tag; }
  CellType GetType() const { return _type; }
  const int* GetInfo() const { return _info ? &*_info : nullptr; }   // null until it is set
  void SetInfo(int info) { _info = info; }

  // Both link the two nodes in both directions. They do nothing for null, or for nodes that are linked so already.
  void AddConstructedFrom(HyxCellNode*);
  void AddModifiedFrom(HyxCellNode*);

  // The nodes that this one is linked to, in the order in which they were added. Never null.
  HyxListPtrHyxCellNode* GetConstructedFrom() { return &_constructedFrom; }
  HyxListPtrHyxCellNode* GetConstructedInto() { return &_constructedInto; }
  HyxListPtrHyxCellNode* GetModifiedFrom() { return &_modifiedFrom; }
  HyxListPtrHyxCellNode* GetModifiedInto() { return &_modifiedInto; }

private:
  int _tag;
  CellType _type;
  std::optional<int> _info;
  HyxListPtrHyxCellNode _constructedFrom, _constructedInto, _modifiedFrom, _modifiedInto;
};

// What a journal says of vertices, edges and faces, as a graph by their tags. A test makes one from the journal of an
// operator and one from the text that it expects, and compares the two.
//
// In the text, each cell is a letter and a tag. The results come first, and behind "<" what they come from. Here face 3
// is created from the edges 1 and 2:
//
//   List
//   Creation F3 < E1 E2 Info 7
//   EndList
//
// The only other word that a line may begin with is "Modification".
class HyxCellGraph {
public:
  // Reads the text up to "EndList". Errors are written on HyxQelOutput::GetYbo. One in the first word of a line skips
  // the line, and any other ends the reading; the nodes that were read stay. A file that isn't open gives no nodes.
  explicit HyxCellGraph(std::fstream*);
  // Compacts a copy of the journal and reads that. Other objects than vertices, edges and faces are left out. A report
  // alone gives no nodes, and null raises HyxFatalError.
  explicit HyxCellGraph(const HyxQelJournal*);
  HyxCellGraph(const HyxCellGraph&) = delete;
  ~HyxCellGraph();

  int Size() const { return _nodes ? _nodes->Size() : 0; }
  HyxCellNode* Get(int index) const;    // counts from 0, in the order in which they were met; null outside
  HyxCellNode* Locate(int tag) const;   // null when there is none

  // Appends to `words` what stands between blanks and tabs. It reads the first 10240 characters of the line, and cuts
  // words to 1024 characters. A null line has no words.
  static void SplitWords(char* line, HyxListValHyxString& words);

private:
  bool Read(const HyxReferenceLine&);   // false ends the reading
  void Read(const HyxQelJournalItem&);
  // Both answer the node of that tag, whatever its type, or make one. An object of another type than the three has
  // none.
  HyxCellNode* CreateNode(int tag, HyxCellNode::CellType);
  HyxCellNode* CreateNode(HyxGeometry*);

  std::unique_ptr<HyxHTabHyxCellNode> _nodes;
};
