#pragma once
#include "HyxArcs.h"
#include "HyxEvaluations.h"
#include "HyxGeometryQel.h"
#include "HyxPCurve.h"
#include "HyxQelOutput.h"
#include "HyxStreamedType.h"
#include <functional>
#include <span>
#include <utility>
#include <vector>

// First line of the body of a kind: who it is. The kind has a constructor from the container alone, which makes an
// empty one.
#define HyxDeclareKind(Class, Base, typeCode, streamType)                                                              \
  HyxDeclareClass(Class, Base)                                                                                         \
  static constexpr short StreamType = streamType;                                                                      \
  HyxQelObject* NewSameType(HyxQelContainer* container) const override { return new Class(container); }                \
  short GetType() const override { return StreamType; }                                                                \
  unsigned GetVolatileType() const override { return typeCode; }                                                       \
  size_t GetStaticMemoryBytes() const override { return sizeof(Class); }

class HyxMovement;
class HyxStoredValues;

// What all kinds of geometry in this library share. A kind supplies its type codes (HyxDeclareKind), its links, its
// values for a stream and for a dump. Its constructor checks the definition, builds the interface
// (EmbedInterface), and only then takes its supports. A change begins an Edit and checks the values, so that a refused
// one leaves the object as it was. It ends with End of the Edit.
class HyxConcreteQel : public HyxGeometryQel {
  HyxDeclareClass(HyxConcreteQel, HyxGeometryQel)

  // IsModified and IsTrimmed spread a change. First this object and all that is defined on it follow the change,
  // supports before what stands on them. Only then do listeners hear of each object, once, and of this one last. So no
  // listener finds an object that is out of date, nor can it keep the change from one.
  void IsModified() final { Spread(Change::Redefined); }
  void IsTrimmed(unsigned char mustBeSaved) final { Spread(mustBeSaved ? Change::Trimmed : Change::SupportTrimmed); }

  // What one evaluation of this geometry takes, with all the geometry that it calls.
  const HyxEvaluations& GetEvaluations() const { return _evaluations; }
  // The same when the normals are needed too, as they are for an offset of this geometry.
  virtual HyxEvaluations GetEvaluationsWithNormals() const { return _evaluations.WithNormals(); }

  // The ends of limits, as bits. Those of a curve are ends of u.
  enum End : unsigned { LowU = 1, HighU = 2, LowV = 4, HighV = 8 };

  int IsATypeOf(unsigned type) const override;

  // Comparing two geometries: HyxConcreteQel_Compare.cpp
  //
  // Two of one kind are the same when their supports are, and when the definitions of the two give points that lie
  // within the tolerance at equal parameters. Then limits decide whether one is a part of the other. A kind overrides
  // HasDefinitionOf where its base doesn't see all of its definition, or sees it slowly.
  bool CompareGeometry(const HyxGeometry* other, HyxCompareContext&, HyxCompareResult&) const final;
  // A change of a support counts too when this object doesn't subscribe to it.
  unsigned GetChangeCount() const final;

  void GetLinksQel(HyxListPtrHyxIQelObject&, HyxQelLinkType, HyxRawCollint* flags, HyxListValHyxString* names) override;
  void Clear() override;
  void NextSubscriber(HyxGeometryQel* next) override { _nextSubscriber = next; }
  HyxGeometryQel* NextSubscriber() const override { return _nextSubscriber; }
  void PreviousSubscriber(HyxGeometryQel* previous) override { _previousSubscriber = previous; }
  HyxGeometryQel* PreviousSubscriber() const override { return _previousSubscriber; }

  // Locks are counted. One unlock too many raises.
  void LockEquation(void*) override { ++_lockCount; }
  void UnLockEquation(void*) override;
  unsigned char IsLocked(int* count) override;

