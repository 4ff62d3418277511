// The stream control, the authenticated mode, and what replays need of a stream.
#include "HyxExtGeoOperator.h"
#include "HyxMathStreamError.h"
#include "HyxMultipleRun.h"
#include "HyxQelDebug.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamImpl.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelVersionDefinition.h"
#include "HyxReadableText.h"
#include "HyxRootSharedDataQel.h"
#include "HyxTalvexError.h"

namespace {

// The technology of a default block is the one that ReadExtendedReplay accepts.
constexpr unsigned char onlyTechnology = HyxQelStreamExtendedReplay().technology;

}

const HyxQelVersionDefinition& HyxQelStreamImpl::GetWrittenVersion() const {
  return _writtenVersion ? *_writtenVersion : *HyxQelVersionDefinition::GetCurrent();
}

// A single control, where there is one, takes precedence in the methods below: it is set again on
// each call, StreamControlReset then ignores its arguments, and the writing and reading methods
// leave the stream untouched.
bool HyxQelStreamImpl::UseSingleControl() {
  HyxQelStreamControl single;
  if (!IsSingleStreamControl(&single)) return false;
  SetStrControl(single);
  return true;
}

void HyxQelStreamImpl::StreamControlGet(int& version, HyxQelStreamControl& control) {
  UseSingleControl();
  control = GetStrControl();
  version = control.version;
}

void HyxQelStreamImpl::StreamControlReset(int version, const HyxQelStreamControl& control) {
  if (!UseSingleControl()) SetStrControl({version, control.flags});
}

// Writes the identifier of the version ahead of the control, because StreamControlReadAndSet needs
// the version to know how to read what follows.
void HyxQelStreamImpl::StreamControlWriteAndSet() {
  if (UseSingleControl()) return;
  const int version = HyxQelStreamVersionOfNQelSaved();
  WriteString(HyxQelVersionDefinition::QueryVersionDefinition(version)->GetIdentifier());
  HyxQelStreamControl control;
  control.InitControlFlag(version);
  control.StreamAndSet(*this, version);
}

void HyxQelStreamImpl::StreamControlReadAndSet() {
  if (UseSingleControl()) return;
  std::string label;
  const bool hasLabel = ReadString(label);
  const auto* const version = HyxQelVersionDefinition::QueryVersionDefinition(label.c_str());
  // An unknown label ends in an error before the control is read, since its version number is
  // needed for that. The output tells a missing string from an unknown one.
  if (!version) {
    label = HyxTextForMessage(label);
    if (hasLabel) HyxQelOutput::GetErr() << "<**  FAILED QueryVersionDefinition (\"" << label << "\"" << std::endl;
    else HyxQelOutput::GetErr() << "<**  NULL VERSION for StreamControlReadAndSet ";
    HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnknownVersion, label.c_str());
  }
  HyxQelStreamControl().UnstreamAndSet(*this, version->GetVersionNumber());
}

HyxRootSharedDataQel* HyxQelStreamImpl::GetSharedData() const {
  return _container ? HyxRootSharedDataQel::GetSharedData(_container->GetImplicitGeoFactory()) : nullptr;
}

// The shared data of the container overrule the stream's own value, which is refreshed here. Once
// the container is gone, the last mode seen is still returned.
unsigned char HyxQelStreamImpl::GetAuthenticatedMode() {
  if (const HyxRootSharedDataQel* const shared = GetSharedData()) _authenticatedMode = shared->_AuthenticatedMode;
  return _authenticatedMode;
}

void HyxQelStreamImpl::SetAuthenticatedMode(unsigned char mode) {
  _authenticatedMode = mode;
  // Without this step the next GetAuthenticatedMode would bring back the old mode from the shared
  // data.
  if (HyxRootSharedDataQel* const shared = GetSharedData()) shared->_AuthenticatedMode = mode;
}

unsigned HyxQelStreamImpl::GetQelBuildVersion() const {
  // The answer is taken from the container, and is given only for a stream that reads and has a
  // replay associated.
  if (GetStreamType() != HyxQelStreamRead || !_associatedReplay || !_container) HyxQelnull();
  return HyxQelDebug::GetQelBuildVersion(_container);
}

// The three values must keep the order in which ReadExtendedReplay takes them. The stream
// remembers the block even when there is no extension.
void HyxQelStreamImpl::WriteExtendedReplay(HyxExtGeoOperator* extension, const HyxQelStreamExtendedReplay& block,
                                           const char*) {
  WriteUChar(block.technology, "VariationalTechnology");
  WriteULong(block.version, "VariationalVersion");
  WriteULong(block.completeness, "VariationalCompletude");
  _extendedReplay = block;
  if (!extension) return;
  HyxMultipleRun& runs = extension->RequireMultipleRun();
  // From two written runs on, the extension keeps what it has; only the stream has taken the new
  // block.
  if (runs.written.size() >= 2) return;
  runs.isExtendedReplayWritten = true;
  runs.extendedReplay = block;
}

void HyxQelStreamImpl::ReadExtendedReplay(HyxQelStreamExtendedReplay& block, const char*) {
  block = {};
  ReadUChar(block.technology, "VariationalTechnology");
  // Checked before the rest is read, so a block of another technology never becomes the stream's
  // _extendedReplay.
  if (block.technology != onlyTechnology) {
    HyxQelOutput::GetYbo() << " <** HyxExtCloneManager:: UNEXPECTED Variational Technology ";
    HyxMathStreamError::Raise(HyxMathStreamError::Damaged, "variational technology", GetReadPosition());
  }
  ReadULong(block.version, "VariationalVersion");
  ReadULong(block.completeness, "VariationalCompletude");
  _extendedReplay = block;
}

// The caller's block is left as it was when the result is false.
bool HyxQelStreamImpl::UnderExtendedReplay(HyxQelStreamExtendedReplay& block) const {
  if (_extendedReplay) block = *_extendedReplay;
  return _extendedReplay.has_value();
}

bool HyxQelStreamImpl::WithoutVariationalParameters(HyxQelStreamExtendedReplay& block) const {
  if (_variation) block = *_variation;
  return _variation.has_value();
}

// The extended replay decides first: without it the run is single, even if a variation is set. The
// block is filled only when both are set, and then from the extended replay, not from the
// variation; otherwise it comes back empty.
HyxQelStreamMultipleRun HyxQelStreamImpl::IsMultipleRun(HyxQelStreamExtendedReplay& block) const {
  block = {};
  if (!_extendedReplay) return HyxQelSingleRun;
  if (!_variation) return HyxQelVariationWithParameters;
  block = *_extendedReplay;
  return HyxQelVariationWithoutParameters;
}
