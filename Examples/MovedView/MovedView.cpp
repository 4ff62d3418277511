// A program looks at a line as if that were moved. Nothing is copied, and the line stays where it is.
#include "HyxTalvex.h"
#include <cstdio>

namespace {

void ShowEnd(const char* name, const HyxLine& line) {
  const HyxMathPoint end = line.EvalPoint(line.GetEndLimit());
  std::printf("%s ends at (%g, %g, %g).\n", name, end.x, end.y, end.z);
}

}

int main() {
  HyxGeoFactory* factory = HyxCreateQelContainer();
  HyxLine* line = factory->CreateLine(HyxMathPoint(10, 10, 0), HyxMathPoint(70, 55, 0));
  ShowEnd("The line", *line);
  {
    const HyxMathTransformation upwards(HyxMathOIJK, {{0, 0, 12}, HyxMathI, HyxMathJ, HyxMathK});
    const HyxKept<HyxGeometry> view(GetInstance(line, upwards));
    const auto& moved = static_cast<const HyxLine&>(*view);
    ShowEnd("Seen 12 mm higher, it", moved);
    line->SetLimits(HyxCrvLimits(line->CreateParam(0), line->CreateParam(50), HyxVerificationOn));
    ShowEnd("When the line is shortened, the view", moved);
  }
  HyxCloseQelContainer(factory);
}
