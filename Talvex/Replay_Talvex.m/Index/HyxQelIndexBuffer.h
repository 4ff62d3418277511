#pragma once
#include "HyxQelIndexTable.h"
#include "HyxQelStream.h"
#include <map>
#include <span>

// The record of an index:
//
//   the names of the objects, in the order of their numbers, and the number of factories
//   for each factory: its number in the process that wrote the record, and its geometries
//   a version, for what may come later
//
// Each of these is a stream header, and all of them lie in another one. A factory is found again by its geometries, so
// one without any is given a point that no name leads to.
class HyxQelIndexBuffer {
public:
  explicit HyxQelIndexBuffer(HyxQelStream& stream) : _stream(stream) {}

  void Write(const HyxQelIndexTable&);
  // Loads the geometries into new factories. A factory that is given stands for that of the first geometry, and its own
  // objects are taken. Damaged data raises an error, and leaves no new factory behind.
  std::unique_ptr<HyxQelIndexTable> Load(HyxGeoFactory* bound = nullptr);
  void Dump(HyxQelOutput&);

private:
  // An object as the record names it. A container has the tag 0.
  struct Name {
    unsigned factory, tag;
    unsigned char isExplicitContainer;

    friend auto operator<=>(const Name&, const Name&) = default;
  };
  struct Named {
    Name name;
    const HyxQelIndexTable::Entry* entry;
  };
  struct Names {
    std::vector<Name> inOrder;
    unsigned factoryCount;

    unsigned GetFactoryOfFirstGeometry() const;   // its number; 0 when there are only factories
  };
  typedef std::multimap<unsigned, HyxQelContainer*> Factories;   // by the numbers in the record

  static Name NameOf(const HyxQelIndexTable::Entry&);
  void WriteFactory(std::span<const Named>);
  void ReadVersion();
  Names ReadNames();
  void LoadFactory(unsigned number, const Names&, Factories&);
  void AddObject(HyxQelIndexTable&, const Name&, const Factories&) const;

  HyxQelStream& _stream;
};
