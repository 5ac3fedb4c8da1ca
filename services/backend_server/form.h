// The fields of a post. Nothing in them is trusted: each is read with its kind and its bounds.
#pragma once
#include <map>
#include <string>
#include <string_view>
#include <vector>

// Ends a request, takes back what it has changed, and tells the player "error: " and the reason.
// The garage knows a failed purchase by the word "not", so reasons that it may see contain that.
struct Refusal {
  std::string reason;
};

class Form {
 public:
  explicit Form(std::string_view encoded);

  bool Has(std::string_view name) const { return fields.contains(name); }
  // Empty where it is missing; refused where it is longer, or no UTF-8.
  std::string Text(std::string_view name, size_t mostBytes = 200) const;
  // Refused where it is missing or no number; brought within the bounds.
  double Number(std::string_view name, double low, double high) const;
  int Whole(std::string_view name, int low, int high) const {
    return static_cast<int>(Number(name, low, high));
  }
  double NumberOrZero(std::string_view name, double high) const {
    return Has(name) ? Number(name, 0, high) : 0;
  }
  bool Flag(std::string_view name) const;
  // As one line of JSON for the operator to read, without the password.
  std::string Summary() const;

 private:
  std::map<std::string, std::string, std::less<>> fields;
};

std::string OneLine(std::string text);  // control characters become blanks
