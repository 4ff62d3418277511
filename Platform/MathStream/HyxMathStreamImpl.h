#pragma once
#include "HyxQelStreamControl.h"
#include "HyxQelUnknown.h"
#include "HyxStreamValues.h"
#include <array>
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
  enum Bit { Touched = 1, PermanentlyFrozen = 2, Persistent = 4, SmallHeader = 8 };

  unsigned char bits = 0;
};

// Head of an object record.
struct HyxQelHeaderObjectStream {
  enum Flag {
    HasTag = 0x01,          // the tag is not 0
    AlwaysSet = 0x02,       // set by the stream
    RootContainer = 0x04,   // set by the stream, for the type 1
    HasColour = 0x08,
    Explicit = 0x10,
    HasExtendedBits = 0x20,   // Touched, PermanentlyFrozen and Persistent have a meaning
    NotShown = 0x40,
    Infinite = 0x80
  };

  unsigned char flags = 0;
  short type = 0;
  unsigned tag = 0;
  // After a read, these are the length of the object's own data and that of its nested records.
  unsigned long long reserved[2] = {};
  unsigned char redGreen = 0, blueCompanion = 0;   // red and blue in the low 4 bits
  HyxQelHeaderExtraBits extended;
};

// Head of an attribute record.
struct HyxQelAttrHeaderStream {
  unsigned number = 0, kind = 0;
  unsigned length = 0;   // after a read, that of its data, cut to 32 bits
};

// What a stream works with: typed values, and records that carry their length. A length is filled in when its record is
// closed. Nothing in a record depends on its place, so its bytes read back at any place of any stream. The errors named
// here are causes of HyxMathStreamError.
//
// A stream that writes to a path or a std::ostream stores its bytes when the outermost stream header is closed, and in
// CloseWriteEndOfFile. A file gets all of them, and keeps its old ones until they are on the disk (HyxStoreFile). A
// std::ostream gets those added since the last time. A failure raises File and leaves the old file whole. The
// destructor stores what was added since, and reports a failure on HyxQelOutput::GetErr. With a header still open it
// stores nothing, so a record that an error cut short is dropped.
//
// A stream that was opened to read stores nothing. So it raises ReadOnly when a stream header is opened to write, and
// in CloseWriteEndOfFile.
class HyxMathStreamImpl : public HyxStreamValues<HyxMathStreamImpl, HyxQelUnknown> {
public:
  // An implementation ends with the HyxMathStream that installs it, which takes over the reference it was made with.
  // The flags have no effect.

  // An empty stream of the type HyxQelStreamMemory.
  explicit HyxMathStreamImpl(HyxMathStream* owner = nullptr);
  // An empty stream of that type. The size is only a hint.
  HyxMathStreamImpl(u64 size, HyxQelStreamType, unsigned char flag = 0, HyxMathStream* owner = nullptr);
  // A stream on a file. Unless it is only to be written, it reads the whole file at once, or raises File.
  HyxMathStreamImpl(const char* path, HyxQelStreamType, unsigned char flag = 0, HyxMathStream* owner = nullptr);
  // Reads the caller's bytes in place; they must outlive the stream.
  HyxMathStreamImpl(void* bytes, u64 size, HyxMathStream* owner = nullptr);
  // Reads the first `size` bytes of the block in place.
  HyxMathStreamImpl(HyxStream& block, u64 size, HyxMathStream* owner = nullptr);
  // Works on the caller's block, which must outlive the stream.
  HyxMathStreamImpl(HyxStream& block, HyxQelStreamType, unsigned char flag = 0, HyxMathStream* owner = nullptr);
  // A stream to read, of all that the input still holds.
  explicit HyxMathStreamImpl(std::istream& input, HyxMathStream* owner = nullptr);
  // A stream that writes to the output. The size is only a hint.
  HyxMathStreamImpl(std::ostream& output, u64 size, unsigned char flag = 0, HyxMathStream* owner = nullptr);

  // Here these seven answer null or 0, or do nothing. The streams of containers override them.
  virtual HyxQelStream* CastToHyxQelStream() { return nullptr; }
  virtual HyxQelStreamImpl* CastToHyxQelStreamImpl() { return nullptr; }
  virtual HyxQelStreamQelImpl* CastToHyxQelStreamQelImpl() { return nullptr; }
  virtual void CheckLinksWrittenError() {}   // called at the end of an object's data while its links are incomplete
  virtual void CheckLinksReadError() {}
  virtual int NumberOfAttributesToStream() { return 0; }
  virtual void CheckTakesGeometry() const {}   // raises InvalidValue at a place where WriteGeometryKb can't be used

