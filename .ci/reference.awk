# Rewrites a header for Doxygen, which reads only comments that begin with ///. Doxyfile uses it.
#
# A comment above a declaration becomes its text, and that of the declarations behind it, up to an empty line or to the
# next comment. A comment that stands alone in a class becomes the heading of what follows. One behind a declaration
# belongs to it. Comments in the bodies of functions stay as they are.

# What is special to Doxygen is quoted, except between backticks. Examples are indented, after an empty line.
function converted(text,   parts, count, i, result) {
  if (text ~ /^ *$/) { isAfterEmpty = 1; return "" }
  if (text ~ /^  / && isAfterEmpty) return "    " text
  isAfterEmpty = 0
  count = split(text, parts, "`")
  for (i = 1; i <= count; i++) {
    if (i % 2) gsub(/[\\@<>#&%]/, "\\\\&", parts[i])
    result = result (i > 1 ? "`" : "") parts[i]
  }
  return result
}

function addComment(text) {
  sub(/^ *\/\/ ?/, "", text)
  comment[++commentLines] = text
}

function printComment(   i) {
  isAfterEmpty = 0
  for (i = 1; i <= commentLines; i++) print "/// " converted(comment[i])
}

function closeHeading() {
  if (headingDepth) print "///@}"
  headingDepth = 0
}

# A comment that stands alone is about the file, or about the next declarations of its class.
function printFreeComment(   heading) {
  if (!hasDeclarations && !depth) {
    print "/// @file"
    printComment()
  } else if (isClass[depth]) {
    closeHeading()
    heading = takeSentence()
    print "/// @name " converted(heading)
    printComment()
    print "///@{"
    headingDepth = depth
  }
}

# Takes the first sentence out of the comment. It may run over several lines.
function takeSentence(   i, sentence) {
  for (i = 1; i <= commentLines && comment[i] != ""; i++) {
    sentence = sentence (i > 1 ? " " : "") comment[i]
    comment[i] = ""
    if (match(sentence, /[.:]( |$)/)) {
      comment[i] = substr(sentence, RSTART + 2)
      return substr(sentence, 1, RSTART - 1)
    }
  }
  return sentence
}

# Follows the braces and the ends of statements in a line of code.
function follow(code,   i, c) {
  gsub(/"([^"\\]|\\.)*"|'([^'\\]|\\.)'/, "0", code)
  for (i = 1; i <= length(code); i++) {
    c = substr(code, i, 1)
    if (c == "(") parentheses++
    if (c == ")") parentheses--
    if (c == "{") {
      isScope = bodyDepth == 0 && statement ~ /(^|[ >])(class|struct|union|enum|namespace|extern) / && statement !~ /\)/
      depth++
      isEnum[depth] = isScope && statement ~ /(^| )enum /
      isClass[depth] = isScope && statement !~ /(^| )(enum|namespace|extern) /
      if (!isScope && !bodyDepth) bodyDepth = depth
      if (isScope) commentLines = 0
      statement = isScope ? "" : statement
    } else if (c == "}") {
      if (headingDepth == depth && !bodyDepth) closeHeading()
      if (bodyDepth == depth) { bodyDepth = 0; statement = "" }
      depth--
    } else if (!parentheses && (c == ";" || c == "," && isEnum[depth])) {
      if (!bodyDepth) statement = ""
    } else statement = statement c
  }
  if (statement ~ /^ *(HyxImplement[A-Za-z]*|HYX_[A-Z_]+) *\(.*\) *$/ && !parentheses) statement = ""
  if (statement ~ /^ *(public|protected|private): *$/) statement = ""
  if (statement ~ /^ *$/) statement = ""
}

/^ +HyxDeclare[A-Za-z]+\(.*\)$/ { $0 = "public:" }   # what these macros add is of no interest to a reader
/^#include "[A-Za-z]+\.inc"$/ {   # a list of operations, which Doxygen wouldn't read here
  folder = FILENAME
  sub(/[^\/]*$/, "", folder)
  gsub(/^#include "|"$/, "")
  system("awk -v hasDeclarations=1 -f .ci/reference.awk '" folder $0 "'")
  next
}
{ isDirective = /^ *#/ || continues; continues = isDirective && /\\$/ }
isDirective || bodyDepth || (statement != "" && !/^$/) {
  if (!isDirective) { code = $0; sub(/ *\/\/.*/, "", code); follow(code) }
  print
  next
}
/^ *\/\// {
  if (!isCommentOpen) commentLines = 0
  isCommentOpen = 1
  addComment($0)
  next
}
/^ *$/ {
  if (isCommentOpen) printFreeComment()
  isCommentOpen = commentLines = 0
  statement = ""
  print
  next
}
{
  isCommentOpen = 0
  if (/^ *(public|protected|private):/) { closeHeading(); commentLines = 0 }
  if (!/^ *}/) printComment()
  code = $0
  sub(/ *\/\/.*/, "", code)
  if (code !~ /^ *(class|struct) [A-Za-z0-9]+;$/) hasDeclarations = 1
  line = $0
  if (code != $0 && code ~ /[;,}A-Za-z0-9]$/ && code !~ /(class|struct) [A-Za-z0-9]+;$/) sub(/\/\//, "///<", line)
  follow(code)
  print line
}
