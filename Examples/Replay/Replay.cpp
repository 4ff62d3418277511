// Runs an operator again from its record, and tells whether it does what it did when it was recorded.
//
//   Replay FILE [LIBRARY ...]
//
// A record names the class of its operator, but not where that is. So the libraries of a user's own operators are named
// too: Thicken for libThicken.so, which lies beside libHyxTalvex.so or in a folder of LD_LIBRARY_PATH. The program ends
// with 0 only if all has gone as in the recorded run.
#include "HyxTalvex.h"
#include <cstdio>
#include <fstream>

namespace {

typedef HyxQelOperator Operator;

// Runs the operator, and compares what comes out of it. Each step tells on the output how it went.
bool PassesAgain(HyxExtQelReplay& replay) {
  HyxQelOutput& output = HyxQelOutput::GetOut();
  if (replay.CheckInput(output) == Operator::CheckError) return false;
  int result;
  if (replay.Run(output, result, /*errorNumber*/ nullptr, /*singleRun*/ 0) != S_OK) return false;
  // An error may be what the record expects. Then there are no outputs.
  const bool hasFailed = replay.GetQelOperator()->GetExtensible(true)->GetResErrorInfo();
  if (!hasFailed && replay.CheckOutput(output) == Operator::CheckError) return false;
  return replay.ValidateOutput(output) == S_OK;
}

// A record that was written before the run has none.
bool HasResults(const HyxExtQelReplay& replay) {
  unsigned char hasResults;
  HyxTopCheckJournal* ofTopology;
  replay.GetValidateDefinition(hasResults, ofTopology);
  return hasResults;
}

// A model begins like a record, but holds no run. What the library prints when it finds no model is of no use here.
bool IsModel(const char* path) {
  HyxQelOutput::GetOut().SetStream(nullptr);
  std::ifstream file(path, std::ios::binary);
  HyxGeoFactory* const model = HyxLoadQelContainer(file);
  if (model) HyxCloseQelContainer(model);
  return model != nullptr;
}

}

int main(int argc, char** argv) {
  if (argc < 2) {
    std::fprintf(stderr, "Usage: Replay FILE [LIBRARY ...]\n");
    return 2;
  }
  HyxQelReplayRecord::Set(HyxQelReplayRecord::Inactive);   // or the run might replace its own record

  bool isSame = false;
  const char* otherwise = "The run is not the same.";
  try {
    for (int i = 2; i < argc; ++i) HyxGetFunctionAddress(argv[i], "");   // loads the library
    HyxQelStream record(argv[1], HyxQelStreamRead);
    const HyxKept<HyxExtQelReplay> replay(HyxExtQelReplay::HyxLoadQelReplay(record));
    if (replay) {
      isSame = PassesAgain(*replay);
      if (!HasResults(*replay)) otherwise = "The record has no results to compare with.";
      replay->Close();   // until then, the replay and its factories hold each other
    } else if (IsModel(argv[1])) {
      otherwise = "This is a model, and not the record of a run.";
    } else {
      std::fprintf(stderr, "The operator can't be made. Name its library, as in: Replay FILE Thicken\n"
                           "libThicken.so must lie beside libHyxTalvex.so or in a folder of LD_LIBRARY_PATH.\n");
    }
  } catch (HyxError* error) {
    std::fprintf(stderr, "%s\n", error->GetNLSMessage().CastToCharPtr());
    HyxError::Flush(error);
  }
  std::printf("%s\n", isSame ? "The run is the same." : otherwise);
  return isSame ? 0 : 1;
}
