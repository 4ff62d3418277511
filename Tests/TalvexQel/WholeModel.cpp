/*
 * Fills models with geometry, turns them into bytes and back, and uses what was loaded.
 * MakeEveryKind fills a factory, Save writes a model for a given stream version, and Load reads
 * bytes into a model and hands back the error, if there was one. LoadAndUse joins these steps: it
 * loads, evaluates each geometry and saves again. Ordinary errors on the way are accepted, but a
 * fatal one becomes a std::logic_error, so a caller can tell refused data from a broken invariant.
 */
#include "WholeModel.h"
#include "HyxQelStreamVersion.h"
#include "Kinds.h"
#include <stdexcept>

// It is registered at its first use, so that a process can load a model without knowing it.
HyxDefineAttribute(Measure, HyxQelStreamAttribute, "WholeModel", 1)

namespace {

// The first stream version in which a Measure keeps its fraction. Stream and UnStream must both
// branch on it, or everything read after the value is misplaced.
constexpr int withFractions = 1700;

// Errors are answers to bad data. A broken invariant is a fault.
void CheckError(const HyxError* error) {
  if (error && error->IsAKindOf("HyxFatalError")) {
    throw std::logic_error(std::string(error->GetNLSMessage().CastToCharPtr()) + " " + error->GetSourceFileName() +
                           ":" + std::to_string(error->GetSourceLineNumber()));
  }
}
// Drops any error but a fatal one, so the caller goes on with the next step.
template <class Action> void Use(Action action) { CheckError(Caught(action).get()); }

// The results are thrown away, as only errors matter. Whatever is neither curve nor surface is
// asked for its box.
void Evaluate(const HyxGeometry& geometry) {
  if (const HyxKept<HyxCurve> curve{HyxQuery<HyxCurve>(&geometry)}) {
    for (const double ratio : {0.0, 0.4, 1.0}) curve->EvalPoint(HyxCrvParam(ratio, curve->GetLimits()));
  } else if (const HyxKept<HyxSurface> surface{HyxQuery<HyxSurface>(&geometry)}) {
    for (const double ratio : {0.0, 0.4, 1.0}) surface->EvalPoint(HyxSurParam(ratio, 1 - ratio, surface->GetLimits()));
  } else {
    geometry.GetBoundingBox();
  }
}

}

void Measure::Stream(HyxQelStream& stream) const {
  // Older versions cut the fraction off, so 12.7 comes back as 12.
  if (stream.GetVersionNumber() < withFractions) stream.WriteLong(static_cast<int>(value));
  else stream.WriteDouble(value);
  stream.WriteObject(from);
}

void Measure::UnStream(HyxQelStream& stream) {
  if (stream.GetVersionNumber() < withFractions) {
    int whole;
    stream.ReadLong(whole);
    value = whole;
  } else {
    stream.ReadDouble(value);
  }
  stream.ReadObject(from);
}

Bytes BytesIn(const HyxQelStream& stream) {
  HyxMathStream::u64 length;
  const auto* const bytes = static_cast<const unsigned char*>(stream.GetImpl()->GetBuffer(length));
  // Copied, because the buffer belongs to the stream, which Save destroys on return.
  return {bytes, bytes + length};
}

Bytes Save(Model& model, int version) {
  HyxQelStream stream;
  HyxQelStreamQelImpl::KeepExplicitObjects(*model.container);
  HyxQelStreamControl control;
  control.InitControlFlag(version, HyxQelStreamControl::LoselessCompression_Maximal);
  stream.GetEngine().Serialize_QelGeom(stream, version, model.shared, &control);
  return BytesIn(stream);
}

HyxListPtrHyxIQelObject ExplicitObjectsOf(HyxGeoFactory* factory) {
  HyxListPtrHyxIQelObject objects;
  for (HyxGeometry* next = nullptr; (next = factory->Next(next));) objects.Append(next);
  return objects;
}

std::vector<unsigned> TagsOf(const Model& model) {
  std::vector<unsigned> tags;
  for (const HyxQelObject* object : model.container->Objects()) tags.push_back(object->GetPersistentTag());
  return tags;
}

void Reorder(Model& model) {
  HyxRawCollHyxULONGPTR tags;
  for (const unsigned tag : TagsOf(model)) tags.Append(tag);
  HyxRawCollPV holder;
  // The holder stores only the address of the tags, so they must outlive the call to Reorder.
  holder.Append(&tags);
  model.container->Reorder(holder);
}

HyxKept<HyxError> Load(Model& model, Bytes& bytes, HyxQelUnserialize how) {
  HyxQelStream stream(bytes.data(), bytes.size());
  return Caught([&] { stream.GetEngine().Unserialize_QelGeom(stream, how, model.shared); });
}

void MakeEveryKind(HyxGeoFactory* factory, int version) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  unsigned colour = 0;
  const auto add = [&](const auto& kind) {
    HyxGeometry* const geometry = kind.make(creator);
    // Kinds that this version can't store are removed again and don't count for the colours. Of
    // those kept, every other one is coloured, starting with the first.
    if (!CanBeSaved(*geometry, version)) factory->Remove(geometry);
    else if (++colour % 2) geometry->IsQelKb()->PutColor(colour % 16, 3, 7, 0);
  };
  std::ranges::for_each(OtherKinds(), add);
  std::ranges::for_each(CurveKinds(), add);
  std::ranges::for_each(SurfaceKinds(), add);

  HyxGeometry* const first = factory->Next(nullptr);
  HyxGeometry* const second = factory->Next(first);
  // One attribute sits on two geometries and refers to one of them, so saving has to deal with
  // sharing and with a cycle. At least two geometries must have been kept.
  auto* const shared = new Measure(12, second);
  first->PutAttribute(shared);
  second->PutAttribute(shared);
  factory->PutAttribute(new Measure(13));
}

// Takes its own copy, since Load needs bytes it may change. False means the data was refused; true
// says only that it loaded, even if later steps gave ordinary errors.
bool LoadAndUse(Bytes bytes) {
  Model model;
  if (const HyxKept<HyxError> error = Load(model, bytes)) {
    CheckError(error.get());
    return false;
  }
  for (HyxGeometry* geometry = nullptr; (geometry = model.factory->GetImplicitGeoFactory()->Next(geometry));)
    Use([&] { Evaluate(*geometry); });
  Use([&] { Save(model, HyxQelStreamVersionOfNQelSaved()); });
  return true;
}
