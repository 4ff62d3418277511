#pragma once
#include <tuple>

// The macros that the table of adapters in HyxAdapter.h is made of. The table names an operation with the number of its
// arguments, and these macros take its types from the interface.

// The result and the argument types of an operation.
template <class R, class... A> struct HyxSignature {
  typedef R Result;
  template <int i> using Argument = std::tuple_element_t<i, std::tuple<A...>>;
};

// The class C, named so that it depends on a template parameter. Its operations are then looked up only when an adapter
// is used.
template <class C, class> struct HyxDeclaring { typedef C Type; };

// clang-format off
#define HYX_LIST(...) __VA_ARGS__

// The type of HyxSignature2<C>(&C::F) is the HyxSignature of the F with two arguments that C declares, whatever other
// operations have that name. There is such a function for each number of arguments from 0 to 7.
#define HYX_SIGNATURE(n, classes, ...)                                              \
  template <class C, class R classes>                                               \
  HyxSignature<R __VA_OPT__(,) __VA_ARGS__> HyxSignature##n(R (C::*)(__VA_ARGS__)); \
  template <class C, class R classes>                                               \
  HyxSignature<R __VA_OPT__(,) __VA_ARGS__> HyxSignature##n(R (C::*)(__VA_ARGS__) const);
HYX_SIGNATURE(0, )
HYX_SIGNATURE(1, HYX_LIST(, class T1), T1)
HYX_SIGNATURE(2, HYX_LIST(, class T1, class T2), T1, T2)
HYX_SIGNATURE(3, HYX_LIST(, class T1, class T2, class T3), T1, T2, T3)
HYX_SIGNATURE(4, HYX_LIST(, class T1, class T2, class T3, class T4), T1, T2, T3, T4)
HYX_SIGNATURE(5, HYX_LIST(, class T1, class T2, class T3, class T4, class T5), T1, T2, T3, T4, T5)
HYX_SIGNATURE(6, HYX_LIST(, class T1, class T2, class T3, class T4, class T5, class T6), T1, T2, T3, T4, T5, T6)
HYX_SIGNATURE(7, HYX_LIST(, class T1, class T2, class T3, class T4, class T5, class T6, class T7),
              T1, T2, T3, T4, T5, T6, T7)

// The result type, the type of argument i, and the parameter list of the operation F with n arguments.
#define HYX_RESULT(n, F) typename decltype(HyxSignature##n<Declaring>(&Declaring::F))::Result
#define HYX_ARGUMENT(n, F, i) typename decltype(HyxSignature##n<Declaring>(&Declaring::F))::template Argument<i>
#define HYX_PARAMETERS_0(n, F)
#define HYX_PARAMETERS_1(n, F) HYX_ARGUMENT(n, F, 0) a
#define HYX_PARAMETERS_2(n, F) HYX_PARAMETERS_1(n, F), HYX_ARGUMENT(n, F, 1) b
#define HYX_PARAMETERS_3(n, F) HYX_PARAMETERS_2(n, F), HYX_ARGUMENT(n, F, 2) c
#define HYX_PARAMETERS_4(n, F) HYX_PARAMETERS_3(n, F), HYX_ARGUMENT(n, F, 3) d
#define HYX_PARAMETERS_5(n, F) HYX_PARAMETERS_4(n, F), HYX_ARGUMENT(n, F, 4) e
#define HYX_PARAMETERS_6(n, F) HYX_PARAMETERS_5(n, F), HYX_ARGUMENT(n, F, 5) f
#define HYX_PARAMETERS_7(n, F) HYX_PARAMETERS_6(n, F), HYX_ARGUMENT(n, F, 6) g