  virtual size_t GetStaticMemoryBytes() const { return sizeof(HyxMathStreamImpl); }
  virtual size_t GetDynamicMemoryBytes() const { return _own.Length(); }

  // Bytes and positions. Writing appends, what is written can be changed, and reading moves freely. A position beyond
  // the end raises ReadTooFar.
  HyxStream& Area() const { return _area; }
  HyxMathStream* GetOwner() const { return _owner; }
  HyxQelStreamType GetStreamType() const { return _type; }
  u64 GetLength() const { return _area.Length(); }
  bool IsEmpty() const { return _area.Length() == 0; }
  u64 GetReadPosition() const { return _area.GetReadPosition(); }
  void SetReadPosition(u64);
  void Advance(u64 n);
  bool IsAtEnd() const { return _area.BytesLeft() == 0; }
  // Goes to the read position 0. A stream that can only be written raises WriteOnly.
  void Reset();
  // Where the next write or read happens. A stream in memory has both positions. It answers the one that its last
  // opened header or its last move belongs to, and at first that of writing.
  u64 GetCurrentPosition() const;
  // The bytes in place, valid until the next write; null when there are none.
  const void* GetBuffer(u64& length) const;
  // Copies the first n bytes, or all when there are fewer.
  void GetMemoryCopy(u64 n, void* buffer, u64& copied) const;
  void ReadDataAt(u64 position, void* data, unsigned length) const;
  void ModifyDataAt(u64 position, const void* data, unsigned length);
  bool IsEqualTo(const HyxMathStreamImpl&) const;   // true for the same bytes
  // The path that the stream was made with, or the name given to SetFilename; null when it has neither.
  const char* IsFilenamed() const;
  void SetFilename(const char* name) { _name = name ? name : ""; }
  // The number of bytes from the read position to `end`. Raises ReadTooFar when `end` has been passed already, or lies
  // beyond the stream.
  u64 ThrowOnReadingTooFar(u64 end) const;
  [[noreturn]] void InvalidForStreamWriteOnly() const;
  [[noreturn]] void InvalidValue(const char* what) const;

  // A stream header puts a length in front of anything. Headers nest: the last one opened is closed first. The caller
  // keeps position and level until the close, which also ends the headers that an error left open inside. The last
  // argument of the two Open operations has no effect.
  void OpenWriteStreamHeader(u64& position, unsigned short& level, int = 0);
  void CloseWriteStreamHeader(u64 position, unsigned short level);
  void OpenReadStreamHeader(u64& end, unsigned short& level, int = 0);   // end is the first byte behind the record
  void CloseReadStreamHeader(u64 end, unsigned short level);             // goes to end, whatever was read
  // Tells whether a record with a stream header begins at the read position, and is there to its end.
  bool IsAtRecord() const;
  // Copies the record at the read position, header included, to the end of target, and moves behind it.
  void WriteWithStreamHeader(HyxMathStreamImpl& target, int = 1);

  // Appends the next record of the input, header included, and leaves the input behind it. What is cut short or isn't a
  // record gives an error when it is read here.
  void AddRecord(std::istream& input);

  // Appends the bare bytes of the source.
  void WriteStream(const HyxMathStreamImpl& source, const char* = "");
  // Appends the next `length` bytes to the target.
  void ReadStream(HyxMathStreamImpl& target, unsigned length, const char* = "");
  // OpenWriteInsertDataAt makes room for data at the write position, and CloseWriteInsertDataAt fills it.
  void OpenWriteInsertDataAt(u64 position, unsigned length);
  void CloseWriteInsertDataAt(u64 position, unsigned length, const void* data);

