# Reads CTest's log of a run. Prints what the failed programs wrote, less their tests that passed, and then the counts.
# So a test that crashes its program is the last one shown. Fails when a test failed or none ran.

/^[0-9]+\/[0-9]+ Test: / { program = $3; shown = ""; ofTest = ""; isGoogleTest = 0; failedBefore = failed }
/^Output:$/              { isOutput = 1; getline; next }
/^<end of output>$/      { isOutput = 0; next }

isOutput && /^\[==========\]/             { isGoogleTest = 1 }
isOutput && /^(\[(=+|-+|  PASSED  )\]|Note: Google Test filter|$)/ { next }
isOutput && /\[       OK \] /             { passed++; ofTest = ""; next }
isOutput && /\[  SKIPPED \] .* ms\)$/     { skipped++; ofTest = ""; next }
isOutput && /\[  FAILED  \] .* ms\)$/     { failed++; shown = shown ofTest $0 "\n"; ofTest = ""; next }
isOutput                                  { ofTest = ofTest $0 "\n"; next }

/^Test Passed\.$/ && !isGoogleTest { passed++ }
/^Test Failed\.$/ {
  if (failed == failedBefore) failed++   # a crash, a leak, or a program without GoogleTest
  printf "==== %s failed ====\n%s%s\n", program, shown, ofTest
}

END {
  if (passed + failed + skipped == 0) print "No test has that name."
  printf "%s: %d passed, %d failed, %d skipped\n", preset, passed, failed, skipped
  exit failed > 0 || passed + skipped == 0
}
