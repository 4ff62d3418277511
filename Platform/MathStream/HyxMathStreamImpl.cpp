/*
 * Keeps the bytes of a stream in memory, in a block of its own or the caller's, and writes and
 * reads nested records there. A record header is written with a length of 0, which the matching
 * Close method patches, so Open and Close calls have to pair up and Close needs the position that
 * Open answered. Files and inputs are taken into memory by the constructors. What was written goes
 * to the file or the output when the outermost record closes, at CloseWriteEndOfFile, or at the
 * latest in the destructor. Lengths that are read are checked against the bytes left before a
 * record's end is reckoned from them.
 */
#include "HyxMathStreamImpl.h"
#include "HyxFile.h"
#include "HyxMathStream.h"
#include "HyxMathStreamError.h"
#include "HyxOGMCoreSet.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamVersion.h"
#include "HyxQuietInput.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxStreamedType.h"
#include "HyxWobMeasure.h"
#include <cerrno>
#include <cstring>
#include <memory>
#include <string_view>
#include <sys/stat.h>
#include <utility>

// These are separate for each thread, so streams used in different threads don't overwrite each
// other's current object and attribute.
constinit thread_local HyxIQelUnknown* HyxMathStreamImpl::_CurrentObject = nullptr;
constinit thread_local HyxQelAttribute* HyxMathStreamImpl::_CurrentAttribute = nullptr;
constinit thread_local unsigned long long HyxMathStreamImpl::_CurrentAttributeStartPosition = 0;
constinit thread_local unsigned long long HyxMathStreamImpl::_CurrentAttributeLength = 0;
constinit thread_local const HyxMathStreamImpl* HyxMathStreamImpl::_CurrentAttributeStream = nullptr;

namespace {

typedef unsigned long long u64;

// Stream header: mark, length of what follows. With a control, that begins with the version and the control's flags.
constexpr unsigned char plainHeader = 0xA0, headerWithControl = 0xA1;
// One byte for the mark and eight for the length. The length in the header doesn't count these
// nine bytes.
constexpr unsigned streamHeaderBytes = 9;
constexpr bool IsHeaderMark(unsigned char byte) { return byte == plainHeader || byte == headerWithControl; }
// The caller has to make sure that all nine header bytes are there. Without a known mark the
// answer is empty, and the length isn't looked at.
std::optional<u64> LengthIn(const unsigned char* header) {
  if (!IsHeaderMark(*header)) return std::nullopt;
  u64 length;
  HyxCopyLittleEndian<8>(&length, header + 1, 1);
  return length;
}
// How deep stream headers nest at most. HyxQelStreamImpl takes the level after that for none.
constexpr unsigned short maxHeaderLevel = 65535;

// Object header: flags, type, tag, three bytes of state, length of its own data; of a container then the length of its
// nested records.
constexpr unsigned char alwaysFlag = HyxQelHeaderObjectStream::AlwaysSet;
constexpr unsigned char containerFlag = HyxQelHeaderObjectStream::RootContainer;
// The own length follows 1 + 2 + 4 + 3 = 10 bytes. In an object that is no container, the data
// begins right after it, so 18 is also the size of that shorter header.
constexpr unsigned ownLengthOffset = 10, nestedLengthOffset = 18, containerHeaderBytes = 26;

// Attribute header: number, kind, length of what follows.
constexpr unsigned attrLengthOffset = 8, attrHeaderBytes = 16;

const unsigned char* Bytes(const HyxStream& area) { return area.Data(); }

// The source may be the target: its bytes are looked up when there is room.
void Append(HyxStream& target, const HyxStream& source, u64 position, u64 length) {
  unsigned char* const added = target.Extend(length);
  std::copy_n(Bytes(source) + position, length, added);
}

// Never 0, which stands for no checksum. `former` is the sum of the bytes that come before these, if there are any.
u64 Checksum(const unsigned char* bytes, u64 length, u64 former = 0) {
  // The length is part of the start value because the last bytes are padded with zeros. The bytes
  // 1 2 3 and the bytes 1 2 3 0 give the same last word, and differ in the sum only through their
  // lengths.
  u64 hash = 0x9E3779B97F4A7C15 ^ length ^ former;
  const auto add = [&](u64 word) {
    hash = (hash ^ word) * 0xD6E8FEB86659FD93;
    hash ^= hash >> 32;
  };
  u64 word;
  while (length >= 8) {
    HyxCopyLittleEndian<8>(&word, bytes, 1);
    add(word);
    bytes += 8;
    length -= 8;
  }
  if (length > 0) {
    unsigned char last[8] = {};
    std::copy_n(bytes, length, last);
    HyxCopyLittleEndian<8>(&word, last, 1);
    add(word);
  }
  return hash ? hash : 1;
}

// Tells whether the file holds these bytes. One that can't be read, be it for want of memory, may hold them.
bool MayHold(const std::string& path, std::string_view wanted) {
  const HyxFile file(std::fopen(path.c_str(), "rb"));
  char block[1 << 16];
  size_t length = 0;
  while (file && !std::feof(file.get()) && !std::ferror(file.get())) {
    // For eight wanted bytes, the last 7 of the former block move to the front, and up to 65529
    // new ones are read behind them. In the first round there is nothing to keep.
    const size_t kept = std::min(length, wanted.size() - 1);   // they may stand across two blocks
    std::copy_n(block + length - kept, kept, block);
    length = kept + std::fread(block + kept, 1, sizeof block - kept, file.get());
    if (std::string_view(block, length).find(wanted) != std::string_view::npos) return true;
  }
  return !file || std::ferror(file.get());
}

// Adds the next bytes of the input, at most `length`. It takes memory only for bytes that are there.
void Receive(std::istream& input, u64 length, HyxStream& area) {
  // ~Length() is the room up to the largest u64, so the sum can't overflow. A length of ~0
  // therefore means: up to the end of the input.
  const u64 end = area.Length() + std::min(length, ~area.Length());
  while (area.Length() < end && input.peek() != std::istream::traits_type::eof()) {
    // peek() has waited until at least one byte is there. in_avail() may still answer 0 or -1,
    // hence the minimum of 1, without which the loop would not move on.
    const std::streamsize buffered = std::max<std::streamsize>(1, input.rdbuf()->in_avail());
    const u64 taken = std::min<u64>(buffered, end - area.Length());
    input.read(reinterpret_cast<char*>(area.Extend(taken)), static_cast<std::streamsize>(taken));
  }
  // An input that ends early raises nothing here. The area is then shorter than the record claims,
  // which IsAtRecord and ReadStreamHeader notice.
  const bool isComplete = area.Length() == end || input.eof();
  if (input.bad() || !isComplete) HyxMathStreamError::Raise(HyxMathStreamError::File, "input stream", area.Length());
}

// Raises for a file that can't be read or written. Its last system call has left the reason in errno.
[[noreturn, gnu::cold]] void RaiseFile(const std::string& path, u64 position) {
  const std::string what = path + " (" + std::strerror(errno) + ")";
  HyxMathStreamError::Raise(HyxMathStreamError::File, what.c_str(), position);
}

HyxOGM_STREAM& PackedObjects(const HyxMathStreamImpl& stream) {
  HyxOGM_STREAM* const hook = HyxOGM_STREAM::GetHook();
  if (!hook) stream.InvalidValue("objects without the library that stores them");
  return *hook;
}

}