  // Answers 1, unless a kind holds a definition, a mapping or a function that couldn't be read again.
  unsigned char _IsStreamable(int version, unsigned char& mustStream) const override;
  void Stream(HyxQelStream&) override;   // its links, then its values and its limits
  // The supports have been read already. Damaged data raises, mostly HyxTalvexInternalError::CorruptedContainer. The
  // object should then be removed.
  void UnStream(HyxQelStream&, HyxListPtrHyxIQelObject& supports) override;
  // Shows the links by their tags and the values in full precision, since factories are compared by their dumps.
  void Dump(HyxQelOutput&) override;

  // Checks the definition, unless this run of the checkup has done so already.
  void CheckUp(HyxVd_CHECKUP*) final;

  // Copies and moves: HyxConcreteQel_Copy.cpp
  //
  // A copy is an implicit object of the same kind and values, on the images of the supports. An object that can't
  // follow a movement gets an image that stands over it. Move3D changes nothing yet: the manager applies it when its
  // whole run has succeeded.
  HyxIQelObject* Clone(HyxCloneManager&) const final;
  HyxGeometry* CloneAndMove3D(HyxTransfoManager&) override;
  void Move3D(HyxTransfoManager&) final;
  bool LeavesSupports(HyxTransfoManager&) const final;
  unsigned char IsDeepConfused(HyxTransfoManager&, const HyxGeometry* other) const final;

  // Fits what only the model ends, such as an unlimited line, to its present infinite value. Limits that were maximal
  // stay so, here and in all that is defined on this object. There is nothing left to tell, so the answer is null.
  HyxQelAttrReframeDesignLimits* ReframeDesignLimits(const double& formerInfinite, const HyxCloneManager*) override;

protected:
  enum class Change {
    Redefined,        // itself, or a geometry that it is defined on
    TurnedOver,       // its own orientation, for which it has nothing to follow; others are redefined by it
    Trimmed,          // its own limits
    SupportTrimmed,   // those of a geometry that it is defined on
    SupportReframed   // how far a geometry that it is defined on could reach, since the model has another size
  };

  // A geometry that it is defined on. Any number of links may subscribe: all but one do it through a HyxSupportQel.
  struct Link {
    HyxGeometricType type;
    HyxSubscription subscription;
    HyxGeometry* support = nullptr;
  };
  // Raises once this object is removed, since it has let go of its supports then.
  template <class Interface> Interface& SupportOf(const Link& link) const {
    if (!link.support) RaiseRemoved();
    return *static_cast<Interface*>(link.support);
  }

  explicit HyxConcreteQel(HyxQelContainer* container) { _Container = container; }

  // What one evaluation of this object takes over that support. A kind overrides it where it doesn't call the support,
  // with {}, or not just once for a point.
  virtual HyxEvaluations GetEvaluationsOver(const HyxConcreteQel& support) const {
    return support.GetEvaluations().OneAbove();
  }
  // Whether one evaluation calls all supports, and not just one of them.
  virtual bool EvaluatesAllSupports() const { return false; }

  // A kind brings up to date here what it keeps of its definition and of its supports.
  virtual void Follow(Change) {}

  // Changes the definition by calling define(), where positions on this object may get lost with that: a curve may have
  // fewer arcs afterwards. Whatever is defined on this object is asked, and when it can't go on, it refuses the change
  // by an error. Then nothing has changed. Otherwise the caller ends the change, as any other, with IsModified.
  //
  // define() exchanges the definition for another one. It is called again to bring the first one back, to whose parts
  // clients may hold pointers. The limits needn't come back by that.
  void DefineAnew(const std::function<void()>& define);
  // For a kind that holds positions on its supports (HyxLastingPosition.h). The geometry is the support of that link,
  // or is to take its place. If it misses the position there by more than the tolerance, the answer is its maximal
  // limits, and mostly none. A support that would lose a position refuses its new definition, and a copy whose support
  // lacks one is refused.
  virtual std::optional<HyxRange> GetMissedRange(size_t /*link*/, const HyxGeometry&, double /*tolerance*/) const {
    return {};
  }

