#include "HyxReplacedSources.h"
#include "HyxAssociation.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelObject.h"
#include <unordered_map>
#include <unordered_set>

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
    std::vector<User> users;
    users.reserve(_replaced.size() + images.size());
    for (HyxIQelObject* const source : _replaced) users.push_back({source, /*goes=*/true});
    for (HyxIQelObject* const image : images) users.push_back({image, /*goes=*/false});
    for (size_t next = 0; next < users.size() && _usedSources > 0; ++next) TakeOffUsesBy(users[next], users);
    return std::move(_replaced);
  }

private:
  // An image that a later run has replaced comes twice: first as an image, and then if it goes.
  struct User {
    HyxIQelObject* object;
    bool goes;
  };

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
  std::vector<HyxIQelObject*> MarkImages() {
    std::vector<HyxIQelObject*> made;
    ForEachImage([&](HyxIQelObject* image, bool isGiven) {
      if (isGiven) {
        _givenImages.push_back(image);
      } else if (!IsMarked(image)) {   // it is, if a later run has moved it in place
        made.push_back(image);
        image->IsQelKb()->SetExclusiveTemporary();
      }
    });
    for (HyxIQelObject* const image : _givenImages) image->IsQelKb()->SetExclusiveTemporary();
    return made;
  }
  static bool IsMarked(const HyxIQelObject* object) { return object->IsQelKb()->IsExclusiveTemporary(); }

  void CountUses() {
    std::unordered_set<const HyxIQelObject*> staying;   // the given images, once a source is found that is an image
    for (int i = 0; i < _map.Size(); ++i) {
      HyxIQelObject* const source = _map.GetGeo(i);
      _usesLeft[i] = source->IsQelKb()->GetTrueUseCount();
      if (!CanBeReplaced(*_map.GetAssoc(i))) continue;
      if (IsMarked(source)) {
        if (staying.empty()) staying.insert(_givenImages.begin(), _givenImages.end());
        if (staying.contains(source)) continue;
        source->IsQelKb()->ResetExclusiveTemporary();
        _formerImages.insert(source);
      }
      if (_usesLeft[i] == 0) _replaced.push_back(source);
      else ++_usedSources;
    }
  }

  // Whether a source goes once it is unused, unless it is an image that was given.
  static bool CanBeReplaced(const HyxAssociation& association) {
    const HyxIQelObject* const image = association.GetOut();
    if (!image || image == association.GetIn() || association.IsImageGiven()) return false;
    const HyxQelObject& source = *association.GetIn()->IsQelKb();
    if (source.IsRemoved() || !source.IsModifiable()) return false;
    return association.GetInputType() == HyxAssociation::Explicit || !source.IsExplicit();
  }

  // Appends to `users` what has no other uses left, unless it stays for its own sake. The user is a copy, since that
  // list may move.
  void TakeOffUsesBy(const User user, std::vector<User>& users) {
    user.object->GetLinks(_supports, HyxQelDirectLinks);
    for (HyxIQelObject* const support : _supports) {
      if (IsMarked(support)) continue;
      void* found = nullptr;
      const int i = _map.LocateItem(support, found);
      const auto* const association = static_cast<const HyxAssociation*>(found);
      const bool canBeReplaced = association && CanBeReplaced(*association);
      if (!canBeReplaced && support->IsExplicit()) continue;
      if (!TakesOffNow(user, support, association) || !IsLastUse(*support->IsQelKb(), i)) continue;
      users.push_back({support, /*goes=*/true});
      if (!canBeReplaced) continue;
      _replaced.push_back(support);
      --_usedSources;
    }
  }

  // Whether to take off this use now. Those by an image don't count from the beginning, with one exception: another
  // image that was replaced only after this one was made is in use until this one goes.
  bool TakesOffNow(const User& user, const HyxIQelObject* support, const HyxAssociation* association) const {
    if (_formerImages.empty()) return true;
    const bool isImage = !user.goes || _formerImages.contains(user.object);
    if (!isImage) return true;
    const bool wasReplacedLater =
        _formerImages.contains(support) && association->GetOut()->GetPersistentTag() > user.object->GetPersistentTag();
    return wasReplacedLater == user.goes;
  }

  bool IsLastUse(const HyxQelObject& object, int i) {
    if (i >= 0) return --_usesLeft[i] == 0;
    const unsigned uses = object.GetTrueUseCount();
    return uses == 1 || --_usesLeftOfOthers.try_emplace(&object, uses).first->second == 0;
  }

  const HyxMapGeoToAssoc& _map;
  std::vector<unsigned> _usesLeft;   // of the sources, by their positions in the map
  std::unordered_map<const HyxQelObject*, unsigned> _usesLeftOfOthers;   // of implicit objects that aren't there
  std::vector<HyxIQelObject*> _givenImages;
  std::unordered_set<const HyxIQelObject*> _formerImages;   // that a later run has replaced
  std::vector<HyxIQelObject*> _replaced;
  int _usedSources = 0;                // which go if these uses come to an end
  HyxListPtrHyxIQelObject _supports;   // serves each object in turn
};

}

std::vector<HyxIQelObject*> HyxFindReplacedSources(const HyxMapGeoToAssoc& map) { return Search(map).Run(); }
