// The record of a transformation manager:
//
//   the flags, which also tell the type of the manager
//   the inputs, with the images that they have already (HyxRecordedInputs.h)
//   the configuration, if the manager has one
//   the transformation
//   the positions of the images
#include "../src/HyxTransfoUnknown.h"
#include "HyxGeoBasicStreamFactory.h"
#include "HyxMovedImageCheck.h"
#include "HyxQelObject.h"
#include "HyxQelOutput.h"
#include "HyxQelStream.h"
#include "HyxQelnull.h"
#include "HyxRecordedInputs.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxTransfoManager.h"

namespace {

typedef HyxTransfoManager Manager;

enum Flag : short { WithoutConfiguration = 32, WithoutCheckInAdd = 64 };

constexpr short typeBits = 2 | 4;
constexpr struct {
  Manager::HyxTransfoManagerType type;
  short flag;
  const char* name;
} types[] = {{Manager::SingleDuplicate, 2, "SingleDuplicate"},
             {Manager::Replace, 4, "Replace"},
             {Manager::FullDuplicate, 6, "FullDuplicate"}};

// A transformation that isn't affine can neither be written nor compared.
const HyxMathTransformation& Affine(const std::optional<HyxMathTransformation>& transformation) {
  if (!transformation) HyxQelnull();
  return *transformation;
}

}

HyxExtQelReplay* Manager::IsRecordable(short& version, short& subVersion) {
  version = subVersion = 1;
  return _transformation ? new HyxGeoBasicStreamFactory : nullptr;
}

// A manager that simplifies makes no copies of its inputs.
Manager::HyxTransfoManagerType Manager::GetEffectiveType() const {
  return _strategy && _strategy->GetCode() == HyxTransfoUnknown::Simplify ? Replace : _kind;
}

// Answers the image that the replay is given. Where it is null, the replay makes one. It checks those of curves and
// surfaces as Add does, and so finds out whether they fit and how their parameters run. After SetNoCheckInAdd it takes
// equal parameters for granted.
HyxIQelObject* Manager::GetRecordedImage(const HyxAssociation& association) const {
  const HyxIQelObject& input = *association.GetIn();
  const bool isChecked = _checksImages && (input.IsATypeOf(HyxCurveType) || input.IsATypeOf(HyxSurfaceType));
  if (association.IsOutdated()) return isChecked && association.IsImageGiven() ? association.GetOut() : nullptr;
  return isChecked || association.HasEqualParameters() ? association.GetOut() : nullptr;
}

void Manager::WriteInput(HyxQelStream& stream) {
  const HyxRecordedInputs inputs(*_map, GetFactory(),
                                 [this](const HyxAssociation& association) { return GetRecordedImage(association); });
  short flags = inputs.GetFlags();
  for (const auto& each : types)
    if (each.type == GetEffectiveType()) flags |= each.flag;
  if (!_configuration) flags |= WithoutConfiguration;
  if (!_checksImages) flags |= WithoutCheckInAdd;

  stream.WriteShort(flags);
  inputs.WriteObjects(stream);
  if (_configuration) HyxExtQelReplay::StreamConfig(_configuration.get(), stream);
  stream.WriteTransformation(Affine(_transformation));
  inputs.WritePositions(stream);
}

extern "C" HyxQelOperator* HyxLoadHyxTransfoManager(HyxQelStream& stream, short, short) {
  short flags;
  stream.ReadShort(flags);
  HyxRecordedInputs inputs(flags);
  inputs.ReadObjects(stream);
  HyxKept<HyxSoftwareConfiguration> configuration;
  if (!(flags & WithoutConfiguration)) {
    HyxSoftwareConfiguration* read;
    HyxExtQelReplay::UnStreamConfig(stream, read);
    configuration.reset(read);
  }
  HyxMathTransformation transformation;
  stream.ReadTransformation(transformation);
  inputs.ReadPositions(stream);

  Manager::HyxTransfoManagerType type = Manager::Replace;
  for (const auto& each : types)
    if (each.flag == (flags & typeBits)) type = each.type;
  auto manager = std::make_unique<Manager>(transformation, inputs.GetTarget(), type, configuration.get());
  if (flags & WithoutCheckInAdd) manager->SetNoCheckInAdd();
  inputs.ForEach([&](HyxIQelObject* input, HyxIQelObject* image) {
    if (image) {
      HyxError* error = HyxErrorRaisedBy([&] { manager->Add(input, image); });
      if (!error) return;
      HyxError::Flush(error);   // the run makes another image
    }
    manager->Add(input);
  });
  return manager.release();
}

void Manager::Dump(HyxQelOutput& output) {
  output << "TransfoManager  ";
  const bool isNamed = !_nonLinear && GetEffectiveType() == _kind;
  for (const auto& [type, flag, name] : types)
    if (isNamed && type == _kind) output << name;
  output << "\n";
  if (_transformation) {
    output << "Transformation Matrix: \n";
    for (const auto& [x, y, z] : _transformation->Matrix.a) output << x << " " << y << " " << z << "\n";
    output << _transformation->Vector << "\n";
  }
  DumpAssociations(output);
}

// Comparing the images

bool Manager::ValidateOutput(HyxQelStream& stream, HyxQelOutput& output, int mode) {
  int result = 0;
  if (_map->Size() > 0) {
    const std::string line(71, '=');
    output << line << "\n";
    if (!_checksImages) {
      output << " HyxTransfoManager::ValidateOutput: No distance check due to NoCheckInAdd=1 \n";
    } else {
      HyxMovedImageCheck check(Affine(_transformation), _map->GetGeo(0)->GetToleranceObject(), output);
      for (int i = 0; i < _map->Size(); ++i) {
        const int found = ValidateImage(*_map->GetAssoc(i), check, output);
        if (result == 0) result = found;
      }
    }
    output << line << "\n";
  }
  return result == 0 && HyxCloneManager::ValidateOutput(stream, output, mode);
}

// Answers 0 when nothing is wrong with the image.
int Manager::ValidateImage(const HyxAssociation& association, HyxMovedImageCheck& check, HyxQelOutput& output) const {
  const HyxIQelObject& input = *association.GetIn();
  const HyxIQelObject* const image = association.GetOut();
  if (association.GetInputType() == HyxAssociation::Linked) return 0;

  int result = 0;
  const char* remark = "";
  if (!input.IsATypeOf(HyxCurveType) && !input.IsATypeOf(HyxSurfaceType)) remark = " is not a curve or surface ";
  else if (image == &input) remark = " invariant ";
  else if (!image) {
    result = HyxMovedImageCheck::NoImage;
    remark = " has no image ";
  } else if (image->IsNull()) remark = " image has been deleted ";
  else if (!_isSimilitude) return 0;
  else result = check.Compare(association);
  output << " HyxTransfoManager::ValidateOutput RC= " << result << " for " << input.IsQelKb()->IsA() << "_"
         << input.GetPersistentTag() << remark << "\n";
  return result;
}
