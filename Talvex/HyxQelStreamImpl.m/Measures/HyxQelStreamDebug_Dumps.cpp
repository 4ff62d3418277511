// Streams that are kept, stored and loaded again for tests. A file of a chain, with the ending ".INCSTR", holds the
// number of its streams, and then the length and the bytes of each. Numbers have 64 bits.
#include "HyxFile.h"
#include "HyxGuards.h"
#include "HyxListOfHyxQelStreams.h"
#include "HyxQelDebug.h"
#include "HyxQelOutput.h"
#include "HyxQelStream.h"
#include "HyxQelStreamDebug.h"
#include "HyxSettings.h"

namespace {

typedef unsigned long long u64;

constexpr int done = 0, failed = 1;

HyxQelStreamDebug* instance = nullptr;

std::string PathOfDump(const std::string& name) {
  const char* const folder = HyxSettings::Get().QelStreamDebugSavePath;
  // Without a folder the path is the name after a single slash.
  return (folder ? folder : "") + ("/" + name);
}

bool Store(const std::string& name, const void* bytes, u64 length) {
  return HyxStoreFile(PathOfDump(name).c_str(), bytes, length);
}

// An error of the action goes no further.
template <class Action> bool Succeeds(Action action) {
  HyxError* error = HyxErrorRaisedBy(action);
  if (!error) return true;
  HyxError::Flush(error);
  return false;
}

}

HyxQelStreamDebug::HyxQelStreamDebug() = default;

HyxQelStreamDebug::~HyxQelStreamDebug() {
  HyxIgnoringErrors([&] { CloseLoaded(); });
}

HyxQelStreamDebug* HyxQelStreamDebug::GetQelStreamDebug() {
  if (!instance) instance = new HyxQelStreamDebug;
  return instance;
}

void HyxQelStreamDebug::CleanQelStreamDebug() { delete std::exchange(instance, nullptr); }

int HyxQelStreamDebug::AppendIncrementalStreamBuffer(HyxQelStream* stream) {
  const bool isKept = stream && Succeeds([&] {
                        auto copy = std::make_unique<HyxQelStream>(0, HyxQelStreamMemory);
                        copy->GetImpl()->WriteStream(*stream->GetImpl());
                        // The copy has just been written to, so it is reset before it joins the
                        // chain that is read later.
                        copy->Reset();
                        _streams.push_back(std::move(copy));
                      });
  return isKept ? done : failed;
}

// Loads the kept streams as one chain, in the order in which they were appended. The result stays
// in _loaded until it is written, replaced or cleaned up.
int HyxQelStreamDebug::ReadIncrementalStreamBuffer() {
  CloseLoaded();
  HyxListPtrHyxQelStream chain;
  for (const auto& stream : _streams) chain.Append(stream.get());
  HyxIgnoringErrors([&] { _loaded = HyxQelDebug::QelIncrementalLoadRootContainer(chain, nullptr, /*isLight*/ 0); });
  // The streams are reset whether or not the load worked, so that the same chain can be loaded
  // again.
  for (const auto& stream : _streams) stream->Reset();
  if (_loaded) return done;
  HyxQelOutput::GetOut() << "ReadIncrementalStreamBuffer FAILED ! \n";
  return failed;
}

int HyxQelStreamDebug::WriteIncrementalStreamBuffer(const char* directory) {
  const std::string name = "Increment_" + std::to_string(_streams.size()) + ".NQel";
  const HyxUnicodeString path = HyxJoinPath(directory, name.c_str());
  // A missing container raises its error inside the action, so it counts as a failed save and goes
  // no further.
  const bool isSaved = Succeeds(
      [&] { HyxQelDebug::Save(&HyxRequired(_loaded), path.CastToCharPtr(), /*all*/ 1, HyxQelDebug::DefaultVersion); });
  if (!isSaved) HyxQelOutput::GetOut() << "Error : re-save read incremental factory  failed ! \n";
  // The loaded container is closed after a failed save too. Another write needs another read
  // first.
  CloseLoaded();
  return isSaved ? done : failed;
}

void HyxQelStreamDebug::CloseLoaded() {
  // The member is cleared before the container closes, so a second call finds nothing to close.
  if (HyxGeoFactory* const factory = std::exchange(_loaded, nullptr)) HyxQelDebug::HyxCloseQelContainer(factory);
}

// Takes the buffers of a chain one call at a time, with index running from 1 to count. For a count
// of 2, the first call writes the number 2, a length and the bytes, and the second adds its own
// and stores the file.
int HyxQelStreamDebug::SaveIncrementalStreamBufferAsINCSTR(char* buffer, int length, int index, int count) {
  static std::unique_ptr<HyxMathStream> series;   // while it is incomplete
  if (index == 1) {
    // An index of 1 starts afresh and drops a series that was never completed.
    series = std::make_unique<HyxMathStream>(new HyxMathStreamImpl);
    series->WriteULONG64(count);
  }
  if (!series || !buffer || length <= 0) return failed;
  series->WriteULONG64(length);
  series->WriteUChar(reinterpret_cast<const unsigned char*>(buffer), length);
  if (index < count) return done;
  // The series is taken out of the static before it is stored. Even if storing fails, the next one
  // has to begin with index 1.
  const std::unique_ptr<HyxMathStream> complete = std::move(series);
  return Store("IncrementalSave.INCSTR", complete->Area().Data(), complete->GetLength()) ? done : failed;
}

// The streams read the bytes of the file in place, so they go before it does.
int HyxQelStreamDebug::OpenINCSTRFile(const char* path) {
  // Streams that are already kept would be deleted with the instance at the end, so the file is
  // refused while there are some. This call also makes the instance that the loop uses.
  if (!GetQelStreamDebug()->_streams.empty()) return failed;
  int result = failed;
  HyxIgnoringErrors([&] {
    HyxMathStream file(new HyxMathStreamImpl(HyxNativePath(path).c_str(), HyxQelStreamRead));
    // Declared after the file, so it runs before the file is destroyed, also when an error or an
    // empty stream ends the action early.
    const HyxAtScopeEnd end([] { CleanQelStreamDebug(); });
    u64 count, length;
    file.ReadULONG64(count);
    for (u64 i = 0; i < count; ++i) {
      file.ReadULONG64(length);
      // A stream without bytes makes the whole file fail, as does a count of 0 below.
      if (length == 0) return;
      unsigned char* const bytes = file.Area().Data() + file.Area().GetReadPosition();
      file.Advance(length);
      instance->_streams.push_back(std::make_unique<HyxQelStream>(bytes, length));
    }
    if (count > 0) result = instance->ReadIncrementalStreamBuffer();
  });
  return result;
}

int HyxQelStreamDebug::SaveStandardStreamBufferAsNQel(char* buffer, u64 length) {
  static int count = 0;
  HyxQelOutput::GetOut() << "QelTRACES : HyxTalvex.dll with fix from June 2021 to open container with size greater "
                            "than 2 Gb. Size = "
                         << length << " b.\n";
  // The number counts the calls of the process, so the first file is StandardSave1.NQel. A store
  // that fails uses up its number too.
  return Store("StandardSave" + std::to_string(++count) + ".NQel", buffer, length) ? done : failed;
}
