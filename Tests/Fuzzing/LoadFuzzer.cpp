// Feeds damaged files to a load. libFuzzer changes the saved model that this program puts into the folder it is given:
//
//   apt-get install clang-16 libclang-rt-16-dev   (on Debian 13: clang-19 libclang-rt-19-dev)
//   cmake --preset fuzz && cmake --build build/fuzz --target LoadFuzzer
//   mkdir -p /tmp/models && build/fuzz/bin/LoadFuzzer -max_total_time=60 -max_len=100000 /tmp/models
#include "HyxQelOutput.h"
#include "TalvexQel/WholeModel.h"
#include <fstream>

// The last version without a checksum, which would refuse every change.
static constexpr int withoutChecksum = 1694;

extern "C" int LLVMFuzzerInitialize(int* count, char*** arguments) {
  const std::string last = (*arguments)[*count - 1];
  if (*count > 1 && !last.starts_with("-")) {
    Model model;
    MakeEveryKind(model.factory, withoutChecksum);
    const Bytes bytes = Save(model, withoutChecksum);
    std::ofstream file(last + "/every-kind", std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
  }
  HyxQelOutput::GetErr().SetStream(nullptr);
  return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* bytes, size_t length) {
  LoadAndUse({bytes, bytes + length});
  return 0;
}
