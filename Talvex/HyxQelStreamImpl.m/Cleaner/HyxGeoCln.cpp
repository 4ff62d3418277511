/*
 * Supports a single geometry rule while it checks and cleans entities. The constructor copies the
 * settings of the rule from its definition, and the other methods work on the current entity, the
 * host and the list of faulty entities. They decide whether a failed check may pass, load the
 * texts of errors, and drop entities that were already reported. The table of reported entities
 * comes from the definition's run data, so it can outlast one rule object.
 */
#include "HyxGeoCln.h"
#include "HyxDebuggerHooks.h"
#include "HyxEdgeCurve.h"
#include "HyxGeoClnCheckParameter.h"
#include "HyxMathDebug.h"
#include "HyxMsgCatalog.h"
#include "HyxPCurve.h"
#include "HyxQelHashTable.h"
#include "HyxQelName.h"
#include "HyxQelOutput.h"
#include "HyxQelRuleDef.h"
#include "HyxQelnull.h"
#include "HyxSurface.h"

namespace {

// The type test has to come before the cast, which checks nothing itself. Null and entities that
// are not geometry both give null.
const HyxIQelObject* AsGeometry(const HyxIQelUnknown* entity) {
  return entity && entity->IsATypeOf(HyxGeometryType) ? static_cast<const HyxIQelObject*>(entity) : nullptr;
}

bool IsPlane(const HyxSurface* surface) { return surface->IsATypeOf(HyxPlaneType); }

// The curve must already be known to be a HyxPCurve. Either the surface or its geometric
// representation may be the plane, but a surface without a representation gives false.
bool LiesOnPlane(const HyxCurve* pLine) {
  const HyxSurface* const surface = static_cast<const HyxPCurve*>(pLine)->GetSurface();
  const HyxSurface* const underlying = surface ? surface->GetGeometricRep() : nullptr;
  return underlying && (IsPlane(surface) || IsPlane(underlying));
}

}

// A definition is required. Whether the rule is fixable is looked up in the rule table through
// _rule, so _rule must be declared before _isFixable in the class; the other settings come from
// the definition passed in.
HyxGeoCln::HyxGeoCln(HyxSoftwareConfiguration* configuration, HyxIQelUnknown* host, const HyxQelRuleDef* definition,
                     unsigned char verbose)
    : _rule(HyxRequired(definition).id), _host(host), _configuration(configuration),
      _isFixable(HyxGeoClnIDs::GetRuleDefinition(_rule)->isFixable), _fixesIfKO(definition->fixesIfKO),
      _checksLoadedEntity(definition->checksLoadedEntity), _isForBRepLinksOnly(definition->isForBRepLinksOnly),
      _isFirstTimeErrorOnly(definition->isFirstTimeErrorOnly), _isVerbose(verbose), _severity(definition->severity),
      _codeLevel(definition->codeLevel), _messageCatalog(definition->messageCatalog),
      _reported(definition->run.reported) {
  // Reporting an error only the first time needs a memory of earlier ones, so such a rule must
  // come with both witnesses and a table of reported entities.
  if (_isFirstTimeErrorOnly && !(definition->run.witnesses && _reported)) HyxQelnull();
}

const char* HyxGeoCln::IQelEntityIsA() const {
  return _pIQelEntity ? _pIQelEntity->IsA() : "* * * ERROR * * * _pIQelEntity is NULL";
}

unsigned HyxGeoCln::IQelEntityID() const {
  const HyxIQelObject* const geometry = AsGeometry(_pIQelEntity);
  return geometry ? geometry->GetPersistentTag() : 0;
}

// Decides whether a failed check counts as passed. Without the hard treatment of the framework the
// status is returned unchanged. With it, a code listed as a file remains a failure, and any other
// is written to the output and answered with 1.
unsigned char HyxGeoCln::AuthorizationCheckFailure(unsigned char& status) {
  if (status == 1) return 1;
  static const bool isTreatedHard = HyxQelIsAuthorized::FrameworkWithHardTreatment("HyxVd_Qel_CHECK_CLEAN");
  if (!isTreatedHard) return status;
  // The anomaly name of the checkup comes first and the rule code replaces it if there is none:
  // EdgeCurveGap looks for "Mapping.GapXYZ.txt", FaceSelfIntersection for "FAI_1.txt".
  const char* const checkupCode = HyxGeoClnIDs::GetCheckupCode(_rule);
  const char* const code = checkupCode ? checkupCode : HyxGeoClnIDs::GetCode(_rule);
  if (!code) return status;

  constexpr int isFile = 1;
  if (HyxQelIsAuthorized::HardTreatment((std::string(code) + ".txt").c_str(), isFile)) return 0;
  if (_pIQelEntity) {
    HyxQelOutput::GetOut() << "!Qel_CHECK_RULE: " << code
                           << ": Authorizing Ybo/Case Passage: Check failed for: " << IQelEntityIsA() << "_"
                           << IQelEntityID() << "\n";
  }
  hyxvdkowarn(_pIQelEntity);
  return 1;
}

