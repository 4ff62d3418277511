#pragma once
#include "../Attributes/HyxQelAttributeReader.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelContents.h"
#include "HyxQelStreamQelImpl.h"
#include <vector>

struct HyxQelRestToLoad;

// Reads the container of a factory's record, with its objects and attributes. These are the steps that the ways of
// loading share (HyxQelLoads.h). Each way is a class derived from this one, which takes those that it needs, in its own
// order. Whatever reads the record comes behind Open.
//
// A chain of saves has a reader for each of its streams. What an object is defined on may then stand in another stream.
class HyxQelContentsReader {
public:
  typedef unsigned long long u64;

  // Where the data of an object stands in its stream. Its links come first.
  struct Place {
    short type;
    u64 start, length, values;   // these go on behind the links
  };
  // Reads the tags of what the object links to. Its record stands at that position.
  static Place ReadTags(HyxQelStreamQelImpl&, const HyxQelObject&, u64 position, std::vector<unsigned>& tags);

  // The subscriber, which may be null, hears of the life of factories.
  HyxQelContentsReader(HyxQelContents&, HyxRootSharedDataQel&, HyxIQelUnknown* subscriber);
  HyxQelContentsReader(const HyxQelContentsReader&) = delete;

protected:
  typedef HyxQelHeaderObjectStream Header;

  // What a tag of the record stands for.
  struct Link {
    HyxQelObject* object;           // null when no object has the tag
    u64 position;                   // of its record; 0 when it is not to be read
    HyxQelContentsReader* reader;   // of the stream that has the record; null when a chain has dropped the object
  };

  // Takes back all that a load keeps only while it runs.
  virtual ~HyxQelContentsReader();

  // Answers what the tag stands for: an object that the load has made (OpenTable), or one that the stream knows
  // otherwise. A way of loading may make the object only now, and may leave the read position anywhere.
  virtual Link Find(unsigned tag);

  // Makes the table of the objects that the load creates.
  void OpenTable(unsigned sizeHint);

  // Both are for a factory in use. The first lets its container go through the states of a load again, and the second
  // enters the objects that are there, which the load then doesn't read.
  void Restart();
  void EnterObjects();

  // Reads the head of the container's record.
  void Open();
  // Applies that head to the factory.
  void TakeContainer();
  // Hands the persistency roots over to the factory.
  void TakeRoots();
  // An older record names the objects that were saved in an attribute instead, which the next save takes off. To be
  // called when the attributes are read, this makes roots of it.
  void FindRoots();
  // Calls action(header, position) for the record of each object in the stream.
  template <class Action> void ForEachRecord(Action);
  // Calls action(object, header, position) for each object that the load has made, also for those that it makes
  // meanwhile. The object is null when it has left the factory since.
  template <class Action> void ForEachMade(Action);
  Header ReadHeaderAt(u64 position, u64& end);
  // Makes an empty object for the record there, and enters it in the table.
  HyxQelObject* CreateObject(const Header&, u64 position, bool isNewTag = false);
  // Counts an object as made by the load that somebody else has made for the record there.
  void NoteMade(unsigned tag, u64 position) { _made.push_back({tag, position}); }
  // The loads of a whole model, of its light objects and of the rest call it for every record in the stream, in that
  // order, and then AllocateGeomUtilBuffer. The other loads leave it out.
  void NoteUtilityBits(const Header& header) {
    if (_engine.IsGeomUtilActivated()) _engine.MappingBufferIndexWithTag(header.type, header.tag);
  }
  // Makes an empty object for each record.
  void CreateObjects();
  // Answers the tags of the datums that the container links to, and leaves the stream at the container's data.
  const std::vector<unsigned>& ReadLinksOfContainer();
  // Raises HyxGeoObInError unless the factory has the unit and the sizes of the record.
  void CheckSizes();
  // Reads what the container says of the factory, such as its sizes.
  void ReadContainer();
  // Reads the data of all objects that this reader has made. What an object is defined on is read before it. The
  // readers of a chain take the links of the first one as theirs, and all of them must be ready for objects
  // (BeginObjects).
  void ReadObjects();
  void BeginObjects() { _engine.PrepareToObjectUnstreaming(); }
  void EndObjects() { _engine.ResetToRawBehaviour(); }
  void ShareLinks(const HyxQelContentsReader& first) { _waiting = first._waiting; }
  // Reads the data of one object, and of what it is defined on.
  void Unserialize_TrueContentsOfAnObject(HyxQelObject&, u64 position);
  // Answers what the data of foreign geometry links to.
  HyxQelAttributeReader::ForeignLinks ReadForeignLinks();
  // Objects may need the attributes of foreign geometry when they are read. Old versions have them behind the others,
  // and then this does nothing.
  void ReadForeignGeometry();
  // Reads all other attributes.
  void ReadAttributes();
  // To be called when all objects and attributes are read. From then on others may save the factory again, unless
  // another load has yet to read something. It also lets go of the tables that topology has needed.
  void EndReading();
  // Makes the objects touched, frozen and persistent as their records say, if these do.
  void RestoreStates();

