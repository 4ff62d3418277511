#pragma once
#include "HyxIQelObject.h"
#include "HyxKept.h"
#include "HyxMathTransformation.h"
#include "HyxQelClassPool.h"
#include "HyxQelHashTable.h"
#include <memory>
#include <optional>

class HyxCrvLimits;
class HyxCrvParam;
class HyxSurLimits;
class HyxSurParam;

// What a clone or transformation manager knows of one object that it works on, its input. It keeps the input and the
// image alive.
//
// The operations on parameters are those of the two derived classes. Here they raise
// HyxTalvexInternalError::InvalidMethodCall.
class HyxAssociation {
public:
  HyxDeclareClassPool(HyxAssociation, 800, hyxqelPoolTEMP)

  enum HyxInputType : unsigned {
    Explicit = 0,   // its user gave it to the manager
    Linked = 1      // an object of the set is defined on it
  };

  // The answers to a question about the input.
  enum Answer : short { No = 0, Yes = 1, Unknown = 2 };

  // What Reset forgets, as bits.
  enum HyxResetType : unsigned {
    ResetGivenImage = 1,   // an image that came with the input too; any other is always forgotten
    ResetAnswers = 2,      // also the parameter transformation
    ResetCounts = 4,
    ResetBox = 8
  };

  // The image may be null. `count` is that of GetCount.
  HyxAssociation(HyxIQelObject* input, HyxIQelObject* image, HyxInputType, unsigned count, short invariance = Unknown,
                 short invarianceOfLinks = Unknown);
  virtual ~HyxAssociation();
  HyxAssociation(const HyxAssociation&) = delete;
  HyxAssociation& operator=(const HyxAssociation&) = delete;

  // How the parameters of the input lead to those of its image. Null stands for equal parameters.
  virtual void GetTransfoUV(const HyxMathTransformation2D*&) const;
  virtual void GetTransfoW(const HyxMathTransformation1D*&) const;
  virtual void SetTransfoUV(const HyxMathTransformation2D&);
  virtual void SetTransfoW(const HyxMathTransformation1D&);

  // The part of the input that the set uses, which grows with each addition. It is null before the first one.
  virtual void GetBoxUV(const HyxSurLimits*&) const;
  virtual void GetBoxW(const HyxCrvLimits*&) const;
  virtual void AddToBoxUV(const HyxSurParam&);
  virtual void AddToBoxUV(const HyxSurLimits&);
  virtual void AddToBoxW(const HyxCrvParam&);
  virtual void AddToBoxW(const HyxCrvLimits&);

  virtual void Reset(unsigned what);   // a sum of HyxResetType values

  HyxIQelObject* GetIn() const { return _input.get(); }
  // The image: a copy, the input itself when that serves as its own image, or null when there is none yet.
  HyxIQelObject* GetOut() const { return _image.get(); }
  void SetOut(HyxIQelObject*);
  void GiveImage(HyxIQelObject*);                       // one from the user: another object, the input itself, or null
  bool IsImageGiven() const { return _isImageGiven; }   // whether it came with the input
  // Whether the manager has another transformation by now than that for which all this was found.
  bool IsOutdated() const { return _isOutdated; }
  void SetOutdated(bool isOutdated) { _isOutdated = isOutdated; }

  HyxInputType GetInputType() const { return _inputType; }
  void SetInputType(HyxInputType);

  // Whether the image becomes explicit when its user asks for it: that of an explicit input does, even if the input has
  // gone since, and any other if nothing is defined on it. An image that is only there for others never does.
  bool IsImageWanted() const;
  // Whether the image is a new object that was made for others only.
  bool IsImageForOthers() const;
  // Whether the image has the parameters of the input.
  bool HasEqualParameters() const;

  // How many references to the input come from objects of the set, and how many there were in all when it came in.
  unsigned GetCount() const { return _count; }
  void IncreaseCount() { ++_count; }
  void DecreaseCount() {
    if (_count > 0) --_count;
  }
  unsigned GetUseCount() const { return _useCount; }
  void NoteUseOutside() { ++_useCount; }   // by something that takes no reference

  // Whether the input can be its own image, and whether all that it is defined on can. Only Yes and No can be set.
  short GetInvariance() const { return _invariance; }
  void SetInvariance(short answer) { SetYesOrNo(_invariance, answer); }
  short GetInvarianceOfLinks() const { return _invarianceOfLinks; }
  void SetInvarianceOfLinks(short answer) { SetYesOrNo(_invarianceOfLinks, answer); }
  void AssignInvarianceOfLinks(short answer) { _invarianceOfLinks = answer; }   // Unknown can be assigned too
  // Whether the image is a modified object: 0 when it is the unchanged input.
  short GetModification() const { return _modification; }
  void SetModification(short answer) { SetYesOrNo(_modification, answer); }