  // Is called for an image that may stand on geometry which the user has given. A kind lets go here of further supports
  // that have nothing to do with the first one.
  virtual void LeaveStraySupports() {}

  virtual std::span<Link> Links() { return {}; }   // in a fixed order
  std::span<const Link> ReadLinks() const { return const_cast<HyxConcreteQel*>(this)->Links(); }
  bool HasSupports() const { return !ReadLinks().empty() && ReadLinks().front().support; }
  // Whether a copy of this object can't share the support of that link with it.
  virtual bool MustFollow(const Link&) const { return false; }
  // Null lets go of the support. A support that is removed, or of another factory, raises, and the link stays as it was
  // then. Whoever hears that the former support goes may raise too, and then the link is set.
  void SetLink(Link&, HyxGeometry* support);
  // Takes one support for each link, which has none yet, or none at all. All must have passed CheckSupport. A
  // constructor ends with SetLink or SetLinks: what raises after them would leave a dead object with its supports.
  void SetLinks(std::span<const HyxGeometry* const> supports);

  // Whether this object can be compared at all. One on a client's definition can't.
  virtual bool IsComparable() const { return true; }
  // Whether the definition of the other, an object of the same kind with the same supports, is the same.
  virtual bool HasDefinitionOf(const HyxConcreteQel& other, const HyxCompareContext&) const = 0;
  // Notes in the result how the limits lie to those of the other, which is of the same kind.
  virtual void CompareLimits(const HyxConcreteQel& /*other*/, const HyxCompareContext&, HyxCompareResult&) const {}

  // Gives each link its type, for an object that is to be read with that many. A kind with a fixed number of links
  // answers whether that is the number.
  virtual bool PrepareLinks(size_t count) { return Links().size() == count; }
  // Is called for an object that is read or copied, once it has its links and before it has its values. A kind notes
  // here what it keeps of its supports.
  virtual void TakeSupports() {}
  // Is called for an object that has been read or copied whole. A kind notes here what it keeps of its whole
  // definition.
  virtual void EndDefinition() {}
  // Writes the values that define the object, or reads them (HyxStoredValues.h).
  virtual void StoreValues(HyxStoredValues&) = 0;
  virtual void StoreLimits(HyxStoredValues&) {}   // comes after the values
  virtual void DumpValues(HyxQelOutput&) const = 0;
  virtual void DumpLimits(HyxQelOutput&) const {}

  // What a kind does for its copies and moves. A class that adds values overrides the first, and calls that of its
  // base. Nothing needs to be checked: the source has passed all checks.
  virtual void TakeValuesOf(const HyxConcreteQel& /*source*/) {}   // of the same kind; with its limits
  // Assigns these members, which a kind names as in `Take(source, &HyxLineQel::_shape)`.
  template <class Kind, class... Member> void Take(const HyxConcreteQel& source, Member Kind::*... members) {
    Kind& own = static_cast<Kind&>(*this);
    const Kind& given = static_cast<const Kind&>(source);
    if (Kind* const draft = AsDraft<Kind>(source)) ((own.*members = std::move(draft->*members)), ...);
    else ((own.*members = given.*members), ...);
  }
  // The source, when it is a draft that goes. Its values can be moved out, which takes no memory: what has begun to
  // move must not fail any more. Null when they must be copied. What has been in a factory has a tag, and a draft has
  // none.
  template <class Kind> static Kind* AsDraft(const HyxConcreteQel& source) {
    return source.GetPersistentTag() == 0 ? const_cast<Kind*>(static_cast<const Kind*>(&source)) : nullptr;
  }
  // What only a manager can copy: the data of foreign geometry. CloneDataOf is called after TakeValuesOf. TakeDataOf
  // takes the data over from an object that goes.
  virtual void CloneDataOf(const HyxConcreteQel& /*source*/, HyxCloneManager&) {}
  virtual void TakeDataOf(HyxConcreteQel& /*moved*/) {}
  // Moves the values, the limits included, which so far are those of the source. What a creation would refuse raises
  // the same error. The supports must not be evaluated, since they may not have moved yet; HyxMovement tells how
  // positions on them are mapped.
  virtual void MoveValues(HyxMovement&) = 0;
  // Whether the kind can follow that movement. If not, CreateImageOver makes an image of another kind, which is defined
  // on this object or its copy (HyxTransfoManager::GetUnmoved). CanFollow must not ask for the images of supports.
  virtual bool CanFollow(const HyxMovement&) const { return true; }
  virtual HyxGeometry* CreateImageOver(HyxTransfoManager&);
  // Whether what this object is defined on stays as it is under that movement, so that the image has the same supports.
  virtual bool KeepsSupports(const HyxMovement&) const { return false; }
  // Whether the support of that link can follow the movement itself. Geometry of another library is taken to.
  static bool CanSupportFollow(const Link&, const HyxMovement&);
  // Whether this kind has no image on the images of the supports. If so, CreateOtherKind makes one of another kind
  // there.
  virtual bool NeedsOtherKind(const HyxMovement&) const { return false; }
  virtual HyxGeometry* CreateOtherKind(HyxMovement&) const { return nullptr; }

