/*
 * Works out sine, exponential and logarithm in double from short series, and narrows to float at
 * the end. Powers and cube roots go through the logarithm.
 */
#include "picture/recipes/exact.h"

#include <cmath>
#include <numbers>

using std::numbers::ln2, std::numbers::pi;

static double Sine(double angle) {
  // Brings the angle to between -pi and pi, where few terms are enough.
  angle -= std::floor(angle / (2 * pi) + .5) * (2 * pi);
  double term = angle, sum = angle;
  for (int i = 2; i < 30; i += 2) sum += term *= -angle * angle / (i * (i + 1));
  return sum;
}

static double Exp(double power) {
  if (power < -200) return 0;
  // For 1 this gives one doubling and a rest of 0.307: e^0.307 is 1.359, twice that 2.718.
  const double doublings = std::floor(power / ln2 + .5), rest = power - doublings * ln2;
  double term = 1, sum = 1;
  for (int i = 1; i < 12; i++) sum += term *= rest / i;
  return std::ldexp(sum, static_cast<int>(doublings));
}

static double Logarithm(double value) {
  int doublings;
  const double rest = std::frexp(value, &doublings), ratio = (rest - 1) / (rest + 1);
  double term = ratio, sum = ratio;
  for (int i = 3; i < 26; i += 2) sum += (term *= ratio * ratio) / i;
  return 2 * sum + doublings * ln2;
}

static float Power(double base, double power) {
  // The logarithm needs a positive value, so a base of 0 gives 0, even to the power 0.
  return base > 0 ? static_cast<float>(Exp(Logarithm(base) * power)) : 0;
}

float ExactSine(float radians) {
  return static_cast<float>(Sine(radians));
}
float ExactCosine(float radians) {
  return radians == 0 ? 1 : static_cast<float>(Sine(radians + pi / 2));
}
float ExactExp(float power) {
  return static_cast<float>(Exp(power));
}
float ExactCubeRoot(float value) {
  return Power(value, 1. / 3);
}
float ExactPower(float base, float power) {
  return Power(base, power);
}
