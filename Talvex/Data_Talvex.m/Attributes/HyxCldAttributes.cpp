/*
 * Defines two stream attributes through the macro alone, with no methods here.
 */
#include "HyxCldAttributes.h"

HyxDefineAttribute(HyxCldPointAttributes, HyxQelStreamAttribute, "HyxCldAttributesOnPoint", 1)
HyxDefineAttribute(HyxCldTriangleAttributes, HyxQelStreamAttribute, "HyxCldAttributesOnTriangle", 1)
