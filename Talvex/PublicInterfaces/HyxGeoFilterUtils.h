#pragma once

class HyxGeometry;
class HyxSoftwareConfiguration;

// Rules out pairs of geometries that lie far apart, before an operator computes where they meet or how near they come.
//
// It looks at ever tighter boxes: along the axes, oriented, and clouds of oriented ones (HyxMathBox.h). The geometries
// make these themselves, and keep them until they change. So a program that compares each of many geometries with all
// others asks each for its boxes once (HyxGeometry::GetAdvancedBoundingBox), and then only for what is kept. A box that
// is empty, or that a geometry can't give, tells nothing. A null geometry is fatal.
class HyxGeoFilterUtils {
public:
  // Answers 0 when the boxes prove that the two geometries come nowhere nearer to each other than the resolution of the
  // first, and 1 when they may meet. An inflation above 0 first moves all faces of both boxes outwards by that much.
  // With `onlyCachedAdvancedBoxes`, oriented boxes and clouds count only where both geometries keep them already.
  //
  // Below the level HyxQelVersionLevel_GeoFilterUtils_IsIntersectionPossible, and without a configuration, oriented
  // boxes are rounded to single precision, and are larger by that.
  static unsigned char IsIntersectionPossible(HyxSoftwareConfiguration*, const HyxGeometry* first,
                                              const HyxGeometry* second, double inflation,
                                              unsigned char onlyCachedAdvancedBoxes);
  // Does the same without an inflation, and with kept boxes only.
  static unsigned char IsIntersectionPossible(HyxSoftwareConfiguration*, const HyxGeometry* first,
                                              const HyxGeometry* second);

  // Answers a number that the squared distance between the geometries is not below; it may be 0. This comes from the
  // tightest boxes that both give, or with `computeAll` is the largest that any of the boxes tell.
  static double SquareDistanceMinorant(const HyxGeometry* first, const HyxGeometry* second, unsigned char computeAll,
                                       unsigned char onlyCachedAdvancedBoxes);
};
