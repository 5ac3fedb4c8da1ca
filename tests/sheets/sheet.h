// SHEET(portraits) { ... } draws pictures for somebody to look at. `./test --sheets [NAME...]` leaves them in
// the build's folder under pictures/, or in the folder that PICTURES names.
#pragma once
#include "benchmarks/benchmark.h"
#include "support/pictures.h"

#define SHEET(name) BENCHMARK(name)

std::string SheetFile(std::string_view name);

// For matches that run a while between pictures: the screen is small meanwhile, which saves most of the time.
class SheetScreen : TestDisplay {
 public:
  SheetScreen();
  static void Take(const std::string& file);
};
