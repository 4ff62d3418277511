#pragma once
#include "HyxCloneManager.h"
#include "HyxMathTransformation.h"
#include <memory>
#include <optional>
#include <vector>

class HyxCrvLimits;
class HyxCurve;
class HyxGeometry;
class HyxQelObject;
class HyxSurLimits;
class HyxSurface;
class HyxTransfoUnknown;

// Moves objects, as copies or in place, with all that they are defined on:
//
//   HyxTransfoManager manager(turn, factory, HyxTransfoManager::SingleDuplicate, configuration);
//   manager.Add(curve);
//   manager.Run();
//   HyxIQelObject* const turned = manager.ReadImage(curve);
//
// Any affine map will do: a turn, a mirror, a scaling, a shear. What looks the same afterwards, such as the plane of a
// curve that is turned in it, is shared, unless the type says else. But the circle under a wall that is turned upside
// down moves along, so that the wall keeps its outer side.
//
// `Replace` makes new images in another factory, and for a stretch or a shear. The exception is a surface that was
// stretched or bent before: that can be stretched in place. The originals go when the manager ends. One on which an
// image stands becomes implicit, and one that anything else uses by then stays. So the images become explicit as if
// somebody had asked ReadImage for them. Through the implicit interface of a factory they are implicit, and the next
// whole save removes them unless they are used. Frozen originals, such as those of a loaded model, stay beside their
// images.
//
// A run that raises leaves everything as it was. The exception is an error of a listener that hears of a new image or a
// move in place: the run does all of its work first, and then raises it. So the originals that it replaces still go
// when the manager ends. The manager may outlive its factories.
class HyxTransfoManager : public HyxCloneManager {
public:
  enum HyxTransfoManagerType {
    SingleDuplicate = 10,   // copies; what is invariant is shared
    Replace = 50,           // in place where nothing outside the set uses an object, and copies elsewhere
    FullDuplicate = 90      // copies of everything
  };

  // The configuration may be null.
  HyxTransfoManager(const HyxMathTransformation&, HyxGeoFactory* target, HyxTransfoManagerType,
                    HyxSoftwareConfiguration*);
  // A map that isn't affine bends surfaces and what lies on them. It leaves curves in space as they are.
  HyxTransfoManager(const HyxMathNonLinearTransformation&, HyxGeoFactory* target, HyxSoftwareConfiguration*);
  ~HyxTransfoManager() override;

  const HyxString* GetOperatorId() override;

  // A curve or a surface that is given as an image must be the moved input. It may have other limits, close at another
  // place, or lie turned in itself as a plane can: then a run raises if another input can't keep its limits on it.
  // After SetNoCheckInAdd nothing is checked, and it counts as one with the same parameters. An object that the set has
  // known so far only because others are defined on it becomes an input.
  void Add(HyxIQelObject* input, HyxIQelObject* image = nullptr) override;
  void SetNoCheckInAdd() { _checksImages = false; }
  bool ChecksImages() const { return _checksImages; }

  // Replaces the transformation of a manager that makes duplicates in one factory. Any other raises, and so does one
  // that shares its images with other copy-pastes. The next run does what that of a new manager with the same inputs
  // would, so that one manager makes a whole pattern. The former images of the inputs stay: they are their user's.
  // Those of what the inputs are defined on stay as long as they are used.
  //
  // An image that was given stays the image if it fits the new transformation too: a point by its place, a curve or a
  // surface as Add would check it, even after SetNoCheckInAdd. One of any other kind never does. An image that is given
  // before the next run takes its place in any case.
  void SetTransformation(const HyxMathTransformation&);

  // For the objects that are being moved (HyxGeometry::Move3D and CloneAndMove3D). These answer the image of an object
  // that they are defined on, and how its parameters lead to those of the image; null stands for equal parameters.
  void Compute(HyxGeometry*, HyxGeometry*& image);
  void ComputeUV(HyxSurface*, HyxSurface*& image, const HyxMathTransformation2D*& map);
  void ComputeW(HyxCurve*, HyxCurve*& image, const HyxMathTransformation1D*& map);
  HyxIQelObject* ComputeImage(HyxIQelObject*) override;
  // Answers 1 and the map of a curve that is in the set, or that is an image; and 0 for any other.
  int RetrieveTransfoW(HyxCurve*, const HyxMathTransformation1D*& map);

  // For an image that is defined on its unmoved source: answers a copy of that in the manager's factory, so that the
  // image doesn't change with the source. Each source has one copy. Within one factory, the answer is the source itself
  // where no duplicates are made, and also where nothing moves and SingleDuplicate only needs it as a support.
  HyxGeometry* GetUnmoved(HyxGeometry*);

  // An object that is being moved tells here how its parameters lead to those of its image.
  void SetTransfoUV(HyxSurface*, const HyxMathTransformation2D&);
  void SetTransfoW(HyxCurve*, const HyxMathTransformation1D&);
  // Answers what has been told so far of a surface in the set: null for nothing, and where parameters are equal.
  const HyxMathTransformation2D* GetTransfoUV(const HyxSurface*) const;
  // An input whose image can't keep its limits tells so here. If an image that was given for something below it is to
  // blame, this raises, with the message of that name. Nothing happens after SetNoCheckInAdd, and for an object that
  // the set knows only because others are defined on it.
  void RefuseImageUnder(const HyxGeometry*, const char* message) const;
  // Widen the part of a curve or a surface that the set uses.
  void AddToBoxUV(HyxSurface*, const HyxSurLimits&);
  void AddToBoxW(HyxCurve*, const HyxCrvLimits&);