// The zero has to be a u64. A plain 0 would fit the constructor with a path just as well, and the
// call would be ambiguous.
HyxMathStreamImpl::HyxMathStreamImpl(HyxMathStream* owner) : HyxMathStreamImpl(u64(0), HyxQelStreamMemory, 0, owner) {}

HyxMathStreamImpl::HyxMathStreamImpl(u64 size, HyxQelStreamType type, unsigned char, HyxMathStream* owner)
    : _own(size), _area(_own), _owner(owner), _type(type) {}

// A stream to write only notes its path here, and leaves the file alone until Store. With any
// other type, the whole file is read into memory at once. A file of 0 bytes gives an empty stream.
HyxMathStreamImpl::HyxMathStreamImpl(const char* path, HyxQelStreamType type, unsigned char, HyxMathStream* owner)
    : _area(_own), _owner(owner), _type(type), _path(HyxNativePath(path)), _name(path ? path : ""),
      _isStoring(type == HyxQelStreamWrite) {
  if (_isStoring) return;
  // The open file tells its size. Under its path there may be another one already, which somebody has just saved.
  errno = 0;
  const HyxFile file = HyxFOpen(_path.c_str(), "rb");
  struct stat status = {};
  const bool isFile = file && fstat(fileno(file.get()), &status) == 0 && S_ISREG(status.st_mode);
  const size_t size = isFile ? static_cast<size_t>(status.st_size) : 0;
  if (isFile && std::fread(_own.Extend(size), 1, size, file.get()) == size) return;
  // errno is still 0 if the file could be opened but is no regular file, or gave fewer bytes than
  // its size. A reason is filled in, so that the text of the error doesn't speak of success.
  if (errno == 0) errno = S_ISDIR(status.st_mode) ? EISDIR : EIO;
  RaiseFile(_path, 0);
}

HyxMathStreamImpl::HyxMathStreamImpl(void* bytes, u64 size, HyxMathStream* owner)
    : _own(bytes, size), _area(_own), _owner(owner), _type(HyxQelStreamRead) {}

// Works on the caller's block itself, so the block has to outlive this stream, and what is written
// here shows up there.
HyxMathStreamImpl::HyxMathStreamImpl(HyxStream& block, HyxQelStreamType type, unsigned char, HyxMathStream* owner)
    : _area(block), _owner(owner), _type(type) {}

