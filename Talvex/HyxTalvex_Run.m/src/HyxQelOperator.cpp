/*
 * Gives operators their common base: the factory they work in and an extension that holds further
 * data such as identifier, status and warning mode. The extension is made only when needed.
 * Queries such as GetWarningMode answer with a default while there is none, and setters create it
 * through RequireExtensible. Attach links the two and passes the factory on, and DefineFactory
 * keeps both on the same factory afterwards. Derived operators supply the real RunOperator and
 * IsRecordable.
 */
#include "HyxQelOperator.h"
#include "HyxDebuggerHooks.h"
#include "HyxExtGeoOperator.h"
#include "HyxGeoFactory.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"
#include "HyxTextStream.h"
#include "HyxTolerance.h"
#include "HyxechAttribute.h"
#include "HyxechSetup.h"

const HyxQelVirtualMetaClass& HyxQelOperator::StaticMetaClass() {
  static const HyxQelVirtualMetaClass meta("HyxQelOperator", &HyxQelVirtual::StaticMetaClass());
  return meta;
}

// Construction, the factory and the extension

HyxQelOperator::HyxQelOperator(HyxGeoFactory* factory, HyxExtGeoOperator* extension) : _factory(HyxKeep(factory)) {
  if (extension) Attach(extension);
}

HyxQelOperator::~HyxQelOperator() {
  // Done while the extension is still attached, so that it lets go of the factory too.
  DefineFactory(nullptr);
  if (_extension) HyxExtGeoOperator::Clear(_extension);
}

void HyxQelOperator::DefineFactory(HyxGeoFactory* factory) {
  if (factory == GetFactory()) return;
  _factory = HyxKeep(factory);
  if (_extension) _extension->SetFactory(factory);
}

// Without `create` the result may be null.
HyxExtGeoOperator* HyxQelOperator::GetExtensible(bool create) const {
  return create ? RequireExtensible() : _extension;
}

// Const, so that const methods can ask for it too; the extension is still given a non-const
// operator.
HyxExtGeoOperator* HyxQelOperator::RequireExtensible() const {
  if (!_extension) Attach(new HyxExtGeoOperator(const_cast<HyxQelOperator*>(this)));
  return _extension;
}

void HyxQelOperator::Attach(HyxExtGeoOperator* extension) const {
  // Comes first, so that an extension that is refused is neither counted by AddRef nor stored in
  // _extension.
  extension->SetOperator(const_cast<HyxQelOperator*>(this));   // raises if it belongs to another one
  extension->SetFactory(GetFactory());
  extension->AddRef(this);
  _extension = extension;
  // Force is 0, so an extension that is already followed keeps its number.
  if (!IsAnyRunning())
    extension->___AllocationForRemainingLevel1QelOperator___(HyxExtGeoOperator::Level1Created, /*force=*/0);
}

const HyxTolerance& HyxQelOperator::GetToleranceObject() const {
  return _factory ? _factory->GetToleranceObject() : HyxGetDefaultTolerance();
}

// What the extension keeps

const HyxString* HyxQelOperator::GetOperatorId() { return _extension ? _extension->_GetOperatorId() : nullptr; }
void HyxQelOperator::SetOperatorId(HyxString identifier) { RequireExtensible()->SetOperatorId(identifier); }

void HyxQelOperator::EnableInterrupt(bool (*function)(int, int)) {
  RequireExtensible()->SetProgressBarFunction(function);
}

HyxSoftwareConfiguration* HyxQelOperator::GetSoftwareConfiguration() const {
  return _extension ? _extension->GetConfig(this) : nullptr;
}

short HyxQelOperator::GetNumberOfReplay() { return _extension ? _extension->GetNumberOfReplay() : 0; }

void HyxQelOperator::GetResultStatus(short& first, short& second) const {
  // 1 and 1 is the answer for an operator without an extension.
  first = second = 1;
  if (_extension) _extension->GetResultStatus(first, second);
}

void HyxQelOperator::SetResultStatus(short first, short second) { RequireExtensible()->SetResultStatus(first, second); }

