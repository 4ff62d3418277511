/*
 * Asks kov_GeoFactoryContainer for the feature name or types of an object that a feature uses. The
 * texts are emptied first, and an object in another context gets 0 before any lookup, so the
 * library isn't needed for it. Each entry is looked up once and kept, even if null.
 */
#include "HyxQelFeatureName.h"
#include "HyxError.h"
#include "HyxQelDebug.h"

namespace {

bool IsUsedByFeature(HyxIQelObject* object) { return HyxQelDebug::GetUsageContext(object) == HyxQelFeatureContext; }

LibraryFunction FindEntry(const char* name) { return HyxGetFunctionAddress("kov_GeoFactoryContainer", name); }

// An error raised in the entry is swallowed, and the answer is then 0.
template <class... Texts> unsigned char Ask(LibraryFunction entry, HyxIQelObject* object, Texts&... texts) {
  typedef unsigned char (*Entry)(HyxIQelObject*, Texts & ...);
  unsigned char answer = 0;
  if (entry) HyxIgnoringErrors([&] { answer = reinterpret_cast<Entry>(entry)(object, texts...); });
  return answer;
}

}

unsigned char HyxQelFeatureName(HyxIQelObject* object, HyxUnicodeString& name) {
  name = {};
  if (!IsUsedByFeature(object)) return 0;
  static const LibraryFunction entry = FindEntry("HyxQelFeatureNaming");
  return Ask(entry, object, name);
}

unsigned char HyxQelFeatureTypeName(HyxIQelObject* object, HyxUnicodeString& type, HyxUnicodeString& subtype) {
  type = {};
  subtype = {};
  if (!IsUsedByFeature(object)) return 0;
  static const LibraryFunction entry = FindEntry("HyxQelFeatureTyping");
  return Ask(entry, object, type, subtype);
}
