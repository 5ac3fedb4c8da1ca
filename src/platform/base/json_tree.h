// A JSON value in memory. The parser's own tree would cost every source that lists members a second of
// compile time, so it stays in json_text.cpp and the game sees this one.
#pragma once
#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class Json {
 public:
  Json();  // null
  Json(std::nullptr_t) : Json() {}
  Json(std::same_as<bool> auto value) : Json(Kind::Bool, value) {}
  template <std::integral Integer>
  requires(!std::same_as<Integer, bool>) Json(Integer value)
      : Json(Kind::Whole, static_cast<std::int64_t>(value)) {}
  Json(float value);  // keeps as few digits as bring the same number back
  Json(double value);
  Json(std::string value);
  Json(const char* value) : Json(std::string(value)) {}
  static Json List(std::vector<Json> elements = {});
  static Json Object();

  Json(const Json&);
  Json(Json&&) noexcept;
  Json& operator=(const Json&);
  Json& operator=(Json&&) noexcept;
  ~Json();
  bool operator==(const Json& other) const;

  // None where the text is no JSON, or is nested absurdly deep. Comments are allowed.
  static std::optional<Json> Parse(std::string_view text, int* errorLine = nullptr);
  std::string Dump() const;

  bool IsNull() const { return kind == Kind::Null; }
  bool IsBool() const { return kind == Kind::Bool; }
  bool IsWhole() const { return kind == Kind::Whole; }
  bool IsNumber() const { return kind == Kind::Whole || kind == Kind::Real; }
  bool IsText() const { return kind == Kind::Text; }
  bool IsList() const { return kind == Kind::List; }
  bool IsObject() const { return kind == Kind::Object; }

  // Asked for another kind than its own, a value reads as false, 0 or empty.
  bool AsBool() const { return IsBool() && whole; }
  std::int64_t AsWhole() const { return IsWhole() ? whole : 0; }
  double AsNumber() const { return IsWhole() ? static_cast<double>(whole) : real; }
  float AsFloat() const { return static_cast<float>(AsNumber()); }
  const std::string& AsText() const { return text; }

  // The elements of a list, or the values of an object in the order in which they were written.
  size_t Size() const { return elements.size(); }
  const Json* begin() const { return elements.data(); }
  const Json* end() const { return elements.data() + elements.size(); }
  const std::string& Key() const { return key; }  // of a value within an object
  const Json* Find(std::string_view name) const;
  const Json& operator[](std::string_view name) const;  // null where there is none
  const Json& operator[](size_t index) const;

  void Add(Json element);                       // makes this a list
  void Set(std::string_view name, Json value);  // makes this an object
  void SetAll(const Json& object);

  // The line, from 1, of the value at a place such as "/objects/3/name", or of what is nearest to it.
  int LineOf(std::string_view place = "") const;

 private:
  friend class JsonBuilder;
  enum class Kind { Null, Bool, Whole, Real, Text, List, Object };
  Json(Kind kind, std::int64_t whole);
  void DumpTo(std::string& out) const;

  Kind kind = Kind::Null;
  int line = 1;
  std::int64_t whole = 0;
  double real = 0;
  std::string key, text;
  std::vector<Json> elements;
};
