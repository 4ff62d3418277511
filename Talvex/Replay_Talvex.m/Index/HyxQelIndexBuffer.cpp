/*
 * Stores an index table in a stream so that it can be rebuilt in another process, where object
 * pointers mean nothing. Writing turns each entry into a name made of factory number, tag and
 * container flag, then groups the names by factory and writes the live geometries of each group.
 * Loading goes through the same headers in the same order: the names, then the factories, and last
 * a search for each name in the factory that its number leads to. The names must come first, since
 * loading a factory consults them.
 */
#include "HyxQelIndexBuffer.h"
#include "../Records/HyxRecordFrames.h"
#include "../Records/HyxStandInPoint.h"
#include "HyxGeoFactory.h"
#include "HyxMathStreamError.h"
#include "HyxQelDebug.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelTransaction.h"

namespace {

constexpr unsigned char onlyVersion = 1;

}

// Writing

HyxQelIndexBuffer::Name HyxQelIndexBuffer::NameOf(const HyxQelIndexTable::Entry& entry) {
  // An entry whose object a load has not found answers with its kept tag, so a table that is
  // loaded and written again still names the missing object.
  const HyxQelObject* const object = entry.object.Get();
  const bool isExplicitContainer = object && object->IsContainer() && object->IsExplicit();
  return {entry.factory.Get()->GetSessionIdNumber(), object ? object->GetPersistentTag() : entry.tag,
          isExplicitContainer};
}

void HyxQelIndexBuffer::Write(const HyxQelIndexTable& table) {
  std::vector<Named> named;
  for (int i = 0; i < table.Size(); ++i) named.push_back({NameOf(table[i]), &table[i]});
  // The copy is sorted by factory first, so that each factory becomes one run, while `named` keeps
  // the order of the index. The (factory, tag) pairs (7, 12), (5, 3), (7, 0) become (5, 3), (7,
  // 0), (7, 12), which gives two spans. These point into `sorted`, so it must not change once they
  // are made.
  std::vector<Named> sorted = named;
  std::ranges::sort(sorted, {}, &Named::name);
  std::vector<std::span<const Named>> factories;
  for (auto first = sorted.begin(); first != sorted.end();) {
    const auto next = std::ranges::upper_bound(first, sorted.end(), first->name.factory, {},
                                               [](const Named& one) { return one.name.factory; });
    factories.emplace_back(first, next);
    first = next;
  }

  HyxWriteInHeader(_stream, [&] {
    HyxWriteInHeader(_stream, [&] {
      _stream.WriteUChar(onlyVersion, "VersionHyxQelIndex");
      _stream.WriteULong(static_cast<unsigned>(named.size()), "nbIndexes");
      // No number is written with a name. Its position in this list is its position in the table,
      // so the loop must run over `named` and not over `sorted`.
      for (const auto& [name, entry] : named) {
        _stream.WriteULong(name.tag, "Tag");
        _stream.WriteULong(name.factory, "IdRoot");
        _stream.WriteBoolean(name.isExplicitContainer, "Explicit");
      }
      _stream.WriteULong(static_cast<unsigned>(factories.size()), "nbFactory");
    });
    for (const std::span<const Named> factory : factories) HyxWriteInHeader(_stream, [&] { WriteFactory(factory); });
    HyxWriteInHeader(_stream, [&] { _stream.WriteUChar(onlyVersion, "VersionRFU"); });
  });
}

void HyxQelIndexBuffer::WriteFactory(std::span<const Named> factory) {
  std::vector<HyxIQelObject*> geometries;
  for (const auto& [name, entry] : factory) {
    const HyxQelObject* const object = entry->object.Get();
    // Containers, removed objects and objects without shared data are left out here, though their
    // names are in the record.
    const bool isAlive = object && !object->IsContainer() && !object->IsRemoved() && object->GetSharedData();
    if (isAlive) geometries.push_back(static_cast<HyxIQelObject*>(object->GetInterface()));
  }
  // Declared outside the `if` because the point must live until the geometries are written below.
  // A span holds at least one name, so `factory[0]` exists.
  std::optional<HyxStandInPoint> standIn;
  if (geometries.empty()) geometries.push_back(standIn.emplace(*factory[0].entry->factory.Get()).GetInterface());

  _stream.WriteULong(factory[0].name.factory, "IdRoot");
  _stream.WriteULong(static_cast<unsigned>(geometries.size()), "NbIQelObject");
  _stream.WriteGeometryKb(geometries.data(), static_cast<int>(geometries.size()), "Geometries");
}

// Reading

void HyxQelIndexBuffer::ReadVersion() {
  unsigned char version;
  _stream.ReadUChar(version);
  if (version != onlyVersion) HyxRaiseDamaged("version of an index", _stream);
}

HyxQelIndexBuffer::Names HyxQelIndexBuffer::ReadNames() {
  Names names;
  HyxReadInHeader(_stream, [&] {
    ReadVersion();
    unsigned count;
    _stream.ReadULong(count);
    constexpr unsigned bytesOfName = 4 + 4 + 1;
    // Checked before the resize, so that the count is tested before memory is taken for it. Ten
    // names stand for 90 bytes.
    _stream.CheckCount(count, bytesOfName);
    names.inOrder.resize(count);
    for (Name& name : names.inOrder) {
      // The record has the tag before the factory, the other way round than the fields of Name.
      // Write keeps to the same order.
      _stream.ReadULong(name.tag);
      _stream.ReadULong(name.factory);
      _stream.ReadBoolean(name.isExplicitContainer);
    }
    _stream.ReadULong(names.factoryCount);
  });
  return names;
}

