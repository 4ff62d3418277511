#pragma once
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelStreamQelImpl.h"
#include <vector>

// Reads the record of a container and those of its objects. These are the steps that all ways of loading share; each
// takes them in its own order. The first is Open.
class HyxQelStreamQelImpl::ContentsReader {
public:
  ContentsReader(HyxQelStream&, const LoadRequest&);
  ContentsReader(const ContentsReader&) = delete;
  // Takes back all that a load keeps only while it runs.
  ~ContentsReader();

  // Reads the head of the container's record. The number of objects is only a hint.
  void Open(unsigned objectCount);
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
  // Makes the objects touched, frozen and persistent as their records say, if these do.
  void RestoreStates();
  // Lets objects that ask for it correct themselves.
  void Correct();
  // Marks the factory as loaded, and tells the subscribers.
  void Conclude();
  // Freezes all objects, unless their records say whether they are frozen.
  void Freeze();

  bool KeepsStates() const { return _keepsStates; }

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

  template <class Action> void ForEachRecord(Action);
  Link Find(unsigned tag) const;
  void Unserialize_TrueContentsOfAnObject(HyxQelObject&, u64 position);
  void ReadLinks(HyxQelObject&, u64 position);
  unsigned ReadLinkCount(const HyxQelObject&);
  HyxQelObject* NextUnread(Pending&, u64& position) const;
  void ReadValues(const Pending&);
  void ReadForeignSection();

  HyxQelStream& _stream;
  HyxQelStreamQelImpl& _engine;
  const LoadRequest& _request;
  HyxRootSharedDataQel& _shared;
  HyxQelContainer& _container;
  const int _version;
  HyxIQelUnknown* _sizeSubscriber = nullptr;
  bool _keepsStates;

  // The container's record begins with those of the objects.
  u64 _start = 0, _end = 0, _firstObject = 0, _endOfObjects = 0;
  u64 _attributes = 0;   // where they begin, or go on behind those of foreign geometry

  std::vector<Pending> _pending;
  std::vector<Link> _links;
  std::vector<unsigned> _tags;
  HyxListPtrHyxIQelObject _interfaces;
};
