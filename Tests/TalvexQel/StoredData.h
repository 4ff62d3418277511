// The data that a save writes for an object: its links and its values, without the head of its record.
#pragma once
#include "HyxQelStreamVersion.h"
#include "HyxTalvex.h"
#include <vector>

inline const int CurrentVersion = HyxQelStreamVersionOfNQelSaved();

std::vector<unsigned char> StoredDataOf(const HyxIQelObject&, int version = CurrentVersion);

// Lets a stream be written or read in that version.
void SetVersion(HyxQelStream&, int version);
