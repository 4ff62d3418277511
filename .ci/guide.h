// What the program lines of README.md and GUIDE.md may use without making it.
//
// .ci/guide compiles each block of them that begins with ```cpp. One with a `main` is a whole program, and compiles with
// the includes that it shows. Any other is the body of a function: it has the headers and the names below, and none of
// other blocks. A name that several blocks use, and whose meaning is plain, belongs here.
#include "HyxTalvex.h"
#include <cstdio>
#include <fstream>
#include <iostream>
#include <memory>

extern HyxGeoFactory *factory, *otherFactory;
extern HyxGeoFactoryProtected* creator;
extern const HyxKept<HyxSoftwareConfiguration> newest;

extern HyxMathPoint point;
extern HyxLine* line;
extern HyxNurbsCurve *curve, *next;
extern HyxSurface* surface;
extern HyxCylinder* cylinder;
extern HyxPCurve *onPlane, *onCylinder;

extern HyxQelOperator& operation;
