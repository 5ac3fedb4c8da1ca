// What changes all the time and may be lost, such as where a robot aims. A component beside a NetworkView
// names a record for it:
//
//   struct TurretState {
//     MEMBERS(TurretState);
//     FIELD(Vector3, target);          // wire.h has what a field can be
//     FIELD(bool, isFiring) = false;
//   };
//   class Turret : public NetworkComponent, public Streamed<TurretState> { ... };
//
// The owner writes it several times a second, while there is somebody to read it: never offline. The others
// get it whole, finite and newer than the last one, or not at all.
#pragma once
#include "network/wire.h"

class StateSender {
 public:
  virtual ~StateSender() = default;
  virtual void PutState(WireWriter& writer) = 0;
  virtual bool TakeState(std::string_view bytes, double sentAt) = 0;  // false where it is broken
};

template <class Record>
class Streamed : public StateSender {
 protected:
  virtual std::optional<Record> WriteState() = 0;  // none where there is no news
  virtual void ReadState(const Record& state, double sentAt) = 0;

 private:
  void PutState(WireWriter& writer) final {
    if (const std::optional<Record> state = WriteState()) writer.Put(*state);
  }
  bool TakeState(std::string_view bytes, double sentAt) final {
    WireReader reader(bytes);
    Record state;
    reader.Take(state);
    if (reader.IsDone()) ReadState(state, sentAt);
    return reader.IsDone();
  }
};