  // Takes an object out of the load that is defined on one that a chain has dropped.
  virtual void RemoveObjectFromUnstream(HyxQelObject&) {}

  // What follows when all has been read.

  // Puts objects behind all others of the factory, in that order.
  void MoveToEnd(const std::vector<HyxQelObject*>&);
  // Lets objects that ask for it correct themselves.
  void Correct();
  // Raises HyxTalvexInternalError::UnavailableMethod if the monitor of saves and loads wants extrapolations taken back,
  // and the model has topology: that is the work of a library that doesn't exist.
  void Unserialize_UnExtrapolate();
  // Gives a model of a small infinite value the usual one, if the setting of that name asks for it.
  void Unserialize_BigScaleRattrap();
  // Marks the factory as loaded, and tells the subscriber.
  void Conclude();
  // Tells the subscriber that the load has ended.
  void TellOfEnd();
  // These two freeze all objects that the factory had when the load concluded, and those that the load has made. They
  // do nothing if the records say which objects are frozen. The second answers how many it has frozen.
  void Freeze();
  unsigned FreezeMade();

  // A light load leaves the tables of topology with the factory, and that of the rest takes them back.
  void LeaveTables(HyxQelRestToLoad&);
  void TakeTables(HyxQelRestToLoad&);

  HyxQelContents& _contents;
  HyxQelStream& _stream;
  HyxQelStreamQelImpl& _engine;
  HyxRootSharedDataQel& _shared;
  HyxQelContainer& _container;
  const HyxQelVersionDefinition& _definition;
  const int _version;   // the number of _definition
  HyxIQelUnknown* const _subscriber;
  bool _keepsStates;   // whether the records say which objects are touched, frozen and persistent

private:
  // An object whose links are being read.
  struct Pending {
    HyxQelContentsReader* reader;
    HyxQelObject* object;
    u64 record;   // where that begins, in front of the data
    Place place;
    size_t firstLink, nextLink;   // in Waiting::links
  };

  // Chains of links have any length, so the objects whose links are being read wait on a stack.
  struct Waiting {
    std::vector<Pending> objects;
    std::vector<Link> links;   // those of the last object stand at the end
    // All objects in both lists, in no order, while somebody hears of sizes. He may remove them.
    std::vector<HyxKept<HyxQelObject>> kept;
  };

  // The record of an object that the load has made.
  struct Made {
    unsigned tag;
    u64 position;
  };

  // The objects of one type whose version has a correction.
  struct ToCorrect {
    short type;
    std::vector<HyxKept<HyxQelObject>> objects;
  };

  void BeginUnread();
  void ReadLinks(HyxQelObject&, u64 position);
  const Link* NextUnread(Pending&) const;
  void ReadValues(const Pending&);
  void GiveUp(HyxQelObject&);
  void NoteForCorrection(short type, HyxQelObject*);
  void ReadForeignSection();
  void Unserialize_IsFilenamed();

  const int _unreadOutside;   // the loads that this one runs in, as far as they have yet to read something
  HyxIQelUnknown* _sizeSubscriber = nullptr;
  bool _hasTable = false;
  unsigned _lastTag = 0;   // of the factory, when the load concluded

  // The container's record begins with those of the objects.
  Header _header;
  u64 _start = 0, _firstObject = 0, _endOfObjects = 0;
  u64 _attributes = 0;   // where they begin, or go on behind those of foreign geometry

  std::vector<Made> _made;
  std::shared_ptr<Waiting> _waiting = std::make_shared<Waiting>();
  std::vector<unsigned> _tags;
  HyxListPtrHyxIQelObject _interfaces;
  std::vector<ToCorrect> _toCorrect;
};

template <class Action> void HyxQelContentsReader::ForEachRecord(Action action) {
  for (u64 position = _firstObject; position < _endOfObjects;) {
    u64 end;
    const Header header = ReadHeaderAt(position, end);
    action(header, position);
    position = end;
  }
}

template <class Action> void HyxQelContentsReader::ForEachMade(Action action) {
  for (size_t i = 0; i < _made.size(); ++i) {
    const u64 position = _made[i].position;
    u64 end;
    const Header header = ReadHeaderAt(position, end);
    action(Find(header.tag).object, header, position);
  }
}
