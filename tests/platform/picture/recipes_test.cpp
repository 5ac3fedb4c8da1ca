/*
 * Bakes small recipe folders written on the spot and checks what the baker says and what it makes
 * anew. Errors are compared by file, line and wording; the reuse of earlier results is measured by
 * counting the files in the cache before and after a bake. The last test needs no folder: it holds
 * the table in the manual against the operations in the code.
 */
#include <doctest/doctest.h>

#include <filesystem>

#include "base/bake.h"
#include "base/files.h"
#include "picture/recipes/operations.h"
#include "support/temporary_folder.h"
#include "support/test_game.h"

namespace {
class RecipeFolder : public TemporaryFolder {
 public:
  RecipeFolder() {
    // A link puts the real sources beside the temporary content without copying them.
    std::filesystem::create_directory_symlink(SourcePath("src"), path + "/src");
    // Each folder starts with this much stock, so that the short recipes of the tests bake without
    // errors of their own.
    Write("surfaces/stock", "surface plain\nmaterial paint\nsprite puff\npaint neutral\n");
  }
  void Write(const std::string& name, const std::string& text) const {
    const std::filesystem::path file = path + "/content/" + name + ".recipe";
    std::filesystem::create_directories(file.parent_path());
    WriteFile(file, {text});
  }
  Baked Bake() const { return BakeFolder(path + "/content", path + "/cache"); }
  // Bakes and tells by how many files the cache has grown. This counts new results only as long as
  // old ones stay and changed ones get a name of their own; a result written over an old file
  // would count as none.
  size_t NewResults() const {
    const size_t before = FilesBelow(path + "/cache").size();
    REQUIRE(Bake().errors.empty());
    return FilesBelow(path + "/cache").size() - before;
  }
};
}  // namespace

TEST_CASE("A broken recipe names file, line and key") {
  struct Case {
    std::string file, text;
    int line;
    std::string says;
  };
  // Lines count from 1 and include empty ones, hence the 3 for the `bx` below. A block that is
  // never closed is reported where it opens, not where the text ends.
  const Case cases[] = {
      {"shapes/a", "def a {\n  box sise=1\n}", 2, "unknown key 'sise'"},
      {"shapes/a", "def a {\n\n  bx\n}", 3, "bx: unknown operation"},
      {"shapes/a", "def a {\n  box size=1,x\n}", 2, "size=1,x is not a number"},
      {"shapes/a", "def a {\n  cyl axis=w\n}", 2, "axis=w"},
      {"shapes/a", "def a {\n  box zone=gold\n}", 2, "unknown material 'gold'"},
      {"shapes/a", "def a {\n  use a\n}", 2, "'a' uses itself"},
      {"shapes/a", "def b\ndef a {\n  use b on=top\n}", 3, "unknown anchor 'top'"},
      {"shapes/a", "\ndef a {\n  box", 2, "} is missing"},
      {"shapes/a", "def a\ndef a", 2, "'a' is taken"},
      {"shapes/a", "\nmaterial m surface=silk", 2, "unknown surface 'silk'"},
      {"effects/a", "effect a {\n  burst sprite=fog\n}", 2, "unknown sprite 'fog'"},
      {"effects/a", "\neffect a like=a", 2, "like=a builds on itself"},
      {"maps/a", "map size=64\nput castle", 2, "unknown shape 'castle'"},
      {"maps/a", "map size=64\nroad pts=1,2", 2, "pts needs 2 points"},
      {"maps/a", "map size=64\nlook sky=1,2", 2, "sky needs 3 colours"},
      {"maps/a", "\nuse a", 2, "stands on itself"},
  };
  for (const Case& one : cases) {
    CAPTURE(one.text);
    // A folder of its own for each case keeps the recipes and the cache of one from reaching the
    // next.
    const RecipeFolder folder;
    folder.Write(one.file, one.text);
    const std::vector<BakeError> errors = folder.Bake().errors;
    // Exactly one error is wanted: a mistake must not drag others along, and errors[0] below needs
    // it to exist.
    REQUIRE(errors.size() == 1);
    CAPTURE(errors[0].text);
    CHECK(errors[0].file.ends_with(one.file + ".recipe"));
    CHECK(errors[0].line == one.line);
    CHECK(errors[0].text.find(one.says) != std::string::npos);
  }
}

TEST_CASE("A change bakes anew only what it shapes") {
  const RecipeFolder folder;
  // The car holds the wheel and the wreck is made from the car, so a change to the wheel passes
  // through two more shapes. The house uses neither and must never be baked again.
  const std::string users =
      "def car {\n use wheel\n}\ndef car_wreck {\n wreck car\n}\ndef house {\n box\n}\n";
  const std::string burnt = "material char\nmaterial ember\nmaterial dead\n";
  folder.Write("shapes/a", users + "def wheel {\n cyl zone=lamp\n}");
  folder.Write("surfaces/b", burnt + "material lamp");
  folder.Write("maps/field", "map size=64\nput wheel\nspawn at=1,1");
  // Fills the cache, so that the counts below show only what each change adds.
  folder.NewResults();

  folder.Write("shapes/a", "# lines move\n" + users + "def wheel {\n    cyl  zone=lamp\n}");
  // A comment, moved lines and wider spacing leave the meaning alone, so all results are found
  // again.
  CHECK(folder.NewResults() == 0);
  folder.Write("shapes/a", users + "def wheel {\n cyl r=2 zone=lamp\n}");
  CHECK(folder.NewResults() == 3);  // the wheel, the car and its wreck, but not the map that it stands on
  folder.Write("maps/field", "map size=64\nput wheel\nspawn at=2,2");
  CHECK(folder.NewResults() == 1);  // its places, not its ground
  folder.Write("surfaces/b", burnt + "material lamp glow=1");
  CHECK(folder.NewResults() == 2);  // the list of materials, and the wreck, in which lamps are dark
}

TEST_CASE("The manual has every operation with the parameters that hold") {
  // A manual that can't be read becomes an empty text, and then the rows below are reported as
  // absent.
  const std::string manual = ReadFile(SourcePath("docs/recipes.md")).value_or("");
  for (const RecipeOperation& one : RecipeOperation::All()) {
    // An operation without a name stands in the manual as `all`.
    const std::string name = *one.name ? "`" + std::string(one.name) + "`" : "all";
    // The row is only the start of a line in the table, so whatever follows the parameters may be
    // worded freely.
    const std::string row =
        "| " + name + " | " + (*one.parameters ? "`" + std::string(one.parameters) + "`" : "");
    CAPTURE(row);
    CHECK(manual.find(row) != std::string::npos);
  }
}