HyxMathStreamImpl::HyxMathStreamImpl(HyxStream& block, u64 size, HyxMathStream* owner)
    : HyxMathStreamImpl(const_cast<unsigned char*>(Bytes(block)), size, owner) {
  if (size > block.Length())
    HyxMathStreamError::Raise(HyxMathStreamError::ReadTooFar, "first bytes of a block", block.Length());
}

HyxMathStreamImpl::HyxMathStreamImpl(std::istream& input, HyxMathStream* owner)
    : _area(_own), _owner(owner), _type(HyxQelStreamRead) {
  const HyxQuietInput quiet(input);
  Receive(input, ~u64(0), _own);
}

HyxMathStreamImpl::HyxMathStreamImpl(std::ostream& output, u64 size, unsigned char, HyxMathStream* owner)
    : _own(size), _area(_own), _owner(owner), _type(HyxQelStreamWrite), _output(&output), _isStoring(true) {}

// Stores what was added or changed since the last store. While a record is open, its length is
// still 0 and nobody could read it, so nothing is stored then. A destructor must not throw, so a
// failure is only reported on the error output.
HyxMathStreamImpl::~HyxMathStreamImpl() {
  if (MayStore() && _openHeaders.empty() && GetLength() > _stored && !Store())
    HyxQelOutput::GetErr() << "The end of a stream can't be written: "
                           << (_path.empty() ? "output stream" : _path.c_str()) << std::endl;
}

void HyxMathStreamImpl::SetReadPosition(u64 position) {
  _area.SetReadPosition(position);
  _isReading = true;
}

void HyxMathStreamImpl::Advance(u64 n) {
  _area.Take(n);
  _isReading = true;
}

void HyxMathStreamImpl::Reset() {
  if (_type == HyxQelStreamWrite) InvalidForStreamWriteOnly();
  SetReadPosition(0);
}

// A memory stream is written and read, so the answer depends on what was done last. After Reset it
// is the read position, 0. The next OpenWriteStreamHeader clears _isReading, and the answer is the
// length again.
u64 HyxMathStreamImpl::GetCurrentPosition() const {
  const bool isReading = _type == HyxQelStreamRead || (_type == HyxQelStreamMemory && _isReading);
  return isReading ? GetReadPosition() : GetLength();
}

const void* HyxMathStreamImpl::GetBuffer(u64& length) const {
  length = GetLength();
  return length > 0 ? Bytes(_area) : nullptr;
}

void HyxMathStreamImpl::GetMemoryCopy(u64 n, void* buffer, u64& copied) const {
  copied = std::min(n, GetLength());
  std::copy_n(Bytes(_area), copied, static_cast<unsigned char*>(buffer));
}

void HyxMathStreamImpl::CheckRange(u64 position, u64 length) const {
  // Compares without adding, as the sum could wrap round. In a stream of 100 bytes, position 10
  // and length 2^64 - 5 would add up to 5 and seem to fit, but 2^64 - 5 is more than the 90 bytes
  // left.
  if (position > GetLength() || length > GetLength() - position)
    HyxMathStreamError::Raise(HyxMathStreamError::ReadTooFar, "bytes at a given place", position);
}

void HyxMathStreamImpl::ReadDataAt(u64 position, void* data, unsigned length) const {
  CheckRange(position, length);
  std::copy_n(Bytes(_area) + position, length, static_cast<unsigned char*>(data));
}

void HyxMathStreamImpl::ModifyDataAt(u64 position, const void* data, unsigned length) {
  CheckRange(position, length);
  if (position < _stored) {
    if (_output) InvalidValue("change of bytes that the output stream has already");
    // Marks the bytes from here on as not stored. If 100 bytes are in the file and byte 40
    // changes, _stored becomes 40, and the destructor sees 100 > 40 and writes the file again. An
    // output can't take back what it has, hence the error above.
    _stored = position;
  }
  std::copy_n(static_cast<const unsigned char*>(data), length, _area.Data() + position);
}

// Overwrites eight bytes that are there already, such as the 0 that was written in place of a
// length or checksum.
void HyxMathStreamImpl::Patch(u64 position, u64 value) {
  unsigned char bytes[8];
  HyxCopyLittleEndian<8>(bytes, &value, 1);
  ModifyDataAt(position, bytes, 8);
}

bool HyxMathStreamImpl::IsEqualTo(const HyxMathStreamImpl& other) const {
  return GetLength() == other.GetLength() && std::equal(Bytes(_area), Bytes(_area) + GetLength(), Bytes(other._area));
}

const char* HyxMathStreamImpl::IsFilenamed() const { return _name.empty() ? nullptr : _name.c_str(); }

// Answers how many bytes lie between the read position and `end`. An end before the read position
// raises too, as the difference would wrap round to a huge number.
u64 HyxMathStreamImpl::ThrowOnReadingTooFar(u64 end) const {
  if (end < GetReadPosition() || end > GetLength())
    HyxMathStreamError::Raise(HyxMathStreamError::ReadTooFar, "end of a record", GetReadPosition());
  return end - GetReadPosition();
}

