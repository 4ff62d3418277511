// The attributes of a factory, written by the engine and read back into the same factory.
#include "HyxListOfHyxQelAttribute.h"
#include "HyxQelAttributeBlackBox.h"
#include "HyxQelStreamQelImpl.h"
#include "Talvex/Linked.h"
#include <gtest/gtest.h>

namespace {

// Carries one number and puts its condition on the reading side only. Price(-5) is therefore
// written without complaint and fails when it is read back, which is how a test gets data that
// cannot be read.
class Price : public HyxQelStreamAttribute {
  HyxDeclareAttribute(Price)

  explicit Price(int value = 0) : value(value) {}
  void Stream(HyxQelStream& stream) const override { stream.WriteLong(value); }
  void UnStream(HyxQelStream& stream) override {
    stream.ReadLong(value);
    if (value < 0) HyxQelnull();
  }
  int value;
};
HyxImplementAttribute(Price, HyxQelStreamAttribute, "Library", 1)

// The number says which control flags are in force.
struct AttributeSections : testing::TestWithParam<int> {
  // Announces the attributes of the nodes to the engine, writes header and section, and keeps the
  // result in bytes. The attributes are then taken off the nodes, so whatever a later Read puts
  // there comes from the bytes alone.
  void Write(std::initializer_list<Node*> nodes) {
    HyxQelStream stream;
    HyxQelStreamQelImpl& engine = stream.GetEngine();
    HyxQelStreamControl control;
    control.InitControlFlag(1718, GetParam());
    engine.SetStrControl(control);
    for (Node* node : nodes) {
      HyxListPtrHyxQelAttribute attributes;
      node->GetListAttribute(attributes, HyxQelStreamAttribute::GetId());
      // A shared attribute is announced once for each node that carries it, yet it must come back
      // as a single object.
      for (HyxQelAttribute* attribute : attributes) engine.StreamAttributesToDo(node->GetInterface(), attribute);
    }
    stream.OpenFactoryForWrite(model.factory, position, level);
    engine.WriteHeaderUserAttrRef();
    engine.Serialize_QelAttributes(stream, model.container->GetSharedData(), model.container, 1718, nullptr);
    stream.CloseFactoryForWrite(position, level);
    // The length is taken after the factory is closed, so that the copy holds everything written.
    bytes.resize(stream.GetLength());
    HyxMathStream::u64 copied;
    stream.GetMemoryCopy(bytes.size(), bytes.data(), copied);

    for (Node* node : nodes) ReleaseAttributes(node);
  }

  static void ReleaseAttributes(Node* node) {
    HyxListPtrHyxQelAttribute attributes;
    node->GetListAttribute(attributes, HyxQelStreamAttribute::GetId());
    // The attributes are first gathered in a list of their own, so releasing them does not disturb
    // the walk.
    for (HyxQelAttribute* attribute : attributes) node->ReleaseAttribute(attribute);
  }

  // Reads bytes into the same model that wrote them, whose nodes still exist, so links can find
  // their targets. The steps keep the order of the writing, header before section, and the control
  // flags must be the same as in Write.
  void Read() {
    HyxQelStream stream(bytes.data(), bytes.size());
    HyxQelStreamQelImpl& engine = stream.GetEngine();
    HyxQelStreamControl control;
    control.InitControlFlag(1718, GetParam());
    engine.SetStrControl(control);
    stream.OpenFactoryForRead(model.factory, position, level);
    engine.ReadHeaderUserAttrRef();
    engine.Unserialize_Attributes_Foundation(stream, 1718, model.container, nullptr, model.container->GetSharedData());
    engine.Unserialize_Attributes_Applied(stream, 1718, model.container);
    stream.CloseFactoryForRead(position, level);
  }

  template <class Attribute> static Attribute* Get(Node* node) {
    return static_cast<Attribute*>(node->GetAttribute(Attribute::GetId()));
  }

  Model model;
  std::string bytes;
  HyxMathStream::u64 position;
  unsigned short level;
};
// Each test runs twice, once without control flags and once with maximal lossless compression.
INSTANTIATE_TEST_SUITE_P(Plain, AttributeSections,
                         testing::Values(0, HyxQelStreamControl::LoselessCompression_Maximal));

}

