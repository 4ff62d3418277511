/*
 * Defines a stream attribute class, with no code of its own.
 */
#include "HyxForeignGeometryData.h"

HyxDefineAttribute(HyxForeignGeometryData, HyxQelStreamAttribute, "InternalQelAttr", 1)