// Creates the extension if there is none, so even asking for the identifier changes the operator.
unsigned HyxQelOperator::GetSessionIdentifier() { return RequireExtensible()->GetSessionIdentifier(); }

HyxQelWarning HyxQelOperator::GetWarningMode() { return _extension ? _extension->GetWarningMode() : HyxQelWarningOff; }

void HyxQelOperator::SetWarningMode(HyxQelWarning mode) {
  HyxExtGeoOperator& extension = *RequireExtensible();
  // A mode can be set only from off, and off can be set at any time. Once warnings are on, a
  // request for the advanced mode is ignored until they have been switched off.
  if (mode == HyxQelWarningOff || extension.GetWarningMode() == HyxQelWarningOff) extension.SetWarningMode(mode);
}

void HyxQelOperator::CopyBaseClassDataPreRunFrom(const HyxQelOperator* other) {
  // Makes an extension for the other operator as well if it has none, although that one is const,
  // so the copy has two extensions to work with.
  HyxExtGeoOperator* const otherExtension = HyxRequired(other).RequireExtensible();
  RequireExtensible()->CopyGeoExtDataPreRunFrom(otherExtension);
  CopyTopOperatorDataPreRunFrom(other);
}

void HyxQelOperator::CopyBaseClassDataPostRunFrom(const HyxQelOperator* other) {
  HyxExtGeoOperator* const otherExtension = HyxRequired(other).RequireExtensible();
  RequireExtensible()->CopyGeoExtDataPostRunFrom(otherExtension);
  CopyTopOperatorDataPostRunFrom(other);
}

// Descriptions

void HyxQelOperator::Dump(HyxQelOutput& output) {
  if (_extension) _extension->Dump(output);
}

// Prints the number of replays only if it isn't 0, and the error only if the extension holds one;
// a successful first run thus prints nothing here.
void HyxQelOperator::DumpOutput(HyxQelOutput& output) {
  if (const short runs = GetNumberOfReplay()) output << " NumberOfReplay = " << runs << "\n";
  HyxGMErrorInfo* const error = _extension ? _extension->GetResErrorInfo() : nullptr;
  if (!error) return;
  output << " Result = Error \n ------------ \n";
  error->Dump(output);
}

// The bits of `parts` are independent: both descriptions can be stored in one call, each under its
// own key. With neither bit set nothing is stored and the result is still S_OK.
long HyxQelOperator::DumpObjects(unsigned parts, HyxechAttribute* attribute, HyxechSet*) {
  if (!attribute) return E_FAIL;
  const auto store = [&](const HyxechMeta& key, auto describe) {
    HyxTextStream text;
    // Writes into `text`, which therefore has to be declared first and so is destroyed last.
    HyxQelOutput output(&text);
    describe(output);
    const HyxUnicodeString description(text.str());
    attribute->SetValue(key, &description);
  };
  if (parts & InputPart) store(HyxechSetup::DumpInput(), [&](HyxQelOutput& output) { Dump(output); });
  if (parts & OutputPart) store(HyxechSetup::DumpOutput(), [&](HyxQelOutput& output) { DumpOutput(output); });
  return S_OK;
}

// What derived operators override

HyxExtQelReplay* HyxQelOperator::IsRecordable(short& version, short& subVersion) {
  // Together with the null result this says that the operator can't be recorded; a derived
  // operator that can be has to set its own versions.
  version = subVersion = -1;
  return nullptr;
}

// Reached only when a derived operator has no run of its own; the error is reported and 0
// returned.
int HyxQelOperator::RunOperator() {
  hyxqelerror(this);
  return 0;
}

// The qualified name avoids the virtual call, so an operator without an exact variant gets the
// error above and not its ordinary RunOperator.
int HyxQelOperator::RunExactOperator() { return HyxQelOperator::RunOperator(); }
int HyxQelOperator::RunPolyOperator() { return HyxQelOperator::RunOperator(); }

int _HyxQelOperatorDebugGlobalShunt = 0;
int HyxGetQelOperatorDebugGlobalShunt(const int* flag) { return HyxRequired(flag); }