// The override of F that calls the function of that name on the object.
#define HYX_FORWARD(n, F, constness, ...) \
  HYX_RESULT(n, F) F(HYX_PARAMETERS_##n(n, F)) constness override { return this->GetObject()->F(__VA_ARGS__); }
#define HYX_FORWARD_0(F, constness) HYX_FORWARD(0, F, constness)
#define HYX_FORWARD_1(F, constness) HYX_FORWARD(1, F, constness, a)
#define HYX_FORWARD_2(F, constness) HYX_FORWARD(2, F, constness, a, b)
#define HYX_FORWARD_3(F, constness) HYX_FORWARD(3, F, constness, a, b, c)
#define HYX_FORWARD_4(F, constness) HYX_FORWARD(4, F, constness, a, b, c, d)
#define HYX_FORWARD_5(F, constness) HYX_FORWARD(5, F, constness, a, b, c, d, e)
#define HYX_FORWARD_6(F, constness) HYX_FORWARD(6, F, constness, a, b, c, d, e, f)
#define HYX_FORWARD_7(F, constness) HYX_FORWARD(7, F, constness, a, b, c, d, e, f, g)

// Of a question with two forms, the override that returns its answer. It calls that form of the object if there is one,
// and else the form that writes its answer. HYX_PAIR_n gives the overrides of both forms.
#define HYX_ANSWER(n, F, ...)                                        \
  HYX_RESULT(n, F) F(HYX_PARAMETERS_##n(n, F)) const override {      \
    if constexpr (requires { this->GetObject()->F(__VA_ARGS__); }) { \
      return this->GetObject()->F(__VA_ARGS__);                      \
    } else {                                                         \
      HYX_RESULT(n, F) answer;                                       \
      this->GetObject()->F(__VA_ARGS__ __VA_OPT__(,) answer);        \
      return answer;                                                 \
    }                                                                \
  }
#define HYX_PAIR_0(F, constness) HYX_FORWARD_1(F, const) HYX_ANSWER(0, F)
#define HYX_PAIR_1(F, constness) HYX_FORWARD_2(F, const) HYX_ANSWER(1, F, a)
#define HYX_PAIR_2(F, constness) HYX_FORWARD_3(F, const) HYX_ANSWER(2, F, a, b)

// Applies `forward` to a list of up to 60 operations. A macro can't call itself, so each step leaves the next one
// unexpanded, and HYX_SCAN has the preprocessor read the result again and again.
#define HYX_EACH(forward, constness, F, ...) \
  forward(F, constness) __VA_OPT__(HYX_EACH_AGAIN HYX_NONE (forward, constness, __VA_ARGS__))
#define HYX_EACH_AGAIN() HYX_EACH
#define HYX_NONE ()
#define HYX_SCAN(...) HYX_SCAN3(HYX_SCAN3(HYX_SCAN3(HYX_SCAN3(__VA_ARGS__))))
#define HYX_SCAN3(...) HYX_SCAN2(HYX_SCAN2(HYX_SCAN2(HYX_SCAN2(__VA_ARGS__))))
#define HYX_SCAN2(...) HYX_SCAN1(HYX_SCAN1(HYX_SCAN1(HYX_SCAN1(__VA_ARGS__))))
#define HYX_SCAN1(...) __VA_ARGS__

// The overrides for a list of operations with n arguments each: const ones, others, and questions with two forms.
#define HYX_CONST(n, ...) HYX_SCAN(HYX_EACH(HYX_FORWARD_##n, const, __VA_ARGS__))
#define HYX_NONCONST(n, ...) HYX_SCAN(HYX_EACH(HYX_FORWARD_##n, , __VA_ARGS__))
#define HYX_BOTH_FORMS(n, ...) HYX_SCAN(HYX_EACH(HYX_PAIR_##n, const, __VA_ARGS__))

// Defines the class template ClassAdapter, derived from BaseAdapter, with the given overrides.
#define HYX_ADAPTER(Class, Base, ...)                                                                       \
  template <class Interface, class Object> class Class##Adapter : public Base##Adapter<Interface, Object> { \
    typedef typename HyxDeclaring<Class, Object>::Type Declaring;                                           \
                                                                                                            \
  public:                                                                                                   \
    using Base##Adapter<Interface, Object>::Base##Adapter;                                                  \
    __VA_ARGS__                                                                                             \
  };
// clang-format on
