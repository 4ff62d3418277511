#pragma once
#include "HyxGeoClnIDs.h"
#include "HyxKept.h"
#include "HyxListOfHyxIQelUnknowns.h"
#include "HyxQelVirtual.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxUnicodeString.h"

class HyxCurve;
class HyxGeoClnCheckParameter;
class HyxGeoFactory;
class HyxQelHashTable;
class HyxVd_CHECKUP;
struct HyxQelRuleDef;

// One use of a rule of the cleaner: it checks one object, and repairs it if it can. A rule is a class derived from this
// one, in the library that its definition names (HyxQelRuleDef). That library makes it by an entry point, whose name
// BuildRuleCreationFunctionName gives.
//
// A copy has the same options and holds messages and a configuration of its own.
class HyxGeoCln : public HyxQelVirtual {
public:
  // Takes the options from the definition. `host` is the object that messages name; it and the configuration may be
  // null. A null definition raises HyxFatalError, and so does one that reports first errors only and has no witness
  // tables.
  HyxGeoCln(HyxSoftwareConfiguration*, HyxIQelUnknown* host, const HyxQelRuleDef* definition, unsigned char verbose);

  // Both answer 1 if the object is right now. Check fills _faultyEntities with what is wrong.
  virtual unsigned char Check() = 0;
  virtual unsigned char Clean() = 0;

  // The class name and the tag of the checked object. Without one, the name is a text that says so. The tag is 0 for
  // anything but a geometry.
  virtual const char* IQelEntityIsA() const;
  virtual unsigned IQelEntityID() const;

  // What a check or a repair has to add to its message.
  virtual void GetExtendedCheckErrorMsg(HyxUnicodeString& message) const { message = _checkMessage; }
  virtual void GetExtendedCleanErrorMsg(HyxUnicodeString& message) const { message = _cleanMessage; }
  void ResetExtendedCheckErrorMsg() { _checkMessage = {}; }
  void ResetExtendedCleanErrorMsg() { _cleanMessage = {}; }

  // Answers 1 if the caller may go on after a check that answered `status`. Where the test harness treats failed checks
  // hard, a failure that has no authorisation there answers 0. One that has is written on HyxQelOutput::GetOut.
  virtual unsigned char AuthorizationCheckFailure(unsigned char& status);

  HyxGeoClnIDs::RuleID GetID() const { return _rule; }
  unsigned char IsFixable() const { return _isFixable; }
  unsigned char IsVerbose() const { return _isVerbose; }
  unsigned char GetFixIfKO() const { return _fixesIfKO; }
  void SetFixIfKO(unsigned char on) { _fixesIfKO = on; }
  short GetSeverity() const { return _severity; }
  void SetSeverity(short severity) { _severity = severity; }
  void SetCodeLevel(int level) { _codeLevel = level; }
  unsigned char GetCheckLoadedEntity() const { return _checksLoadedEntity; }
  void SetCheckLoadedEntity(unsigned char on) { _checksLoadedEntity = on; }
  unsigned char GetOnlyCheckOnBRepLink() const { return _isForBRepLinksOnly; }
  void SetOnlyCheckOnBRepLink(unsigned char on) { _isForBRepLinksOnly = on; }
  unsigned char GetFirstTimeErrorOnly() const { return _isFirstTimeErrorOnly; }
  void SetFirstTimeErrorOnly(unsigned char on) { _isFirstTimeErrorOnly = on; }

  // What these take is not owned, and may be null. A parameter of another rule counts as null.
  void SetCheckParameter(HyxGeoClnCheckParameter*);
  void SetMsgCatalogName(const char* name) { _messageCatalog = name; }
  void SetpErrorDialogMsg(HyxUnicodeString* message) { _errorDialogMessage = message; }
  void SetpHyxVd_CHECKUP(HyxVd_CHECKUP* checkup) { _checkup = checkup; }
  HyxVd_CHECKUP* GetpHyxVd_CHECKUP() const { return _checkup; }
  void SetFederator(HyxIQelUnknown* federator) { _federator = federator; }

  // Makes a new configuration if there is none.
  HyxSoftwareConfiguration* GetConfig();
  void SetSoftwareConfiguration(HyxSoftwareConfiguration* configuration) { _configuration = HyxShared(configuration); }

  // The explicit factory of the checked object, or null if that is no geometry.
  HyxGeoFactory* GetGeoFactory() const;

  // Give the messages that the catalog of the rule has for a code after a check, or after a repair with that status. A
  // message that is missing there is replaced by a text that says so.
  void LoadErrorMsgChkFromCatalog(HyxUnicodeString& error, HyxUnicodeString& shortText, const char* code) const;
  void LoadErrorMsgClnFromCatalog(HyxUnicodeString& error, HyxUnicodeString& shortText, const char* code,
                                  unsigned char status) const;

  // The name of the entry point that makes rules of that class. Null raises HyxFatalError.
  static void BuildRuleCreationFunctionName(const char* ruleClass, HyxString& name);

  HyxIQelUnknown* _pIQelEntity = nullptr;   // the checked object, which the cleaner sets

protected:
  HyxUnicodeString* GetpExtendedCheckErrorMsg() { return &_checkMessage; }
  HyxUnicodeString* GetpExtendedCleanErrorMsg() { return &_cleanMessage; }

  void LoadErrorMsgFromCatalog(HyxUnicodeString& error, HyxUnicodeString& shortText, const char* code,
                               const char* suffix, const HyxIQelUnknown* host, const unsigned char* status) const;

  // Keeps only those faulty objects that the rule has never reported, notes them as reported, and answers their number.
  // A rule without witness tables raises HyxFatalError.
  int UpdateLatestChkQelEntsKOWitns();

  HyxListPtrHyxIQelUnknown _faultyEntities;   // what the last check has found wrong
  HyxGeoClnCheckParameter* _checkParameter = nullptr;
  HyxUnicodeString* _errorDialogMessage = nullptr;
  HyxIQelUnknown* _federator = nullptr;

private:
  HyxGeoClnIDs::RuleID _rule;
  HyxIQelUnknown* _host;
  HyxShared<HyxSoftwareConfiguration> _configuration;
  unsigned char _isFixable, _fixesIfKO, _checksLoadedEntity, _isForBRepLinksOnly, _isFirstTimeErrorOnly, _isVerbose;
  short _severity;
  int _codeLevel;
  const char* _messageCatalog;
  HyxQelHashTable* _reported;   // the cleaner's, with a reference on each object in it
  HyxUnicodeString _checkMessage, _cleanMessage;
  HyxVd_CHECKUP* _checkup = nullptr;
};

// Whether the curve is straight: a line, a straight line in the (u, v) plane of a surface, or an edge curve whose
// reference curve is one of these. With `strict` 1, that surface must be a plane.
unsigned char IsCurveALineType(const HyxCurve*, unsigned char strict);
