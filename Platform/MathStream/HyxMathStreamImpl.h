#pragma once
#include "HyxQelStreamControl.h"
#include "HyxQelUnknown.h"
#include "HyxStreamValues.h"
#include <iosfwd>
#include <optional>
#include <vector>

class HyxBaseUnknown;
class HyxExtQelReplay;
class HyxIQelObject;
class HyxIQelUnknown;
class HyxMathStream;
class HyxQelAttribute;
class HyxQelStream;
class HyxQelStreamImpl;
class HyxQelStreamQelImpl;
class HyxSoftwareConfiguration;
class HyxechAttribute;
class HyxechSet;

struct HyxQelHeaderExtraBits {
  unsigned char bits = 0;   // 1 touched, 2 permanently frozen, 4 persistent, 8 small header
};

// Head of an object record.
struct HyxQelHeaderObjectStream {
  // 0x01 tag not 0, 0x02 always, 0x04 type is 1 (the root container), 0x08 colour meaningful, 0x10 explicit,
  // 0x20 extended bits 1, 2, 4 meaningful, 0x40 not shown, 0x80 infinite. 0x02 and 0x04 are set by the stream.
  unsigned char flags = 0;
  short type = 0;
  unsigned tag = 0;
  unsigned long long reserved[2] = {};             // once read: length of its own data, length of its nested records
  unsigned char redGreen = 0, blueCompanion = 0;   // red and blue in the low 4 bits
  HyxQelHeaderExtraBits extended;
};

// Head of an attribute record.
struct HyxQelAttrHeaderStream {
  unsigned number = 0, kind = 0;
  unsigned length = 0;   // once read: of its data, cut to 32 bits
};

// What a stream works with: typed values, and records that carry their length. Lengths are filled at the close, and
// nothing stands in a record that depends on its place: its bytes read back at any place of any stream.
//
// A stream that writes on a path or a std::ostream stores its bytes when the outermost stream header is closed and in
// CloseWriteEndOfFile. A file gets all of them, written into <path>.part, which then takes the place and the
// permissions of the old one; a std::ostream gets those added since the last time. A failure raises File and leaves the
// old file whole. The destructor stores what was added since and tells a failure on HyxQelOutput::GetErr; with a header
// still open it stores nothing, so a record that an error cut short is dropped.
class HyxMathStreamImpl : public HyxStreamValues<HyxMathStreamImpl, HyxQelUnknown> {
public:
  // Each one ends with the stream that installs it and takes over its creation reference. Sizes are hints, flags have
  // no influence.
  explicit HyxMathStreamImpl(HyxMathStream* owner = nullptr);   // Memory, empty
  HyxMathStreamImpl(u64 size, HyxQelStreamType, unsigned char flag = 0, HyxMathStream* owner = nullptr);
  // Read, Memory: takes the whole file; File when it can't.
  HyxMathStreamImpl(const char* path, HyxQelStreamType, unsigned char flag = 0, HyxMathStream* owner = nullptr);
  // Read, in place: the bytes outlive the stream.
  HyxMathStreamImpl(void* bytes, u64 size, HyxMathStream* owner = nullptr);
  HyxMathStreamImpl(HyxStream&, u64 size, HyxMathStream* owner = nullptr);   // the first ones of the block
  // Works on the caller's block, which outlives it.
  HyxMathStreamImpl(HyxStream&, HyxQelStreamType, unsigned char flag = 0, HyxMathStream* owner = nullptr);
  explicit HyxMathStreamImpl(std::istream&, HyxMathStream* owner = nullptr);   // Read, all that it still holds
  HyxMathStreamImpl(std::ostream&, u64 size, unsigned char flag = 0, HyxMathStream* owner = nullptr);   // Write

  // Null and nothing here; the container engine overrides them.
  virtual HyxQelStream* CastToHyxQelStream() { return nullptr; }
  virtual HyxQelStreamImpl* CastToHyxQelStreamImpl() { return nullptr; }
  virtual HyxQelStreamQelImpl* CastToHyxQelStreamQelImpl() { return nullptr; }
  virtual void CheckLinksWrittenError() {}   // called at the end of an object's data while its links are incomplete
  virtual void CheckLinksReadError() {}
  virtual int NumberOfAttributesToStream() { return 0; }

  virtual size_t GetStaticMemoryBytes() const { return sizeof(HyxMathStreamImpl); }
  virtual size_t GetDynamicMemoryBytes() const { return _own.Length(); }

