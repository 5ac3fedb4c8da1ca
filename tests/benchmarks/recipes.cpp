/*
 * Times the baking of a copied content folder, first with an empty cache, then unchanged, then
 * after one edit at a time. Content, cache and pack share one temporary folder, so each bake
 * starts from what the one before left, and the order of the steps decides what is measured. A
 * second benchmark loads two maps and times their data, their picture and their ground mesh.
 */
#include <chrono>
#include <cstdio>
#include <filesystem>

#include "base/bake.h"
#include "base/files.h"
#include "base/text.h"
#include "benchmarks/benchmark.h"
#include "picture/maps/ground_mesh.h"
#include "support/temporary_folder.h"
#include "support/test_game.h"

namespace fs = std::filesystem;

static void TimeBake(const char* what, const std::string& folder) {
  const auto start = std::chrono::steady_clock::now();
  // One run only: a second would find the cache that the first has filled.
  const double processor = LeastMilliseconds(
      1, [&] { BakeFolder(folder + "/content", folder + "/cache").pack.Save(folder + "/pack"); });
  std::printf("  %s: %.1f s of processor time, %.1f s on the clock\n", what, processor / 1000,
              std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
}

BENCHMARK(baking) {
  const TemporaryFolder folder;
  fs::create_directory_symlink(SourcePath("src"), folder.path + "/src");
  fs::create_directory(folder.path + "/content");
  // Copied and not linked, because change() rewrites recipes. Without the recursive option,
  // fs::copy takes just the files that lie directly in each folder.
  for (const std::string part : {"shapes", "surfaces", "maps", "effects"})
    fs::copy(SourcePath("content/" + part), folder.path + "/content/" + part);
  TimeBake("all recipes", folder.path);
  std::printf("  their pack: %.0f MB\n", fs::file_size(folder.path + "/pack") / 1e6);
  TimeBake("nothing changed", folder.path);
  // Edits add up over the benchmark, but the earlier ones are baked already when the next is
  // timed.
  const auto change = [&](const std::string& name, std::string_view old, std::string_view with) {
    const std::string file = folder.path + "/content/" + name + ".recipe";
    WriteFile(file, {Replaced(*ReadFile(file), old, with)});
  };
  change("shapes/bodies", "def body_mammoth ", "def body_mammoth small ");
  TimeBake("a body, and so its wreck", folder.path);
  change("surfaces/surfaces", "surface plates depth=.8", "surface plates depth=.9");
  TimeBake("a surface", folder.path);
  change("effects/effects", "effect Explosion kind=1 pool=10", "effect Explosion kind=1 pool=11");
  TimeBake("an effect", folder.path);
  for (const std::string map : {"NEWMARS", "Rift", "Leviathan"}) {
    // Puts a digit in front of the seed, so that a seed of 5 becomes 15.
    change("maps/" + map, "base seed=", "base seed=1");
    TimeBake(("the ground of " + map).c_str(), folder.path);
  }
}

BENCHMARK(map_loading) {
  const TestGame game;
  for (const char* name : {"NEWMARS", "Leviathan"}) {
    Asset<Landscape> map;
    // The map from the last of the three loads stays in the variable for the two measurements
    // after it.
    std::printf("  %s: heights, things and places %.1f ms", name,
                LeastMilliseconds(3, [&] { map = Landscape::Load(name); }));
    std::printf(", picture %.1f ms", LeastMilliseconds(3, [&] { map->Picture(); }));
    std::printf(", measuring the mesh %.1f ms\n", LeastMilliseconds(3, [&] { MakeGroundMesh(*map); }));
  }
}