  // Object records. The root container, of type 1, has nested records in front of its own data; all others have their
  // own data only.
  void OpenWriteObjectHeader(const HyxQelHeaderObjectStream&, u64& headerPosition, const char* = "");
  // Closes the record of every type but the root container.
  void CloseWriteHeaderData(u64 headerPosition);
  // The root container's record is closed twice: behind its nested records, and then behind its own data.
  void CloseWriteHeaderContainer(u64 headerPosition);
  void CloseWriteHeaderDataContainer(u64 headerPosition);
  // Reads the header of the record at that position and stops behind it. Answers 1 when the record has nested ones,
  // which reach from firstNested to endNested. Otherwise it answers 0 and leaves those two alone.
  int ReadHeaderObjectAt(u64 position, unsigned referenceTag, HyxQelHeaderObjectStream&, u64& end, u64& firstNested,
                         u64& endNested);
  void PositionHeaderObjectAt(u64 position, short& type, u64& length, unsigned& tag);   // goes to the record's own data
  // These two stand before the root container's record, and tell whether attributes follow.
  void WriteHeaderUserAttrRef();
  void ReadHeaderUserAttrRef();
  void OpenWriteAttrHeader(const HyxQelAttrHeaderStream&, u64& position);
  void CloseWriteAttrHeader(u64 position);
  void OpenReadAttrHeader(HyxQelAttrHeaderStream&, u64& end);
  void CloseReadAttrHeader(u64 end);   // goes to end

  // Checksum of a region that begins with 8 bytes of room for it and ends with the enclosing stream header. The record
  // may begin with a head, which the sum covers too: all from behind the record's length up to the place where one of
  // these two was called. What stands between the head and the room stays outside. While reading, no other stream
  // header may be opened between the head and the room.
  void EndHeadForWrite();
  void EndHeadForRead();
  void OpenBufferCheckForWrite(u64& start);             // writes the room
  void CloseBufferCheckForWrite(u64 start, u64& sum);   // when nothing more follows inside that header: fills the room
  // Called at the room, with the end of the enclosing header. It moves behind the room; a wrong sum raises Damaged.
  void BufferCheckForRead(u64 end, u64& sum);
  // Makes the next checksum go on from `former`, that of another stream, and cover the bytes from `start` to `end` too.
  void ContinueChecksum(u64 former, u64 start, u64 end);
  // Makes the next checksum stand for itself again.
  void ForgetFormerChecksum() { _formerChecksum = 0; }
  // Tells whether storing the stream would destroy a record with this checksum. That is so if the file that the stream
  // replaces holds the record, or can't be read, and the stream itself doesn't hold it. Records without a checksum
  // aren't found: the answer is no for 0.
  bool WouldDestroyRecord(u64 sum);

  // The control in force, which says how the records at hand are laid out.
  const HyxQelStreamControl& GetStrControl() const { return _control; }
  void SetStrControl(const HyxQelStreamControl& control) { _control = control; }
  int GetVersionNumber() const { return _control.version; }
  void SetVersionNumber(int version) { _control.version = version; }
  // A single control holds for the whole stream: the outermost header carries it, and the records inside don't. This
  // tells whether the stream has one, and copies it into `control` unless that is null.
  bool IsSingleStreamControl(HyxQelStreamControl* control = nullptr) const;
  void SetSingleStreamControl(const HyxQelStreamControl&);   // it comes into force too
  // Gives an empty stream a single control with the version that is saved and no flags. Does nothing to other streams.
  void BootSingleVersion();
  unsigned GetCSV() const { return _compatibility; }
  void SetCSV(unsigned subVersion) { _compatibility = subVersion; }   // 0 to 3
  void DefineIfContainingAttributes(int containing);                  // 1 notes that it does; other values do nothing

  // The objects of these settings are only kept and handed out; no reference is held on them.
  // A stream on a path ignores SetUnderCompositeManagement, because a file holds everything itself.
  void SetUnderCompositeManagement(HyxechSet*, HyxechAttribute*);
  HyxechSet* GetCompositeSet() const { return _compositeSet; }   // null when it is not composite
  HyxechAttribute* GetCompositeAttribute() const { return _compositeAttribute; }
  void SetMetaDescriptor(HyxBaseUnknown* replay) { _metaDescriptor = replay; }
  HyxBaseUnknown* GetMetaDescriptor() const { return _metaDescriptor; }
  void SetDedicatedToReplay(HyxExtQelReplay* replay) { _replay = replay; }
  HyxExtQelReplay* GetDedicatedToReplay() const { return _replay; }
  void SetDedicatedToPlayBack(HyxechSet* playBack) { _playBack = playBack; }
  bool IsReplayContext() const { return _compositeSet || _replay || _playBack; }
  enum Mark { ReplayLoader = 1, ManyVariations = 2, InMemoryDuplication = 4 };
  void SetMark(Mark mark, bool on = true) { _marks = on ? _marks | mark : _marks & ~mark; }
  bool HasMark(Mark mark) const { return _marks & mark; }

