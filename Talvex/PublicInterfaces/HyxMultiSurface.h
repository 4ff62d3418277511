#pragma once
#include "HyxGuid.h"
#include "HyxKept.h"
#include "HyxMathCompound.h"
#include "HyxQelClassPool.h"
#include "HyxString.h"
#include "HyxSurLimits.h"
#include "HyxSurface.h"
#include <memory>
#include <optional>
#include <vector>

class HyxGeoFactory;
class HyxListPtrHyxPCurve;
class HyxListPtrHyxSurface;
class HyxListPtrHyxSurLimits;
class HyxMultiSurface;
class HyxQelOutput;
class HyxQelStream;

// A position on a multi-surface: the column and the row of a patch, and a position on that patch. It must be made anew
// when the patch gets another surface. It doesn't own the multi-surface. What needs one is fatal without it.
class HyxMultiSurParam {
public:
  HyxMultiSurParam() = default;   // on no multi-surface
  HyxMultiSurParam(double globalU, double globalV, const HyxMultiSurface*);

  void SetMultiSurParam(const HyxMultiSurParam& other) { *this = other; }
  void SetReference(const HyxMultiSurface* multiSurface) { _multiSurface = multiSurface; }
  const HyxMultiSurface* GetReference() const { return _multiSurface; }
  void SetParam(double globalU, double globalV);
  void SetParam(int iU, int iV, const HyxSurParam& onPatch) {
    _iU = iU;
    _iV = iV;
    _onPatch = onPatch;
  }

  void GetIndex(int& iU, int& iV) const {
    iU = _iU;
    iV = _iV;
  }
  void GetParam(int& iU, int& iV, HyxSurParam& onPatch) const {
    GetIndex(iU, iV);
    onPatch = _onPatch;
  }
  void GetParam(double& globalU, double& globalV) const;
  HyxSurface* GetSurface() const;   // the patch
  // The rest gives the parameters that the patch itself has there.
  void GetParam(double& u, double& v, int& iU, int& iV) const {
    _onPatch.GetParams(u, v);
    GetIndex(iU, iV);
  }
  double GetSurParamU() const { return _onPatch.GetParamU(); }
  double GetSurParamV() const { return _onPatch.GetParamV(); }

private:
  HyxSurParam _onPatch;
  int _iU = 0, _iV = 0;
  const HyxMultiSurface* _multiSurface = nullptr;
};

// A grid of surfaces that serves as one. Each surface is a patch, and counts within the limits that are given with it.
//
//   HyxMultiSurface skin(2, 1, &surfaces, nullptr);   // two patches beside each other in U
//   HyxMultiSurParam position;
//   HyxMathPoint point;
//   skin.CreateParam(12.5, 3, position);
//   skin.EvalPoint(position, point);
//
// Columns lie beside each other in U and rows in V. Both count from 0, and lists hold the patches column by column.
//
// All patches of a column must have the same limits in u, and all patches of a row the same limits in v. That isn't
// checked: on a patch with other limits, positions give points of another part of its surface. The next column or row
// may begin at any parameter.
//
// The global parameters (U, V) begin at 0 and run on over the whole grid: a column is as wide as its patch in row 0,
// and a row as high as its patch in column 0.
//
// A multi-surface is no object of a factory. It keeps references on its surfaces, which must stay in the model as long
// as it is used. It must be filled before any operation that evaluates or measures it, which is fatal or raises
// HyxTalvexInputError::InvalidInputValueLargerThanR otherwise. Limits without extent raise the same error. It serves
// one thread at a time, even for queries.
class HyxMultiSurface : public HyxQelVirtual {
public:
  HyxDeclareClassPool(HyxMultiSurface, 5, hyxqelPoolTEMP)

  // An empty grid, to be filled with SetSurface. A count below 1, or too many patches, raise
  // HyxTalvexInputError::InvalidInputValueLargerThanR.
  HyxMultiSurface(int countU, int countV);
  // Takes countU * countV surfaces. Without limits, each counts within those that it has now.
  HyxMultiSurface(int countU, int countV, const HyxListPtrHyxSurface*, const HyxListPtrHyxSurLimits*);
  // Fills the patch (0, 0) only.
  HyxMultiSurface(int countU, int countV, HyxSurface*, const HyxSurLimits&);
  HyxMultiSurface(const HyxMultiSurface&) = delete;
  HyxMultiSurface& operator=(const HyxMultiSurface&) = delete;
  ~HyxMultiSurface() override;

