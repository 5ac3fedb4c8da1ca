/*
 * Turns an encoded post into named fields and hands them out as text, number or flag. The
 * constructor splits at & and at the first = before it decodes, so an encoded & or = stays inside
 * its field. Number and Flag read through Text, so its length limit and its check for UTF-8 hold
 * for them too. Whatever breaks a rule is thrown as a Refusal, while a missing field is just empty
 * text to Text and Flag.
 */
#include "backend_server/form.h"

#include <charconv>

#include "base/json_tree.h"
#include "base/text.h"

static std::string Decoded(std::string_view text) {
  std::string plain;
  for (size_t i = 0; i < text.size(); i++) {
    unsigned char byte = text[i] == '+' ? ' ' : text[i];
    // Two more characters have to follow, so a % at the very end stays a %.
    if (byte == '%' && i + 2 < text.size()) {
      const char* digits = &text[i + 1];
      unsigned char meant = 0;
      // Both characters must be hex digits: "%41" becomes "A", but in "%4G" the parser stops after
      // the 4 and the % stays as it is.
      if (std::from_chars(digits, digits + 2, meant, 16).ptr == digits + 2) {
        byte = meant;
        i += 2;
      }
    }
    plain += static_cast<char>(byte);
  }
  return plain;
}

// Writing JSON replaces whatever is no UTF-8.
static bool IsUtf8(const std::string& text) {
  if (std::ranges::all_of(text, [](unsigned char byte) { return byte < 128; })) return true;
  // A round trip shows it: text that comes back changed held bytes that are no UTF-8. Plain ASCII
  // has returned above without this cost.
  return Json::Parse(Json(text).Dump()).value_or(Json()).AsText() == text;
}

Form::Form(std::string_view encoded) {
  constexpr size_t MostFields = 1000;
  for (const std::string& field : Split(encoded, "&")) {
    const size_t sign = field.find('=');
    // The limit counts different names, since emplace keeps the first value of a name that comes
    // twice. Pieces without = are dropped.
    if (sign == field.npos || fields.size() == MostFields) continue;
    fields.emplace(Decoded(field.substr(0, sign)), Decoded(field.substr(sign + 1)));
  }
}

std::string Form::Text(std::string_view name, size_t mostBytes) const {
  const auto found = fields.find(name);
  if (found == fields.end()) return "";
  if (found->second.size() > mostBytes) throw Refusal{::Text(name, " may not be so long")};
  if (!IsUtf8(found->second)) throw Refusal{::Text(name, " is not text")};
  // Control characters mean nothing here, and take six times their room in a record.
  std::string text = found->second;
  std::ranges::replace_if(
      text, [](unsigned char byte) { return (byte < ' ' && byte != '\n' && byte != '\t') || byte == 127; },
      ' ');
  return text;
}

double Form::Number(std::string_view name, double low, double high) const {
  const std::optional<double> number = NumberIn<double>(Text(name));
  if (!number) throw Refusal{::Text(name, " is not a number")};
  // Between 0 and 10, 25 becomes 10 and -3 becomes 0. The order matters for NaN: both comparisons
  // fail, and low comes out, which Whole can cast.
  return std::max(low, std::min(*number, high));
}

bool Form::Flag(std::string_view name) const {
  return Lower(Text(name)) == "true";
}

std::string Form::Summary() const {
  Json summary = Json::Object();
  for (const auto& [name, value] : fields)
    if (name != "password") summary.Set(name, value);
  return summary.Dump();
}

std::string OneLine(std::string text) {
  std::ranges::replace_if(
      text, [](unsigned char byte) { return byte < ' ' || byte == 127; }, ' ');
  return text;
}
