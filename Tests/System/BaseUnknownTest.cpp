/*
 * Checks objects whose interfaces are separate adapters, found through a dictionary and made by
 * the first query. An object and its adapters share one count of references and end together,
 * whichever of them is released last. The dictionary entries below are made before the tests run
 * and serve them all. The tests go from queries and loading by name to creation, closing, copies,
 * failing constructors and adapters embedded in their object.
 */
#include "HyxFillDictionary.h"
#include "HyxICreateInstance.h"
#include "HyxKept.h"
#include "HyxRawColl.h"
#include "HyxUnicodeString.h"
#include <gtest/gtest.h>
#include <memory>

namespace {

// Number of Counted members that exist. Tests expect it to return to its earlier value, which
// proves that objects and adapters were destroyed.
int alive = 0;

struct Counted {
  Counted() { ++alive; }
  // Copies are counted as well, since their destructors count down too.
  Counted(const Counted&) { ++alive; }
  Counted& operator=(const Counted&) = default;
  ~Counted() { --alive; }
};

constexpr GUID IID_Shape = {0x12345678, 1, 2, {3, 4, 5, 6, 7, 8, 9, 10}};   // a given one, not that of the name
constexpr GUID IID_RoundShape = HyxNameToGuid("RoundShape");
constexpr GUID IID_Label = HyxNameToGuid("Label");

class Shape : public HyxBaseUnknown {
  HyxDeclareInterface(Shape, HyxBaseUnknown)
  virtual double Size() const = 0;
};

class RoundShape : public Shape {
  HyxDeclareInterface(RoundShape, Shape)
};

class Label : public HyxBaseUnknown {
  HyxDeclareInterface(Label, HyxBaseUnknown)
  virtual std::string Text() const = 0;
};

class Ball : public HyxBaseUnknown {
  HyxDeclareClass(Ball, HyxBaseUnknown)
  explicit Ball(double radius) : radius(radius) {}
  double radius;
  Counted counted;
};

class HeavyBall : public Ball {
  HyxDeclareClass(HeavyBall, Ball)
  using Ball::Ball;
};

// Declares no class of its own, so IsA answers the name of the interface, RoundShape.
class BallAsShape : public RoundShape {
public:
  explicit BallAsShape(HyxBaseUnknown* ball) { Tie(ball); }
  // The cast is valid only because the dictionary makes this adapter for a Ball or a class derived
  // from it.
  double Size() const override { return 2 * static_cast<Ball*>(_Impl)->radius; }
  Counted counted;
};

// Belongs to Ball by name, and unlike the adapter above it has a name and an id of its own.
class BallLabel : public Label {
  HyxDeclareExtension(BallLabel, Label, "Ball")
  explicit BallLabel(HyxBaseUnknown* ball) { Tie(ball); }
  std::string Text() const override { return _text; }
  void ChangeComponentState(int, int to, const void*) override {
    if (to == HyxComponentRemoved) _text = "closed";
  }
  Counted counted;

private:
  std::string _text = "a ball";
};

// Extends a type that exists only as a name; no class here is called so.
class Greeting : public Label {
  HyxDeclareExtension(Greeting, Label, "SomeLateType")
  explicit Greeting(HyxBaseUnknown* object) { Tie(object); }
  std::string Text() const override { return "hello"; }
  Counted counted;
};

template <class T> HyxBaseUnknown* Create(HyxBaseUnknown* object) { return new T(object); }

HyxFillDictionary shapeOfBall(Ball::MetaObject(), RoundShape::MetaObject(), Create<BallAsShape>);
HyxFillDictionary labelOfBall(BallLabel::MetaObject(), Label::MetaObject(), Create<BallLabel>);
// A second entry for a pair that is already entered. The first one wins, as the label of a ball
// says "a ball" and not "hello". Entries in one source file are made from top to bottom, so their
// order matters.
HyxFillDictionary secondLabelOfBall(Ball::MetaObject(), Label::MetaObject(), Create<Greeting>);
HyxFillDictionary labelOfLateType(Greeting::MetaObject(), Label::MetaObject(), Create<Greeting>);

TEST(BaseUnknown, EveryInterfaceIsReachedFromEveryOther) {
  auto* const ball = new HeavyBall(3);
  RoundShape* const round = HyxQuery<RoundShape>(ball);   // entered for the base class
  ASSERT_TRUE(round);
  Label* const label = HyxQuery<Label>(round);
  ASSERT_TRUE(label);
  EXPECT_EQ(round->Size(), 6);
  EXPECT_EQ(label->Text(), "a ball");
  // An adapter without a declaration of its own tells its interface, an extension tells its own
  // name.
  EXPECT_STREQ(round->IsA(), "RoundShape");
  EXPECT_STREQ(label->IsA(), "BallLabel");
  EXPECT_EQ(label->GetImpl(), ball);

  // An interface answers for its bases, by id and by name; each is made once.
  Shape* const shape = HyxQuery<Shape>(label);
  EXPECT_EQ(shape, round);
  EXPECT_EQ(shape->QueryInterface("Shape"), round);
  EXPECT_EQ(HyxQuery<Ball>(label), ball);
  // The ball, its shape and its label; the further queries have made nothing new.
  EXPECT_EQ(alive, 3);

  void* unknown = ball;
  // The ball's label comes from another extension, so no Greeting is tied to it. A failed query
  // clears the result and adds no reference.
  EXPECT_EQ(round->QueryInterface(Greeting::ClassId(), &unknown), E_FAIL);
  EXPECT_EQ(unknown, nullptr);
  EXPECT_EQ(round->QueryInterface(IID_Label, nullptr), S_OK);   // only asks

  // One reference for each query, whatever interface releases it; the last one ends all three objects.
  EXPECT_EQ(label->AddRef(), 7u);
  for (unsigned left = 6; left > 0; --left) EXPECT_EQ(round->Release(), left);
  EXPECT_EQ(alive, 3);
  EXPECT_EQ(label->Release(), 0u);
  EXPECT_EQ(alive, 0);
}

TEST(BaseUnknown, ALateTypeHasNoObjectBehind) {
  HyxBaseUnknown* const greeting = HyxBaseUnknown::QueryInterface("Label", "SomeLateType");
  ASSERT_TRUE(greeting);
  EXPECT_EQ(static_cast<Label*>(greeting)->Text(), "hello");
  // With no object behind it, the extension ends by its own count.
  EXPECT_EQ(greeting->Release(), 0u);
  EXPECT_EQ(alive, 0);
  EXPECT_EQ(HyxBaseUnknown::QueryInterface("Label", "AnotherLateType"), nullptr);
}

TEST(BaseUnknown, ADeclaredLibraryIsLoadedByTheFirstQueryForItsPair) {
  HyxFillDictionary::DeclareLibrary("Paint", "Wall", "TestPaint");
  // The library is declared for Paint only, so a query for another interface of Wall finds
  // nothing.
  EXPECT_EQ(HyxBaseUnknown::QueryInterface("Label", "Wall"), nullptr);
  HyxBaseUnknown* const paint = HyxBaseUnknown::QueryInterface("Paint", "Wall");
  ASSERT_TRUE(paint);
  EXPECT_STREQ(paint->IsA(), "WallPaint");
  paint->Release();
}

TEST(MetaClass, ListsTheClassesThatHaveAnInterface) {
  // The library doesn't exist, but a declaration is enough for the class to be listed.
  HyxFillDictionary::DeclareLibrary("Label", "Bottle", "NoSuchLibrary");
  HyxListValHyxString classes;
  classes.Append("Something");
  HyxMetaClass::ListOfSupportedClass("Label", classes);
  HyxMetaClass::ListOfSupportedClass("Shape", classes);   // entered for RoundShape
  HyxMetaClass::ListOfSupportedClass("NoInterface", classes);
  // New names are appended after what the list already has. Ball comes once for Label despite its
  // two entries, and again for Shape, since a class that has a derived interface also has its
  // base.
  const char* const names[] = {"Something", "Ball", "Bottle", "SomeLateType", "Ball"};
  ASSERT_EQ(classes.Size(), int(std::size(names)));
  for (int i = 1; i <= classes.Size(); ++i) EXPECT_STREQ(classes[i].CastToCharPtr(), names[i - 1]);
}

// The presence of this interface is what allows objects of a class to be made by name.
class BallMaker : public HyxICreateInstance {
  HyxDeclareExtension(BallMaker, HyxICreateInstance, "Ball")
  explicit BallMaker(HyxBaseUnknown* ball) { Tie(ball); }
  HRESULT CreateInstance(void** ball) override {
    *ball = static_cast<HyxBaseUnknown*>(new Ball(4));
    return S_OK;
  }
};

HyxFillDictionary makerOfBall(BallMaker::MetaObject(), HyxICreateInstance::MetaObject(), Create<BallMaker>);

TEST(CreateInstance, MakesOnlyObjectsOfAClassThatMayBeMadeByName) {
  const int before = alive;
  void* made;
  ASSERT_EQ(HyxCreateClassInstance("Ball", IID_Shape, &made), S_OK);
  // The pointer was stored as the base class, so it must be cast back to that before it becomes a
  // Shape. HyxKept gives the reference back at the end of the statement, which removes ball and
  // adapters. The size is 2 * 4.
  EXPECT_EQ(HyxKept<Shape>(static_cast<Shape*>(static_cast<HyxBaseUnknown*>(made)))->Size(), 8);
  EXPECT_EQ(alive, before);

  // The base of HeavyBall may be made, and a Ball has no interface Paint.
  for (const char* name : {"HeavyBall", "Wall", "", static_cast<const char*>(nullptr)}) {
    // HeavyBall inherits the interfaces of Ball, but the maker would build a mere Ball, so
    // creation must fail.
    EXPECT_EQ(HyxCreateClassInstance(name, IID_HyxICreateInstance, &made), E_FAIL) << name;
    // The variable still held the pointer of the ball made above, so a failure must clear it.
    EXPECT_EQ(made, nullptr);
  }
  EXPECT_EQ(HyxCreateClassInstance("Ball", HyxNameToGuid("Paint"), &made), E_FAIL);
  EXPECT_EQ(made, nullptr);
  // The ball made before the interface was found missing must have been removed again.
  EXPECT_EQ(alive, before);
}

TEST(BaseUnknown, ExtensionsHearThatTheirObjectIsClosed) {
  Ball ball(1);
  Label* const label = HyxQuery<Label>(&ball);
  // This change also reaches the label, which reacts only to the removed state.
  ball.InvokeChangeComponentState(HyxComponentAlive, HyxComponentNotPersistent);
  EXPECT_EQ(label->Text(), "a ball");
  ball.InvokeChangeComponentState(HyxComponentAlive, HyxComponentRemoved);
  EXPECT_EQ(label->Text(), "closed");
  // The ball on the stack keeps its first reference, so this release can't delete it.
  label->Release();
}

// Its destructor uses a reference on itself, as cleaning up in services does.
class Farewell : public Ball {
  HyxDeclareClass(Farewell, Ball)
  Farewell() : Ball(0) {}
  ~Farewell() override {
    // The count has already fallen to 0 here. The query raises it to 1 and the release lowers it
    // to 0 again, which must not start a second deletion.
    Label* const label = HyxQuery<Label>(this);
    EXPECT_EQ(label->Release(), 0u);
  }
};

TEST(BaseUnknown, EndsOnce) {
  EXPECT_EQ((new Farewell)->Release(), 0u);
  EXPECT_EQ(alive, 0);
}

TEST(BaseUnknown, AnAdapterOfAnExtensionBelongsToTheObjectBehindBoth) {
  auto* const ball = new Ball(1);
  Label* const label = HyxQuery<Label>(ball);
  // Tied to the label rather than to the ball. GetImpl answers the label, but the ball keeps the
  // adapter and finds it by its id.
  auto* const greeting = new Greeting(label);
  EXPECT_EQ(greeting->GetImpl(), label);
  EXPECT_EQ(HyxQuery<Ball>(greeting), ball);
  EXPECT_EQ(ball->FindTie(Greeting::ClassId()), greeting);
  // Three references exist: from new and from the queries for Label and Ball. The new adapter
  // added none, so the third release ends everything.
  ball->Release();
  ball->Release();
  EXPECT_EQ(greeting->Release(), 0u);
  EXPECT_EQ(alive, 0);
}

class Refusing : public BallLabel {
public:
  // The base class has already tied the adapter when this throws. Its destructor runs and must
  // untie it, or the ball would keep a pointer to freed memory.
  explicit Refusing(HyxBaseUnknown* ball) : BallLabel(ball) { throw 1; }
};

TEST(BaseUnknown, AnExtensionThatFailsToBeBuiltLeavesNoTrace) {
  Ball ball(1);
  EXPECT_THROW(new Refusing(&ball), int);
  EXPECT_EQ(ball.FindTie(IID_Label), nullptr);
}

TEST(BaseUnknown, CopiesStandAlone) {
  Ball ball(2);
  Label* const label = HyxQuery<Label>(&ball);
  Ball copy(ball);
  // The label belongs to the original alone; a copy that shared it would remove it a second time.
  EXPECT_EQ(copy.FindTie(IID_Label), nullptr);
  copy = ball;
  // Assignment leaves the count as it was: the copy goes from 1 to 2, although the original
  // already had two references.
  EXPECT_EQ(copy.AddRef(), 2u);
  EXPECT_EQ(label->Release(), 1u);
}

// Carries its interface inside, as every geometric object does.
class Embedding : public HyxBaseUnknown {
  HyxDeclareClass(Embedding, HyxBaseUnknown)
  struct Inner : Shape {
    // An adapter tied in this way isn't found by FindTie, so its object must answer queries for it
    // and destroy it by itself.
    explicit Inner(Embedding* object) { Tie(object, true); }
    double Size() const override { return 5; }
  };

