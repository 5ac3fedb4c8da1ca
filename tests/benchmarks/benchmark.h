// BENCHMARK(objects) { ... } prints what something costs. `./test --benchmark [NAME...]` runs them.
#pragma once
#include <functional>
#include <string>

// Processor time of all threads, in milliseconds: the least of several runs, since a busy machine only adds.
double LeastMilliseconds(int runs, const std::function<void()>& work);
void Fail(const std::string& why);  // goes on, but the program ends with an error
bool EnterBenchmark(std::string name, void (*run)());

#define BENCHMARK(name)                                                            \
  static void Benchmark_##name();                                                  \
  static const bool is_##name##_entered = EnterBenchmark(#name, Benchmark_##name); \
  static void Benchmark_##name()
