/*
 * Bakes a folder into a pack, and keeps the results of jobs in a cache under a digest of their
 * ingredients and code. Files are read first: records and verbatim files go straight into the
 * pack, others to their baker, whose plan turns them into jobs. Records are checked once those
 * jobs are done, and the last plans run after that, both just while there are no errors. Errors
 * are gathered along the way, so one bake can report many.
 */
#include "base/bake.h"

#include <algorithm>
#include <filesystem>
#include <mutex>

#include "base/content.h"
#include "base/digest.h"
#include "base/files.h"
#include "base/parallel.h"
#include "base/text.h"

namespace fs = std::filesystem;

// A static within the function is made at first use, so bakers can enter from static initialisers
// of other files, whatever their order.
static std::vector<Baker>& Bakers() {
  static std::vector<Baker> all;
  return all;
}

bool Baker::Enter(Baker baker) {
  Bakers().push_back(std::move(baker));
  return true;
}

static std::vector<std::vector<BakeJob> (*)()>& LastPlans() {
  static std::vector<std::vector<BakeJob> (*)()> all;
  return all;
}

bool Baker::EnterLast(std::vector<BakeJob> (*plan)()) {
  LastPlans().push_back(plan);
  return true;
}

bool Baker::EnterVerbatim(std::vector<std::string> endings) {
  return Enter({std::move(endings), nullptr});
}

namespace {
class Oven {
 public:
  Oven(const fs::path& folder, const fs::path& cache) : folder(folder), cache(cache) {}

  Baked Bake() {
    fs::create_directories(cache);
    ReadSources();
    for (const Baker& baker : Bakers())
      if (sourcesOf.contains(&baker)) Add([&] { return baker.plan(sourcesOf[&baker]); });
    RunJobs(1);
    if (baked.errors.empty()) CheckRecords();
    if (baked.errors.empty()) BakeLast();
    // Comes after the jobs, which renew the time of the kept results they use.
    DropStaleResults();
    // Until here the digest is a long string of file texts and job names. Results are not in it,
    // since the names already stand for what they are made from.
    baked.digest = Sha256(baked.digest);
    return std::move(baked);
  }

 private:
  const fs::path folder, cache;
  Baked baked;
  std::vector<std::pair<BakeSource, Json>> records;
  // Keys are addresses within Bakers(), so no baker may enter while an oven is at work.
  std::map<const Baker*, std::vector<BakeSource>> sourcesOf;
  std::vector<std::pair<std::string, BakeJob>> jobs;  // under the name of their kept result
  std::map<std::string, std::string> codeDigests;

  void AddAsItIs(const std::string& name, const std::string& text) {
    // The size marks where a text ends, so that moving bytes from one file to the next changes the
    // digest.
    baked.digest += Text(name, ' ', text.size(), ' ', text);
    baked.pack.Add(name, text);
  }

  void ReadSources() {
    for (const std::string& file : FilesBelow(folder)) {
      const std::string ending = fs::path(file).extension();
      const BakeSource source{file, fs::path(file).lexically_relative(folder).replace_extension(),
                              ReadFile(file).value_or("")};
      // The first baker with the ending gets the file. One without a plan stands for files that
      // are taken verbatim.
      const auto baker = std::ranges::find_if(
          Bakers(), [&](const Baker& one) { return std::ranges::count(one.endings, ending) > 0; });
      if (ending == ".json")
        ReadRecord(source);
      else if (baker != Bakers().end() && baker->plan)
        sourcesOf[&*baker].push_back(source);
      else if (baker != Bakers().end())
        AddAsItIs(source.name + ending, source.text);
      else if (ending != ".md")
        baked.errors.push_back({file, 1, "is of no kind that the game reads"});
    }
  }

  void ReadRecord(const BakeSource& source) {
    int line = 1;
    std::optional<Json> json = Json::Parse(source.text, &line);
    if (!json) return baked.errors.push_back({source.file, line, "is no JSON from here on"});
    // Must come before the next line, which moves the JSON away.
    AddAsItIs(source.name, json->Dump());
    records.emplace_back(source, std::move(*json));
  }

