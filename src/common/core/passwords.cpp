#include "core/passwords.h"

#include "base/digest.h"
#include "base/text.h"

std::string PasswordHash(std::string_view password) {
  return Sha256(password);
}

std::string RandomString(int length) {
  constexpr std::string_view Alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";
  constexpr size_t DigitsForEach = 12;  // so many more values than letters that none is measurably likelier
  std::string text;
  for (int i = 0; i < length; i++)
    text += Alphabet[std::stoull(NewId().substr(0, DigitsForEach), nullptr, 16) % Alphabet.size()];
  return text;
}
