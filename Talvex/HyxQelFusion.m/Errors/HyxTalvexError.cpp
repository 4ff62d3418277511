/*
 * Builds two constant tables of error records at compile time and raises internal errors by
 * number. A row goes through HYX_RECORD, which turns its two texts into Text objects and gives
 * them to Record as template arguments; Record fills a HyxErrDsc with pointers to the literal
 * texts and copies of the codes. At run time nothing is parsed: the two GetErrorTable methods hand
 * out the address and length of their class's table. qelier works without the tables, as it makes
 * its message id from the code it is given.
 */
#include "HyxTalvexError.h"
#include "HyxQelOutput.h"
#include <algorithm>
#include <string>
#include <string_view>

namespace {

// A text of an error table, which the compiler takes apart into the literal text and the codes of a HyxErrDsc. In the
// text, {C1} stands for the first text parameter, {I1} for the first integer and {R1} for the first double. A text that
// needs more codes than a record has room for doesn't compile.
template <size_t size> struct Text {
  // Splits the text in one pass. A parameter becomes a code below 0x80 and leaves nothing in the
  // literal; a run of plain characters becomes 0x80 plus its length. "{C1} is NULL." gives the
  // literal " is NULL." with the codes 0x31 and 0x89, since nine characters follow the parameter.
  // The literal alone doesn't tell where a parameter belongs, so a reader has to walk it along
  // with the codes.
  consteval Text(const char (&text)[size]) {
    constexpr unsigned char copy = 0x80, longestCopy = 0xFF;
    char* end = literal;
    for (const char* next = text; *next;) {
      if (*next == '{') {
        // The position in "IRC" plus one is the kind: 1 for I, 2 for R, 3 for C. It goes into the
        // high four bits and the digit into the low four, so {I2} is 0x12 and {R6} is 0x26. A
        // placeholder must be exactly one letter and one digit, as four characters are skipped
        // below.
        const size_t kind = std::string_view("IRC").find(next[1]) + 1;
        AppendCode(kind << 4 | (next[2] - '0'));
        next += sizeof "{C1}" - 1;
        continue;
      }
      // A run goes on only if the last code is a run with room left. After a parameter, or after a
      // full run of 127 characters (0xFF), a new one starts. The 156 characters ahead of {C1} in
      // the diagnostic of NotValuableParameter take two runs, 0xFF for 127 and 0x9D for the other
      // 29.
      const bool continuesCopy = codeCount > 0 && codes[codeCount - 1] >= copy && codes[codeCount - 1] != longestCopy;
      if (!continuesCopy) AppendCode(copy);
      ++codes[codeCount - 1];
      *end = *next;
      ++end;
      ++next;
    }
  }

  // Needs no bounds check: the constructor is evaluated by the compiler, which rejects a write
  // past the end of `codes`.
  constexpr void AppendCode(unsigned char code) {
    codes[codeCount] = code;
    ++codeCount;
  }

  // The zeroes also serve as the terminator, because at most size - 1 characters are stored.
  char literal[size] = {};
  int codeCount = 0;
  // Sized after requestCodes, but Record copies it to diagnosticCodes too, so that array must not
  // be shorter. The longest row, InvalidInputCoordinatesDifferentFromPreviousOnes, needs 13 codes:
  // six parameters and the seven runs around them.
  unsigned char codes[sizeof HyxErrDsc::requestCodes] = {};
};

// The texts are template arguments and not function parameters because the record keeps pointers
// to their literals. A template argument of class type is an object that lives as long as the
// program, while a parameter would be gone after the call. For this use Text must have public
// members only.
template <Text request, Text diagnostic> consteval HyxErrDsc Record(unsigned key, const char* messageId) {
  HyxErrDsc record{};
  record.key = key;
  record.messageId = messageId;
  record.requestText = request.literal;
  record.requestCodeCount = request.codeCount;
  record.diagnosticText = diagnostic.literal;
  record.diagnosticCodeCount = diagnostic.codeCount;
  // The arrays are copied whole, with the zeroes behind the used codes; the counts above tell how
  // many codes are valid.
  std::ranges::copy(request.codes, record.requestCodes);
  std::ranges::copy(diagnostic.codes, record.diagnosticCodes);
  return record;
}

}