unsigned HyxQelIndexBuffer::Names::GetFactoryOfFirstGeometry() const {
  // Containers have the tag 0 and are passed over: with the (factory, tag) pairs (5, 0), (7, 12)
  // the answer is 7.
  const auto first = std::ranges::find_if(inOrder, [](const Name& name) { return name.tag != 0; });
  return first == inOrder.end() ? 0 : first->factory;
}

std::unique_ptr<HyxQelIndexTable> HyxQelIndexBuffer::Load(HyxGeoFactory* given) {
  HyxQelContainer* const bound = HyxQelContainer::GetContainer(given, HyxQelImplicit);
  Factories factories;
  // When an error leaves this method, this closes the factories loaded so far, except the given
  // one, which belongs to the caller. The table is declared later, so it is gone before a factory
  // is closed.
  const HyxAtScopeEnd closeFactories([&] {
    for (const auto& [number, factory] : factories)
      if (factory != bound)
        HyxIgnoringErrors([&] { HyxQelDebug::HyxCloseQelContainer(factory->GetExplicitFactory()); });
  });
  auto table = std::make_unique<HyxQelIndexTable>();
  _stream.Reset();
  HyxReadInHeader(_stream, [&] {
    const Names names = ReadNames();
    for (unsigned i = 0; i < names.factoryCount; ++i) {
      HyxReadInHeader(_stream, [&] {
        unsigned number;
        _stream.ReadULong(number);
        // When the given factory takes this place, the geometries stored here are not read, and
        // the end of the header skips them.
        if (bound && number == names.GetFactoryOfFirstGeometry()) factories.emplace(number, bound);
        else LoadFactory(number, names, factories);
      });
    }
    // Begins when all factories are there, and covers the searches for all names.
    const HyxQelTransaction lookUps(HyxQelTransaction::ManyLookUpsByTag);
    for (const Name& name : names.inOrder) AddObject(*table, name, factories);
    HyxReadInHeader(_stream, [&] { ReadVersion(); });
  });
  factories.clear();   // they stay open
  return table;
}

void HyxQelIndexBuffer::LoadFactory(unsigned number, const Names& names, Factories& factories) {
  unsigned count;
  _stream.ReadULong(count);
  constexpr unsigned bytesOfTag = 4;
  _stream.CheckCount(count, bytesOfTag);
  std::vector<HyxIQelObject*> geometries(count);
  _stream.ReadGeometryKb(geometries.data(), static_cast<int>(count));
  const auto first = std::ranges::find_if(geometries, [](HyxIQelObject* geometry) { return geometry; });
  if (first == geometries.end()) HyxRaiseDamaged("factory without geometry", _stream);
  HyxQelContainer& factory = *(*first)->IsQelKb()->GetContainerImpl();
  // Entered before anything else can fail, so that Load can close the factory. The multimap
  // matters for a number that occurs twice: a map would drop the second factory, and it would
  // never be closed.
  factories.emplace(number, &factory);

  const Name name = {number, (*first)->GetPersistentTag(), 0};
  const bool isStandIn = count == 1 && std::ranges::find(names.inOrder, name) == names.inOrder.end();
  if (isStandIn) HyxStandInPoint::Remove(factory, *first);
}

void HyxQelIndexBuffer::AddObject(HyxQelIndexTable& table, const Name& name, const Factories& factories) const {
  const auto found = factories.find(name.factory);
  if (found == factories.end()) HyxRaiseDamaged("factory of a geometry", _stream);
  HyxQelContainer& factory = *found->second;
  HyxQelObject* object = nullptr;
  // This may find nothing. The entry is added all the same, since leaving it out would shift the
  // numbers of those behind it.
  if (name.tag) object = HyxQelObject::GetImpl(factory.FindObjectFromTag(name.tag, HyxQelObject::AnyType));
  else object = name.isExplicitContainer ? factory.GetExplicitContainer() : &factory;
  table.Add(factory, object, name.tag);
}

void HyxQelIndexBuffer::Dump(HyxQelOutput& output) {
  _stream.Reset();
  HyxReadInHeader(_stream, [&] {
    // Only the header of the names is read. The end of the outer header goes past the factories,
    // so no geometry is loaded.
    const Names names = ReadNames();
    output << "   HyxQelIndex : Number of Entities = " << names.inOrder.size() << "\n"
           << "     +-------+------------+------+\n"
           << "     | [ # ] |    Tag     | Fact |  \n"
           << "     +-------+------------+------+\n";
    int number = 0;
    for (const auto& [factory, tag, isExplicitContainer] : names.inOrder) {
      ++number;
      output << HyxUnicodeString::Format("     | %5d | %10u | %4u | %1c \n", number, tag, factory,
                                         isExplicitContainer ? 'E' : ' ');
    }
    output << "   HyxQelIndex : Number of Factories = " << names.factoryCount << "\n";
  });
}
