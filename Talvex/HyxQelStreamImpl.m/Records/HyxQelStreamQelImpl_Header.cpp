// The header of a factory's record:
//
//   label of the version
//   the label again, from 1131 on
//   sub-version, 1120 to 1667; the stream control, from 1668 on
//   scale and creation version, from 1700 on
//
// A record inside a stream with a single control has the scale only.
#include "HyxFactoryRecord.h"
#include "HyxGeoFactory.h"
#include "HyxMathStreamError.h"
#include "HyxQelContainer.h"
#include "HyxQelErrorLog.h"
#include "HyxQelExtensionsForPart.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelVersions.h"
#include "HyxReadableText.h"
#include "HyxRootSharedDataQel.h"
#include "HyxTalvexError.h"

using namespace HyxFactoryRecord;
using namespace HyxQelStreamVersion;

namespace {

constexpr int betaVersion = 1106, versionForBeta = 1105;

constexpr char noWholeModel[] = "This is no whole model. If it holds only changes, load it with the saves before it.";
constexpr char noFurtherModel[] = "The stream has been read to its end. To read it again, call its Reset first.";

// In the label of 1112, the letter at this place tells the sub-version: 'A' stands for 0.
constexpr size_t letterPlace = 10;
constexpr char firstLetter = 'A', lastLetter = 'C';
constexpr unsigned short lastSubVersion = 3;
constexpr unsigned letteredSubVersion = 2;   // the one that is written

const char* LabelOf(int version) {
  const auto* const definition = HyxQelVersionDefinition::QueryVersionDefinition(version);
  if (!definition) HyxQelnull();
  return definition->GetIdentifier();
}

bool HasLetter(const std::string& label) {
  const std::string lettered = LabelOf(WithLetteredSubVersion);
  constexpr size_t markers = 2;
  return label.size() > letterPlace && label[letterPlace] == firstLetter &&
         label.compare(letterPlace - markers, markers, lettered, letterPlace - markers, markers) == 0;
}

// Puts the first letter back into a label of 1112, and answers the sub-version. Any other label has 0.
unsigned TakeLetter(std::string& label) {
  const std::string lettered = LabelOf(WithLetteredSubVersion);
  if (label.size() != lettered.size() || label.size() <= letterPlace) return 0;
  const char letter = label[letterPlace];
  if (letter < firstLetter || letter > lastLetter) return 0;
  std::string first = label;
  first[letterPlace] = firstLetter;
  if (first != lettered) return 0;
  label = first;
  return letter - firstLetter;
}

const HyxQelVersionDefinition* FindVersion(const std::string& label) {
  const auto* const found = HyxQelVersionDefinition::QueryVersionDefinition(label.c_str());
  const bool isBeta = found && found->GetVersionNumber() == betaVersion;
  return isBeta ? HyxQelVersionDefinition::QueryVersionDefinition(versionForBeta) : found;
}

std::string ReadLabel(HyxMathStreamImpl& stream) {
  std::string label;
  stream.ReadString(label);
  return label;
}

[[noreturn]] void RefuseLabel(const std::string& given, HyxGeoFactory* factory) {
  const std::string label = HyxTextForMessage(given);
  HyxQelExplicitErrorLoad::SetLoadError(("Unknown HyxQelVersion " + label).c_str());
  HyxUnicodeString name;
  HyxQelExtensionsForPart::GetDocumentName(factory, name);
  HyxQelOutput::GetErr() << "<**  HyxQelStreamQelImpl::ReadHeaderVersion("
                         << (name.GetLengthInChar() > 0 ? name.CastToCharPtr() : "Unknown file name")
                         << ") : ERROR on unrecognized Version =\"" << label << "\"" << std::endl;
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnknownVersion, label.c_str());
}

HyxRootSharedDataQel& SharedDataOf(const HyxGeoFactory* factory) {
  HyxRootSharedDataQel* const shared = HyxRootSharedDataQel::GetSharedData(factory);
  if (!shared) HyxQelnull();
  return *shared;
}

// After the record, the flags of its control no longer hold. Those of an old replay do, but for the layout of headers
// and links.
void RenewControl(HyxQelStreamImpl& stream, int version) {
  if (stream.IsSingleStreamControl() || version < WithStreamControl) return;
  HyxQelStreamControl control = stream.GetStrControl();
  constexpr auto ofHeadersAndLinks = HyxQelStreamControl::SmallObjectHeaders |
                                     HyxQelStreamControl::RetriesAndUtilities |
                                     HyxQelStreamControl::LinksAsTagDifferences;
  const bool isOldReplay = stream.GetAssociatedQelReplay() && version < WithSingleControl;
  control.flags = isOldReplay ? control.flags & ~static_cast<unsigned long long>(ofHeadersAndLinks) : 0;
  stream.SetStrControl(control);
}

}

