/*
 * Checks the attribute as a store of named values: what is set comes back by kind and count,
 * objects are held by reference, and requests that don't fit fail. Each test fills a record of its
 * own, so they share no state and can run in any order.
 */
#include "HyxKept.h"
#include "HyxechAttribute.h"
#include <gtest/gtest.h>

TEST(SettingsAttribute, KeepsValuesOfEachKind) {
  HyxKept<HyxechAttribute> record(new HyxechAttribute("record"));
  const auto comesBack = [&](int kind, auto a, auto b) {
    SCOPED_TRACE(kind);
    const HyxechMeta key(std::to_string(kind).c_str(), kind, 2);
    const decltype(a) given[] = {a, b};
    // The array starts with the two values swapped, so a GetValue that answers S_OK without
    // writing is noticed.
    decltype(a) found[] = {b, a};
    EXPECT_EQ(record->SetValue(key, given), S_OK);
    EXPECT_EQ(record->GetValue(key, found), S_OK);
    EXPECT_TRUE(found[0] == a && found[1] == b);
  };
  comesBack(HyxechMeta::IntKind, 1, -2);
  comesBack(HyxechMeta::LongKind, 1LL << 40, -2LL);
  comesBack(HyxechMeta::DoubleKind, 0.1, 1e300);
  comesBack(HyxechMeta::FloatKind, 0.1f, 2.0f);
  comesBack(HyxechMeta::TextKind, HyxUnicodeString("one"), HyxUnicodeString());
  comesBack(HyxechMeta::ShortKind, short(1), short(-2));
  comesBack(HyxechMeta::ByteKind, static_cast<unsigned char>(1), static_cast<unsigned char>(255));
  EXPECT_EQ(record->GetSchema().size(), 7u);
  EXPECT_EQ(record->GetSchema()[6].GetKind(), 7);
}

TEST(SettingsAttribute, HoldsAReferenceOnObjects) {
  const HyxKept<HyxechAttribute> inner(new HyxechAttribute("inner"));
  const auto references = [&] {
    // Release answers the count that is left, so this pair reads the count without changing it.
    inner->AddRef();
    return inner->Release();
  };
  HyxKept<HyxechAttribute> record(new HyxechAttribute("record"));
  HyxBaseUnknown* objects[] = {inner.get(), nullptr};
  record->SetValue(HyxechMeta("objects", HyxechMeta::OtherObjectKind, 2), objects);
  record->AddValue("inner", inner.get());
  // One reference belongs to the test, one to the list of objects and one to the value called
  // inner.
  EXPECT_EQ(references(), 3u);

  HyxechAttribute* found = nullptr;
  EXPECT_EQ(record->GetValue(HyxechMeta("inner", HyxechMeta::RecordKind), &found), S_OK);
  EXPECT_EQ(found, inner.get());
  // GetValue gave out a reference of its own, which the caller has to release.
  found->Release();
  record->SetValue(HyxechMeta("objects", HyxechMeta::OtherObjectKind));   // in place of the former ones
  EXPECT_EQ(references(), 2u);
  record.reset();
  EXPECT_EQ(references(), 1u);
}

TEST(SettingsAttribute, RefusesWhatDoesNotFit) {
  HyxKept<HyxechAttribute> record(new HyxechAttribute("record"));
  int value = 5;
  EXPECT_EQ(record->GetInteger("counter", value), E_FAIL);
  EXPECT_EQ(record->SetValue("counter"), S_OK);
  EXPECT_TRUE(record->HasValue("counter"));
  EXPECT_EQ(record->GetInteger("counter", value), E_FAIL);   // no value yet
  EXPECT_EQ(record->SetInteger("counter", 7), S_OK);
  EXPECT_EQ(record->SetValue(HyxechMeta("counter", 13), &value), E_FAIL);   // no such kind
  double other = 0;
  EXPECT_EQ(record->GetValue(HyxechMeta("counter", HyxechMeta::DoubleKind), &other), E_FAIL);
  // GetInteger goes by the name and ignores the kind and count in the key, whereas GetValue above
  // refuses a key of the wrong kind.
  EXPECT_EQ(record->GetInteger(HyxechMeta("counter", HyxechMeta::DoubleKind, 9), value), S_OK);
  EXPECT_EQ(value, 7);

  int longer[] = {1, 2, 3, 4}, found[] = {0, 0, 0, 0};
  // Three of the four numbers are stored. Asking for four then fills three places and leaves the
  // last one as it was, 0.
  record->SetValue(HyxechMeta("list", HyxechMeta::IntKind, 3), longer);
  EXPECT_EQ(record->GetValue(HyxechMeta("list", HyxechMeta::IntKind, 4), found), S_OK);   // as many as there are
  EXPECT_EQ(found[2], 3);
  EXPECT_EQ(found[3], 0);
}
