#pragma once
#include <vector>

class HyxGeoFactory;
class HyxMapGeoToAssoc;

// Keeps the new images of a run while they become explicit one after the other. Who hears of the first one may save the
// model, which takes off all that is implicit and not in use. So each image has one more use for that long. One that
// somebody removes meanwhile goes in the end.
class HyxHeldImages {
public:
  // The inputs are given by their positions in the map. Both must outlive this object.
  HyxHeldImages(const HyxMapGeoToAssoc&, const std::vector<int>& inputs);
  ~HyxHeldImages();
  HyxHeldImages(const HyxHeldImages&) = delete;

  // Is called when the contents of a factory are about to go: no image there is kept any longer.
  static void EndUsesIn(const HyxGeoFactory* implicitFactory);

private:
  const HyxMapGeoToAssoc& _map;
  const std::vector<int>& _inputs;
  HyxHeldImages* const _outer;   // a listener may run another manager

  static constinit thread_local HyxHeldImages* innermost;
};
