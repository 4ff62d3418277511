#include "HyxQelGreyBoxHeader.h"
#include "HyxQelStreamImpl.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelVersionDefinition.h"

namespace {

constexpr const char* nativeLabel = "Era66";   // says that the version follows as its one-byte code

const char* LabelOf(int version) {
  const HyxQelVersionDefinition* const definition = HyxQelVersionDefinition::QueryVersionDefinition(version);
  return definition ? definition->GetIdentifier() : nativeLabel;
}

}

void HyxQelGreyBoxHeader::Write(HyxQelStream& stream) const {
  const HyxDumpComment comment(stream, "HyxQelAttributeGreyBox");
  const std::string label = _label ? *_label : LabelOf(version);
  stream.WriteString(label.c_str(), "Version");
  // The code of a version that this library doesn't know is written back as it was read.
  if (label == nativeLabel)
    stream.WriteUChar(version == HyxQelStreamVersion::NotSet ? _nativeVersion : HyxQelStreamVersionNative_itoa(version),
                      "SingleVersion");
  stream.WriteULONG64(flags, "ControlFlag");
}

void HyxQelGreyBoxHeader::Read(HyxQelStream& stream) {
  const HyxDumpComment comment(stream, "HyxQelAttributeGreyBox");
  stream.ReadString(_label.emplace(), "Version");
  if (_label == nativeLabel) {
    stream.ReadUChar(_nativeVersion, "SingleVersion");
    version = HyxQelStreamVersionNative_atoi(_nativeVersion);
  }
  stream.ReadULONG64(flags, "ControlFlag");
}

bool HyxQelGreyBoxHeader::ResolveVersion() {
  if (!_label) return false;
  if (const auto* const definition = HyxQelVersionDefinition::QueryVersionDefinition(_label->c_str())) {
    version = definition->GetVersionNumber();
    return true;
  }
  // The code 0 stands for a header that was written without a version. Any other must be one that is known.
  return _label == nativeLabel && (version != HyxQelStreamVersion::NotSet || _nativeVersion == 0);
}