  Embedding() { new (_room) Inner(this); }
  // The room is a mere array of char, so nothing else would run this destructor.
  ~Embedding() override { GetInner()->~Inner(); }
  HRESULT QueryInterface(const GUID& iid, void** out) override {
    if (!GetInner()->IsAKindOf(iid)) return HyxBaseUnknown::QueryInterface(iid, out);
    // The adapter lives inside the object, so the reference is taken on the object as a whole.
    AddRef();
    *out = GetInner();
    return S_OK;
  }
  HyxBaseUnknown* QueryInterface(const char* name) override {
    return std::string(name) == "Nickname" ? this : HyxBaseUnknown::QueryInterface(name);
  }
  // The array and the adapter share an address but not a type, so launder is needed to get a valid
  // pointer to the adapter.
  Inner* GetInner() { return std::launder(reinterpret_cast<Inner*>(_room)); }

private:
  alignas(Inner) char _room[sizeof(Inner)];
};

TEST(BaseUnknown, MayCarryAnAdapterInside) {
  // Objects that carry an adapter grow with this size, so a new member in the base class should be
  // noticed here.
  static_assert(sizeof(Shape) == 32);
  auto* const object = new Embedding;
  Shape* const shape = HyxQuery<Shape>(object);
  EXPECT_EQ(shape, object->GetInner());
  EXPECT_EQ(shape->QueryInterface("Nickname"), object);   // whatever the object behind answers
  EXPECT_EQ(object->FindTie(IID_Shape), nullptr);
  // Only new and the query for Shape added references; the answer to Nickname is the plain pointer
  // without one.
  EXPECT_EQ(object->Release(), 1u);
  EXPECT_EQ(shape->Release(), 0u);
}

}
