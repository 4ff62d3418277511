#pragma once
class HyxIQelObject;
class HyxQelContainer;
class HyxQelObject;

// A point that stands for a factory in a record when no geometry of it is written. It never enters the factory, so
// nobody hears of it, and the next object gets the tag that it would have had anyway.
class HyxStandInPoint {
public:
  explicit HyxStandInPoint(HyxQelContainer&);   // the implicit one
  HyxStandInPoint(const HyxStandInPoint&) = delete;
  ~HyxStandInPoint();

  HyxIQelObject* GetInterface() const;

  // Ends such a point when it has been read. The next object gets its tag here too.
  static void Remove(HyxQelContainer&, HyxIQelObject* point);

private:
  HyxQelObject& _point;
};