  void WriteConfig(const HyxSoftwareConfiguration*, const char* = "");
  // Reads a level. With `open` 0 it closes the configuration at that level; otherwise it leaves it as it is.
  void ReadConfig(HyxSoftwareConfiguration*, int open, const char* = "");
  static bool IsOpenConfig(const HyxSoftwareConfiguration*);   // false for null
  // Writes objects of one factory with all that they depend on; entries may be null. ReadGeometryKb gives them back in
  // the same order, in a factory of their own, which the caller closes. Inside the record of a factory, such as in the
  // data of an attribute, both raise InvalidValue. In a file, put them inside a stream header of your own: the close of
  // an outermost one stores the whole file.
  void WriteGeometryKb(HyxIQelObject* const* objects, int n, const char* = "",
                       int version = HyxQelStreamVersion::NotSet);
  void ReadGeometryKb(HyxIQelObject** objects, int n, const char* = "");

  void WriteText(const char*);   // appends the bare bytes, for a text file
  void CloseWriteEndOfFile();    // stores what was written
  // To be called after an error, before headers are closed. The old file stays, and to store anything raises File.
  void Discard();
  // To be called when there was nothing to save, for a title alone must not take the place of a good file. Unless the
  // stream has replaced the file already, or has a model, it stores as little as after Discard until it gets a model.
  void StoreOnlyWithModel() { _needsModel = _stored == 0; }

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
  static constinit thread_local const HyxMathStreamImpl* _CurrentAttributeStream;   // that holds its data

protected:
  ~HyxMathStreamImpl() override;

  void CheckStores() const;   // raises ReadOnly for a stream that was opened to read
  void NoteModel() { _hasModel = true; }

  // The values that _ProcessingMode and _LinksState have here. HyxQelStreamImpl, which changes them, knows all.
  static constexpr int RawMode = 10, ObjectWritingMode = 11;
  static constexpr int LinksPendingState = 21, LinksCompleteState = 22;

  int _ProcessingMode = RawMode;
  int _LinksState = LinksCompleteState;
  enum Option : unsigned {
    HoldsAttributes = 0x2,
    SecondAttempt = 0x8   // at damaged data of an attribute
  };
  unsigned _Options = 0;

private:
  friend class HyxMathStream;
  struct OuterControl {   // in force around a record that brought its own
    unsigned short level;
    HyxQelStreamControl control;
    std::optional<HyxQelStreamControl> single;
  };

  struct Range {
    u64 start, end;
  };
  struct OpenHeader {
    u64 position;
    Range head;   // empty until EndHeadForWrite
  };

  void CheckRange(u64 position, u64 length) const;
  u64 ChecksumOf(Range head, Range region);
  void Patch(u64 position, u64 value);   // replaces the 8 bytes at that position
  [[noreturn]] void Damaged(const char* what) const;
  u64 EndAfter(u64 length, const char* what) const;
  u64 ReadStreamHeader(bool& hasControl);
  void ReadSingleControl();
  void ReadObjectHeader(HyxQelHeaderObjectStream&);
  bool MayStore() const { return _isStoring && (_hasModel || !_needsModel); }
  bool Store();
  void StoreOrRaise();

  HyxStream _own;
  HyxStream& _area;
  HyxMathStream* _owner;
  const HyxQelStreamType _type;
  bool _isReading = false;   // which of its two positions a Memory stream is at

  std::vector<OpenHeader> _openHeaders;   // for writing
  unsigned short _readLevel = 0;          // number of read headers that are open
  Range _readHead = {};                   // of the read header opened last; empty until EndHeadForRead
  u64 _formerChecksum = 0;                // that the next one goes on from; 0 for none
  std::vector<OuterControl> _outerControls;
  HyxQelStreamControl _control;
  std::optional<HyxQelStreamControl> _singleControl;
  unsigned _compatibility = 0;

  std::string _path, _name;
  std::ostream* _output = nullptr;
  bool _isStoring = false;   // on _path or _output
  u64 _stored = 0;           // how many of the first bytes are stored and unchanged since
  bool _needsModel = false, _hasModel = false;
  // The checksum of a record, and the file at _path that lacks it: its number, its size, and the time of its last
  // change.
  std::array<u64, 5> _absentRecord = {};

  HyxechSet* _compositeSet = nullptr;
  HyxechAttribute* _compositeAttribute = nullptr;
  HyxBaseUnknown* _metaDescriptor = nullptr;
  HyxExtQelReplay* _replay = nullptr;
  HyxechSet* _playBack = nullptr;
  unsigned _marks = 0;

  bool _isDumping = false, _isDumpXml = false;
  int _dumpDepth = 0;
};
