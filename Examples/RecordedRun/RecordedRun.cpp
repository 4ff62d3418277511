// The run of an operator is recorded into a file, with all that it needs. Then another program runs it again from
// there. Thicken.cpp shows what an operator must have for that.
#include "Thicken.h"
#include <cstdio>
#include <filesystem>
#include <unistd.h>

int main() {
  HyxGeoFactory* factory = HyxCreateQelContainer();
  if (!factory) {
    std::fprintf(stderr, "libHyxTalvexQel.so must lie beside libHyxTalvex.so.\n");
    return 1;
  }
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  HyxSurface* tube = creator.CreateCylinder(HyxMathOIJK, 10, 0, Hyx2PI, 0, 50);

  // A user does the same from outside:  HyxQelDebug=1 HyxQelReplay=2,Home=folder program
  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("HyxTalvex-records-" + std::to_string(getpid()));
  std::filesystem::create_directories(folder);
  HyxQelReplayRecord::SetRecordDirectory(folder.c_str());
  HyxQelReplayRecord::Set(HyxQelReplayRecord::SaveIfOk);
  Thicken(factory, tube, 2).Run();
  const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));
  const HyxMathTransformation larger(HyxMathO, 3);
  HyxTransfoManager scaling(larger, factory, HyxTransfoManager::FullDuplicate, newest.get());
  scaling.Add(tube);
  scaling.Run();
  HyxQelReplayRecord::Set(HyxQelReplayRecord::Inactive);
  HyxCloseQelContainer(factory);

  // The program Replay lies beside this one. It loads the library of Thicken, libThicken.so, by its name.
  const std::string replay = std::filesystem::read_symlink("/proc/self/exe").replace_filename("Replay");
  for (const auto& entry : std::filesystem::directory_iterator(folder)) {
    std::printf("\n%s, of %ju bytes, says when it is run again:\n", entry.path().filename().c_str(), entry.file_size());
    std::fflush(stdout);
    std::system(("'" + replay + "' '" + entry.path().string() + "' Thicken").c_str());
  }
  std::filesystem::remove_all(folder);
}
