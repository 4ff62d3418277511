/*
 * Ties one input object to its image for a cloning run and remembers how that image came about:
 * given by the caller, made as a copy, or shared. Both objects are held through kept handles.
 * Under a multi copy the association also holds one counted use on its image, which it must give
 * back when the image changes or goes. The 1D and 2D classes add a parameter transformation and a
 * parameter box for curves and surfaces; the base class answers requests for these by raising an
 * error.
 */
#include "HyxAssociation.h"
#include "HyxCrvLimits.h"
#include "HyxQelAttrReframeDesignLimits.h"
#include "HyxQelObject.h"
#include "HyxQelnull.h"
#include "HyxSurLimits.h"
#include "HyxTalvexError.h"
#include "HyxTolerance.h"
#include <algorithm>

namespace {

bool IsIdentity(const HyxMathTransformation1D& map) {
  return std::abs(map.a - 1) <= HyxTolerance::UnitEpsilon() && std::abs(map.b) <= HyxTolerance::UnitEpsilon();
}
// Compares coefficient by coefficient with a default-constructed transformation, so it relies on
// that default being the identity.
bool IsIdentity(const HyxMathTransformation2D& map) {
  const HyxMathTransformation2D identity;
  return std::ranges::equal(map.c, identity.c,
                            [](double a, double b) { return std::abs(a - b) <= HyxTolerance::UnitEpsilon(); });
}

// The box is created by the first part it receives, so a null box means that nothing has been
// added yet, and there is no need for an empty box as a starting value.
template <class Box> void Widen(std::unique_ptr<Box>& box, const Box& part) {
  if (box) box->AddInside(part);
  else box = std::make_unique<Box>(part);
}

// A single position becomes a box whose two ends coincide, built with verification off, and then
// takes the same path as a real box.
template <class Box, class Position> void Widen(std::unique_ptr<Box>& box, const Position& position) {
  Widen(box, Box(position, position, HyxVerificationOff));
}

}

// The input's internal use count is recorded as it stands now, or as 0 without an input. A null
// image is not counted as a given one.
HyxAssociation::HyxAssociation(HyxIQelObject* input, HyxIQelObject* image, HyxInputType type, unsigned count,
                               short invariance, short invarianceOfLinks)
    : _input(HyxKeep(input)), _image(HyxKeep(image)), _inputType(type),
      _useCount(input ? input->GetUseCount(HyxQelInternalReferences) : 0), _count(count), _invariance(invariance),
      _invarianceOfLinks(invarianceOfLinks), _isImageGiven(image) {
  NoteIfExplicit();
}

// A destructor must not raise, so errors from giving back the image are swallowed.
HyxAssociation::~HyxAssociation() {
  _input.reset();
  if (_image) HyxIgnoringErrors([&] { LetGoOfImage(); });
}

// These base versions raise. A curve or surface association must be of the 1D or 2D class before
// its transformation or box is asked for.
void HyxAssociation::GetTransfoUV(const HyxMathTransformation2D*&) const { Refuse("HyxAssociation::GetTransfoUV"); }
void HyxAssociation::GetTransfoW(const HyxMathTransformation1D*&) const { Refuse("HyxAssociation::GetTransfoW"); }
void HyxAssociation::SetTransfoUV(const HyxMathTransformation2D&) { Refuse("HyxAssociation::SetTransfoUV"); }
void HyxAssociation::SetTransfoW(const HyxMathTransformation1D&) { Refuse("HyxAssociation::SetTransfoW"); }
void HyxAssociation::GetBoxUV(const HyxSurLimits*&) const { Refuse("HyxAssociation::GetBoxUV"); }
void HyxAssociation::GetBoxW(const HyxCrvLimits*&) const { Refuse("HyxAssociation::GetBoxW"); }
void HyxAssociation::AddToBoxUV(const HyxSurParam&) { Refuse("HyxAssociation::AddToBoxUV"); }
void HyxAssociation::AddToBoxUV(const HyxSurLimits&) { Refuse("HyxAssociation::AddToBoxUV"); }
void HyxAssociation::AddToBoxW(const HyxCrvParam&) { Refuse("HyxAssociation::AddToBoxW"); }
void HyxAssociation::AddToBoxW(const HyxCrvLimits&) { Refuse("HyxAssociation::AddToBoxW"); }

