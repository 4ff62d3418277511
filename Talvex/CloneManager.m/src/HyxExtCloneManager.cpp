#include "HyxExtCloneManager.h"

HyxExtCloneManager::~HyxExtCloneManager() = default;

void HyxExtCloneManager::TestAndInitMultiCopyPaste(HyxSoftwareConfiguration*, HyxGeoFactory*, HyxGeoFactory*,
                                                   const HyxMathTransformation*, HyxCloneManagerType, short&,
                                                   HyxMapGeoToAssoc*&) {}

void HyxExtCloneManager::TestInterFactoryCompatibity(int, HyxGeoFactory*, HyxGeoFactory*, HyxIQelObject*, unsigned char,
                                                     const HyxMathNonLinearTransformation*,
                                                     const HyxMathTransformation*) {}
