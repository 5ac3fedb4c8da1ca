#pragma once
#include <functional>

// Calls work(0) .. work(count - 1) on all cores, `batch` neighbours at a time. Calls within calls share the
// cores. It starts threads: for baking and loading, not for every frame.
void InParallel(int count, const std::function<void(int)>& work, int batch = 1);