  // Whether the object may reach as far as the model does. FitToModel brings it in line with the infinite value.
  virtual bool ReachesThroughModel() const { return false; }
  virtual void FitToModel() {}
  // At which ends of the limits nothing but a model with that infinite value ends the object, as bits of End. Another
  // model, or a moved object, ends elsewhere there. What ends by its definition, or with its support, has an end that
  // moves like any other point.
  virtual unsigned GetEndsOfModel(double /*infinite*/) const { return 0; }
  // Gives up what of the limits lies beyond the maximal ones. A support may grow back, but a model that has become
  // smaller ends all that is in it.
  virtual void CutLimits() {}
  // Is called for the image of a moved object that stands on geometry which the user has given. Where that closes at
  // another place, the limits may lie in another turn, or be a whole turn that starts elsewhere. Then they are brought
  // into the turn that is there.
  virtual void BringLimitsIntoTurn(HyxMovement&) {}
  // Moves the given ends to the maximal ones, and with them every end that only rounding keeps from there.
  virtual void MoveToMaximalEnds(unsigned /*ends*/) {}
  // At which ends this image stops before its source does, as bits of End. The movement is null for a plain copy.
  virtual unsigned GetLostEnds(const HyxConcreteQel& /*source*/, const HyxMovement*) const { return 0; }

  // What can be wrong with a definition although each change was checked: a support has changed, or the model was
  // loaded. A kind reports it here, with ReportDefect or ReportGap, each anomaly once.
  virtual void ReportAnomalies(HyxVd_CHECKUP&) const {}
  void ReportDefect(HyxVd_CHECKUP&, const char* family, const char* name) const;
  void ReportGap(HyxVd_CHECKUP&, const char* family, const char* name,
                 double gap) const;   // unless it is within the resolution

  // Call this before a geometry is evaluated as a support. Null raises HyxTalvexInputError::InvalidPointer. A geometry
  // of another factory, this object itself, one that is defined on it, or one that a load has yet to read raises
  // ObjectCannotBeReferredTo. What is removed, or is no object of a factory, raises too.
  void CheckSupport(const char* what, const HyxGeometry*) const;
  void CheckModifiable(const char* method);   // raises when it is removed or frozen
  // Has the next save of changes write the object again, and tells nobody.
  void NoteUntoldChange() {
    if (IsDifferentialSaved()) SetDiff_Modified(/*appendToIncremental=*/1);
  }
  // A change of this object. It begins with CheckModifiable, and finds out who must follow. So there is no lack of
  // memory for that any more once the object has changed. End spreads the change like IsModified and IsTrimmed.
  class Edit {
  public:
    Edit(HyxConcreteQel&, const char* method);
    Edit(const Edit&) = delete;
    void End(Change = Change::Redefined) const;

