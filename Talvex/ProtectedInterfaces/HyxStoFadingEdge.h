#pragma once
#include "HyxQelClassPool.h"
#include "HyxQelStreamAttribute.h"
#include "HyxStoFadingEdgeImpl.h"

// A fading edge, as an attribute of the body that it belongs to.
class HyxStoFadingEdge : public HyxQelStreamAttribute, public HyxStoFadingEdgeImpl {
  HyxDeclareAttribute(HyxStoFadingEdge)
  HyxDeclareClassPool(HyxStoFadingEdge, 10, hyxqelPoolTEMP)

  HyxStoFadingEdge() = default;
  HyxStoFadingEdge(const HyxRawCollint& vertexTags, double start, double end, unsigned char isClosed) {
    SetData(vertexTags, start, end, isClosed);
  }

  using HyxStoFadingEdgeImpl::Stream;
  using HyxStoFadingEdgeImpl::UnStream;
  void Stream(HyxQelStream&) const override;
  void UnStream(HyxQelStream&) override;
  void Dump(HyxQelOutput& output) const override { HyxStoFadingEdgeImpl::Dump(output); }
};

// These make an attribute that the caller holds, and lets go of with ReleaseAttrRef.
HyxStoFadingEdge* HyxCreateStoFadingEdge();
HyxStoFadingEdge* HyxCreateStoFadingEdge(const HyxStoFadingEdge&);
HyxStoFadingEdge* HyxCreateStoFadingEdge(const HyxRawCollint& vertexTags, double start, double end,
                                         unsigned char isClosed);