void HyxMathStreamImpl::InvalidForStreamWriteOnly() const {
  HyxMathStreamError::Raise(HyxMathStreamError::WriteOnly, "reading position", GetLength());
}

void HyxMathStreamImpl::InvalidValue(const char* what) const {
  HyxMathStreamError::Raise(HyxMathStreamError::InvalidValue, what, GetCurrentPosition());
}

void HyxMathStreamImpl::Damaged(const char* what) const {
  HyxMathStreamError::Raise(HyxMathStreamError::Damaged, what, GetReadPosition());
}

// End of a record whose last `length` bytes begin at the read position.
u64 HyxMathStreamImpl::EndAfter(u64 length, const char* what) const {
  // Compares with the bytes left instead of adding first, so even the largest length in damaged
  // data can't wrap round to an end that looks right.
  if (length > _area.BytesLeft()) Damaged(what);
  return GetReadPosition() + length;
}

void HyxMathStreamImpl::OpenWriteStreamHeader(u64& position, unsigned short& level, int) {
  CheckStores();
  if (_openHeaders.size() == maxHeaderLevel) InvalidValue("record inside too many others");
  // Only an outermost record carries the control. Records inside it are written with the plain
  // mark.
  const bool hasControl = _openHeaders.empty() && _singleControl;
  position = GetLength();
  level = static_cast<unsigned short>(_openHeaders.size());
  _openHeaders.push_back({position, {}});
  _isReading = false;
  WriteUChar(hasControl ? headerWithControl : plainHeader);
  WriteULONG64(u64(0), "Length");
  if (!hasControl) return;
  WriteLong(_singleControl->version, "Version");
  _singleControl->StreamOnly(*this, _singleControl->version);
}

// Closes the record at `level` and those still open inside it, so all of them end here. With
// levels 0 to 2 open, closing level 1 leaves only level 0. A position that doesn't belong to the
// level raises.
void HyxMathStreamImpl::CloseWriteStreamHeader(u64 position, unsigned short level) {
  if (level >= _openHeaders.size() || _openHeaders[level].position != position) HyxQelnull();
  for (size_t i = level; i < _openHeaders.size(); ++i) {
    const u64 opened = _openHeaders[i].position;
    // For a record opened at 100 in a stream that now has 150 bytes, this writes 150 - 100 - 9 =
    // 41.
    Patch(opened + 1, GetLength() - opened - streamHeaderBytes);
  }
  _openHeaders.resize(level);
  // Comes after all the patches, since bytes that have gone to an output can't be changed any
  // more. The list of open records is already cleared, so it is right even if storing raises.
  if (level == 0) StoreOrRaise();
}

// Answers the end of the record.
u64 HyxMathStreamImpl::ReadStreamHeader(bool& hasControl) {
  unsigned char mark;
  u64 length;
  ReadUChar(mark);
  ReadULONG64(length);
  if (!IsHeaderMark(mark)) Damaged("mark of a stream header");
  hasControl = mark == headerWithControl;
  return EndAfter(length, "length of a stream header");
}

// Appends the next record of the input, header first, because only the header tells how much to
// take. For a length of 5 that is 9 + 5 = 14 bytes. If the input ends within the header or the
// mark is unknown, what was taken stays in the area.
void HyxMathStreamImpl::AddRecord(std::istream& input) {
  const HyxQuietInput quiet(input);
  const u64 start = GetLength();
  Receive(input, streamHeaderBytes, _area);
  if (GetLength() < start + streamHeaderBytes) return;
  if (const std::optional<u64> length = LengthIn(Bytes(_area) + start)) Receive(input, *length, _area);
}

// Tells whether a whole record lies at the read position, and doesn't move it. A record whose last
// bytes are missing gives false, not an error.
bool HyxMathStreamImpl::IsAtRecord() const {
  const u64 left = _area.BytesLeft();
  if (left < streamHeaderBytes) return false;
  const std::optional<u64> length = LengthIn(Bytes(_area) + GetReadPosition());
  return length && *length <= left - streamHeaderBytes;
}

void HyxMathStreamImpl::OpenReadStreamHeader(u64& end, unsigned short& level, int) {
  if (_readLevel == maxHeaderLevel) Damaged("depth of a record");
  bool hasControl;
  const u64 recordEnd = ReadStreamHeader(hasControl);
  // The head begins right after the nine bytes, as in EndHeadForWrite, so it takes in the version
  // and the flags of a control. It is empty until EndHeadForRead is called, and then has no part
  // in the checksum.
  _readHead = {GetReadPosition(), GetReadPosition()};
  if (hasControl) ReadSingleControl();
  // The control is read without regard to the record's length, so a length too short for it is
  // noticed only now.
  if (GetReadPosition() > recordEnd) Damaged("length of a stream header");
  end = recordEnd;
  level = _readLevel;
  ++_readLevel;
  _isReading = true;
}