  // Bytes and positions. Writing appends, what stands can be patched, reading moves freely; beyond the end ReadTooFar.
  HyxStream& Area() const { return _area; }
  HyxMathStream* GetOwner() const { return _owner; }
  HyxQelStreamType GetStreamType() const { return _type; }
  u64 GetLength() const { return _area.Length(); }
  bool IsEmpty() const { return _area.Length() == 0; }
  u64 GetReadPosition() const { return _area.GetReadPosition(); }
  void SetReadPosition(u64);
  void Advance(u64 n);
  bool IsAtEnd() const { return _area.BytesLeft() == 0; }
  void Reset();   // read position 0; Write: WriteOnly
  // Where the next write or read happens. Memory: whichever the last opened header or move belongs to, a write at
  // first.
  u64 GetCurrentPosition() const;
  void MakeReadable();                        // Write becomes Memory, read position 0
  const void* GetBuffer(u64& length) const;   // the bytes in place, until the next write; null when empty
  void GetMemoryCopy(u64 n, void* buffer, u64& copied) const;   // the first n bytes, or all when there are fewer
  void ReadDataAt(u64 position, void* data, unsigned length) const;
  void ModifyDataAt(u64 position, const void* data, unsigned length);
  bool IsEqualTo(const HyxMathStreamImpl&) const;   // same bytes
  const char* IsFilenamed() const;                  // the path it was made with, or the name given; null when none
  void SetFilename(const char* name) { _name = name ? name : ""; }
  u64 ThrowOnReadingTooFar(u64 end) const;   // bytes from the read position to `end`; past it ReadTooFar
  [[noreturn]] void InvalidForStreamWriteOnly() const;
  [[noreturn]] void InvalidValue(const char* what) const;

  // Stream headers put a length around anything. They nest, last opened first closed. The caller keeps position and
  // level until the close, which also ends headers that an error left open inside. The last argument of the opens has
  // no influence.
  void OpenWriteStreamHeader(u64& position, unsigned short& level, int = 0);
  void CloseWriteStreamHeader(u64 position, unsigned short level);
  void OpenReadStreamHeader(u64& end, unsigned short& level, int = 0);   // end: first byte behind the record
  void CloseReadStreamHeader(u64 end, unsigned short level);             // goes to end, whatever was read
  // Copies the record at the read position, header included, to the end of target, and moves behind it.
  void WriteWithStreamHeader(HyxMathStreamImpl& target, int = 1);

  void WriteStream(const HyxMathStreamImpl& source, const char* = "");             // bare bytes, appended
  void ReadStream(HyxMathStreamImpl& target, unsigned length, const char* = "");   // the next bytes, appended to target
  void OpenWriteInsertDataAt(u64 position, unsigned length);                      // room for data at the write position
  void CloseWriteInsertDataAt(u64 position, unsigned length, const void* data);   // fills it

  // Object records. The root container, of type 1, has nested records in front of its own data; all others have their
  // own data only.
  void OpenWriteObjectHeader(const HyxQelHeaderObjectStream&, u64& headerPosition, const char* = "");
  void CloseWriteHeaderData(u64 headerPosition);            // every type but 1
  void CloseWriteHeaderContainer(u64 headerPosition);       // type 1: behind its nested records,
  void CloseWriteHeaderDataContainer(u64 headerPosition);   // then behind its own data
  // 1: it holds nested records, from firstNested to endNested; 0: none, both untouched. The read position is then
  // behind the header.
  int ReadHeaderObjectAt(u64 position, unsigned referenceTag, HyxQelHeaderObjectStream&, u64& end, u64& firstNested,
                         u64& endNested);
  void PositionHeaderObjectAt(u64 position, short& type, u64& length, unsigned& tag);   // goes to the record's own data
  void WriteHeaderUserAttrRef();   // before the root container's record: do attributes follow?
  void ReadHeaderUserAttrRef();    // sets or clears option 0x2
  void OpenWriteAttrHeader(const HyxQelAttrHeaderStream&, u64& position);
  void CloseWriteAttrHeader(u64 position);
  void OpenReadAttrHeader(HyxQelAttrHeaderStream&, u64& end);
  void CloseReadAttrHeader(u64 end);   // goes to end

  // Checksum of a region that begins with 8 bytes of room for it and ends with the enclosing stream header.
  void OpenBufferCheckForWrite(u64& start);             // writes the room
  void CloseBufferCheckForWrite(u64 start, u64& sum);   // when nothing more follows inside that header: fills the room
  // at the room, with the end of that header; another sum: Damaged. Then behind the room
  void BufferCheckForRead(u64 end, u64& sum);

  // The control in force, which says how the records at hand are laid out.
  const HyxQelStreamControl& GetStrControl() const { return _control; }
  void SetStrControl(const HyxQelStreamControl& control) { _control = control; }
  int GetVersionNumber() const { return _control.version; }
  void SetVersionNumber(int version) { _control.version = version; }
  // A single control holds for the whole stream: the outermost header carries it, records inside don't.
  bool IsSingleStreamControl(HyxQelStreamControl* control = nullptr) const;   // copies it out
  void SetSingleStreamControl(const HyxQelStreamControl&);                    // comes into force too
  void BootSingleVersion();   // nothing but for an empty stream: the saved version, no flags
  unsigned GetCSV() const { return _compatibility; }
  void SetCSV(unsigned subVersion) { _compatibility = subVersion; }   // 0 to 3
  void DefineIfContainingAttributes(int);                             // 1 sets option 0x2