// A macro, because the name of the key is also needed as text: InvalidPointer gets the message id
// "InvalidPointer". Renaming a key therefore changes its message id as well.
#define HYX_RECORD(key, request, diagnostic) Record<request, diagnostic>(key, #key)

// The request texts of this table take no parameters, but many diagnostics do. The numbers count
// separately for each letter: "The {C1} value must be between {I1} and {I2}." becomes 0x84, 0x31,
// 0x97, 0x11, 0x85, 0x12 and 0x81.
constexpr HyxErrDsc HyxTalvexInputError::errorTable[] = {
    HYX_RECORD(InvalidPointer, "Invalid pointer.", "{C1} is NULL."),
    HYX_RECORD(InvalidInput, "Invalid input.", "{C1} is less than zero."),
    HYX_RECORD(InvalidSupport, "Invalid support.", "{C1} is not a valid type for a PCurve support."),
    HYX_RECORD(InvalidInputValueSmallerThanI, "Invalid input value", "The {C1} value must be smaller than {I1}."),
    HYX_RECORD(InvalidInputValueLargerThanI, "Invalid input value", "The {C1} value must be larger than {I1}."),
    HYX_RECORD(InvalidInputValueBeetweenI, "Invalid input value", "The {C1} value must be between {I1} and {I2}."),
    HYX_RECORD(InvalidInputValueSmallerThanR, "Invalid input value", "The {C1} value must be smaller than {R1}."),
    HYX_RECORD(InvalidInputValueLargerThanR, "Invalid input value", "The {C1} value must be larger than {R1}."),
    HYX_RECORD(InvalidInputValueBeetweenR, "Invalid input value", "The {C1} value must be between {R1} and {R2}."),
    HYX_RECORD(InvalidInputValueSmallerThanC, "Invalid input value", "The {C1} value must be smaller than {C2}."),
    HYX_RECORD(InvalidInputValueLargerThanC, "Invalid input value", "The {C1} value must be larger than {C2}."),
    HYX_RECORD(InvalidInputType, "Invalid type of object", "The {C1} argument is not of an allowed type."),
    HYX_RECORD(InvalidInputObjectNotInInfiniteBox, "Invalid input value", "The {C1} must be inside the infinite box."),
    HYX_RECORD(InvalidInputObjectTypeNotSupported, "Invalid input type", "The {C1} must be a {C2}."),
    HYX_RECORD(InvalidInputObjectIsEmpty, "Object is empty", "The {C1} object does not contain any {C2} object"),
    HYX_RECORD(InvalidInputCoordinatesDifferentFromPreviousOnes, "Invalid coordinates",
               "The input coordinates ( {R1} , {R2} , {R3} ) are different from previous input coordinates "
               "( {R4} , {R5} , {R6} )."),
    HYX_RECORD(InvalidInputPointIsNotOnSurface, "The input point should be located on the surface",
               "The input point ( {R1} , {R2} , {R3} ) is not close enough from the surface."),
    HYX_RECORD(InvalidInputMacroElementWithSeveralComponents, "Too many components.",
               "An input composite geometric element contains several 3D components."),
    HYX_RECORD(InvalidInputMergeIsNotPossible, "Impossible to merge the curves.",
               "No long enough common zone was found on both curves."),
    HYX_RECORD(InvalidSurface, "Invalid Surface", "Surfaces with degenerate normal are not allowed"),
    HYX_RECORD(ObjectCannotBeReferredTo, "Input object cannot be referred to.",
               "The input object must be a Qel object and must be in the same container as the refering Qel object."),
    HYX_RECORD(ModificationWhileEquationOpened, "Cannot change the object while its equations are opened.",
               "An attempt to change the geometry of the object was made while its equations are still in use."),
    HYX_RECORD(InvalidInputOrientation, "Invalid orientation.", "The orientation value must be -1 or 1."),
    HYX_RECORD(InvalidInputObjectCannotBelongToSeveralObjects, "An object cannot belong to several objects.",
               "You tried to put into a {C1} a {C2} already belonging to a {C3}."),
    HYX_RECORD(InvalidInputCurveDoesNotBelongToEdgeCurve,
               "It\x92s a severely corrupted model. The specified Curve does not belong to the EdgeCurve.",
               "The specified Curve must belong to the EdgeCurve. Check EdgeCurve's contents with Next method."),
    HYX_RECORD(InvalidInputCurveSeveralTimesInEdgeCurve, "A curve cannot be several times within an EdgeCurve.",
               "The input curve already belongs to the EdgeCurve. Check the EdgeCurve using NextThru method before "
               "entering new curves."),
    HYX_RECORD(CloudOfPointsVectorIsNotDefined, "The CloudOfPoints does not include a vector definition.",
               "You tried to set a vector value for a CloudOfPoints with no vector defined."),
    HYX_RECORD(SelfIntersectingSurface, "Surface would be self-intersecting.",
               "This {C1} surface cannot have {C2} {R1}."),
    HYX_RECORD(PointNotOnSurface, "The input point does not lie on this surface.",
               "The point ({R1},{R2},{R3}) does not lie on this {C1}."),
    HYX_RECORD(BadOrder, "Arguments must have a nice order.", "The {C1} must be {C2} the {C3}."),
    HYX_RECORD(IntervalPeriodConflict, "Interval length is incompatible with period.",
               "The {C1} must be {C2} the period."),
    HYX_RECORD(NonIncreasingValues, "Non Increasing Values.", "The {C1} must be increasing."),
    HYX_RECORD(InvalidInputPeriodicMultiplicities, "Invalid multiplicities for periodic KnotVector.",
               "The first and last multiplicity of a periodic KnotVector should be the same."),
    HYX_RECORD(InvalidInputNonPeriodicMultiplicities, "Invalid multiplicities for KnotVector.",
               "The first and last multiplicity of a non-periodic KnotVector must be equal to {I1}."),
};
const unsigned HyxTalvexInputError::errorTableLength = std::size(errorTable);