  const std::string& DigestOfCode(const std::string& name) {
    // Several jobs may name the same code, which is read and digested once per bake. References
    // into a map stay valid as it grows.
    if (const auto known = codeDigests.find(name); known != codeDigests.end()) return known->second;
    const fs::path path = folder / "../src" / name;
    if (!fs::exists(path)) throw BakeError{path, 1, "is named as a baker's code, but is not there"};
    std::string code;
    for (const std::string& file : fs::is_directory(path) ? FilesBelow(path) : std::vector{path.string()})
      code += ReadFile(file).value_or("");
    return codeDigests[name] = Sha256(code);
  }

  // An error ends this plan alone: jobs it added before stay, and other plans still run.
  void Add(const std::function<std::vector<BakeJob>()>& plan) try {
    for (BakeJob& job : plan()) {
      // Joins the ingredients before they are hashed, so changed code gives a new name and the old
      // result is no longer found.
      for (const std::string& code : job.code) job.ingredients += DigestOfCode(code);
      const std::string name = Sha256(job.ingredients);
      baked.digest += name;
      jobs.emplace_back(name, std::move(job));
    }
  } catch (const BakeError& error) {
    baked.errors.push_back(error);
  }

  void BakeLast() {
    // Jobs made in the first round are still listed, and would go into the pack a second time.
    jobs.clear();
    for (const auto plan : LastPlans()) Add(plan);
    // A row as long as the list keeps these jobs together; at least 1, also when there are none.
    RunJobs(std::max(1, static_cast<int>(jobs.size())));
  }

  void RunJobs(int inARow) {
    // Kept results are taken first, so that a single changed recipe has all cores to itself.
    std::erase_if(jobs, [this](const auto& job) {
      const fs::path file = cache / job.first;
      const std::optional<Pack> kept = Pack::Load(file);
      if (!kept) return false;
      baked.pack.Add(*kept);
      std::error_code ignored;
      // Marks the result as used today. If that fails, it may just be dropped sooner and made
      // again.
      fs::last_write_time(file, fs::file_time_type::clock::now(), ignored);
      return true;
    });
    std::mutex lock;
    const auto make = [&](int i) {
      try {
        Pack result;
        jobs[i].second.make(result);
        result.Save(cache / jobs[i].first);
        // Held for the shared pack and errors alone, so that making and saving run side by side.
        const std::lock_guard held(lock);
        baked.pack.Add(result);
      } catch (const BakeError& error) {
        const std::lock_guard held(lock);
        baked.errors.push_back(error);
      }
    };
    InParallel(static_cast<int>(jobs.size()), make, inARow);
  }

  // Once all is there, since records name each other and what was baked.
  void CheckRecords() {
    // Opens the content for the checks, and also for the plans of BakeLast.
    Content::Use(baked.pack);
    for (const auto& [source, json] : records) {
      bool isKnown = false;
      for (const ContentKind& kind : ContentKind::All()) {
        // The slash keeps the folder "tuning" from claiming "tuningOld/a", while a record named
        // just "tuning" still belongs to it. The loop goes on after a match, as several kinds may
        // check one record.
        if (!source.name.starts_with(kind.folder + "/") && source.name != kind.folder) continue;
        isKnown = true;
        JsonNotes notes;
        kind.check(json, notes);
        for (const JsonNotes::Note& note : notes.All())
          baked.errors.push_back({source.file, json.LineOf(note.place), note.place + " " + note.text});
      }
      if (!isKnown)
        baked.errors.push_back({source.file, 1, "is checked by nothing: no ContentKind is entered for it"});
    }
  }

  void DropStaleResults() const {
    const auto oldest = fs::file_time_type::clock::now() - std::chrono::days(7);
    std::error_code error;
    for (const std::string& file : FilesBelow(cache))
      if (fs::last_write_time(file, error) < oldest && !error) fs::remove(file, error);
  }
};
}  // namespace

Baked BakeFolder(const std::string& folder, const std::string& cacheFolder) {
  return Oven(folder, cacheFolder).Bake();
}
