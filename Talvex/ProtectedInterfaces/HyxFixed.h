#pragma once
#include <type_traits>

// A degree or an order of derivation may be given as a HyxFixed in place of an int. The compiler then unrolls the loops
// over it.
template <int N> using HyxFixed = std::integral_constant<int, N>;

// Calls action(degree), with HyxFixed<2> for quadratics and HyxFixed<3> for cubics.
template <class Action> inline decltype(auto) HyxWithDegree(int degree, Action&& action) {
  switch (degree) {
    case 2: return action(HyxFixed<2>());
    case 3: return action(HyxFixed<3>());
    default: return action(degree);
  }
}

// Calls action(HyxFixed<order>), for an order from 0 to 3.
template <class Action> inline decltype(auto) HyxWithOrder(int order, Action&& action) {
  switch (order) {
    case 0: return action(HyxFixed<0>());
    case 1: return action(HyxFixed<1>());
    case 2: return action(HyxFixed<2>());
    default: return action(HyxFixed<3>());
  }
}
