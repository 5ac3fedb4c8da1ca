// Counts what this thread takes from the heap with new.
#pragma once
#include <cstddef>

std::size_t AllocationsSoFar();
