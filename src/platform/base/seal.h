// Authenticated encryption: makes stored bytes unreadable,
// and changes to them known, to whoever lacks the key.
#pragma once
#include <optional>
#include <string>
#include <string_view>

class Seal {
 public:
  // The key in this file, which is made for its owner's eyes alone where there is none yet.
  static std::optional<Seal> FromKeyFile(const std::string& path);

  std::string Close(std::string_view bytes) const;
  std::optional<std::string> Open(std::string_view box) const;  // none where it was tampered with
  std::string Disguise(std::string_view name) const;            // the same for the same name

 private:
  explicit Seal(std::string key) : key(std::move(key)) {}
  std::string key;
};
