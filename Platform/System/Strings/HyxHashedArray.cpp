#include "HyxHashedArray.h"

static bool IsPrime(int odd) {
  for (int divisor = 3; divisor <= odd / divisor; divisor += 2)
    if (odd % divisor == 0) return false;
  return true;
}

int HyxFirstPrimeFrom(int n) {
  int odd = std::max(n, 7) | 1;
  while (!IsPrime(odd)) odd += 2;   // the largest int is a prime
  return odd;
}
