#pragma once
#include "HyxKept.h"
#include "HyxUnicodeString.h"
#include "HyxechAttribute.h"
#include <set>
#include <vector>

class HyxGeoFactory;
class HyxIQelObject;
class HyxMathStream;
class HyxechDataLoader;
class HyxechSet;

// Recorded bytes that are loaded again later. What follows the last '.' of the name, or the whole name, is their kind:
// "NQel", "QelReplay", "txt".
class HyxechData : public HyxBaseUnknown {
  HyxDeclareClass(HyxechData, HyxBaseUnknown);

  // Owns the stream. It holds no reference on the set and the attribute.
  HyxechData(HyxMathStream*, const HyxUnicodeString& name, unsigned factory = 0, HyxechSet* = nullptr,
             HyxechAttribute* = nullptr);
  HyxechData(const HyxechData&) = delete;
  HyxechData& operator=(const HyxechData&) = delete;
  ~HyxechData() override;

  HyxMathStream* GetMathStream() const { return _stream.get(); }
  const void* GetBuffer(unsigned long long& length) const;     // its bytes; null when there are none
  unsigned GetFactoryIdentifier() const { return _factory; }   // 0 when it has none

  // Loads the bytes with the loader of their kind. Answers E_FAIL when there is no such loader.
  HRESULT LoadObjects();
  static constexpr unsigned FactoryType = 0x20000001;
  // Answers the loaded factory for FactoryType. It is null for any other type, and while nothing is loaded.
  void* QueryLoadedGMObject(unsigned type);

private:
  std::unique_ptr<HyxMathStream> _stream;
  HyxUnicodeString _name;
  unsigned _factory;
  HyxechSet* _set;
  HyxechAttribute* _attribute;
  std::unique_ptr<HyxechDataLoader> _loader;
};

// Data item of a record that is saved beside others.
class HyxechDataHyxMathStream : public HyxechData {
  HyxDeclareClass(HyxechDataHyxMathStream, HyxechData);
  using HyxechData::HyxechData;
};

// Base of the loaders. The library HyxTalvex makes them, one entry for each kind: HyxechDataLoading_HyxKestrin,
// _QelReplay and _NQel, each a HyxechDataLoader* (*)(HyxechData*, HyxechSet*, HyxechAttribute*).
class HyxechDataLoader {
public:
  HyxechDataLoader(HyxechData* data, HyxechSet* set, HyxechAttribute* attribute)
      : _data(data), _set(set), _attribute(attribute) {}
  virtual ~HyxechDataLoader() = default;

  virtual HRESULT Reload(int& state) = 0;
  virtual void* GetLoadedInterface(const GUID&) = 0;
  // An id of all zeros asks for the object whatever its interfaces are.
  virtual void* GetLoadedObject(const GUID&, int index) = 0;
  virtual HRESULT QueryLoaded(const GUID&, void** out) = 0;
  virtual HRESULT Redo() = 0;
  virtual HRESULT DumpObjects(unsigned flags, HyxechAttribute*, HyxechSet*) = 0;
  virtual HRESULT CleanMemory() = 0;
  virtual HRESULT AddFactoryToNotClose(HyxGeoFactory*) = 0;
  virtual HRESULT SetDifferedContext(HyxechSet*, HyxechAttribute*);   // replaces both
  virtual HRESULT ExtractFactories(HyxechSet*, HyxechAttribute* values, const std::vector<HyxechMeta>& keys) = 0;
  virtual HRESULT ObjectsToIdentifiers(int n, HyxIQelObject* const*, unsigned long long*) = 0;
  virtual HRESULT IdentifiersToObjects(int n, const unsigned long long*, HyxIQelObject**) = 0;

protected:
  // Not counted; each may be null.
  HyxechData* _data;
  HyxechSet* _set;
  HyxechAttribute* _attribute;
};

// Attributes and data items, in memory.
class HyxechSet : public HyxBaseUnknown {
  HyxDeclareClass(HyxechSet, HyxBaseUnknown);

  explicit HyxechSet(const HyxUnicodeString& name) : _name(name) {}
  HyxechSet(const HyxechSet&) = delete;
  HyxechSet& operator=(const HyxechSet&) = delete;

  const HyxUnicodeString& GetName() const { return _name; }
  void AddAttribute(HyxechAttribute*);            // takes a reference
  HyxechAttribute* GetCurrentAttribute() const;   // the last one added; null when none

  // Takes over the item's creation reference; an item that it holds already is just linked once more.
  HRESULT SetDataLink(const HyxUnicodeString& link, const HyxUnicodeString& name, HyxechData*, HyxechAttribute*);
  // The last item that was linked under both names; null when there is none.
  HyxechData* GetDataLink(const HyxUnicodeString& link, const HyxUnicodeString& name) const;

  void Empty();   // releases everything; does nothing while an owner holds a lock
  void LockEmpty(const void* owner) { _locks.insert(owner); }
  void UnlockEmpty(const void* owner) { _locks.erase(owner); }

private:
  struct Link {
    HyxUnicodeString link, name;
    HyxKept<HyxechData> data;
  };

  HyxUnicodeString _name;
  std::vector<HyxKept<HyxechAttribute>> _attributes;
  std::vector<Link> _links;
  std::set<const void*> _locks;
};

constexpr GUID IID_HyxechGet = HyxNameToGuid("HyxechGet");

// Interface of what takes the values of a record.
class HyxechGet : public HyxBaseUnknown {
  HyxDeclareInterface(HyxechGet, HyxBaseUnknown);

  virtual HRESULT Get(HyxechAttribute*, int flag) = 0;
  virtual bool IsDirect() = 0;   // false when it takes the whole record, through Get
};

constexpr GUID IID_HyxechChannel = HyxNameToGuid("HyxechChannel");

// Interface through which values are passed on, to a set's current attribute for instance. All answer 0 or E_FAIL.
class HyxechChannel : public HyxBaseUnknown {
  HyxDeclareInterface(HyxechChannel, HyxBaseUnknown);

  virtual HRESULT CopyTo(HyxBaseUnknown* other, int flag) = 0;   // a HyxechGet, or another channel
  virtual HRESULT Prepare() = 0;
  virtual HRESULT SetObjects(int mode, const HyxechMeta& key, const std::vector<HyxBaseUnknown*>&) = 0;
  virtual HRESULT SetText(int mode, const HyxechMeta& key, const HyxUnicodeString*) = 0;
  virtual HRESULT SetFloat(int mode, const HyxechMeta& key, float) = 0;
  virtual HRESULT SetDouble(int mode, const HyxechMeta& key, double) = 0;
  virtual HRESULT SetByte(int mode, const HyxechMeta& key, unsigned char) = 0;
  virtual HRESULT SetShort(int mode, const HyxechMeta& key, short) = 0;
  virtual HRESULT SetInt(int mode, const HyxechMeta& key, int) = 0;
  virtual HRESULT SetLong(int mode, const HyxechMeta& key, long long) = 0;
};
