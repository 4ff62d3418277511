#pragma once
#include "HyxechSet.h"
#include <string>

// A text file that lies beside a record in its set.
namespace HyxTextBesideRecord {

// Counts one more text under that key of the record, and answers its number, from 1.
int NextNumber(HyxechAttribute& record, const char* counter);

// Puts the text into the set, under that name.
void Add(HyxechSet&, HyxechAttribute& record, const HyxUnicodeString& name, const std::string& text);

// Answers nothing when there is no text of that name.
std::string Find(const HyxechSet&, const HyxUnicodeString& name);

}
