# Reads CTest's log of a run. Prints what the failed programs wrote, less their tests that passed, and then the counts.
# Fails when a test failed or none ran.

# The lines with which CTest frames the output of each program.
/^[0-9]+\/[0-9]+ Test: / {
  program = $3
  shown = sinceLastTest = running = ""
  isGoogleTest = hasTestsLeft = 0
  failedBefore = failed
}
/^Output:$/         { isOutput = 1; getline; next }
/^<end of output>$/ { isOutput = 0; next }

# The output itself. What another thread or process writes can split the line that ends a test. So GoogleTest's own
# counts are taken, which follow the last test, and the next test ends one whose last line wasn't found.
isOutput {
  if (/^\[==========\] Running /) isGoogleTest = hasTestsLeft = 1
  if (/^\[==========\] .* ran\. /) hasTestsLeft = 0
  if (/^\[  PASSED  \] [0-9]+ test/) passed += $4
  if (/^\[  SKIPPED \] [0-9]+ test/) skipped += $4
  if (/^\[  FAILED  \] [0-9]+ test/) failed += $4
  if (/^(\[(=+|-+|  PASSED  )\]|Note: (Google Test filter|This is test shard)|$)/) next

  isStart = /\[ RUN      \] /
  if (isStart && running != "") {
    shown = shown sinceLastTest
    sinceLastTest = ""
  }
  if (isStart) running = $NF
  sinceLastTest = sinceLastTest $0 "\n"
  if (!/\[ +(OK|SKIPPED|FAILED) +\] .* ms\)$/) next
  if (/\[  FAILED  \]/) shown = shown sinceLastTest
  sinceLastTest = running = ""
  next
}

# CTest's verdict. A program may also fail without a failed test: by a crash, or by a leak at its end. One that ends
# before its last test has failed, even if it says by exit(0) that all is well.
/^Test (Passed\.|Pass Reason:)$/ && !isGoogleTest { passed++ }
/^Test (Failed\.|Fail Reason:)$/ || (/^Test Passed\.$/ && hasTestsLeft) {
  printf "==== %s failed ====\n%s%s", program, shown, sinceLastTest
  if (hasTestsLeft)
    printf "The program ended %s, and ran no further test.\n", running != "" ? "in " running : "between two tests"
  if (hasTestsLeft || failed == failedBefore) failed++
}

END {
  if (passed + failed + skipped == 0) print "No test has that name."
  printf "%s: %d passed, %d failed, %d skipped\n", preset, passed, failed, skipped
  exit failed > 0 || passed + skipped == 0
}
