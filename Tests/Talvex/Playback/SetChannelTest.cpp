/*
 * The tests write values through the channel that a set hands out, check that they land in the
 * set's current attribute, and then copy that attribute into another channel or a getter. Nothing
 * can be stored until AddAttribute has given the set an attribute. Writes into the set's channel
 * use mode 0, while values copied out arrive at the notebook with mode 1. Stored objects can refer
 * back to what stores them, so both tests break such circles before they end.
 */
#include "HyxechSet.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>
#include <sstream>

namespace {

std::string Name(const HyxechMeta& key) { return key.GetName().CastToCharPtr(); }

// Notes what it is given, as "name=value;".
struct Notebook : HyxechChannel {
  std::string notes;

  // Every typed setter ends here, so the notes keep the order in which the values arrive. A wrong
  // mode is reported under the key's name but doesn't stop the copying, since S_OK is returned
  // anyway.
  template <class T> HRESULT Note(int mode, const HyxechMeta& key, T value) {
    EXPECT_EQ(mode, 1) << Name(key);
    std::ostringstream text;
    text << Name(key) << "=" << value << ";";
    notes += text.str();
    return S_OK;
  }
  HRESULT CopyTo(HyxBaseUnknown*, int) override { return E_FAIL; }
  HRESULT Prepare() override { return E_FAIL; }
  HRESULT SetObjects(int mode, const HyxechMeta& key, const std::vector<HyxBaseUnknown*>& objects) override {
    return Note(mode, key, objects.size());
  }
  HRESULT SetText(int mode, const HyxechMeta& key, const HyxUnicodeString* text) override {
    return Note(mode, key, text->CastToCharPtr());
  }
  HRESULT SetFloat(int mode, const HyxechMeta& key, float value) override { return Note(mode, key, value); }
  HRESULT SetDouble(int mode, const HyxechMeta& key, double value) override { return Note(mode, key, value); }
  // Widened to int because a stream writes an unsigned char as a character: 200 must give
  // "byte=200;".
  HRESULT SetByte(int mode, const HyxechMeta& key, unsigned char value) override { return Note(mode, key, int(value)); }
  HRESULT SetShort(int mode, const HyxechMeta& key, short value) override { return Note(mode, key, value); }
  HRESULT SetInt(int mode, const HyxechMeta& key, int value) override { return Note(mode, key, value); }
  HRESULT SetLong(int mode, const HyxechMeta& key, long long value) override { return Note(mode, key, value); }
};

// Returns the flag as its result, so one call shows both that the flag is passed on and that the
// result comes back.
struct Getter : HyxechGet {
  HRESULT Get(HyxechAttribute* attribute, int flag) override {
    received = attribute;
    return flag;
  }
  bool IsDirect() override { return false; }
  HyxechAttribute* received = nullptr;
};

struct SetChannel : testing::Test {
  const HyxKept<HyxechSet> set{new HyxechSet("set")};
  const HyxKept<HyxechAttribute> attribute{new HyxechAttribute("record")};
  const HyxKept<HyxechChannel> channel{HyxQuery<HyxechChannel>(set.get())};
};

}

TEST_F(SetChannel, FillsTheCurrentAttributeOfItsSet) {
  EXPECT_EQ(HyxKept<HyxechChannel>(HyxQuery<HyxechChannel>(set.get())), channel);
  EXPECT_EQ(channel->SetInt(0, "int", 5), E_FAIL);
  set->AddAttribute(attribute.get());
  // An attribute is present now, so it is the mode that is refused, and the schema must stay
  // empty.
  EXPECT_EQ(channel->SetInt(1, "int", 5), E_FAIL);
  EXPECT_TRUE(attribute->GetSchema().empty());

  const HyxechMeta manyLongs("int", HyxechMeta::LongKind, 100);   // still one int is stored
  EXPECT_EQ(channel->SetInt(0, manyLongs, 5), S_OK);
  int value = 0;
  EXPECT_EQ(attribute->GetInteger("int", value), S_OK);
  EXPECT_EQ(value, 5);

  EXPECT_EQ(channel->SetObjects(0, "objects", {}), E_FAIL);
  EXPECT_EQ(channel->SetObjects(0, "objects", std::vector<HyxBaseUnknown*>(20, set.get())), S_OK);
  EXPECT_EQ(attribute->GetSchema().back().GetKind(), HyxechMeta::OtherObjectKind);
  EXPECT_EQ(attribute->GetSchema().back().GetCount(), 20);
  set->Empty();   // holds itself through these objects
}

TEST_F(SetChannel, PassesOneValueOfEachKeyOnAndAllGeometricObjects) {
  set->AddAttribute(attribute.get());
  Model model;
  const HyxUnicodeString text = "some";
  EXPECT_EQ(channel->SetInt(0, "int", -1), S_OK);
  // Needs more than 32 bits, so a value that was cut to an int on its way would show in the notes.
  EXPECT_EQ(channel->SetLong(0, "long", 1ll << 40), S_OK);
  EXPECT_EQ(channel->SetDouble(0, "double", 0.5), S_OK);
  EXPECT_EQ(channel->SetFloat(0, "float", 1.5f), S_OK);
  EXPECT_EQ(channel->SetText(0, "text", &text), S_OK);
  EXPECT_EQ(channel->SetShort(0, "short", -2), S_OK);
  EXPECT_EQ(channel->SetByte(0, "byte", 200), S_OK);
  // Of these three objects only the two points are geometry, hence "objects=2;" in the notes.
  EXPECT_EQ(channel->SetObjects(0, "objects", {model.Point(), attribute.get(), model.Point(1)}), S_OK);
  // Only the 7 reaches the notebook, because its setters take a single number for each key.
  const int numbers[] = {7, 8, 9};
  EXPECT_EQ(attribute->SetValue({"numbers", HyxechMeta::IntKind, 3}, numbers), S_OK);
  // A key without a value is stored but leaves no note.
  EXPECT_EQ(attribute->SetValue("without value"), S_OK);

  const HyxKept<Notebook> notebook(new Notebook);
  EXPECT_EQ(channel->CopyTo(notebook.get(), 0), E_FAIL);   // although it copies
  EXPECT_EQ(notebook->notes, "int=-1;long=1099511627776;double=0.5;float=1.5;text=some;short=-2;byte=200;objects=2;"
                             "numbers=7;");

  const HyxKept<Getter> getter(new Getter);
  EXPECT_EQ(channel->CopyTo(getter.get(), 3), 3);
  EXPECT_EQ(getter->received, attribute.get());
  // Refused, as is the attribute below, which is neither a channel nor a getter.
  EXPECT_EQ(channel->CopyTo(nullptr, 3), E_FAIL);
  EXPECT_EQ(channel->CopyTo(attribute.get(), 3), E_FAIL);
  attribute->SetInteger("objects", 0);   // lets go of the attribute, which holds itself
}