TEST_P(AttributeSections, SharedOnesComeBackOnceWithTheirLinksAndValues) {
  Node* const a = model.Add();
  Node* const b = model.Add();
  Node* const c = model.Add();
  auto* const shared = new Price(7);
  a->PutAttribute(shared);
  a->PutAttribute(new Bookmark{c, b});
  b->PutAttribute(new Price(8));
  c->PutAttribute(shared);
  Write({a, b, c});
  // Nothing may be left on the node before the reading, or the checks after it would prove
  // nothing.
  EXPECT_FALSE(Get<Price>(a));
  Read();

  ASSERT_TRUE(Get<Price>(a) && Get<Price>(b) && Get<Bookmark>(a));
  EXPECT_EQ(Get<Price>(a)->value, 7);
  EXPECT_EQ(Get<Price>(a), Get<Price>(c));
  // The two references are those of the nodes a and c, which share the one object.
  EXPECT_EQ(Get<Price>(a)->GetNbAttrRef(), 2u);
  EXPECT_EQ(Get<Price>(b)->value, 8);
  HyxListPtrHyxIQelObject links;
  Get<Bookmark>(a)->GetLinks(links);
  EXPECT_EQ(TagsOf(links), TagsOf({c, b}));
}

TEST_P(AttributeSections, ALinkIntoAnotherFactoryIsWrittenAsNull) {
  Model other;
  Node* const a = model.Add();
  a->PutAttribute(new Bookmark{other.Add()});
  Write({a});
  Read();
  ASSERT_TRUE(Get<Bookmark>(a));
  HyxListPtrHyxIQelObject links;
  Get<Bookmark>(a)->GetLinks(links);
  // The link keeps its place in the list as a null, shown as tag 0, instead of being dropped.
  EXPECT_EQ(TagsOf(links), Tags{0});
}

TEST_P(AttributeSections, DataThatCannotBeReadIsKeptAsABlackBoxAndWrittenBackUnchanged) {
  Node *const a = model.Add(), *const b = model.Add();
  auto* const price = new Price(-5);
  price->SetLinks(ListOf({b}));
  a->PutAttribute(price);
  Write({a});
  Read();
  EXPECT_FALSE(Get<Price>(a));
  auto* const box = Get<HyxQelAttributeBlackBox>(a);
  ASSERT_TRUE(box);
  // The four bytes are the one number that Price writes; the links are kept apart from them and
  // stay readable.
  EXPECT_EQ(box->GetDataLength(), 4u);
  HyxListPtrHyxIQelObject links;
  box->GetLinks(links);
  EXPECT_EQ(TagsOf(links), TagsOf({b}));
  const HyxQelAttributeDef* stored;
  box->FindDef(stored);
  // The box still knows the class its data came from, which it needs to be written under that name
  // again.
  EXPECT_STREQ(stored->GetAttrId()->GetAttributeClassName(), "Price");

  // Both results compared below are written from a black box: the first from the box just read,
  // the second from the box read out of the first.
  Write({a});
  const std::string first = bytes;
  Read();
  Write({a});
  EXPECT_EQ(bytes, first);
}

TEST_P(AttributeSections, DamagedBytesAreRefusedOrReadSafely) {
  Node* const a = model.Add();
  a->PutAttribute(new Price(1));
  a->PutAttribute(new Bookmark{a});
  Write({a});
  const std::string whole = bytes;
  // Damage may raise an error or go unnoticed, but it must not end in a fatal one. The error is
  // flushed and the node stripped, so each attempt starts from the same state.
  const auto readAndClear = [&](size_t place) {
    HyxError* error = HyxErrorRaisedBy([&] { Read(); });
    EXPECT_FALSE(error && error->IsAKindOf("HyxFatalError")) << place;
    HyxError::Flush(error);
    ReleaseAttributes(a);
  };
  for (size_t place = 0; place < whole.size(); ++place) {
    // Each place is overwritten with four values and then the data is cut off there, five readings
    // for each byte. At place 0 the cut leaves no data at all. A value that equals the original
    // byte simply gives an undamaged reading.
    for (const int value : {0, 1, 0x7F, 0xFF}) {
      bytes = whole;
      bytes[place] = static_cast<char>(value);
      readAndClear(place);
    }
    bytes = whole.substr(0, place);
    readAndClear(place);
  }
}
