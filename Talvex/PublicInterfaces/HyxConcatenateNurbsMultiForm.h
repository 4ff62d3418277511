#pragma once

class HyxFrFNurbsMultiForm;
class HyxTolerance;

// Joins multi-forms that lie end to start, in their order. Wherever one starts farther than `gap` from the end of the
// one before it, a new result begins. Only the first form of each is looked at, and the joints are those that the
// constructor of HyxFrFNurbsMultiForm makes of several multi-forms, with its errors. The given ones stay as they are.
//
// The caller gets an array of new multi-forms, and one with the number of multi-forms that each was joined of. It
// deletes the multi-forms, and frees both arrays with std::free. Null, or a count below 1, is fatal.
void HyxConcatenateNurbsMultiForm(double gap, HyxFrFNurbsMultiForm** multiForms, int count,
                                  HyxFrFNurbsMultiForm**& results, int*& sizes, int& resultCount, const HyxTolerance&);
