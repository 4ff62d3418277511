// How the sanitizers work in the programs of tests, and what their reports tell. Clang's check of virtual tables is the
// first to see a call on a removed object. By itself it names only the line of the call and the object's address.
#include <cstdlib>
#include <cstring>

extern "C" {

[[gnu::weak]] void __asan_describe_address(void*);
[[gnu::weak]] void __ubsan_get_current_report_data(const char** kind, const char** message, const char** file,
                                                   unsigned* line, unsigned* column, char** address);

// By default, the leak check guesses from the address of a library's thread-local data how large that is. At some
// addresses, which change with the order of tests, the guess is wrong, and the check itself crashes at the end.
const char* __asan_default_options() { return "intercept_tls_get_addr=0"; }
const char* __ubsan_default_options() { return "print_stacktrace=1"; }

// Adds the calls that made the object and, if it is removed, those that removed it.
void __ubsan_on_report() {
  const char *kind, *message, *file;
  unsigned line, column;
  char* address;
  __ubsan_get_current_report_data(&kind, &message, &file, &line, &column, &address);
  const char* const object = std::strstr(message, "0x");
  if (object) __asan_describe_address(reinterpret_cast<void*>(std::strtoull(object, nullptr, 16)));
}
}