  private:
    HyxConcreteQel& _object;
    std::vector<HyxKept<HyxGeometryQel>> _affected;   // empty when nothing is defined on the object
  };
  [[noreturn, gnu::cold]] void RaiseRemoved() const;

private:
  class Draft;
  class MoveInPlace;
  template <class ImageOf> Draft DraftImage(HyxCloneManager&, ImageOf) const;
  HyxMovement MovementBy(HyxTransfoManager&) const;
  void FitToSupports(unsigned endsOfModel);
  void FollowSupports();
  void CheckWhole(const HyxConcreteQel& image, unsigned endsOfModel, const HyxMovement*) const;
  std::optional<HyxRange> GetMissedRange(double tolerance) const;   // of any of its supports
  std::optional<HyxRange> GetMissedRange() const { return GetMissedRange(GetResolution()); }
  [[noreturn, gnu::cold]] static void RaiseMissed(const HyxRange&);
  // How far an image of this object may lie beyond its supports, where the object itself may by the resolution. No
  // distance has grown by more than `stretch`.
  double ToleranceOf(const HyxConcreteQel& image, double stretch) const {
    return std::max(image.GetResolution(), stretch * GetResolution());
  }
  // Raises if an image of this object misses a range, unless the object itself does, too.
  void CheckMissedByImage(const std::optional<HyxRange>& missed) const {
    if (missed && !GetMissedRange()) RaiseMissed(*missed);
  }
  bool IsConfused(const HyxMovement&, const HyxConcreteQel& other) const;

  // The origin and all that is defined on it, each once and before its supports; subscribers come in their order.
  // Geometry of another library tells its subscribers itself. All are kept, since whoever listens may remove them.
  static std::vector<HyxKept<HyxGeometryQel>> AffectedBy(HyxGeometryQel& origin);

  using GeometryPairs = std::vector<std::pair<const HyxGeometry*, const HyxGeometry*>>;

  bool IsFit(const HyxIQelObject* support, HyxGeometricType) const;
  void CheckReference(const char* what, const HyxGeometry* support) const;
  void CheckEvaluationsOver(const HyxGeometry& support) const;
  // The counts of this object when that support, which may be null, comes to those that they are for.
  HyxEvaluations WithSupport(const HyxEvaluations&, const HyxGeometry* support) const;
  HyxEvaluations CountOverSupports() const;
  bool CountAlike(const HyxGeometry& first, const HyxGeometry& second) const;
  static HyxEvaluations CountAbove(std::span<const HyxKept<HyxGeometryQel>> affected);
  // Counts this object, whose definition is complete now, and all that is defined on it. Answers the largest counts.
  HyxEvaluations CountEvaluations();
  void Subscribe(const Link&, const HyxGeometry* support, const HyxGeometry* former);
  void Spread(Change);
  void Spread(Change, std::span<const HyxKept<HyxGeometryQel>> affected);
  // Both take another object of the same kind. The first appends the pairs of supports that haven't been compared yet,
  // and answers whether there are any. The second compares the two once there are none.
  bool AppendOpenSupports(const HyxConcreteQel& other, HyxCompareContext&, GeometryPairs& open) const;
  HyxCompareResult CompareAfterSupports(const HyxConcreteQel& other, HyxCompareContext&) const;

  int _lockCount = 0;
  HyxEvaluations _evaluations;
  HyxGeometryQel* _nextSubscriber = nullptr;
  HyxGeometryQel* _previousSubscriber = nullptr;
};

// One line of a dump: " Radius = 2.5".
template <class Value> void HyxDumpValue(HyxQelOutput& output, const char* name, const Value& value) {
  output << " " << name << " = " << value << "\n";
}

// One line of a dump with several numbers: " Limits = 0 2.5".
inline void HyxDumpValues(HyxQelOutput& output, const char* name, std::span<const double> values) {
  output << " " << name << " =";
  for (const double value : values) output << " " << value;
  output << "\n";
}
