// The data that a save writes for an object: its links and its values, without the head of its record.
#pragma once
#include "HyxQelStreamVersion.h"
#include "HyxTalvex.h"
#include <vector>

inline const int CurrentVersion = HyxQelStreamVersionOfNQelSaved();

// Whether a save in that version can hold the object: its kind, and what defines it.
bool CanBeSaved(const HyxIQelObject&, int version = CurrentVersion);

std::vector<unsigned char> StoredDataOf(const HyxIQelObject&, int version = CurrentVersion);

// Lets a stream be written or read in that version.
void SetVersion(HyxQelStream&, int version);