  size_t GetStaticMemoryBytes() const override { return sizeof(HyxMultiSurface); }
  size_t GetDynamicMemoryBytes() const override { return _patches.capacity() * sizeof(Patch); }

  // For a patch outside the grid, SetSurface and the forms of GetSurface raise
  // HyxTalvexInputError::InvalidInputValueBeetweenI.
  void SetSurface(int iU, int iV, HyxSurface*, const HyxSurLimits&);
  HyxSurface* GetSurface(int iU, int iV) const;   // null for a patch that isn't filled
  HyxSurface* GetSurface(int iU, int iV, HyxSurLimits&) const;
  void GetSurfaceExtremities(int iU, int iV, double& lowU, double& lowV, double& highU, double& highV) const;
  // Finds the first patch that is this surface. It leaves the indices alone when there is none.
  void GetIndexesSurface(const HyxSurface*, int& iU, int& iV) const;
  int GetNumberOfSurfacesU() const { return _countU; }
  int GetNumberOfSurfacesV() const { return _countV; }
  const HyxString& GetName() const { return _name; }   // for its users
  void SetName(const HyxString& name) { _name = name; }

  // Gives each surface the limits within which it counts here, and appends all patches to the list.
  void Yolt_SetCurrentLimits(HyxListPtrHyxSurface&, int& countU, int& countV) const;

  // The ranges of the global parameters, over the whole grid and over one patch.
  void GetGlobalLimits(double& lowU, double& lowV, double& highU, double& highV) const;
  void GetInternalGlobalLimits(int iU, int iV, double& lowU, double& lowV, double& highU, double& highV) const;

  // A border between two patches belongs to the lower one, and beyond the grid its outer patches go on. Indices that
  // are given must lie within the grid.
  void CreateParam(double globalU, double globalV, HyxMultiSurParam&) const;
  void ConvertGlobalToLocal(double globalU, double globalV, double& u, double& v, int& iU, int& iV) const;
  void ConvertGlobalToLocal(double globalU, double globalV, HyxSurParam&, int& iU, int& iV) const;
  void ConvertLocalToGlobal(double u, double v, int iU, int iV, double& globalU, double& globalV) const;
  void ConvertLocalToGlobal(const HyxSurParam&, int iU, int iV, double& globalU, double& globalV) const;

  void EvalPoint(const HyxMultiSurParam&, HyxMathPoint&) const;
  void EvalFirstDeriv(const HyxMultiSurParam&, HyxMathVector& dU, HyxMathVector& dV) const;
  void EvalNormal(const HyxMultiSurParam&, HyxMathDirection&) const;

  // Gives the coordinates as functions of the global parameters. They belong to the multi-surface, which locks its
  // surfaces for them until a patch changes.
  void GetGlobalEquation(const HyxMathFunctionXY*& x, const HyxMathFunctionXY*& y, const HyxMathFunctionXY*& z) const;

  // How a multi-surface knows whether it is closed.
  enum ClosureState {
    Imposed = -1,   // by SetClosedU or SetClosedV
    NotComputed = 0,
    Computed = 1
  };
  static constexpr int ComputeAgain = -5;

  // Tell whether the low and the high border of the grid meet, within the resolution, at their ends and in the middle.
  // That is computed once. The second forms compute it again when `state` is ComputeAgain, unless it was imposed, and
  // then give the ClosureState; `state` may be null.
  unsigned char IsC0ClosedU() const { return IsC0ClosedU(nullptr); }
  unsigned char IsC0ClosedV() const { return IsC0ClosedV(nullptr); }
  unsigned char IsC0ClosedU(int* state) const { return IsClosed(_closureU, state); }
  unsigned char IsC0ClosedV(int* state) const { return IsClosed(_closureV, state); }
  // Impose that the grid is closed. A `closed` of 0 does nothing.
  void SetClosedU(unsigned char closed) { Impose(_closureU, closed); }
  void SetClosedV(unsigned char closed) { Impose(_closureV, closed); }