void HyxAssociation::Refuse(const char* method) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::InvalidMethodCall, method);
}

// The bits in what can be combined. An image that was not given is dropped whatever the bits are,
// even for 0; a given one goes with ResetGivenImage alone. ResetCounts needs an input, because the
// use count is read from it again.
void HyxAssociation::Reset(unsigned what) {
  if (_image && ((what & ResetGivenImage) || !_isImageGiven)) {
    _image.reset();
    _isImageGiven = false;
  }
  if (what & ResetCounts) {
    if (!_input) HyxQelnull();
    _count = 0;
    _useCount = _input->GetUseCount(HyxQelInternalReferences);
  }
  if (what & ResetAnswers) {
    _invariance = _invarianceOfLinks = Unknown;
    _modification = Yes;
  }
}

// Setting the same image again returns early, leaving its reframe link and its counted use
// untouched.
void HyxAssociation::SetOut(HyxIQelObject* image) {
  if (image == _image.get()) return;
  const HyxKept<HyxIQelObject> next = HyxKeep(image);   // the former image may hold the new one
  if (_image) LetGoOfImage();
  _image = HyxKeep(image);
  NoteIfExplicit();
  // Letting go of the former image cleared the counted use, so the new image has to receive its
  // own.
  if (_isUnderMultiCopy) SetUnderMultiCopy(1);
}

// Modification becomes No when the input is given as its own image, and Yes for another image or
// for null. The flag is set after SetOut, which does not touch it.
void HyxAssociation::GiveImage(HyxIQelObject* image) {
  SetOut(image);
  _isImageGiven = image;
  _modification = image && image == _input.get() ? No : Yes;
}

// The flag is sticky: once the input was seen explicit at construction, on a new image or on a new
// input type, it stays set even if the input stops being explicit.
void HyxAssociation::NoteIfExplicit() { _hasBeenExplicit |= _input && _input->IsExplicit(); }

void HyxAssociation::SetInputType(HyxInputType type) {
  _inputType = type;
  NoteIfExplicit();
}

// Own use must be discounted. With the multi copy use held, a count of 1 means that nobody else
// uses the image, so it is wanted; a count of 2 means that something else stands on it, and it is
// wanted just if the input is or was explicit. Unless the type is Linked, an input and an image
// must be present.
bool HyxAssociation::IsImageWanted() const {
  if (_inputType == Linked) return false;
  const unsigned ownUses = _hasMultiCopyUse;
  return _hasBeenExplicit || _input->IsExplicit() || _image->GetUseCount(HyxQelInternalReferences) == ownUses;
}

bool HyxAssociation::IsImageForOthers() const { return _inputType == Linked && _image && _image != _input; }

// A transformation that was never set counts as equal parameters. A curve or surface held in the
// base class raises here, since the base getters refuse.
bool HyxAssociation::HasEqualParameters() const {
  const HyxMathTransformation1D* onCurve = nullptr;
  const HyxMathTransformation2D* onSurface = nullptr;
  if (_input->IsATypeOf(HyxCurveType)) GetTransfoW(onCurve);
  if (_input->IsATypeOf(HyxSurfaceType)) GetTransfoUV(onSurface);
  return (!onCurve || IsIdentity(*onCurve)) && (!onSurface || IsIdentity(*onSurface));
}

// Callers check that there is an image. The local handle holds it until the link is deleted and
// the counted use is given back; the exchange makes sure that this use is given back once.
void HyxAssociation::LetGoOfImage() {
  const HyxKept<HyxIQelObject> former = std::move(_image);
  HyxQelAttrReframeDesignLimits::DeleteReframeLink(former.get());
  if (!std::exchange(_hasMultiCopyUse, false)) return;
  unsigned count;
  HyxQelSpecialAccess::DecUseCount(former.get(), count, /*removeIfUnused=*/0, nullptr);
}

