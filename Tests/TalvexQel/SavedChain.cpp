#include "SavedChain.h"
#include "HyxQelStreamVersion.h"

namespace {

const int current = HyxQelStreamVersionOfNQelSaved();

}

Streams::Streams(Files& files) {
  for (Bytes& bytes : files) Append(all.emplace_back(std::make_unique<HyxQelStream>(bytes.data(), bytes.size())).get());
}

void SavedModel::SaveNext(int version) {
  HyxQelStream stream;
  ASSERT_EQ(HyxQelDebug::QelIncrementalSaveContainer(factory, stream, version), S_OK);
  files.push_back(BytesIn(stream));
}

HyxKept<HyxError> LoadChain(Model& model, Files& files) {
  Streams streams(files);
  return Caught([&] { streams.all.back()->GetEngine().Unserialize_Incremental(streams, model.shared); });
}

Bytes SaveInOrder(Model& model) {
  Reorder(model);
  return Save(model, current);
}

void ExpectSame(Files chain, Bytes& ordinary) {
  Model expected, loaded;
  ASSERT_FALSE(Load(expected, ordinary));
  const HyxKept<HyxError> error = LoadChain(loaded, chain);
  ASSERT_FALSE(error) << error->GetNLSMessage().CastToCharPtr();
  for (Model* const model : {&expected, &loaded}) model->container->CleanNewerUnused(HyxQelObject::CleanImplicit);
  EXPECT_EQ(TagsOf(loaded), TagsOf(expected));
  if (SaveInOrder(loaded) == SaveInOrder(expected)) return;
  ADD_FAILURE() << "Objects that differ: " << expected.container->DiffUnordered(loaded.container, current, 1);
}