// A parameter meant for another rule is refused, and this also clears the one set before.
void HyxGeoCln::SetCheckParameter(HyxGeoClnCheckParameter* parameter) {
  _checkParameter = parameter && parameter->rule == _rule ? parameter : nullptr;
}

// Creates a configuration with the newest rules at the first need and stores it, so later calls
// answer the same one. The result is read from the member because created ends with its block.
HyxSoftwareConfiguration* HyxGeoCln::GetConfig() {
  if (!_configuration.Get()) {
    const HyxKept<HyxSoftwareConfiguration> created(HyxCreateSoftwareConfiguration(HyxNewestRules));
    SetSoftwareConfiguration(created.get());
  }
  return _configuration.Get();
}

HyxGeoFactory* HyxGeoCln::GetGeoFactory() const {
  constexpr unsigned char throwIfNone = 1;
  const HyxIQelObject* const geometry = AsGeometry(_pIQelEntity);
  return geometry ? geometry->GetContainer(throwIfNone, HyxQelExplicit) : nullptr;
}

void HyxGeoCln::LoadErrorMsgChkFromCatalog(HyxUnicodeString& error, HyxUnicodeString& shortText,
                                           const char* code) const {
  LoadErrorMsgFromCatalog(error, shortText, code, "_CHK", _host, nullptr);
}

void HyxGeoCln::LoadErrorMsgClnFromCatalog(HyxUnicodeString& error, HyxUnicodeString& shortText, const char* code,
                                           unsigned char status) const {
  LoadErrorMsgFromCatalog(error, shortText, code, "_CLN", _host, &status);
}

void HyxGeoCln::BuildRuleCreationFunctionName(const char* ruleClass, HyxString& name) {
  name = (std::string(&HyxRequired(ruleClass)) + "CreateRule").c_str();
}

// Builds keys from code, suffix and status: "FAI_1" with "_CHK" gives "FAI_1_CHK.Error", and
// "FVX_1" with "_CLN" and status 0 gives "FVX_1_CLN_KO.Short". A null status, as for checks, adds
// no ending. The host name is inserted in the long text only.
void HyxGeoCln::LoadErrorMsgFromCatalog(HyxUnicodeString& error, HyxUnicodeString& shortText, const char* code,
                                        const char* suffix, const HyxIQelUnknown* host,
                                        const unsigned char* status) const {
  std::string errorKey = "UNKNOWN", shortKey = "UNKNOWN";
  if (code) {
    const std::string key = std::string(code) + suffix + (!status ? "" : *status ? "_OK" : "_KO");
    errorKey = key + ".Error";
    shortKey = key + ".Short";
  }
  // Both texts are emptied first because an empty text is what later shows that loading failed.
  error = {};
  shortText = {};
  const HyxMsgCatalog* const catalog =
      code && _messageCatalog ? HyxMsgCatalog::LoadMsgCatalog(_messageCatalog) : nullptr;
  if (catalog) {
    HyxUnicodeString hostName;
    HyxQelName(host, hostName);
    error = catalog->BuildMessage(errorKey.c_str(), &hostName, 1);
    shortText = catalog->BuildMessage(shortKey.c_str());
  }

  // Covers a missing code, catalog or message alike, so the caller gets a readable text in each
  // case.
  const auto sayWhatIsMissing = [&](HyxUnicodeString& text, const std::string& key) {
    if (text.GetLengthInChar() == 0)
      text = ("The message " + key + " could not be loaded from the catalog " +
              (_messageCatalog ? _messageCatalog : "") + ".HyxNls")
                 .c_str();
  };
  sayWhatIsMissing(error, errorKey);
  sayWhatIsMissing(shortText, shortKey);
}

// Keeps the faulty entities that were not reported before and answers their number. With A, B, A
// in the list and B already reported, A remains once and the answer is 1, since the second A is no
// longer new to the table.
int HyxGeoCln::UpdateLatestChkQelEntsKOWitns() {
  constexpr int isNew = 1;
  HyxQelHashTable& reported = HyxRequired(_reported);
  HyxListPtrHyxIQelUnknown unreported;
  for (HyxIQelUnknown* const entity : _faultyEntities) {
    if (reported.Insert(entity) != isNew) continue;
    entity->AddRef();
    unreported.Append(entity);
  }
  // The list is replaced after the loop, which is still walking through it. Each entity kept has
  // had its own AddRef by then.
  _faultyEntities = unreported;
  return _faultyEntities.Size();
}

// An edge curve is judged by its reference curve, and one without a reference is no line. A
// HyxPLineType curve passes at once unless strict is 1, when it must also lie on a plane.
unsigned char IsCurveALineType(const HyxCurve* curve, unsigned char strict) {
  const HyxEdgeCurve* const edgeCurve = HyxAsEdgeCurve(curve);
  const HyxCurve* const own = edgeCurve ? edgeCurve->GetRefCurve() : curve;
  if (!own) return 0;
  if (own->IsATypeOf(HyxLineType)) return 1;
  return own->IsATypeOf(HyxPLineType) && (strict != 1 || LiesOnPlane(own));
}
