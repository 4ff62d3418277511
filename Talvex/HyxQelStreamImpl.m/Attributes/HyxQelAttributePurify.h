#pragma once

class HyxQelAttrId;

// What a load reports about faulty attributes to the test harness. None of it changes the load.

// Notes that an attribute class has read too little, with minus the number of bytes left, or too far, with the number
// of bytes in excess. Writes a line on the trace, and one in the log HyxQelStreamAttributePurify. Does nothing for 0,
// or for a class without name or domain.
void HyxFollowUpAttributePurify(int delta, const HyxQelAttrId*);

// The log of the attributes that a load has refused.
constexpr const char* HyxAttributeGarbageLog = "HyxQelStreamAttributeGarbage";

// Adds a line with the value to the table <log>.csv, which lies in the folder Model of the harness's output. Does
// nothing without a harness. The class may be null.
void HyxWriteAttributeLog(int value, const char* log, const HyxQelAttrId* = nullptr);
