// What a replay asks of an operator.
#include "HyxDebuggerHooks.h"
#include "HyxExtGeoOperator.h"
#include "HyxExtQelReplay.h"
#include "HyxQelReplayPlug.h"

HyxExtQelReplay* HyxExtQelReplay::IsRecordableOperator(HyxQelOperator* op, short& version, short& subVersion) {
  if (!op) return nullptr;
  HyxExtGeoOperator* const extension = op->GetExtensible(false);
  return extension ? extension->IsRecordableExt(version, subVersion) : op->IsRecordable(version, subVersion);
}

HyxExtQelReplay* HyxExtQelReplay::GetHyxExtQelReplay(HyxQelOperator* op) {
  short version = 0, subVersion = 0;
  HyxKept<HyxExtQelReplay> replay(IsRecordableOperator(op, version, subVersion));
  if (!replay) return nullptr;
  if (!replay->GetOperatorString(op)) {
    hyxqeloperatorid(op);
    return nullptr;
  }
  replay->SetShortName(op);
  return replay.release();
}

// Defines <operation>Operator, with the answer for a null operator at the end of the row. Of some operations the plug
// of a test harness takes care alone, when there is one.
#define HYX_ASK_OPERATOR(Answer, operation, parameters, arguments, ...)                                                \
  HYX_ASK_PLUG_OR_OPERATOR(, Answer, operation, parameters, arguments, __VA_ARGS__)
#define HYX_ASK_PLUG_OR_OPERATOR(askPlug, Answer, operation, parameters, arguments, ...)                               \
  Answer HyxExtQelReplay::operation##Operator parameters {                                                             \
    askPlug;                                                                                                           \
    if (!op) return __VA_ARGS__;                                                                                       \
    HyxExtGeoOperator* const extension = op->GetExtensible(false);                                                     \
    return extension ? extension->operation##Ext arguments : op->operation arguments;                                  \
  }

#define HYX_PLUGGED(call)                                                                                              \
  if (HyxQelReplayPlug* const plug = HyxQelReplayPlug::GetInstalled()) return plug->call

// clang-format off
HYX_ASK_PLUG_OR_OPERATOR(HYX_PLUGGED(CheckInputOperator(op, output)), HyxQelOperator::HyxCheckDiagnostic, CheckInput,
                         (HyxQelOperator* op, HyxQelOutput& output), (output), HyxQelOperator::CheckError)
HYX_ASK_PLUG_OR_OPERATOR(HYX_PLUGGED(CheckOutputOperator(op, output)), HyxQelOperator::HyxCheckDiagnostic, CheckOutput,
                         (HyxQelOperator* op, HyxQelOutput& output), (output), HyxQelOperator::CheckError)
HYX_ASK_PLUG_OR_OPERATOR(HYX_PLUGGED(ValidateOutputOperator(op, recorded, output, version)), bool, ValidateOutput,
                         (HyxQelOperator* op, HyxQelStream& recorded, HyxQelOutput& output, int version),
                         (recorded, output, version), false)
HYX_ASK_OPERATOR(bool, ValidateTopOutput, (HyxQelOperator* op, HyxTopCheckJournal* recorded, HyxQelOutput& output),
                 (recorded, output), false)
HYX_ASK_OPERATOR(void, Dump, (HyxQelOperator* op, HyxQelOutput& output), (output))
HYX_ASK_OPERATOR(void, DumpOutput, (HyxQelOperator* op, HyxQelOutput& output), (output))
HYX_ASK_OPERATOR(void, DumpOutput, (HyxQelOperator* op, HyxQelStream& recorded, HyxQelOutput& output, int version),
                 (recorded, output, version))
HYX_ASK_OPERATOR(void, DumpTopOutput, (HyxQelOperator* op, HyxTopCheckJournal* recorded, HyxQelOutput& output),
                 (recorded, output))
HYX_ASK_OPERATOR(void, WriteInput, (HyxQelOperator* op, HyxQelStream& stream), (stream))
HYX_ASK_OPERATOR(void, WriteOutput, (HyxQelOperator* op, HyxQelStream& stream), (stream))
HYX_ASK_OPERATOR(void, WriteTopOutput, (HyxQelOperator* op, HyxQelStream& stream), (stream))
HYX_ASK_OPERATOR(HyxTopCheckJournal*, ReadTopOutput, (HyxQelOperator* op, HyxQelStream& stream), (stream), nullptr)
// clang-format on