  // Settings, kept and handed out; they are not counted.
  void SetUnderCompositeManagement(HyxechSet*, HyxechAttribute*);   // ignored on a path: a file holds all itself
  HyxechSet* GetCompositeSet() const { return _compositeSet; }      // null: not composite
  HyxechAttribute* GetCompositeAttribute() const { return _compositeAttribute; }
  void SetMetaDescriptor(HyxBaseUnknown* replay) { _metaDescriptor = replay; }
  HyxBaseUnknown* GetMetaDescriptor() const { return _metaDescriptor; }
  void SetDedicatedToReplay(HyxExtQelReplay* replay) { _replay = replay; }
  HyxExtQelReplay* GetDedicatedToReplay() const { return _replay; }
  void SetDedicatedToPlayBack(HyxechSet* playBack) { _playBack = playBack; }
  HyxechSet* GetDedicatedToPlayBack() const { return _playBack; }
  bool IsReplayContext() const { return _compositeSet || _replay || _playBack; }
  enum Mark { ReplayLoader = 1, ManyVariations = 2, InMemoryDuplication = 4 };
  void SetMark(Mark mark, bool on = true) { _marks = on ? _marks | mark : _marks & ~mark; }
  bool HasMark(Mark mark) const { return _marks & mark; }

  void WriteConfig(const HyxSoftwareConfiguration*, const char* = "");
  // open 0: closed at the level read; else left as it is
  void ReadConfig(HyxSoftwareConfiguration*, int open, const char* = "");
  static bool IsOpenConfig(const HyxSoftwareConfiguration*);   // false for null
  // Objects with all they depend on, null entries allowed; they come back in order, in a factory of their own.
  void WriteGeometryKb(HyxIQelObject* const* objects, int n, const char* = "", int version = 999);
  void ReadGeometryKb(HyxIQelObject** objects, int n, const char* = "");

  void WriteText(const char*);   // bare bytes of a text file
  void CloseWriteEndOfFile();    // its end
  void Discard();   // after an error, before headers are closed: nothing is stored any more, the old file stays

  // Comments of a dump: lines on HyxQelOutput::GetOut beside the bytes, deeper ones indented.
  void SetDumping(bool on, bool xml = false);
  bool IsDumping() const { return _isDumping; }
  bool DumpXMLFormat() const { return _isDumpXml; }
  void DumpCommentBegin(const char* name, int = 0);
  void DumpCommentEnd(const char* = nullptr);
  void DumpComment(const char* text, int level = 0);

  // Set around the read or write of an object or attribute, else null and 0.
  static constinit thread_local HyxIQelUnknown* _CurrentObject;
  static constinit thread_local HyxQelAttribute* _CurrentAttribute;
  static constinit thread_local u64 _CurrentAttributeStartPosition, _CurrentAttributeLength;

protected:
  ~HyxMathStreamImpl() override;

  int _ProcessingMode = 10;   // 10 raw, 11 object writing, 12 object reading, 13 factory
  int _LinksState = 22;       // 20 expecting the count, 21 processing links, 22 complete
  unsigned _Options = 0;      // 0x2 holds attributes, 0x8 second attempt at damaged attribute data

private:
  friend class HyxMathStream;
  struct OuterControl {   // in force around a record that brought its own
    unsigned short level;
    HyxQelStreamControl control;
    std::optional<HyxQelStreamControl> single;
  };

  void CheckRange(u64 position, u64 length) const;
  void Patch(u64 position, u64 value);   // an ULONG64 that stands there
  [[noreturn]] void Damaged(const char* what) const;
  u64 EndAfter(u64 length, const char* what) const;
  u64 ReadStreamHeader(bool& hasControl);
  void ReadSingleControl();
  void ReadObjectHeader(HyxQelHeaderObjectStream&);
  bool Store();
  void StoreOrRaise();

  HyxStream _own;
  HyxStream& _area;
  HyxMathStream* _owner;
  HyxQelStreamType _type;
  bool _isReading = false;   // which of its two positions a Memory stream is at

  std::vector<u64> _openHeaders;   // positions of the write headers that are open
  unsigned short _readLevel = 0;   // number of read headers that are open
  std::vector<OuterControl> _outerControls;
  HyxQelStreamControl _control;
  std::optional<HyxQelStreamControl> _singleControl;
  unsigned _compatibility = 0;

  std::string _path, _name;
  std::ostream* _output = nullptr;
  bool _isStoring = false;   // on _path or _output
  u64 _stored = 0;           // first bytes that they hold as they are

  HyxechSet* _compositeSet = nullptr;
  HyxechAttribute* _compositeAttribute = nullptr;
  HyxBaseUnknown* _metaDescriptor = nullptr;
  HyxExtQelReplay* _replay = nullptr;
  HyxechSet* _playBack = nullptr;
  unsigned _marks = 0;

  bool _isDumping = false, _isDumpXml = false;
  int _dumpDepth = 0;
};
