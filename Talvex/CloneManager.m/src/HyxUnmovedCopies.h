#pragma once
#include "HyxCloneManager.h"

class HyxMapGeoToAssoc;

// Copies of objects as they are, on which the images of transformation managers stand. Each source has one.
class HyxUnmovedCopies final : public HyxCloneManager {
public:
  HyxUnmovedCopies(HyxGeoFactory* target, HyxSoftwareConfiguration*);

  // Answers the copy of a source, and makes it if there is none.
  HyxIQelObject* Get(HyxIQelObject* source);
  // From now on, each copy goes with the last image that stands on it. Those that serve as images of inputs stay, which
  // the given map tells.
  void LeaveToImages(const HyxMapGeoToAssoc& images);

protected:
  // Nobody has asked for these copies, so they are none that others paste, and have no record of their own.
  void JoinMultiCopyPaste(HyxIQelObject*, const HyxMathTransformation*) override {}
  HyxExtQelReplay* IsRecordable(short&, short&) override { return nullptr; }
  // Others could not be copied when they were asked for.
  bool IsWaiting(const HyxAssociation&) const override;

private:
  HyxIQelObject* Find(const HyxIQelObject* source) const;   // null when there is none, or none any more

  const HyxIQelObject* _wanted = nullptr;
};
