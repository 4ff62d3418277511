/*
 * Holds what identifies an error, so that the error of a replay can be compared with the recorded
 * one. The constructor takes the class name, catalog, message id, number and texts from a live
 * error. Write and Read carry all of these but the texts through a stream. MapErrorInfo then
 * compares this object, as the reference, with the result of the replay.
 */
#include "HyxGMErrorInfo.h"
#include "HyxError.h"
#include "HyxQelOutput.h"
#include "HyxQelStream.h"
#include "HyxReadableText.h"

namespace {

constexpr int recordVersion = 1;

// The texts of the error that aren't empty.
HyxUnicodeString JoinTexts(const HyxError& error) {
  HyxUnicodeString joined;
  for (const HyxUnicodeString& text : {error.GetNLSRequest(), error.GetNLSDiagnostic(), error.GetNLSAdvice()}) {
    if (text.GetLengthInChar() == 0) continue;
    // Separates only texts that are there: with an empty diagnostic, the advice follows the
    // request after a single separator.
    if (joined.GetLengthInChar() != 0) joined += "\n\t\t";
    joined += text;
  }
  return joined;
}

}

HyxGMErrorInfo::HyxGMErrorInfo(HyxError* error, bool removeObjects) : _removeObjects(removeObjects) {
  if (!error) return;
  _className = error->IsA();
  _catalog = error->GetMsgCatalog();
  _messageId = error->GetMsgId();
  _messageText = JoinTexts(*error);
  // Narrowed to the width that Write stores. Recorded and new errors are narrowed alike, so equal
  // numbers stay equal.
  _id = static_cast<short>(error->GetId());
}

// Read takes the fields in this same order and with the same types, so a change here needs the
// same change there.
void HyxGMErrorInfo::Write(HyxQelStream& stream) {
  stream.WriteLong(recordVersion);
  stream.WriteString(GetClassNameError(), "ClassNameError");
  stream.WriteString(GetMsgCatalog(), "MsgCatalog");
  stream.WriteString(GetMsgId(), "MsgId");
  stream.WriteShort(_id, "Id");
}

void HyxGMErrorInfo::Read(HyxQelStream& stream) {
  int version;   // has been the same so far
  // Has to be read even though nothing depends on it, to bring the stream to the class name.
  stream.ReadLong(version);
  for (HyxUnicodeString* text : {&_className, &_catalog, &_messageId}) {
    std::string read;
    stream.ReadString(read);
    *text = HyxUnicodeString(read);
  }
  stream.ReadShort(_id);
}

// Returns 0 if the errors match and 1 at the first difference, the only one that is printed. A
// null result counts as a difference.
int HyxGMErrorInfo::MapErrorInfo(HyxGMErrorInfo* result, HyxQelOutput& output) {
  const auto fail = [&output] {
    output << std::endl;
    HyxQelOutput::GetStatus() << "   ErrorMapping : KO " << std::endl;
    return 1;
  };
  if (!result) {
    output << "ErrorMapping failed : Erronr to Map is NULL ";
    return fail();
  }

  // An error that had no message of its own when it was recorded may have got one since.
  const bool hadMessage = _messageId.GetLengthInChar() > 0;
  // When the reference has no message id, only the class name and the Id decide; a new catalog or
  // message id in the result is then ignored.
  const struct {
    const char* name;
    const HyxUnicodeString &reference, &result;
    bool counts;
  } texts[] = {{"ClassName", _className, result->_className, true},
               {"MsgCatalog", _catalog, result->_catalog, hadMessage},
               {"MsgId", _messageId, result->_messageId, hadMessage}};
  for (const auto& [name, ofReference, ofResult, counts] : texts) {
    if (!counts || ofReference == ofResult) continue;
    output << "ErrorMapping failed : " << name << " not mapped : RefError" << name << " = "
           << HyxTextForMessage(ofReference.CastToCharPtr()) << " | ResError" << name << " = "
           << HyxTextForMessage(ofResult.CastToCharPtr());
    return fail();
  }
  if (_id == result->_id) return 0;
  output << "ErrorMapping failed : Id not mapped : RefErrorId = " << _id << " | ResErrorId = " << result->_id;
  return fail();
}

void HyxGMErrorInfo::Dump(HyxQelOutput& output) {
  output << " \t ~~~~~~~~~~~~~~~~ Error Info ~~~~~~~~~~~~~~~~" << std::endl;
  output << " ClassName \t= \"" << HyxReadableText(_className.CastToCharPtr()) << '"' << std::endl;
  output << " MsgCatalog \t= \"" << HyxReadableText(_catalog.CastToCharPtr()) << '"' << std::endl;
  output << " MsgId \t= \"" << HyxReadableText(_messageId.CastToCharPtr()) << '"' << std::endl;
  output << " Id \t= \"" << _id << '"' << std::endl;
  // An info filled by Read alone gets no text from the stream, so this line is left out for it.
  if (_messageText.GetLengthInChar() != 0) output << " MsgNLS \t= \"" << _messageText << '"' << std::endl;
}