  // A change in place that is ready. It must not raise. The manager applies it when the whole run has succeeded.
  class ReadyMove {
  public:
    virtual ~ReadyMove() = default;
    virtual void Apply() = 0;
    virtual HyxQelObject& GetObject() const = 0;   // its listeners hear of it once all is moved
  };
  void MoveWhenDone(std::unique_ptr<ReadyMove>);

  // The one of the two transformations that the manager doesn't have is null.
  void GetMathTransformation(const HyxMathTransformation*&) const;
  void GetMathNonLinearTransformation(const HyxMathNonLinearTransformation*&) const;
  void GetMathTransformationInverse(const HyxMathTransformation*&) const;   // null when there is none
  // 1 when the transformation keeps the orientation of space, -1 when it mirrors, 0 when it flattens.
  void GetOrientationChange(int& orientation) const { orientation = _orientation; }
  bool IsIdentity() const { return _isIdentity; }
  bool IsSimilitude(double* ratio = nullptr) const;                       // the ratio is positive
  bool IsInvariant(HyxGeometry*) const;                                   // whether the image is the unchanged input
  void SetCheckInvariance(unsigned char on) { _checksInvariance = on; }   // 0: nothing is taken for invariant

  void Dump(HyxQelOutput&) override;
  void WriteInput(HyxQelStream&) override;
  // Compares each image with the moved input, and tells the result of each. Only copies of curves and surfaces under a
  // transformation that keeps angles are compared. Nothing is read from the stream.
  bool ValidateOutput(HyxQelStream&, HyxQelOutput&, int) override;

protected:
  // A transformation that isn't affine is not recorded.
  HyxExtQelReplay* IsRecordable(short& version, short& subVersion) override;
  int RunOperator() override;
  virtual void CreateTransformation();   // makes the strategy, once the first input is known
  // Is called when all images are made and nothing has been moved yet. An override raises to refuse them.
  virtual void BeforeMoves() {}

  // Makes the association of an object that is not in the map yet. An input that is no geometry raises.
  std::unique_ptr<HyxAssociation> Associate(HyxIQelObject* input, bool isLinked) const;
  void SetStrategy(std::unique_ptr<HyxTransfoUnknown>);

private:
  friend HyxTransfoUnknown;

  void Analyse(const HyxMathTransformation&);
  bool CanChangeTransformation() const;
  void TakeGivenImage(HyxAssociation&, HyxIQelObject& image) const;
  bool IsMovedInput(HyxAssociation&, const HyxIQelObject& image) const;
  void RenewOutdated();
  void Renew(HyxAssociation&);
  void RemoveFormerImages();
  void ApplyReadyMoves();
  bool BecomesExplicit(const HyxAssociation&) const;
  std::vector<HyxKept<HyxQelObject>> KeepReplacements(const std::vector<int>& inputs) const;
  HyxTransfoManagerType GetEffectiveType() const;
  HyxIQelObject* GetRecordedImage(const HyxAssociation&) const;
  int ValidateImage(const HyxAssociation&, class HyxMovedImageCheck&, HyxQelOutput&) const;
  void NoteImageOfCurve(HyxAssociation&);
  void ForgetUnmovedCopies();   // they go with the last images on them, and the next images get others
  void ForgetMap() override;
  void RemoveWhatNobodyNeeds();

  std::unique_ptr<HyxMathNonLinearTransformation> _nonLinear;
  std::optional<HyxMathTransformation> _transformation;
  mutable std::optional<HyxMathTransformation> _inverse;   // made when it is first asked for
  double _ratio = 1;
  int _orientation = 1;
  bool _isIdentity = false, _isSimilitude = false;
  bool _checksImages = true, _checksInvariance = true;
  HyxTransfoManagerType _kind;
  std::unique_ptr<HyxTransfoUnknown> _strategy;
  std::vector<std::unique_ptr<ReadyMove>> _readyMoves;
  std::unique_ptr<HyxMapGeoToAssoc> _imagesOfCurves;   // made when RetrieveTransfoW first needs it
  std::vector<HyxKept<HyxIQelObject>> _formerImages;   // of another transformation; they go after the next run
};

// For other libraries. HyxTransfoManagerFixed answers whether the manager's configuration has the level
// HyxQelVersionLevel_Transfo_OffsetSurface, or, for a `behaviour` of 1 or more, Transfo_IsoSimilitudeFixed. The setting
// QelSimilitudeIsoUnitON stands for both levels. HyxIsoSimilitudeFixed answers whether it has the second one, and the
// transformation changes lengths but no angles.
bool HyxTransfoManagerFixed(const HyxCloneManager*, int behaviour);
bool HyxIsoSimilitudeFixed(const HyxTransfoManager*);
