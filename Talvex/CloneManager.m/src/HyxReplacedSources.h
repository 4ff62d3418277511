#pragma once
#include <vector>

class HyxIQelObject;
class HyxMapGeoToAssoc;

// Answers what `Replace` removes in the end: the sources that have new images, and that nothing else uses by now. Uses
// by each other don't count, nor those by the images. So when a wall and its line are stretched, both go, although the
// new wall stands on the former one, and that on its line. Images that a later run has replaced are sources, too,
// unless they were given. Users come before what they stand on.
std::vector<HyxIQelObject*> HyxFindReplacedSources(const HyxMapGeoToAssoc&);
