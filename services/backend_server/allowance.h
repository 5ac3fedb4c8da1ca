// Something of which everybody has so much, and gets it back with time. For any thread.
#pragma once
#include <chrono>
#include <map>
#include <memory>
#include <mutex>
#include <string>

class Allowance {
 public:
  Allowance(double most, double backEachSecond) : most(most), backEachSecond(backEachSecond) {}

  bool Take(const std::string& who, double amount = 1);  // nothing where less is left
  void Charge(const std::string& who, double amount);    // also into debt; below 0 it is given back
  double SecondsInDebt(const std::string& who);
  double PartUsed(const std::string& who);  // 1 where nothing is left

  // While there is one, nobody else of that name has one: Turn turn(allowance, who).
  class Turn {
   public:
    Turn(Allowance& allowance, const std::string& who) : own(allowance.TurnOf(who)), guard(*own) {}

   private:
    const std::shared_ptr<std::mutex> own;
    const std::lock_guard<std::mutex> guard;
  };

 private:
  using Time = std::chrono::steady_clock::time_point;
  struct Use {
    double amount = 0;
    Time asOf;
    std::shared_ptr<std::mutex> turn = std::make_shared<std::mutex>();
  };
  const double most, backEachSecond;
  std::mutex lock;
  std::map<std::string, Use> uses;
  size_t tidyAt = 1000;

  Use& UseOf(const std::string& who);
  std::shared_ptr<std::mutex> TurnOf(const std::string& who);
  void BringForward(Use& use, Time now) const;
};
