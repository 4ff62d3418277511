#include "HyxReplacedSources.h"
#include "HyxAssociation.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelObject.h"
#include <unordered_map>

namespace {

// Takes off the uses by what goes and by new images, until each source that might go is known to. An image that was
// given is its user's, and so are its uses. The images carry a mark meanwhile, which is found faster than an entry in a
// table.
class Search {
public:
  explicit Search(const HyxMapGeoToAssoc& map) : _map(map), _usesLeft(map.Size()) {}
  ~Search() {
    ForEachImage([](HyxIQelObject* image, bool) { image->IsQelKb()->ResetExclusiveTemporary(); });
  }
  Search(const Search&) = delete;

  std::vector<HyxIQelObject*> Run() {
    const std::vector<HyxIQelObject*> images = MarkImages();
    CountUses();
    std::vector<HyxIQelObject*> users = _replaced;
    users.insert(users.end(), images.begin(), images.end());
    for (size_t next = 0; next < users.size() && _usedSources > 0; ++next) TakeOffUsesBy(users[next], users);
    return std::move(_replaced);
  }

private:
  // Calls action(image, isGiven) for each that is still there. A source that is shared is none.
  template <class Action> void ForEachImage(Action action) const {
    for (int i = 0; i < _map.Size(); ++i) {
      const HyxAssociation& association = *_map.GetAssoc(i);
      HyxIQelObject* const image = association.GetOut();
      if (!image || image->IsQelKb()->IsRemoved() || association.GetModification() == HyxAssociation::No) continue;
      action(image, association.IsImageGiven());
    }
  }

  // Answers those that the manager has made.
  std::vector<HyxIQelObject*> MarkImages() const {
    std::vector<HyxIQelObject*> made, given;
    ForEachImage([&](HyxIQelObject* image, bool isGiven) {
      if (isGiven) {
        given.push_back(image);
      } else if (!IsMarked(image)) {   // it is, if a later run has moved it in place
        made.push_back(image);
        image->IsQelKb()->SetExclusiveTemporary();
      }
    });
    for (HyxIQelObject* const image : given) image->IsQelKb()->SetExclusiveTemporary();
    return made;
  }
  static bool IsMarked(const HyxIQelObject* object) { return object->IsQelKb()->IsExclusiveTemporary(); }

  void CountUses() {
    for (int i = 0; i < _map.Size(); ++i) {
      HyxIQelObject* const source = _map.GetGeo(i);
      _usesLeft[i] = source->IsQelKb()->GetTrueUseCount();
      if (!CanBeReplaced(*_map.GetAssoc(i))) continue;
      if (_usesLeft[i] == 0) _replaced.push_back(source);
      else ++_usedSources;
    }
  }

  // Whether a source goes once it is unused. One that is an image as well stays.
  static bool CanBeReplaced(const HyxAssociation& association) {
    const HyxIQelObject* const image = association.GetOut();
    if (!image || image == association.GetIn() || association.IsImageGiven()) return false;
    const HyxQelObject& source = *association.GetIn()->IsQelKb();
    if (source.IsRemoved() || source.IsExclusiveTemporary() || !source.IsModifiable()) return false;
    return association.GetInputType() == HyxAssociation::Explicit || !source.IsExplicit();
  }

  // Appends to `users` what has no other uses left, unless it stays for its own sake.
  void TakeOffUsesBy(HyxIQelObject* user, std::vector<HyxIQelObject*>& users) {
    user->GetLinks(_supports, HyxQelDirectLinks);
    for (HyxIQelObject* const support : _supports) {
      if (IsMarked(support)) continue;
      void* association = nullptr;
      const int i = _map.LocateItem(support, association);
      const bool canBeReplaced = association && CanBeReplaced(*static_cast<HyxAssociation*>(association));
      if (!canBeReplaced && support->IsExplicit()) continue;
      if (!IsLastUse(*support->IsQelKb(), i)) continue;
      users.push_back(support);
      if (!canBeReplaced) continue;
      _replaced.push_back(support);
      --_usedSources;
    }
  }

  bool IsLastUse(const HyxQelObject& object, int i) {
    if (i >= 0) return --_usesLeft[i] == 0;
    const unsigned uses = object.GetTrueUseCount();
    return uses == 1 || --_usesLeftOfOthers.try_emplace(&object, uses).first->second == 0;
  }

  const HyxMapGeoToAssoc& _map;
  std::vector<unsigned> _usesLeft;   // of the sources, by their positions in the map
  std::unordered_map<const HyxQelObject*, unsigned> _usesLeftOfOthers;   // of implicit objects that aren't there
  std::vector<HyxIQelObject*> _replaced;
  int _usedSources = 0;                // which go if these uses come to an end
  HyxListPtrHyxIQelObject _supports;   // serves each object in turn
};

}

std::vector<HyxIQelObject*> HyxFindReplacedSources(const HyxMapGeoToAssoc& map) { return Search(map).Run(); }