void HyxMathStreamImpl::ReadSingleControl() {
  int version;
  ReadLong(version);
  if (HyxQelStreamVersionNative_itoa(version) == 0) Damaged("version");
  // An inner record may bring a control of its own. That of the records around it is kept, with
  // the level of the inner one, for CloseReadStreamHeader. At level 0 nothing is kept, so the
  // control stays in force after the record is closed.
  if (_readLevel > 0) _outerControls.push_back({_readLevel, _control, _singleControl});
  HyxQelStreamControl control;
  control.UnstreamAndSet(*this, version);
  _singleControl = control;
}

void HyxMathStreamImpl::CloseReadStreamHeader(u64 end, unsigned short level) {
  // Skips whatever the caller has left unread in the record.
  SetReadPosition(end);
  _readLevel = level;
  // Goes back to the controls from before the record at `level`. If the records at levels 1 and 2
  // both had one, closing level 1 takes back that of 2 first and then that of 1, and so ends with
  // the outermost.
  for (; !_outerControls.empty() && _outerControls.back().level >= level; _outerControls.pop_back()) {
    _control = _outerControls.back().control;
    _singleControl = _outerControls.back().single;
  }
}

// Copies the next record of this stream, header included, to the end of the target, and moves on
// behind it. The contents aren't looked at, so a control inside takes no effect here.
void HyxMathStreamImpl::WriteWithStreamHeader(HyxMathStreamImpl& target, int) {
  const u64 start = GetReadPosition();
  bool hasControl;
  const u64 end = ReadStreamHeader(hasControl);
  Append(target._area, _area, start, end - start);
  SetReadPosition(end);
}

// Appends all bytes of the source from its beginning, wherever its read position is, and adds no
// header.
void HyxMathStreamImpl::WriteStream(const HyxMathStreamImpl& source, const char*) {
  Append(_area, source._area, 0, source.GetLength());
}

void HyxMathStreamImpl::ReadStream(HyxMathStreamImpl& target, unsigned length, const char*) {
  const u64 start = GetReadPosition();
  Advance(length);
  Append(target._area, _area, start, length);
}

// Makes room at the end only: any other position raises. The room holds zeros until
// CloseWriteInsertDataAt is called with the same position and the data.
void HyxMathStreamImpl::OpenWriteInsertDataAt(u64 position, unsigned length) {
  if (position != GetLength()) HyxQelnull();
  std::fill_n(_area.Extend(length), length, static_cast<unsigned char>(0));
}

void HyxMathStreamImpl::CloseWriteInsertDataAt(u64 position, unsigned length, const void* data) {
  ModifyDataAt(position, data, length);
}

void HyxMathStreamImpl::OpenWriteObjectHeader(const HyxQelHeaderObjectStream& header, u64& headerPosition,
                                              const char*) {
  const bool isContainer = header.type == HyxStreamedType::RootContainer;
  headerPosition = GetLength();
  _isReading = false;
  // Whether this is a container follows from the type, whatever the caller's flags say.
  // ReadObjectHeader raises if the two disagree.
  const int flags = (header.flags & ~containerFlag) | alwaysFlag | (isContainer ? containerFlag : 0);
  WriteUChar(static_cast<unsigned char>(flags));
  WriteShort(header.type);
  WriteULong(header.tag);
  WriteUChar(header.redGreen);
  WriteUChar(header.blueCompanion);
  WriteUChar(header.extended.bits);
  WriteULONG64(u64(0), "OwnLength");
  if (isContainer) WriteULONG64(u64(0), "NestedLength");
}

// For objects that are no containers: all that follows the 18 header bytes is their own data. With
// the header at 200 and the stream at 260 bytes, the own length is 42.
void HyxMathStreamImpl::CloseWriteHeaderData(u64 headerPosition) {
  if (_ProcessingMode == ObjectWritingMode && _LinksState == LinksPendingState) CheckLinksWrittenError();
  Patch(headerPosition + ownLengthOffset, GetLength() - headerPosition - nestedLengthOffset);
}

// To be called when the last nested record is written and before the container's own data, which
// follows the nested records.
void HyxMathStreamImpl::CloseWriteHeaderContainer(u64 headerPosition) {
  Patch(headerPosition + nestedLengthOffset, GetLength() - headerPosition - containerHeaderBytes);
}

// Needs the nested length that CloseWriteHeaderContainer has patched in. With the header at 0,
// nested records up to 126 and own data up to 150, the nested length is 100, and the own length is
// 150 - 26 - 100 = 24.
void HyxMathStreamImpl::CloseWriteHeaderDataContainer(u64 headerPosition) {
  unsigned char bytes[8];
  u64 nestedLength;
  ReadDataAt(headerPosition + nestedLengthOffset, bytes, 8);
  HyxCopyLittleEndian<8>(&nestedLength, bytes, 1);
  Patch(headerPosition + ownLengthOffset, GetLength() - headerPosition - containerHeaderBytes - nestedLength);
}