// Takes at most one use per image. Switching off does not return a use already taken;
// ReleaseForMultiCopy or a change of image does that.
void HyxAssociation::SetUnderMultiCopy(unsigned char on) {
  _isUnderMultiCopy = on;
  if (!on || !_image || _hasMultiCopyUse) return;
  unsigned count;
  HyxQelSpecialAccess::IncUseCount(_image.get(), count);
  _hasMultiCopyUse = true;
}

void HyxAssociation::AddReferenceForMultiCopy() {
  HyxQelObject* const object = _image ? _image->IsQelKb() : nullptr;
  if (object && !object->HasBeenPersistent()) object->SetRemovable(0);
}

// Returns the use count left after giving back the use, without removing the image. The result is
// also 0 when there was no use to give back.
unsigned HyxAssociation::ReleaseForMultiCopy() {
  if (!_image || !std::exchange(_hasMultiCopyUse, false)) return 0;
  unsigned count;
  HyxQelSpecialAccess::DecUseCount(_image.get(), count, /*removeIfUnused=*/0, nullptr);
  return count;
}

HyxAssociation1D::HyxAssociation1D(HyxIQelObject* input, HyxIQelObject* image,
                                   const HyxMathTransformation1D* transformation, HyxInputType type, unsigned count)
    : HyxAssociation(input, image, type, count) {
  if (transformation) _transformation = *transformation;
}
HyxAssociation1D::~HyxAssociation1D() = default;

// The pointer leads into this association and is null when no transformation is set. It must not
// be kept past a Reset with ResetAnswers.
void HyxAssociation1D::GetTransfoW(const HyxMathTransformation1D*& transformation) const {
  transformation = _transformation ? &*_transformation : nullptr;
}
void HyxAssociation1D::SetTransfoW(const HyxMathTransformation1D& transformation) { _transformation = transformation; }
void HyxAssociation1D::GetBoxW(const HyxCrvLimits*& box) const { box = _box.get(); }

void HyxAssociation1D::AddToBoxW(const HyxCrvParam& position) { Widen(_box, position); }
void HyxAssociation1D::AddToBoxW(const HyxCrvLimits& part) { Widen(_box, part); }

// The transformation goes with the other answers, while the box has its own bit, so either can be
// cleared without the other.
void HyxAssociation1D::Reset(unsigned what) {
  HyxAssociation::Reset(what);
  if (what & ResetAnswers) _transformation.reset();
  if (what & ResetBox) _box.reset();
}

HyxAssociation2D::HyxAssociation2D(HyxIQelObject* input, HyxIQelObject* image,
                                   const HyxMathTransformation2D* transformation, HyxInputType type, unsigned count)
    : HyxAssociation(input, image, type, count) {
  if (transformation) _transformation = *transformation;
}
HyxAssociation2D::~HyxAssociation2D() = default;

// As in the 1D class, the caller gets a pointer into this association, or null when none was set.
void HyxAssociation2D::GetTransfoUV(const HyxMathTransformation2D*& transformation) const {
  transformation = _transformation ? &*_transformation : nullptr;
}
void HyxAssociation2D::SetTransfoUV(const HyxMathTransformation2D& transformation) { _transformation = transformation; }
void HyxAssociation2D::GetBoxUV(const HyxSurLimits*& box) const { box = _box.get(); }

void HyxAssociation2D::AddToBoxUV(const HyxSurParam& position) { Widen(_box, position); }
void HyxAssociation2D::AddToBoxUV(const HyxSurLimits& part) { Widen(_box, part); }

// The base part runs first and may raise for ResetCounts without an input; transformation and box
// are then left as they were.
void HyxAssociation2D::Reset(unsigned what) {
  HyxAssociation::Reset(what);
  if (what & ResetAnswers) _transformation.reset();
  if (what & ResetBox) _box.reset();
}
