#pragma once
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelStreamQelImpl.h"
#include <vector>

// Reads what stands in the record of a factory behind its header. These are the steps that the ways of loading share;
// each takes those that it needs, in its own order. ReadHead and Open come first.
class HyxQelContentsReader {
  typedef unsigned long long u64;

public:
  // The stream stands where the contents begin. The subscriber, which may be null, hears of the life of factories.
  HyxQelContentsReader(HyxQelStream&, HyxRootSharedDataQel&, const HyxQelVersionDefinition&, u64 end,
                       HyxIQelUnknown* subscriber);
  HyxQelContentsReader(const HyxQelContentsReader&) = delete;
  // Takes back all that a load keeps only while it runs.
  ~HyxQelContentsReader();

  // Reads what stands in front of the container. The persistency roots go to the factory.
  void ReadHead();
  const std::vector<unsigned>& GetLightTags() const { return _lightTags; }

  // Reads the head of the container's record.
  void Open();
  // Makes an empty object for each record.
  void CreateObjects();
  // Reads what the container says of the factory, such as its sizes.
  void ReadContainer();
  // Reads the data of all objects. What an object is defined on is read before it.
  void ReadObjects();
  // Objects may need the attributes of foreign geometry when they are read. Old versions have them behind the others,
  // and then this does nothing.
  void ReadForeignGeometry();
  // Reads all other attributes.
  void ReadAttributes();
  // Lets go of the tables that topology needs while objects and attributes are read.
  void CleanTemporary() { _engine.CleanTemporary(&_container, 1, /*keepTables*/ 0); }
  // Makes the objects touched, frozen and persistent as their records say, if these do.
  void RestoreStates();
  bool KeepsStates() const { return _keepsStates; }

  // What follows when all has been read.

  // Lets objects that ask for it correct themselves.
  void Correct();
  // Takes extrapolations back, if the monitor of saves and loads asks for it.
  void Unserialize_UnExtrapolate();
  // Marks the factory as loaded, and tells the subscribers.
  void Conclude();
  // Freezes all objects, unless their records say whether they are frozen.
  void Freeze();

private:
  typedef HyxQelHeaderObjectStream Header;

  struct Link {
    HyxQelObject* object;   // null when no object has the tag
    u64 position;           // of its record; 0 when the stream has none
  };
  // An object whose links are being read.
  struct Pending {
    HyxQelObject* object;
    short type;
    u64 record;                   // where that begins, in front of the data
    u64 start, length;            // of its data
    u64 values;                   // where the data goes on behind the links
    size_t firstLink, nextLink;   // in _links, where those of the last pending object stand at the end
  };

  // The objects of one type whose version has a correction.
  struct ToCorrect {
    short type;
    std::vector<HyxQelObject*> objects;
  };

  void ReadRoots();
  void Unserialize_PolyObjects();
  template <class Action> void ForEachRecord(Action);
  Link Find(unsigned tag) const;
  void Unserialize_TrueContentsOfAnObject(HyxQelObject&, u64 position);
  void ReadLinks(HyxQelObject&, u64 position);
  unsigned ReadLinkCount(const HyxQelObject&);
  HyxQelObject* NextUnread(Pending&, u64& position) const;
  void ReadValues(const Pending&);
  void NoteForCorrection(short type, HyxQelObject*);
  void ReadForeignSection();
  void Unserialize_IsFilenamed();

  HyxQelStream& _stream;
  HyxQelStreamQelImpl& _engine;
  HyxRootSharedDataQel& _shared;
  HyxQelContainer& _container;
  const HyxQelVersionDefinition& _definition;
  const int _version;   // the number of _definition
  const u64 _contentsStart, _contentsEnd;
  HyxIQelUnknown* const _subscriber;
  HyxIQelUnknown* _sizeSubscriber = nullptr;
  bool _keepsStates;
  bool _isOpen = false;

  unsigned _objectCount = 0;   // as the record says; only a hint
  std::vector<unsigned> _lightTags;

  // The container's record begins with those of the objects.
  u64 _start = 0, _end = 0, _firstObject = 0, _endOfObjects = 0;
  u64 _attributes = 0;   // where they begin, or go on behind those of foreign geometry

  std::vector<Pending> _pending;
  std::vector<Link> _links;
  std::vector<unsigned> _tags;
  HyxListPtrHyxIQelObject _interfaces;
  std::vector<ToCorrect> _toCorrect;
};
