# Makes C++ sources of the ```cpp blocks in Markdown files: one source for each whole program, and one for all others.
/^```cpp$/ { isCode = 1; isProgram = 0; first = FNR + 1; text = ""; next }
/^```$/ && isCode {
  isCode = 0
  place = sprintf("#line %d \"%s\"\n", first, FILENAME)   # where errors are reported
  if (isProgram) printf "%s%s", place, text >(folder "/" FILENAME "." first ".cpp")
  else rest = rest "void Lines" ++count "() {\n" place text "}\n"
}
isCode {
  if (/^int main\(/) isProgram = 1
  text = text $0 "\n"
}
END { printf "#include \"guide.h\"\n%s", rest >(folder "/Lines.cpp") }
