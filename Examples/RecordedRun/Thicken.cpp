#include "Thicken.h"

// Names the library of the operator, and the operators that it can make from a record.
class ThickenReplay : public HyxExtQelReplay {
  HyxDeclareClass(ThickenReplay, HyxExtQelReplay)

  int GetSharedlibOfOperator(const char* /*name*/, char*& library) override {
    constexpr char name[] = "Thicken";   // libThicken.so
    library = new char[sizeof name];     // which the caller deletes
    std::copy_n(name, sizeof name, library);
    return 0;
  }
  int GetAvailableOperators(HyxListValHyxString& names) override {
    names.Append(HyxString("Thicken"));
    return 0;
  }
  bool IsTopological() override { return false; }
};
HyxImplementStreamFactory(ThickenReplay)

// The identifier also names the function that makes the operator again: HyxLoadThicken.
Thicken::Thicken(HyxGeoFactory* factory, HyxSurface* sheet, double thickness)
    : HyxQelOperator(factory), _sheet(sheet), _thickness(thickness) {
  SetOperatorId("Thicken");
}

int Thicken::RunOperator() {
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(GetFactory());
  _otherSide = creator.CreateOffsetSurface(_thickness, _sheet);
  return 0;
}

HyxExtQelReplay* Thicken::IsRecordable(short& version, short& subVersion) {
  version = 1;   // of what WriteInput writes
  subVersion = 0;
  return new ThickenReplay;
}

// All geometry that an operator needs goes into one list, since each list comes back in a factory of its own.
//
// An operator that uses a configuration writes that, too, by HyxExtQelReplay::StreamConfig. HyxLoadThicken would then
// read it by UnStreamConfig, and give it to the operator by HyxExtGeoOperator::SetConfig. Otherwise a replay would
// follow the oldest rules.
void Thicken::WriteInput(HyxQelStream& stream) {
  HyxIQelObject* const inputs[] = {_sheet};
  stream.WriteGeometryKb(inputs, 1);
  stream.WriteDouble(_thickness);
}

// Reads what WriteInput has written. The replay that calls this owns the operator, and closes the factory.
extern "C" HyxQelOperator* HyxLoadThicken(HyxQelStream& stream, short /*version*/, short /*subVersion*/) {
  HyxIQelObject* inputs[1];
  double thickness;
  stream.ReadGeometryKb(inputs, 1);
  stream.ReadDouble(thickness);
  if (!inputs[0] || !inputs[0]->IsATypeOf(HyxSurfaceType)) return nullptr;
  return new Thicken(inputs[0]->GetContainer(0, HyxQelExplicit), static_cast<HyxSurface*>(inputs[0]), thickness);
}

void Thicken::WriteOutput(HyxQelStream& stream) {
  HyxIQelObject* const results[] = {_otherSide};
  stream.WriteGeometryKb(results, 1);
}

bool Thicken::ValidateOutput(HyxQelStream& stream, HyxQelOutput&, int /*version*/) {
  HyxIQelObject* recorded[1];
  stream.ReadGeometryKb(recorded, 1);
  const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));
  HyxCompareContext context(newest.get(), /*tolerance in mm*/ 1e-6);
  HyxCompareResult result(/*allowSmaller*/ false, /*allowLarger*/ false);
  auto* const object = static_cast<const HyxGeometryQel*>(_otherSide->IsQelKb());
  const bool isSame = object->CompareGeometry(static_cast<HyxGeometry*>(recorded[0]), context, result);
  return isSame || result.GetOutcome() == HyxCompareUnavailable;   // such as for a sheet of a program's own kind
}