void HyxMathStreamImpl::ReadObjectHeader(HyxQelHeaderObjectStream& header) {
  ReadUChar(header.flags);
  ReadShort(header.type);
  ReadULong(header.tag);
  ReadUChar(header.redGreen);
  ReadUChar(header.blueCompanion);
  ReadUChar(header.extended.bits);
  auto& [ownLength, nestedLength] = header.reserved;
  ReadULONG64(ownLength);
  nestedLength = 0;
  const bool isContainer = header.flags & containerFlag;
  // Bytes that aren't an object header are likely to fail here: one flag has to be set in every
  // header, and the container flag has to agree with the type.
  if (!(header.flags & alwaysFlag) || isContainer != (header.type == HyxStreamedType::RootContainer))
    Damaged("flags of an object header");
  if (isContainer) ReadULONG64(nestedLength);
  // The nested length is checked first, so that the subtraction can't go below 0. Adding the two
  // lengths could overflow.
  if (nestedLength > _area.BytesLeft() || ownLength > _area.BytesLeft() - nestedLength)
    Damaged("length of an object record");
}

// Leaves the read position after the header. It answers 1 and sets firstNested and endNested only
// if there are nested records; otherwise the two keep what they held.
int HyxMathStreamImpl::ReadHeaderObjectAt(u64 position, unsigned, HyxQelHeaderObjectStream& header, u64& end,
                                          u64& firstNested, u64& endNested) {
  SetReadPosition(position);
  ReadObjectHeader(header);
  const auto& [ownLength, nestedLength] = header.reserved;
  end = GetReadPosition() + nestedLength + ownLength;
  if (nestedLength == 0) return 0;
  firstNested = GetReadPosition();
  endNested = firstNested + nestedLength;
  return 1;
}

void HyxMathStreamImpl::PositionHeaderObjectAt(u64 position, short& type, u64& length, unsigned& tag) {
  HyxQelHeaderObjectStream header;
  SetReadPosition(position);
  ReadObjectHeader(header);
  type = header.type;
  tag = header.tag;
  length = header.reserved[0];
  // Skips the nested records, so that the read position is at the object's own data, of which
  // `length` is the size.
  Advance(header.reserved[1]);
}

void HyxMathStreamImpl::WriteHeaderUserAttrRef() {
  WriteULong(static_cast<unsigned>(NumberOfAttributesToStream()), "NumberOfAttributes");
}

void HyxMathStreamImpl::ReadHeaderUserAttrRef() {
  unsigned count;
  ReadULong(count);
  // Of the number, only whether there are any attributes is kept.
  _Options = count > 0 ? _Options | HoldsAttributes : _Options & ~HoldsAttributes;
}

void HyxMathStreamImpl::OpenWriteAttrHeader(const HyxQelAttrHeaderStream& header, u64& position) {
  position = GetLength();
  _isReading = false;
  WriteULong(header.number);
  WriteULong(header.kind);
  WriteULONG64(u64(0), "Length");
}

// The length counts what follows the 16 header bytes: a record from 300 to 340 gets 24.
void HyxMathStreamImpl::CloseWriteAttrHeader(u64 position) {
  Patch(position + attrLengthOffset, GetLength() - position - attrHeaderBytes);
}

void HyxMathStreamImpl::OpenReadAttrHeader(HyxQelAttrHeaderStream& header, u64& end) {
  u64 length;
  ReadULong(header.number);
  ReadULong(header.kind);
  ReadULONG64(length);
  end = EndAfter(length, "length of an attribute record");
  header.length = static_cast<unsigned>(length);
  _isReading = true;
}

void HyxMathStreamImpl::CloseReadAttrHeader(u64 end) { SetReadPosition(end); }

// Ends the head of the innermost open record at the current length. A checksum closed in this
// record later covers the head too. Without an open record this raises.
void HyxMathStreamImpl::EndHeadForWrite() {
  if (_openHeaders.empty()) HyxQelnull();
  OpenHeader& record = _openHeaders.back();
  record.head = {record.position + streamHeaderBytes, GetLength()};
}

void HyxMathStreamImpl::EndHeadForRead() { _readHead.end = GetReadPosition(); }

// Leaves a sum for the next ChecksumOf to go on from. An empty range passes `former` on as it is.
// An end before the start makes the length wrap round to a huge one, which CheckRange refuses.
void HyxMathStreamImpl::ContinueChecksum(u64 former, u64 start, u64 end) {
  CheckRange(start, end - start);
  _formerChecksum = start < end ? Checksum(Bytes(_area) + start, end - start, former) : former;
}

u64 HyxMathStreamImpl::ChecksumOf(Range head, Range region) {
  const auto add = [&](Range range, u64 former) {
    return Checksum(Bytes(_area) + range.start, range.end - range.start, former);
  };
  // Used up by this one call, so that a later checksum doesn't go on from it by mistake. The order
  // is the former sum, the head, then the region; writer and reader both come through here and so
  // agree.
  const u64 former = std::exchange(_formerChecksum, 0);
  return add(region, head.start < head.end ? add(head, former) : former);
}

