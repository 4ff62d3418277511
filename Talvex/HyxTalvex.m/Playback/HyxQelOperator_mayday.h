#pragma once

class HyxError;
class HyxQelOperator;

enum HyxPublicationMode { HyxBeforeRun = 0, HyxAfterRun = 1, HyxAfterFailedRun = 2 };

// Publishes the run of an operator to the session that a host records (HyxechSetup): its inputs before the run, and
// afterwards its results or its error. Each is a record that can be replayed, in the set of the session.
//
// A call before the run must be followed by one after it, also when nothing was published because there is no session,
// or because the operator has no factory. After a failed run, a null error says that it was no HyxError; no results are
// recorded then. What goes wrong with the records is noted in the session and told on HyxQelOutput::GetYbo.
void HyxQelOperator_mayday(int mode, HyxQelOperator*, HyxError*);