void HyxQelStreamQelImpl::WriteHeaderVersion(HyxQelStream& stream, int step, HyxGeoFactory* factory, u64& position,
                                             unsigned short& level, int version, const HyxQelStreamControl* control) {
  HyxRootSharedDataQel& shared = SharedDataOf(factory);
  if (step != HeaderOpens) {
    RenewControl(*this, version);
    CloseFactoryForWrite(position, level, OfModel);
    shared._VersionWritten = version;
    return;
  }
  position = 0;
  level = 0;
  const bool isNested = IsSingleStreamControl();
  std::string label = isNested ? "" : LabelOf(version);
  OpenFactoryForWrite(factory, position, level, OfModel);
  if (!isNested) WriteVersion(label, version, control);
  if (version >= WithScaleAhead) shared.WriteHeader(stream);
  if (isNested) return;
  if (version >= WithCreationVersion) {
    if (shared._CreationVersion == NotSet) shared._CreationVersion = version;
    WriteUChar(HyxQelStreamVersionNative_itoa(shared._CreationVersion), "SingleVersion");
  }
  EndHeadForWrite();
}

void HyxQelStreamQelImpl::WriteVersion(std::string& label, int version, const HyxQelStreamControl* control) {
  if (version >= WithLetteredSubVersion && version < WithSubVersion) {
    const bool hasLetter = HasLetter(label);
    if (hasLetter) label[letterPlace] = firstLetter + letteredSubVersion;
    SetCSV(hasLetter ? letteredSubVersion : 0);
  }
  WriteString(label.c_str(), "Version");
  if (version >= WithSecondLabel) WriteString(label.c_str(), "MLCVersion");
  if (version >= WithStreamControl) {
    HyxQelStreamControl used = control ? *control : GetStrControl();
    used.StreamAndSet(*this, version);
    return;
  }
  SetStrControl(GetStrControl().ResetStreamControl());   // no reader would learn of its flags
  if (version >= WithSubVersion) {
    SetCSV(lastSubVersion);
    WriteUShort(lastSubVersion, "CSVersion");
  }
}

void HyxQelStreamQelImpl::ReadHeaderVersion(HyxQelStream& stream, int step, HyxGeoFactory* factory, u64& end,
                                            unsigned short& level, const HyxQelVersionDefinition*& version, u64 start) {
  HyxRootSharedDataQel& shared = SharedDataOf(factory);
  if (step != HeaderOpens) {
    if (step == HeaderCloses && HyxRootSharedDataQel::_HistoricalBinary && !shared._Historical)
      shared.GenerateHistoricalBinary(stream, start);
    RenewControl(*this, GetVersionNumber());
    return CloseFactoryForRead(end, level, OfModel);
  }
  end = 0;
  level = 0;
  version = nullptr;
  ResetForMultipleFactories();
  const bool isAtEnd = GetReadPosition() > 0 && GetReadPosition() == GetLength();
  if (!IsAtRecord()) HyxQelExplicitErrorLoad::SetLoadError(isAtEnd ? noFurtherModel : noWholeModel);
  OpenFactoryForRead(factory, end, level, OfModel);
  const bool isNested = IsSingleStreamControl();
  if (!isNested) version = &ReadVersion(factory);
  const int number = GetVersionNumber();
  shared._VersionRead = number;
  if (!isNested) shared._StreamControl = GetStrControl();
  if (number >= WithScaleAhead) shared.ReadHeader(stream);
  if (isNested) return;

  if (number >= WithCreationVersion) {
    unsigned char code;
    ReadUChar(code, "CreationVersion");
    shared._CreationVersion = HyxQelStreamVersionNative_atoi(code);
  } else {
    shared._CreationVersion = number;
    shared._AuthenticatedMode = FromOldData;
  }
  EndHeadForRead();
}

const HyxQelVersionDefinition& HyxQelStreamQelImpl::ReadVersion(HyxGeoFactory* factory) {
  std::string label = ReadLabel(*this);
  unsigned subVersion = TakeLetter(label);
  const HyxQelVersionDefinition* found = FindVersion(label);
  if (!found) RefuseLabel(label, factory);
  if (found->GetVersionNumber() >= WithSecondLabel)
    if (const HyxQelVersionDefinition* const second = FindVersion(ReadLabel(*this))) found = second;

  const int number = found->GetVersionNumber();
  SetStrControl({number});   // the flags of an earlier record don't hold for this one
  if (number >= WithStreamControl) {
    HyxQelStreamControl control;
    control.UnstreamAndSet(*this, number);
  } else if (number >= WithSubVersion) {
    unsigned short read;
    ReadUShort(read, "Version CSV");
    if (read > lastSubVersion) HyxMathStreamError::Raise(HyxMathStreamError::Damaged, "sub-version", GetReadPosition());
    subVersion = read;
  }
  if (number >= WithLetteredSubVersion && number < WithStreamControl) SetCSV(subVersion);
  return *found;
}
