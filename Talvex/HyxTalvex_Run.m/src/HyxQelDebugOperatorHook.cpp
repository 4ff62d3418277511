/*
 * Lets a callback object be run, recorded and dumped as a HyxQelOperator. CreateOperator wraps the
 * callback, RunOperator runs the wrapper and DeleteOperator ends it, while the wrapper hands each
 * request on to the callback. Toggle puts the hook in place or takes it away.
 */
#include "HyxQelDebugOperatorHook.h"
#include "HyxGeoBasicStreamFactory.h"
#include "HyxQelOperator.h"
#include "HyxQelReplayRecord.h"
#include "HyxQelnull.h"

// An operator that leaves all to the object that it wraps.
class HyxQelCallbackOperator : public HyxQelOperator {
public:
  // Without `owns` the callback isn't deleted here, so it has to outlive the operator.
  HyxQelCallbackOperator(HyxMathOperatorCallback* callback, bool owns) : _callback(callback), _owns(owns) {}
  ~HyxQelCallbackOperator() override {
    if (_owns) delete _callback;
  }

  const HyxString* GetOperatorId() override { return Callback().GetOperatorId(); }
  void Dump(HyxQelOutput& output) override { Callback().Dump(output); }
  void WriteInput(HyxQelStream& stream) override { Callback().WriteInput(stream); }
  void DumpOutput(HyxQelOutput& output) override { Callback().DumpOutput(output); }
  void WriteOutput(HyxQelStream& stream) override { Callback().WriteOutput(stream); }
  bool ValidateOutput(HyxQelStream& recorded, HyxQelOutput& output, int version) override {
    return Callback().ValidateOutput(recorded, output, version);
  }

protected:
  // A factory means recordable, null means not. The two versions are left as the caller set them,
  // whereas the base class sets them to -1.
  HyxExtQelReplay* IsRecordable(short&, short&) override {
    return Callback().IsRecordable() ? new HyxGeoBasicStreamFactory : nullptr;
  }
  int RunOperator() override { return Callback().Run(); }

private:
  using HyxQelOperator::DumpOutput;

  HyxMathOperatorCallback& Callback() const { return HyxRequired(_callback); }

  HyxMathOperatorCallback* const _callback;
  const bool _owns;
};

HyxQelOperator* HyxQelDebugOperatorHook::CreateOperator(HyxMathOperatorCallback* callback, int owns) {
  return new HyxQelCallbackOperator(callback, owns);
}

void HyxQelDebugOperatorHook::DeleteOperator(HyxQelOperator* op) { delete op; }

int HyxQelDebugOperatorHook::RunOperator(HyxQelOperator* op) { return op ? op->Run() : 0; }

const char* HyxQelDebugOperatorHook::GetKeepName() { return HyxQelReplayRecord::GetKeepName(); }

// Switches between no hook and this one, so two calls from null end at null. A hook already in
// place is deleted, whoever set it, and must therefore come from new.
void HyxQelDebugOperatorHook::Toggle(HyxMathOperatorHook** hook) {
  if (!*hook) {
    *hook = new HyxQelDebugOperatorHook;
    return;
  }
  delete *hook;
  *hook = nullptr;
}
