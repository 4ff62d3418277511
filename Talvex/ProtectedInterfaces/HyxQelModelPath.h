#pragma once
#include <string>
#include <string_view>

// The file of a model, as those keep it who read or save models by name.
class HyxQelModelPath {
public:
  // Null and an empty text stand for no file.
  explicit HyxQelModelPath(const char* path);
  // Answers the path with backslashes, and null without a file.
  const char* Get() const { return _path.empty() ? nullptr : _path.c_str(); }

  // Answers what stands behind the last dot of a path, such as "NQel". A dot at its begin doesn't count. The answer is
  // empty when the path is null or has no extension.
  static std::string_view ExtensionOf(const char* path);

private:
  std::string _path;
};
