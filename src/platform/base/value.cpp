/*
 * Holds the special members of Value and its comparison, by kind and then by content.
 */
#include "base/value.h"

Value::Value() = default;
Value::Value(const Value&) = default;
Value::Value(Value&&) noexcept = default;
Value& Value::operator=(const Value&) = default;
Value& Value::operator=(Value&&) noexcept = default;
Value::~Value() = default;

bool Value::operator==(const Value& other) const {
  // Without the casts this operator would call itself for ever.
  return static_cast<const ValueKinds&>(*this) == static_cast<const ValueKinds&>(other);
}
