#include <atomic>
#include <filesystem>
#include <fstream>

#include "base/bake.h"
#include "objects/content_call.h"
#include "stage.h"
#include "support/temporary_folder.h"

namespace fs = std::filesystem;

class ContentFolder : public TemporaryFolder {
 public:
  void Write(const std::string& name, std::string_view text) const {
    const fs::path file = fs::path(path) / "content" / name;
    fs::create_directories(file.parent_path());
    std::ofstream(file) << text;
  }
  Baked Bake() const { return BakeFolder(path + "/content", path + "/cache"); }
};

TEST_CASE("Broken content names the file, the line and the key") {
  struct Case {
    std::string text;
    int line;
    std::string says;
  };
  const Case cases[] = {
      {"{\n \"name\": \"x\",\n \"tag\" 3 }", 3, "no JSON"},
      {"{\n \"nmae\": \"x\" }", 2, "/nmae is no field"},
      {"{ \"components\": [\n {\"Diary\": {}},\n {\"Dairy\": {}} ] }", 3,
       "/components/1/Dairy is no component"},
      {"{ \"components\": [ {\"Diary\": {\n \"page\": \"\",\n \"colour\": 2} } ] }", 3,
       "/components/0/Diary/colour"},
      {"{ \"children\": [\n {\"name\": \"a\"},\n {\"from\":\n \"Gone\"} ] }", 3,
       "names no template: \"Gone\""},
      {"{ \"change\": {\n \"a/Diary\": {} } }", 2, "/change/a/Diary is no component"},
      {"{\n \"layer\": \"Mist\" }", 2, "names no layer"},
      {R"({"name": "x", "components": [{"Diary": {"friendly": "Gone"}}]})", 1,
       "/x/Diary/friendly finds nothing"},
      {"{ \"from\": \"Broken\" }", 1, "names no template"},  // made from itself
      {"{ \"from\": \"Book\",\n \"components\": [ {\"Diary\": {}} ] }", 2, "adds a second Diary"},
  };
  for (const Case& c : cases) {
    CAPTURE(c.text);
    Stage stage;
    const ContentFolder folder;
    folder.Write("templates/Book.json", R"({"Diary": {}})");
    folder.Write("templates/Broken.json", c.text);
    const Baked baked = folder.Bake();
    REQUIRE(baked.errors.size() == 1);
    CHECK(baked.errors[0].file.ends_with("templates/Broken.json"));
    CHECK(baked.errors[0].line == c.line);
    CAPTURE(baked.errors[0].text);
    CHECK(baked.errors[0].text.find(c.says) != std::string::npos);
  }
}

TEST_CASE("A record that nothing checks is refused, since any slip in it would go unseen") {
  Stage stage;
  const ContentFolder folder;
  folder.Write("templates/Book.json", R"({"Diary": {}})");
  folder.Write("tempaltes/Book.json", R"({"Dairy": {}})");
  const Baked baked = folder.Bake();
  REQUIRE(baked.errors.size() == 1);
  CHECK(baked.errors[0].file.ends_with("tempaltes/Book.json"));
}

TEST_CASE("A pack holds what was baked, and a damaged one is refused") {
  Stage stage;
  const ContentFolder folder;
  folder.Write("scenes/Small.json", R"({"objects": [{"name": "thing"}]}  // with a comment)");
  const std::string file = folder.path + "/pack";
  REQUIRE(folder.Bake().pack.Save(file));
  REQUIRE(Content::Open(file));
  SceneRecipe scene;
  REQUIRE(Content::Read("scenes/Small", scene));
  CHECK(scene.objects.at(0).name == "thing");

  const auto size = fs::file_size(file);
  for (const auto length : {size - 1, size / 2, std::uintmax_t{9}, std::uintmax_t{0}}) {
    fs::resize_file(file, length);
    CHECK(!Pack::Load(file));
  }
  CHECK(!Pack::Load(folder.path + "/nothing"));
}

static std::atomic<int> cakesBaked = 0;

static std::vector<BakeJob> PlanCakes(const std::vector<BakeSource>& sources) {
  std::vector<BakeJob> jobs;
  for (const BakeSource& source : sources)
    jobs.push_back({source.name + source.text, {"cakes"}, [source](Pack& result) {
                      if (source.text == "stone") throw BakeError{source.file, 1, "can't be eaten"};
                      cakesBaked++;
                      result.Add(source.name, source.text + "!");
                    }});
  return jobs;
}
static const bool hasCakes = Baker::Enter({{".cake"}, PlanCakes});

TEST_CASE("Only what has changed is baked again: a recipe, or the code that makes it") {
  Stage stage;
  const ContentFolder folder;
  folder.Write("../src/cakes/oven.cpp", "hot");
  folder.Write("a.cake", "apple");
  folder.Write("b.cake", "plum");
  const std::string digest = folder.Bake().digest;
  CHECK(folder.Bake().digest == digest);

  folder.Write("b.cake", "cherry");
  const Baked baked = folder.Bake();
  CHECK(cakesBaked == 3);
  CHECK(baked.digest != digest);
  CHECK(baked.pack.Find("a") == "apple!");
  CHECK(baked.pack.Find("b") == "cherry!");

  folder.Write("../src/cakes/oven.cpp", "hotter");
  folder.Bake();
  CHECK(cakesBaked == 5);

  folder.Write("b.cake", "stone");
  CHECK(folder.Bake().errors.size() == 1);
  CHECK(folder.Bake().errors.size() == 1);  // a failure is not kept as a result
}

TEST_CASE("A template's children can be changed and added to") {
  Stage stage;
  stage.Put("layers", R"([{"name": "Default"}, {"name": "Glass"}])");
  stage.Put("templates/House", R"({"children": [{"name": "Door", "children": [{"name": "Knob"}]}]})");
  stage.Put("layouts/Shop", R"({"from": "House", "layer": "Glass",
      "change": {"Door": {"position": [1, 0, 0], "children": [{"name": "Bell"}]}, "Door/Knob": {"active": false}}})");
  SceneObject& shop = Assets::Find<Template>("Shop")->Place(Origin);
  CHECK(shop.At("Door/Bell")->Position() == Vector3{1, 0, 0});
  CHECK(shop.At("Door/Bell")->layer == 1);
  CHECK(!shop.At("Door/Knob")->IsActive());
  CHECK(Assets::Find<Template>("House")->Place(Origin).At("Door/Knob")->IsActive());
}

TEST_CASE("Calls written in content find their component") {
  Stage stage;
  SceneObject& object = Scenes::Active().Add("object");
  object.Add<Diary>().page = "near:";
  SceneObject& button = object.AddChild("button");
  Diary::Read();

  JsonNotes notes;
  ContentCall call;
  ReadJson("Diary.Note(\"pressed\")", call, notes);
  CHECK(notes.All().empty());
  call.Run(button);
  call.Run(Scenes::Active().Add("elsewhere"));
  CHECK(Diary::Read() == "near:pressed near:pressed ");

  for (const std::string wrong : {"Diary.Note", "Diary.Note(2)", "Diary.Burn()", "Dairy.Note(\"\")",
                                  "Note(\"a.b\")", "Diary.Note(\"a)"}) {
    CAPTURE(wrong);
    JsonNotes wrongNotes;
    ReadJson(wrong, call, wrongNotes);
    CHECK(wrongNotes.All().size() == 1);
  }
}