  // While several copy-pastes share their images (HyxQelMultiCopyPasteTransaction), each image has one more use, so
  // that none is removed in between.
  void SetUnderMultiCopy(unsigned char on);
  // Takes back the wish that the image be removed with its last use. One that has been saved keeps it, or it would stay
  // for good.
  virtual void AddReferenceForMultiCopy();
  // Gives that use back, and answers how many the image has left; 0 without an image.
  virtual unsigned ReleaseForMultiCopy();

protected:
  [[noreturn, gnu::cold]] static void Refuse(const char* method);

private:
  friend class HyxLinkGraph;
  static constexpr int NoNumber = -1;

  static void SetYesOrNo(short& answer, short given) {
    if (given == No || given == Yes) answer = given;
  }
  void LetGoOfImage();
  void NoteIfExplicit();

  HyxKept<HyxIQelObject> _input, _image;
  HyxInputType _inputType;
  bool _hasBeenExplicit = false;   // the input, which can't tell any more once it is removed
  unsigned _useCount, _count;
  short _invariance, _invarianceOfLinks, _modification = Yes;
  bool _isImageGiven, _isOutdated = false;
  bool _isUnderMultiCopy = false, _hasMultiCopyUse = false;
  int _number = NoNumber;   // while a graph is built
};

// For a curve.
class HyxAssociation1D : public HyxAssociation {
public:
  HyxDeclareClassPool(HyxAssociation1D, 500, hyxqelPoolTEMP)

  HyxAssociation1D(HyxIQelObject* input, HyxIQelObject* image, const HyxMathTransformation1D*, HyxInputType,
                   unsigned count);
  ~HyxAssociation1D() override;

  void GetTransfoW(const HyxMathTransformation1D*&) const override;
  void SetTransfoW(const HyxMathTransformation1D&) override;
  void GetBoxW(const HyxCrvLimits*&) const override;
  void AddToBoxW(const HyxCrvParam&) override;
  void AddToBoxW(const HyxCrvLimits&) override;
  void Reset(unsigned what) override;

private:
  std::optional<HyxMathTransformation1D> _transformation;
  std::unique_ptr<HyxCrvLimits> _box;
};

// For a surface.
class HyxAssociation2D : public HyxAssociation {
public:
  HyxDeclareClassPool(HyxAssociation2D, 100, hyxqelPoolTEMP)

  HyxAssociation2D(HyxIQelObject* input, HyxIQelObject* image, const HyxMathTransformation2D*, HyxInputType,
                   unsigned count);
  ~HyxAssociation2D() override;

  void GetTransfoUV(const HyxMathTransformation2D*&) const override;
  void SetTransfoUV(const HyxMathTransformation2D&) override;
  void GetBoxUV(const HyxSurLimits*&) const override;
  void AddToBoxUV(const HyxSurParam&) override;
  void AddToBoxUV(const HyxSurLimits&) override;
  void Reset(unsigned what) override;

private:
  std::optional<HyxMathTransformation2D> _transformation;
  std::unique_ptr<HyxSurLimits> _box;
};

// The associations of a manager, found by their inputs and in the order in which these came in. It doesn't own them.
class HyxMapGeoToAssoc : public HyxQelHashTableWithAssoc {
public:
  HyxDeclareClassPool(HyxMapGeoToAssoc, 10, hyxqelPoolTEMP)

  explicit HyxMapGeoToAssoc(int estimatedSize) : HyxQelHashTableWithAssoc(estimatedSize) {}

  int Insert(HyxIQelObject* input, HyxAssociation* association) {
    return HyxQelHashTableWithAssoc::Insert(input, association);
  }
  HyxAssociation* Locate(const HyxIQelObject* input) const {   // null when absent
    return static_cast<HyxAssociation*>(LocateAssoc(const_cast<HyxIQelObject*>(input)));
  }
  // These count from 0, and answer null outside.
  HyxIQelObject* GetGeo(int i) const { return static_cast<HyxIQelObject*>(Get(i)); }
  HyxAssociation* GetAssoc(int i) const { return static_cast<HyxAssociation*>(HyxQelHashTableWithAssoc::GetAssoc(i)); }
};