void HyxMathStreamImpl::OpenBufferCheckForWrite(u64& start) {
  start = GetLength();
  WriteULONG64(u64(0), "Checksum");
}

void HyxMathStreamImpl::CloseBufferCheckForWrite(u64 start, u64& sum) {
  CheckRange(start, 8);
  const Range head = _openHeaders.empty() ? Range() : _openHeaders.back().head;
  // The sum can't cover its own eight bytes. If they begin at 50 and the stream has 90 bytes, the
  // region is 58 to 90.
  sum = ChecksumOf(head, {start + 8, GetLength()});
  Patch(start, sum);
}

// Checks the region before its contents are read, and leaves the read position at its start. As a
// checksum is never 0, a place that was never patched raises as well.
void HyxMathStreamImpl::BufferCheckForRead(u64 end, u64& sum) {
  u64 written;
  ReadULONG64(written);
  ThrowOnReadingTooFar(end);
  sum = ChecksumOf(_readHead, {GetReadPosition(), end});
  if (sum != written) Damaged("checksum");
}

// Tells whether storing this stream would replace a file that holds the record with this checksum,
// while the new contents lack it. A file that can't be read counts as holding it. A sum of 0
// stands for no checksum, and gives false.
bool HyxMathStreamImpl::WouldDestroyRecord(u64 sum) {
  struct stat status;   // a pipe must not be opened, as that may wait
  const bool replacesFile = _isStoring && !_output && stat(_path.c_str(), &status) == 0 && S_ISREG(status.st_mode);
  if (sum == 0 || !replacesFile) return false;
  // A model may be saved in many parts. The first one searches the file, and others only if it has changed since.
  const auto [second, nanosecond] = status.st_ctim;
  const std::array<u64, 5> searched = {sum, status.st_ino, u64(status.st_size), u64(second), u64(nanosecond)};
  if (searched == _absentRecord) return false;
  char stored[8];
  // The sum is looked for in the byte order in which Patch writes it.
  HyxCopyLittleEndian<8>(stored, &sum, 1);
  const std::string_view wanted(stored, sizeof stored), own(reinterpret_cast<const char*>(Bytes(_area)), GetLength());
  if (MayHold(_path, wanted)) return own.find(wanted) == own.npos;
  _absentRecord = searched;
  return false;
}

// The control may be null if the caller only wants to know whether there is one. Without a single
// control, *control is left as it was.
bool HyxMathStreamImpl::IsSingleStreamControl(HyxQelStreamControl* control) const {
  if (_singleControl && control) *control = *_singleControl;
  return _singleControl.has_value();
}

void HyxMathStreamImpl::SetSingleStreamControl(const HyxQelStreamControl& control) {
  // With an unknown version, nobody could read the stream.
  if (HyxQelStreamVersionNative_itoa(control.version) == 0) InvalidValue("version of a single control");
  _control = control;
  _singleControl = control;
}

void HyxMathStreamImpl::BootSingleVersion() {
  if (IsEmpty()) SetSingleStreamControl({HyxQelStreamVersionOfNQelSaved(), 0});
}

// Only the value 1 has an effect. Others don't take the option away.
void HyxMathStreamImpl::DefineIfContainingAttributes(int containing) {
  if (containing == 1) _Options |= HoldsAttributes;
}

void HyxMathStreamImpl::SetUnderCompositeManagement(HyxechSet* set, HyxechAttribute* attribute) {
  if (!_path.empty()) return;
  _compositeSet = set;
  _compositeAttribute = attribute;
}

void HyxMathStreamImpl::WriteConfig(const HyxSoftwareConfiguration* configuration, const char*) {
  WriteLong(GetQelLevel(configuration, ""));
}

// The level is read and checked even if it isn't used, so the read position moves on in either
// case. With `open` set, the configuration is left as it is.
void HyxMathStreamImpl::ReadConfig(HyxSoftwareConfiguration* configuration, int open, const char*) {
  int level;
  ReadLong(level);
  if (level < 0 || level > HyxSoftwareConfiguration::MaxLevel) Damaged("level of a configuration");
  if (!configuration) HyxQelnull();
  if (!open) configuration->Close(level);
}

bool HyxMathStreamImpl::IsOpenConfig(const HyxSoftwareConfiguration* configuration) {
  return configuration && configuration->IsOpen();
}

// Writes the number of objects; then, when some entries are null, which are not; then the objects, which the library
// that defines them stores.
void HyxMathStreamImpl::WriteGeometryKb(HyxIQelObject* const* objects, int n, const char*, int version) {
  HyxQelPackedArrayOfPointers packed;
  for (int i = 0; i < n; ++i)
    if (objects[i]) packed.push_back(objects[i]);
  const int count = static_cast<int>(packed.size());
  // What can be refused is checked before the first byte is written, so that no number stands in
  // the stream without its objects.
  if (count > 0) CheckTakesGeometry();
  if (count > 0 && !_owner) HyxQelnull();
  HyxOGM_STREAM* const hook = count > 0 ? &PackedObjects(*this) : nullptr;
  WriteULong(static_cast<unsigned>(count), "NumberOfObjects");
  if (count == 0) return;
  // For A, null, B this writes the number 2, the flags 1 0 1, and then A and B. When no entry is
  // null, the number equals n and the flags are left out.
  if (count < n)
    for (int i = 0; i < n; ++i) WriteBoolean(objects[i] != nullptr);
  hook->WritePackedObjects(&packed, *_owner, version);
}

