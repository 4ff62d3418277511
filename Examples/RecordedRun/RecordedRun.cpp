// The run of an operator is recorded into a file, with all that it needs. Then another program runs it again from
// there. Thicken.cpp shows what an operator must have for that.
#include "Thicken.h"
#include <cstdio>
#include <filesystem>
#include <unistd.h>

int main() {
  HyxGeoFactory* factory = HyxCreateQelContainer();
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  HyxSurface* tube = creator.CreateCylinder(HyxMathOIJK, 10, 0, Hyx2PI, 0, 50);

  // A user does the same from outside:  HyxQelDebug=1 HyxQelReplay=2,Home=folder program
  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("HyxTalvex-records-" + std::to_string(getpid()));
  std::filesystem::create_directories(folder);
  HyxQelReplayRecord::SetRecordDirectory(folder.c_str());
  HyxQelReplayRecord::Set(HyxQelReplayRecord::SaveIfOk);
  Thicken(factory, tube, 2).Run();
  HyxQelReplayRecord::Set(HyxQelReplayRecord::Inactive);
  HyxCloseQelContainer(factory);

  // The program Replay lies beside this one. It loads the library of Thicken, libThicken.so, by its name.
  const std::string replay = std::filesystem::read_symlink("/proc/self/exe").replace_filename("Replay");
  const std::filesystem::path record = folder / "VORPA_Thicken.QelReplay";
  std::printf("The record has %ju bytes. When it is run again, it says:\n", std::filesystem::file_size(record));
  std::fflush(stdout);
  std::system(("'" + replay + "' '" + record.string() + "' Thicken").c_str());
  std::filesystem::remove_all(folder);
}
