// JSON from and to text.
#include <nlohmann/json.hpp>

#include "base/json_tree.h"
#include "base/text.h"

namespace {
// Counts the lines that the parser has read so far.
class CountingLines {
 public:
  using iterator_category = std::forward_iterator_tag;
  using value_type = char;
  using difference_type = std::ptrdiff_t;
  using pointer = const char*;
  using reference = const char&;

  CountingLines(const char* at, int* line) : at(at), line(line) {}
  reference operator*() const { return *at; }
  CountingLines& operator++() {
    // Copies of the iterator share one count, so each character must be passed only once.
    if (*at++ == '\n') ++*line;
    return *this;
  }
  bool operator==(const CountingLines& other) const { return at == other.at; }

 private:
  const char* at;
  int* line;
};
}  // namespace

// Builds the tree from the parser's events. Values go into the innermost open list or object, or
// become the whole when nothing is open; a callback that returns false ends the parse.
class JsonBuilder : public nlohmann::json_sax<nlohmann::json> {
 public:
  int line = 1;
  Json whole;

  bool null() override { return Put(Json()); }
  bool boolean(bool value) override { return Put(value); }
  bool number_integer(std::int64_t value) override { return Put(value); }
  bool number_unsigned(std::uint64_t value) override {
    // Json holds whole numbers as int64; from 9223372036854775808 on they become real and may lose
    // their last digits.
    return value > INT64_MAX ? Put(static_cast<double>(value)) : Put(value);
  }
  bool number_float(double value, const std::string&) override { return Put(value); }
  bool string(std::string& value) override { return Put(std::move(value)); }
  bool binary(binary_t&) override { return false; }
  bool start_object(size_t) override { return Open(Json::Object()); }
  bool start_array(size_t) override { return Open(Json::List()); }
  bool end_object() override { return Close(); }
  bool end_array() override { return Close(); }
  bool key(std::string& name) override {
    // The name waits here until its value arrives. Nested keys cannot overwrite it, since Place
    // takes it before anything inside is read.
    nextKey = std::move(name);
    keyLine = line;
    return true;
  }
  bool parse_error(size_t, const std::string&, const nlohmann::detail::exception&) override { return false; }

 private:
  static constexpr size_t Deepest = 100;  // reading and freeing recurse, and the text may be a stranger's
  // The pointers stay valid because only the innermost vector of elements grows: a list or object
  // gets its next child only after the one before has been closed.
  std::vector<Json*> open;
  std::string nextKey;
  int keyLine = 1;

  Json& Place(Json value) {
    const bool hasKey = !open.empty() && open.back()->IsObject();
    // The count may have moved on by the time a value has been read, so a named value takes the
    // line of its key.
    value.line = hasKey ? keyLine : line;
    if (hasKey) value.key = std::move(nextKey);
    return open.empty() ? whole = std::move(value) : open.back()->elements.emplace_back(std::move(value));
  }
  bool Put(Json value) {
    Place(std::move(value));
    return true;
  }
  bool Open(Json value) {
    open.push_back(&Place(std::move(value)));
    // The 100th level is still allowed, the 101st ends the parse.
    return open.size() <= Deepest;
  }
  bool Close() {
    open.pop_back();
    return true;
  }
};

std::optional<Json> Json::Parse(std::string_view text, int* errorLine) {
  JsonBuilder builder;
  const CountingLines from(text.data(), &builder.line), to(text.data() + text.size(), &builder.line);
  // The two flags make text after the value an error and let comments pass.
  if (nlohmann::json::sax_parse(from, to, &builder, nlohmann::json::input_format_t::json, true, true))
    return std::move(builder.whole);
  if (errorLine) *errorLine = builder.line;
  return std::nullopt;
}

static std::string Quoted(const std::string& text) {
  // The library escapes the text and puts a replacement character for broken UTF-8, where its
  // default would throw.
  return nlohmann::json(text).dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
}

std::string Json::Dump() const {
  std::string out;
  DumpTo(out);
  return out;
}

void Json::DumpTo(std::string& out) const {
  switch (kind) {
    case Kind::Null:
      return AppendTo(out, "null");
    case Kind::Bool:
      return AppendTo(out, AsBool());
    case Kind::Whole:
      return AppendTo(out, whole);
    case Kind::Real:
      return AppendTo(out, real);
    case Kind::Text:
      return AppendTo(out, Quoted(text));
    case Kind::List:
    case Kind::Object:
      out += IsList() ? '[' : '{';
      for (const Json& element : elements) {
        if (&element != begin()) out += ',';
        if (IsObject()) out += Quoted(element.key) + ':';
        element.DumpTo(out);
      }
      out += IsList() ? ']' : '}';
  }
}
