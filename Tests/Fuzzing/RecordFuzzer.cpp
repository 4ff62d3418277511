// Feeds damaged records to a replay. libFuzzer changes the records that this program puts into the folder it is given:
//
//   apt-get install clang-16 libclang-rt-16-dev   (on Debian 13: clang-19 libclang-rt-19-dev)
//   cmake --preset fuzz && cmake --build build/fuzz --target RecordFuzzer
//   mkdir -p /tmp/records && build/fuzz/bin/RecordFuzzer -max_total_time=60 -max_len=20000 /tmp/records
#include "../../Talvex/GeometricImpl.m/OptimiserReplay/HyxOptimiseContinuityOperator.h"
#include "HyxQelSession.h"
#include "HyxQelStreamFactory.h"
#include "KeptOnPurpose.h"
#include "Talvex/Replay/RecordedOperators.h"
#include "Talvex/Replay/Records.h"
#include "TalvexMath/PipeForms.h"

HyxImplementStreamFactory(DoublerReplay)

static void Record(HyxQelOperator& op, const std::string& path) {
  HyxQelStream file(path.c_str(), HyxQelStreamWrite);
  RecordedRun(op, file);
}

static void RecordOptimiser(const std::string& path) {
  HyxFrFNurbsMultiForm curve = MeasuredCurve(8, nullptr);
  const std::unique_ptr<HyxOptimiseContinuity> optimiser(CreateGlobalMultiFormOptimiseContinuity(&curve, 0.1, 5));
  HyxOptimiseContinuityOperator op(static_cast<HyxOptimiseContinuityRoot&>(*optimiser));
  Record(op, path);
  delete optimiser->GetResultMultiForm();
}

extern "C" int LLVMFuzzerInitialize(int* count, char*** arguments) {
  static const Loader loader("HyxLoadRepeatedDoubler", RepeatedDoubler::Load);
  {
    const KeptOnPurpose toTheEnd;
    HyxQelQuerySession();
  }
  const std::string last = (*arguments)[*count - 1];
  if (*count > 1 && !last.starts_with("-")) {
    DrapedLine model;
    RepeatedDoubler repeated(3);
    Record(*model.op, last + "/geometry");
    Record(repeated, last + "/variations");
    RecordOptimiser(last + "/optimiser");
  }
  for (HyxQelOutput* output : {&HyxQelOutput::GetErr(), &HyxQelOutput::GetOut(), &HyxQelOutput::GetYbo()})
    output->SetStream(nullptr);
  return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* bytes, size_t length) {
  HyxQelStream stream(const_cast<unsigned char*>(bytes), length);
  try {
    HyxError* error = HyxErrorRaisedBy([&] { ReplayAndClose(stream); });
    HyxError::Flush(error);
  } catch (const std::bad_alloc&) {}   // any other exception is a fault
  return 0;
}