void HyxMathStreamImpl::ReadGeometryKb(HyxIQelObject** objects, int n, const char*) {
  n = std::max(n, 0);
  // Set to null first, so that the caller finds no stale pointers if the data turns out to be
  // damaged.
  std::fill_n(objects, n, nullptr);
  unsigned count;
  ReadULong(count);
  if (count > static_cast<unsigned>(n)) Damaged("number of objects");
  if (count == 0) return;

  std::vector<unsigned char> isThere(n, 1);
  if (count < isThere.size()) ReadBoolean(isThere.data(), n);
  // As many flags as objects have to be set, or the loop below would not come out even with the
  // packed array.
  if (std::count(isThere.begin(), isThere.end(), 1) != count) Damaged("number of objects");
  CheckTakesGeometry();
  if (!_owner) HyxQelnull();

  void* read = nullptr;
  PackedObjects(*this).ReadPackedObjects(*_owner, read, static_cast<int>(count));
  // Frees the array that ReadPackedObjects has made, even if something raises. The pointers in it
  // are handed on to the caller.
  const std::unique_ptr<HyxQelPackedArrayOfPointers> packed(static_cast<HyxQelPackedArrayOfPointers*>(read));
  auto next = packed->begin();
  for (int i = 0; i < n; ++i) {
    if (!isThere[i]) continue;
    objects[i] = static_cast<HyxIQelObject*>(*next);
    ++next;
  }
}

// Writes the characters alone, without a length or a closing zero. Null writes nothing.
void HyxMathStreamImpl::WriteText(const char* text) {
  const size_t length = text ? std::strlen(text) : 0;
  std::copy_n(text, length, _area.Extend(length));
}

void HyxMathStreamImpl::CloseWriteEndOfFile() {
  CheckStores();
  StoreOrRaise();
}

// From here on nothing is stored, not even by the destructor. Closing an outermost record of a
// stream to write then raises, as StoreOrRaise explains.
void HyxMathStreamImpl::Discard() { _isStoring = false; }

void HyxMathStreamImpl::CheckStores() const {
  if (_type != HyxQelStreamRead) return;
  const char* const name = IsFilenamed();
  HyxMathStreamError::Raise(HyxMathStreamError::ReadOnly, name ? name : "new record", GetLength());
}

// A file is written anew from the first byte each time, while an output gets only the bytes since
// the last store. _stored moves on even on failure, so the destructor doesn't try the same bytes
// again.
bool HyxMathStreamImpl::Store() {
  const char* const bytes = reinterpret_cast<const char*>(Bytes(_area));
  const u64 from = std::exchange(_stored, GetLength());   // a failure is told once
  if (!_output) return HyxStoreFile(_path.c_str(), bytes, _stored);
  try {
    return _output->write(bytes + from, static_cast<std::streamsize>(_stored - from)).flush().good();
  } catch (const std::ios_base::failure&) {   // the owner of the output has told it to throw
    return false;
  }
}

void HyxMathStreamImpl::StoreOrRaise() {
  // A stream that had a file or an output to write to, but was discarded, must not seem to have
  // saved anything, so it raises. A memory stream has nowhere to store to, and simply returns.
  const bool isDiscarded = !MayStore() && _type == HyxQelStreamWrite && (_output || !_path.empty());
  if (!isDiscarded && (!MayStore() || Store())) return;
  // Only a file that failed to be stored has a reason in errno. For an output or a discarded
  // stream, errno would tell of something else.
  if (!isDiscarded && !_output) RaiseFile(_path, _stored);
  HyxMathStreamError::Raise(HyxMathStreamError::File, _output ? "output stream" : _path.c_str(), _stored);
}

void HyxMathStreamImpl::SetDumping(bool on, bool xml) {
  _isDumping = on;
  _isDumpXml = on && xml;
}

// The depth is counted even while dumping is off, so that the indentation is right if it is
// switched on between a begin and its end.
void HyxMathStreamImpl::DumpCommentBegin(const char* name, int) {
  DumpComment(name);
  ++_dumpDepth;
}

void HyxMathStreamImpl::DumpCommentEnd(const char*) { --_dumpDepth; }

void HyxMathStreamImpl::DumpComment(const char* text, int level) {
  // Two spaces for each level: depth 2 with level -1 gives 2. The maximum with 0 matters, since a
  // negative count would turn into a huge string length.
  if (_isDumping) HyxQelOutput::GetOut() << std::string(2 * std::max(0, _dumpDepth + level), ' ') << text << "\n";
}
