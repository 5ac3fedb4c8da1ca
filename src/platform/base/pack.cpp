/*
 * Keeps named blocks of bytes and stores them as one file that can be mapped into memory. The
 * entries are only views; the bytes belong to the strings and mappings in held, which packs share,
 * so adding one pack to another copies no content. Save and Load must agree on the index, the
 * order of the entries and the padding that starts each at a multiple of 16.
 */
#include "base/pack.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include "base/files.h"
#include "base/parcel.h"

// File: mark, number of entries, the name and size of each, then the entries.
static constexpr std::uint64_t Mark = 0x31'4b'43'41'50;

void Pack::Add(std::string name, std::string bytes) {
  const auto kept = std::make_shared<const std::string>(std::move(bytes));
  held.push_back(kept);
  // The view points into the shared string, which stays put when held grows.
  entries[std::move(name)] = *kept;
}

void Pack::Add(const Pack& other) {
  held.insert(held.end(), other.held.begin(), other.held.end());
  mappedFiles.insert(mappedFiles.end(), other.mappedFiles.begin(), other.mappedFiles.end());
  for (const auto& [name, bytes] : other.entries) entries[name] = bytes;
}

static std::string_view PaddingAfter(size_t size) {
  static constexpr char Zeros[16] = {};
  // Unsigned negation wraps, so the remainder is what is missing to 16: 12 for a size of 20, none
  // for 32.
  return {Zeros, -size % sizeof Zeros};
}

bool Pack::Save(const std::string& path) const {
  ParcelWriter index;
  index.Put(Mark);
  index.Put(std::uint64_t{entries.size()});
  for (const auto& [name, bytes] : entries) {
    index.Put(name);
    index.Put(std::uint64_t{bytes.size()});
  }
  std::vector<std::string_view> parts{index.bytes};
  // The last part so far starts at a multiple of 16, so its size alone gives the padding. An index
  // of 50 bytes gets 14, and the first entry starts at 64.
  for (const auto& [name, bytes] : entries)
    parts.insert(parts.end(), {PaddingAfter(parts.back().size()), bytes});
  return WriteFile(path, parts);
}

static std::string_view Map(const std::string& path, std::shared_ptr<const void>& held) {
  const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  struct stat status {};
  if (file < 0) return {};
  fstat(file, &status);
  const auto size = static_cast<size_t>(status.st_size);
  // mmap refuses a length of 0, and the mapping outlasts the descriptor closed below.
  void* bytes = size ? mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0) : MAP_FAILED;
  close(file);
  if (bytes == MAP_FAILED) return {};
  held = std::shared_ptr<const void>(bytes,
                                     [size](const void* mapped) { munmap(const_cast<void*>(mapped), size); });
  return {static_cast<const char*>(bytes), size};
}

std::optional<Pack> Pack::Load(const std::string& path) {
  Pack pack;
  const std::string_view all = Map(path, pack.held.emplace_back());
  pack.mappedFiles = {all};
  ParcelReader index(all);
  std::uint64_t mark = 0, count = 0;
  index.Take(mark);
  index.Take(count);
  if (mark != Mark || count > all.size()) return std::nullopt;
  std::vector<std::pair<std::string, std::uint64_t>> sizes;
  while (sizes.size() < count && index.IsWhole()) {
    index.Take(sizes.emplace_back().first);
    index.Take(sizes.back().second);
  }
  if (!index.IsWhole()) return std::nullopt;

  size_t place = index.Place();
  for (const auto& [name, size] : sizes) {
    place += PaddingAfter(place).size();
    // Subtracting after the first test cannot wrap, whereas place + size could with a huge size.
    if (place > all.size() || size > all.size() - place) return std::nullopt;
    pack.entries[name] = all.substr(place, size);
    place += size;
  }
  return pack;
}

std::optional<std::string_view> Pack::Find(std::string_view name) const {
  const auto found = entries.find(name);
  if (found == entries.end()) return std::nullopt;
  return found->second;
}

std::vector<std::string_view> Pack::NamesIn(std::string_view folder) const {
  std::vector<std::string_view> names;
  const std::string start = std::string(folder) + "/";
  // Names with the same start lie together in the sorted map. The slash keeps "maps" from finding
  // "mapsize".
  for (auto entry = entries.lower_bound(start); entry != entries.end() && entry->first.starts_with(start);
       ++entry)
    names.push_back(entry->first);
  return names;
}

// Views stay valid: a page that is touched later is read from the file again.
void Pack::ReleasePages() const {
  for (const std::string_view file : mappedFiles)
    madvise(const_cast<char*>(file.data()), file.size(), MADV_DONTNEED);
}