// Hands out the table itself and not a copy, so the pointer stays valid and must not be freed.
// Both arguments are written without a check and can't be null.
void HyxTalvexInputError::GetErrorTable(unsigned* length, const HyxErrDsc** table) const {
  *length = errorTableLength;
  *table = errorTable;
}

// Here some request texts take parameters as well: "The {C1} is not set yet." becomes 0x84, 0x31
// and 0x90. The number and not the position picks the parameter, so the diagnostic of
// InvalidStreamUnstreamOrder can name {C2} ahead of {C1}.
constexpr HyxErrDsc HyxTalvexInternalError::errorTable[] = {
    HYX_RECORD(UnavailableMethod, "Method not yet available",
               "The method {C1} for the {C2} object is not yet available."),
    HYX_RECORD(ObjectCreationFailed, "Object creation failed", "{C1} class object could not be created."),
    HYX_RECORD(InterfaceBindingFailed, "Interface Binding failed",
               "Binding of {C1} implementation to {C2} interface failed. Check Dictionary."),
    HYX_RECORD(InvalidOrderMethodCall, "Method is not available at this point",
               "The method {C1} should be called after a call to {C2}."),
    HYX_RECORD(InvalidParameterValue, "Invalid Value for Parameter",
               "The numerical value for a parameter is outside the valid range."),
    HYX_RECORD(InvalidObjectType, "Invalid Value for object type",
               "No class can me matched to the object type value {I1} ."),
    HYX_RECORD(ObjectShouldBeA, "Invalid type of object", "The {C1} should be a {C2}."),
    HYX_RECORD(InvalidMethodCall, "Method is not available for this object",
               "The method {C1} should not be called for this object."),
    HYX_RECORD(NotValuableParameter, "HyxCrvParam or HyxSurParam not associated to a geometric object.",
               "The parameters of type HyxCrvParam or HyxSurParam must be filled by a CreateParam \non a "
               "geometricobject (HyxCurve or HyxSurface) to be valuable by a method {C1}."),
    HYX_RECORD(GetLimitsOnEmptyBox, "{C1} on an empty {C2} has no mean.",
               "The method {C1} assumes that the {C2} is not empty. You should use the method IsEmpty \nbefore to "
               "ensure it is not empty before calling it."),
    HYX_RECORD(PointSurfaceProjectionFailed, "The point could not be projected on the surface.",
               "The point ( {R1} , {R2} , {R3} ) was expected to be able to be projected on a surface /nand the "
               "projection actually failed."),
    HYX_RECORD(PointCurveProjectionFailed, "The point could not be projected on the curve.",
               "The point ( {R1} , {R2} , {R3} ) was expected to be able to be projected on a curve /nand the "
               "projection actually failed."),
    HYX_RECORD(UnavailableResult, "Unavailable result of multiple evaluation.",
               "The result {C1} of a multiple evaluation asked to a {C2} has not been ordered previously "
               "by SetCommand."),
    HYX_RECORD(UnsetObject, "The {C1} is not set yet.",
               "A method of this {C1} should not be called before this object is initialized"),
    HYX_RECORD(InvalidStreamUnstreamOrder, "Error while {C1} an object, linked objects processing is not completed.",
               "A {C2} method cannot be called while {C1} an object (tag {I1}, type {I2}), as far as linked objects "
               "processing is not completed."),
    HYX_RECORD(InvalidStreamUnstreamOfLinks, "Error in linked objects processing, while {C1} an object.",
               "While {C1} an object (tag {I1}, type {I2}), the {C2} method cannot be called when {C3}."),
    HYX_RECORD(InvalidStreamLinksCountExceeded,
               "Exceeding linked objects processing expectation while streaming an object.",
               "While streaming an object (tag {I1}, type {I2}), trying to write too many linked objects."),
    HYX_RECORD(CorruptedContainer, "Geometric container cannot be read.",
               "Checking flags are not found at the expected positions, geometric container is considered corrupted "
               "and cannot be read."),
    HYX_RECORD(UnknownObjectType, "Unaccessible object type.",
               "The {I1} type cannot be interpreted with that version."),
    HYX_RECORD(UnknownVersion, "Unknown version.",
               "The {C1} version for geometric container does not match the current version, "
               "nor one of its predecessors."),
    HYX_RECORD(PartlyLoaded, "The factory is only partly loaded.",
               "The method {C1} has to wait until all of it is loaded."),
};
const unsigned HyxTalvexInternalError::errorTableLength = std::size(errorTable);

void HyxTalvexInternalError::GetErrorTable(unsigned* length, const HyxErrDsc** table) const {
  *length = errorTableLength;
  *table = errorTable;
}

// Reports a failure twice, as a line on the error output and as a raised error. The text goes to
// the output only; the error is raised with the code, the id, the file and the line.
void qelier(unsigned code, const void*, const char* text, const char* file, int line) {
  // The code is printed signed but goes into the id unsigned: 4294967295 shows as -1 here and
  // gives "InternalError_4294967295" below. std::endl flushes, so the line is out before the error
  // is raised.
  HyxQelOutput::GetErr() << "\n<*** HyxQelFusion::INTERNAL ERROR(" << static_cast<int>(code) << ") ****> : " << text
                         << std::endl;
  const std::string messageId = "InternalError_" + std::to_string(code);
  HyxTalvexInternalError::Raise({code, messageId.c_str(), file, line});
}
