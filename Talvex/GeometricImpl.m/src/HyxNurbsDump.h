#pragma once

class HyxKnotVector;
class HyxQelOutput;

// What the dumps of multi-forms and bipars share. They divide lengths and knots by the model's scale, so that dumps of two scales compare.
namespace HyxNurbsDump {

void Banner(HyxQelOutput&, const char* className, const void* object, bool isRational);
void BeginPoints(HyxQelOutput&);                                                        // leaves the precision at 8 digits
void Knots(HyxQelOutput&, const char* direction, const HyxKnotVector*, double scale);   // "U", "V" or ""; null has no knots

}
