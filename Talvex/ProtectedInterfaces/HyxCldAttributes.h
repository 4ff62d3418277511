#pragma once
#include "HyxQelClassPool.h"
#include "HyxQelStreamAttribute.h"

// An attribute of a cloud of points, for the libraries that handle clouds.
class HyxCldAttribute : public HyxQelVirtual {};

// What the attributes on the points of a cloud and on its triangles share. The libraries that handle clouds derive from
// the two classes below, and override what they need. By default there is nothing to store and nothing can be edited.
template <class Attributes> class HyxCldAttributes : public HyxQelStreamAttribute {
public:
  void Stream(HyxQelStream&) const override {}
  void UnStream(HyxQelStream&) override {}

  virtual Attributes* CreateOfSameType() const { return nullptr; }
  // Each point or triangle has an attribute, which its index names. These answer whether they have done their work.
  virtual bool SetNbAttributes(int /*count*/) { return false; }
  virtual bool AddAttribute() { return false; }
  virtual bool CopyAttribute(const Attributes* /*source*/, int /*from*/, int /*to*/) { return false; }
  virtual bool MoveAttribute(int /*from*/, int /*to*/) { return false; }
  virtual bool RemoveAttribute(int /*index*/) { return false; }
};

class HyxCldPointAttributes : public HyxCldAttributes<HyxCldPointAttributes> {
  HyxDeclareAttribute(HyxCldPointAttributes)
  HyxDeclareClassPool(HyxCldPointAttributes, 10, hyxqelPoolTEMP)

  virtual bool SwapAttributes(int /*first*/, int /*second*/) { return false; }
};

class HyxCldTriangleAttributes : public HyxCldAttributes<HyxCldTriangleAttributes> {
  HyxDeclareAttribute(HyxCldTriangleAttributes)
  HyxDeclareClassPool(HyxCldTriangleAttributes, 10, hyxqelPoolTEMP)
};
