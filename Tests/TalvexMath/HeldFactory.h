/*
 * Gives a model a second factory interface through which NURBS curves, curves on surfaces and
 * surfaces are created as held geometry. A caller gets the interface from Factory, and its GetImpl
 * hands out the creator, which adds the held object to the model, sets its definition and returns
 * its interface. Both share the one model, and a few questions go on to the model's own factory.
 */
#pragma once
#include "HeldGeometry.h"
#include "HyxGeoFactoryProtected.h"

// A model with a second factory interface, whose NURBS creations make held geometry in it. Every other creation or question is fatal.

// clang-format off
#define HELD_OVERRIDE(n, F, constness) HYX_RESULT(n, F) F(HYX_PARAMETERS_##n(n, F)) constness override { HyxQelnull(); }
// HELD_OVERRIDE wants the number of parameters first, so the two arguments change places here.
#define HELD_OVERRIDE_CONST(F, n) HELD_OVERRIDE(n, F, const)
// The empty last argument leaves out the const.
#define HELD_OVERRIDE_NONCONST(F, n) HELD_OVERRIDE(n, F, )
#define HELD_CONST(n, ...) HYX_SCAN(HYX_EACH(HELD_OVERRIDE_CONST, n, __VA_ARGS__))   // as HYX_CONST and HYX_NONCONST
#define HELD_NONCONST(n, ...) HYX_SCAN(HYX_EACH(HELD_OVERRIDE_NONCONST, n, __VA_ARGS__))
// clang-format on
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-parameter"

class HeldFactory : public Model {
public:
  HyxGeoFactory* Factory() { return &_factory; }

private:
  // Makes the creations in the list fatal by default, so that Creator overrides only the three it
  // supports.
  struct Refusing : HyxGeoFactoryProtected {
    Refusing() : HyxGeoFactoryProtected(HyxQelImplicit) {}
#define HELD_CREATION(Kind, name, parameters) \
  Kind* name parameters override { HyxQelnull(); }
    HYX_BASIC_CREATIONS(HELD_CREATION)
  };

  struct Creator : Refusing {
    typedef HyxGeoFactoryProtected Declaring;
    explicit Creator(Model& model) : model(model) {}

    // The held curve is added to the model with its knots first, and Defined then fills in the
    // rest. The last parameter isn't used.
    HyxNurbsCurve* CreateNurbsCurveBasic(const HyxKnotVector& knots, const int& isRational, const HyxMathSetOfPoints& points, const double* weights,
                                         HyxParameterizationOption option, int) override {
      return Defined(model.Add<HeldCurve>(knots), knots, isRational, points, weights, option);
    }
    HyxPNurbs* CreatePNurbsBasic(HyxKnotVector& knots, const int& isRational, const double* uv, const double* weights, HyxSurface* surface,
                                 HyxParameterizationOption option, int) override {
      return Defined(model.Add<HeldPCurve>(surface, knots), knots, isRational, uv, weights, surface, option);
    }
    HyxNurbsSurface* CreateNurbsSurfaceBasic(const HyxKnotVector& u, const HyxKnotVector& v, const int& isRational, const HyxMathGridOfPoints& points,
                                             const double* weights, HyxParameterizationOption option, int) override {
      return Defined(model.Add<HeldSurface>(u, v), u, v, isRational, points, weights, option);
    }
    // The definition has to be set before the interface is handed out. The return type follows
    // from the kind of held geometry.
    template <class Held> static auto Defined(Held* held, const auto&... definition) -> decltype(held->Interface()) {
      held->SetDefinition(definition...);
      return held->Interface();
    }
    // Tolerances come from the model's own factory, so both factories measure alike.
    const HyxTolerance& GetToleranceObject() const override { return model.factory->GetToleranceObject(); }

    HELD_CONST(0, GetGeoFactory, GetImplicitGeoFactory, GetScaleCategory, GetModelSize, GetInfinite, GetUnit, GetNbKernelAttributeKeys)
    HELD_CONST(1, GetResolution)
    HELD_CONST(2, CompareTolerances, GetKernelAttributeKey)
    HELD_NONCONST(0, GetGeoMeshFactory)
    HELD_NONCONST(1, GetGeoPolyFactory, GetGeoImplicitFactory, SetScaleCategory, SetModelSize, SetUnit, RemoveKernelAttributeKey)
    HELD_NONCONST(2, AddKernelAttributeKey)
    HELD_NONCONST(3, SetModelSizeAndResolution)
    HELD_NONCONST(4, SetScaleOptionBasic, GetScaleOptionBasic)
    void Remove(HyxBody*, HyxTopData&) override { HyxQelnull(); }
    void Remove(HyxIQelObject*, HyxQelJournalList*) override { HyxQelnull(); }
    void Remove(HyxIQelObject*, HyxIQelContainer::HyxRemovingDependancies) override { HyxQelnull(); }

    Model& model;
  };

  struct Interface : HyxIQelObjectAdapter<HyxGeoFactory, HyxRootContainerQel> {
    typedef HyxGeoFactory Declaring;
    explicit Interface(Model& model) : HyxIQelObjectAdapter(model.container, true), creator(model) {}

    // Only number 1 leads to the creator, and any other gets the implementation of the adapter.
    HyxBaseUnknown* GetImpl(int which) const override { return which == 1 ? &creator : _Impl; }

    HELD_CONST(0, GetModelSize, GetInfinite)
    HELD_CONST(1, GetResolution)
    HELD_NONCONST(0, CreateMacroPoint)
    HELD_NONCONST(1, CreateCartesianPoint, CreatePlane)
    HELD_NONCONST(2, Next, FindObjectFromTag, Remove)
    HELD_NONCONST(3, FindObjectsFromTag, CreateCartesianPoint, CreatePointOnEdgeCurve, CreatePLine)
    HELD_NONCONST(5, CreateNurbsCurve)
    HELD_NONCONST(6, CreateNurbsSurface)
    HyxGeoFactory* GetGeoFactory() const override { return creator.model.factory; }
    HyxGeoFactory* GetImplicitGeoFactory() const override { return creator.model.factory->GetImplicitGeoFactory(); }
    // Both overloads have two parameters. The macros get just a name and a number, which can't
    // tell them apart, so these are written out.
    HyxLine* CreateLine(const HyxMathPoint&, const HyxMathDirection&) override { HyxQelnull(); }
    HyxLine* CreateLine(const HyxMathPoint&, const HyxMathPoint&) override { HyxQelnull(); }

    // Mutable, because the const GetImpl hands it out as a pointer that isn't const.
    mutable Creator creator;
  };

  // The base Model is built before this member, so its container is there when the interface asks
  // for it.
  Interface _factory{*this};
};

#pragma GCC diagnostic pop