  // Widen the limits of the patches along the open borders of the grid, as far as the surfaces reach: each side by its
  // own distance, or all by the same. With `isAbsolute` 0 that is a ratio of each patch's extent. The two questions
  // answer 1 when every surface reaches farther than that.
  unsigned char CanExtendLimits(double distance, unsigned char isAbsolute) const;
  void ExtendLimits(double distance, unsigned char isAbsolute);
  unsigned char CanExtendLimits(double lowU, double lowV, double highU, double highV) const;
  void ExtendLimits(double lowU, double lowV, double highU, double highV);

  // Draws the straight line between two points of the plane of global parameters: one p-line for each patch that it
  // crosses, in the factory of the patch (0, 0). Where the grid is known to be closed, which IsC0ClosedU and V find
  // out, the line may run through the seam, up to 999 times. Where it is open, a start outside is moved to the border.
  //
  // Answers S_OK, or E_FAIL for a line without length and for one that leaves the grid. The list is emptied first, and
  // then holds the lines in their order, also those in front of a failure.
  HRESULT CreatePLine(const HyxMathPoint2D& start, const HyxMathPoint2D& end, HyxListPtrHyxPCurve& lines,
                      unsigned char = 0, const HyxMathPoint* = nullptr, const HyxMathPoint* = nullptr) const;

  // Stream writes the multi-surface with its surfaces, at any place that takes geometry (HyxMathStreamImpl.h). UnStream
  // answers a new one, which the caller deletes, or null for a record that is cut or damaged.
  //
  // The surfaces come in a factory of their own, which the caller closes: *factory gets it if it is null. If it is a
  // factory already, they are copied into that one, and nothing else is left. `factory` may be null.
  void Stream(HyxQelStream&) const;
  static HyxMultiSurface* UnStream(HyxQelStream&, HyxGeoFactory** factory);

  void Dump(HyxQelOutput&) const;
  // Shows the patches in two colours in turn, each of three components from 0 to 15, within the limits in which they
  // count here.
  void SetColoursAndPlot(const int* colourA, const int* colourB);

private:
  struct Patch {
    HyxKept<HyxSurface> surface;
    HyxSurLimits limits;
  };
  struct Breaks {
    HyxMathBreaks u, v;
  };
  struct Equations;
  struct Closure {
    ClosureState state = NotComputed;
    bool isClosed = false;
  };
  // How far the four borders are to move.
  struct Margins {
    double lowU, lowV, highU, highV;
    bool areRatios;
  };
  struct WidenedPatch {
    int iU, iV;
    HyxSurLimits limits;
  };

  size_t IndexOf(int iU, int iV) const { return static_cast<size_t>(iU) * _countV + iV; }
  size_t CheckedIndex(int iU, int iV) const;
  const HyxSurface& SurfaceAt(const HyxMultiSurParam&, HyxSurParam& onPatch) const;
  HyxGeoFactory& GetFactory() const;   // of the patch (0, 0)
  const Breaks& GetBreaks() const { return _breaks ? *_breaks : ComputeBreaks(); }
  const Breaks& ComputeBreaks() const;
  void ForgetComputed();

  unsigned char IsClosed(Closure&, int* state) const;
  void ComputeClosure() const;
  static void Impose(Closure&, unsigned char closed);
  std::vector<WidenedPatch> FindWidened(const Margins&, unsigned char& isPossible) const;
  void Widen(const Margins&);

  static std::unique_ptr<HyxMultiSurface> Read(HyxQelStream&, HyxGeoFactory** factory);
  void ReadClosures(HyxQelStream&, bool hasStates);
  void CopySurfacesInto(HyxGeoFactory*);

  int _countU, _countV;
  std::vector<Patch> _patches;
  HyxString _name;
  mutable Closure _closureU, _closureV;
  // These two are computed when they are needed, and forgotten when a patch changes.
  mutable std::optional<Breaks> _breaks;
  mutable std::unique_ptr<const Equations> _equations;
};
