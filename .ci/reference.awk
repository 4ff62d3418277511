# Rewrites a header for Doxygen, which reads only comments that begin with ///. Doxyfile uses it.
#
# A comment above a declaration becomes its text, and that of the declarations behind it, up to an empty line or to the
# next comment. A comment that stands alone in a class becomes the heading of what follows. One behind a declaration
# belongs to it. Comments in the bodies of functions stay as they are.
#
# Some classes take their members from a table of rows (HyxBridge.h, HyxSettings.h), and these are written out. In a
# table a comment belongs to the next row, and one that begins with ---- is a heading.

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
    print "///@{\n"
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

# Answers the beginning of a text, up to the parenthesis that closes the first one.
function upToClosing(text,   i, c, open) {
  for (i = 1; i <= length(text); i++) {
    c = substr(text, i, 1)
    if (c == "(") open++
    if (c == ")" && !--open) return substr(text, 1, i)
  }
}

# Writes out what a macro makes of the rows of a table.
function printTable(rows, macro,   row) {
  closeHeading()
  if (macro == "HYX_BRIDGE_VIRTUAL")
    rows = " /* ---- For the implementation. Each does the work of the function that has its name without Do. */" rows
  gsub(/ +/, " ", rows)
  while (sub(/^ /, "", rows) && rows != "") {
    if (rows ~ /^\/\*/) {
      row = substr(rows, 1, index(rows, "*/") + 1)
      commentLines = 0
      addComment("// " substr(row, 4, length(row) - 6))
      if (sub(/^-+ /, "", comment[1])) {
        if (macro !~ /_VIRTUAL/ || !headingDepth) printFreeComment()
        commentLines = 0
      }
    } else {
      row = upToClosing(rows)
      printRow(row, macro)
      commentLines = 0
    }
    rows = substr(rows, length(row) + 1)
  }
  closeHeading()
}

# A row reads operation(Result, Name, (parameters), answer), or setting(variable, Kind, default).
function printRow(row, macro,   part, parameters, answer) {
  split(substr(row, index(row, "(") + 1), part, ", ")
  if (macro ~ /_FIELD$/) {
    printComment()
    print part[2] " " part[1] (part[3] ~ /^{/ ? "" : " = " part[3] + 0) ";"
    return
  }
  parameters = upToClosing(substr(row, index(row, ", (") + 2))
  if (macro ~ /_VIRTUAL$/) print "virtual " part[1] (macro ~ /BRIDGE/ ? " Do" : " ") part[2] parameters " = 0;"
  if (macro !~ /_FORWARDER$/ || row ~ /^byHand/) return
  if (row ~ /^neutral/) {
    answer = substr(row, index(row, parameters) + length(parameters) + 2)
    sub(/\)$/, "", answer)
    answer = part[1] == "void" ? "" : ", and answers " (answer == "" ? "0 or null" : answer)
    addComment("// Not implemented: it does nothing" answer ".")
  }
  printComment()
  print "static " part[1] " " part[2] parameters ";"
}

/^ +HyxDeclare[A-Za-z]+\(.*\)$/ { $0 = "public:" }   # what these macros add is of no interest to a reader
/^#include "[A-Za-z]+\.inc"$/ {   # a list of operations, which Doxygen wouldn't read here
  folder = FILENAME
  sub(/[^\/]*$/, "", folder)
  gsub(/^#include "|"$/, "")
  system("awk -v hasDeclarations=1 -f .ci/reference.awk '" folder $0 "'")
  next
}
/^ *\/\/ clang-format o/ { next }
{ isDirective = /^ *#/ || continues; continues = isDirective && /\\$/ }
/^#define HYX_[A-Z_]+\((operation|setting)[A-Za-z, ]*\)/ {
  table = $2
  sub(/\(.*/, "", table)
  tables[table] = ""
  isTable = 1
}
isTable {
  text = $0
  gsub(/^#define [^)]*\)| *\\$/, "", text)
  tables[table] = tables[table] " " text
  isTable = continues
}
/^  HYX_[A-Z_]+\(HYX_[A-Z_]+[,)]/ {
  split($1, parts, /[(),]/)
  rows = tables[parts[1]]
  if (match(rows, /HYX_[A-Z_]+/)) rows = tables[substr(rows, RSTART, RLENGTH)]   # one table under two names
  printTable(rows, parts[2])
  next
}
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
