#include "locomotion/remote_motion.h"

#include "base/easing.h"
#include "camera/camera_manager.h"
#include "physics/cast.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"

namespace {
constexpr float PushLasts = 0.5f;  // seconds, in which it dies away to a third
constexpr float StrongestPush = 35, Blow = 60;
constexpr float FullSpeedInSilence = 0.7f, GlideInSilence = 0.4f;
constexpr float LongestSpin = 0.4f;
constexpr float HighestRest = 0.3f, DeepestSink = 0.25f;  // of the origin, which lies between the wheels
constexpr float LongestSlide = 15;                        // beyond it the robot leaps
constexpr float Surprise = 3;  // a change of speed that can't wait for the next packet

CastFilter OnlyTheMap() {
  return {.layers = CameraManager::GeometryRaycastMask()};
}

Vector3 Level(Vector3 vector) {
  return {vector.x, 0, vector.z};
}

Rotation Spun(Vector3 radians) {
  return radians == Vector3() ? Rotation() : About(Unit(radians), Length(radians) * DegreesPerRadian);
}

// Speed and way that a push of 1 has given after that time.
float SpeedFromPush(float time) {
  return PushLasts * (1 - std::exp(-time / PushLasts));
}

float WayFromPush(float time) {
  return PushLasts * (time - SpeedFromPush(time));
}

struct Course {
  Vector3 way, velocity;
};

// A push from the side is taken for a bend, and one from the front for braking, which ends at rest.
Course LevelTravel(Vector3 velocity, Vector3 push, float time) {
  constexpr float Crawl = 0.5f, SlowestBend = 2, FastestTurn = 4, LongestTurn = 0.5f;
  const float speed = Length(velocity);
  if (speed < Crawl)
    return {velocity * time + push * WayFromPush(time), velocity + push * SpeedFromPush(time)};

  const Vector3 ahead = velocity / speed, side = Cross(Up, ahead);
  const float along = Dot(push, ahead);
  const float turn = Clamp(Dot(push, side) / std::max(speed, SlowestBend), -FastestTurn, FastestTurn) *
                     std::min(time, LongestTurn);
  const bool comesToRest = speed < -along * PushLasts;
  const float moving =
      comesToRest ? std::min(time, -PushLasts * std::log(1 + speed / (along * PushLasts))) : time;
  const auto turned = [&](float angle) { return ahead * std::cos(angle) + side * std::sin(angle); };
  const float chordShare = 1 - turn * turn / 24;
  return {turned(turn / 2) * ((speed * moving + along * WayFromPush(moving)) * chordShare),
          turned(turn) * (moving < time ? 0 : speed + along * SpeedFromPush(moving))};
}

// Along a wall instead of into it. Slopes are no walls: the ground takes care of them.
Course Slide(Vector3 from, Course travel) {
  constexpr float Radius = 0.7f, Height = 1.3f, BumperAhead = 1, SteepestSlope = 0.6f, Shortest = 0.01f;
  const float length = Length(travel.way);
  if (length < Shortest) return travel;
  const Vector3 direction = travel.way / length;
  const std::optional<Hit> wall =
      CastSphere({from + Up * Height, direction}, Radius, length + BumperAhead, OnlyTheMap());
  if (!wall || std::fabs(wall->normal.y) > SteepestSlope) return travel;

  const Vector3 normal = Unit(Level(wall->normal));
  const float gap = std::max(0.f, -Dot(direction, normal) * wall->distance - BumperAhead);
  const float beyond = -Dot(travel.way, normal) - gap;
  if (beyond <= 0) return travel;
  return {travel.way + normal * beyond,
          travel.velocity - normal * std::min(0.f, Dot(travel.velocity, normal))};
}

// At rest the origin is on the ground, but a somersault may end on the roof, with the whole hull below it.
// Hulls differ by less than half a metre.
float HeightOfOrigin(Rotation rotation) {
  constexpr float RoofHeight = 1.7f;
  return RoofHeight * (1 - (rotation * Up).y) / 2;
}

struct Footing {
  float height, climb;  // the second for each metre ahead
};

// Under both axles, so that a kerb counts by halves.
std::optional<Footing> FootingAt(Vector3 place, Vector3 ahead, float headroom) {
  constexpr float Axle = 1.3f, Depth = 60, SteepestClimb = 1;
  const auto heightAt = [&](float side) -> std::optional<float> {
    const auto hit = CastRay({place + ahead * side + Up * headroom, -Up}, Depth, OnlyTheMap());
    return hit ? std::optional(hit->point.y) : std::nullopt;
  };
  const std::optional<float> front = heightAt(Axle), rear = heightAt(-Axle);
  if (!front && !rear) return std::nullopt;
  const float climb = front && rear ? (*front - *rear) / (2 * Axle) : INFINITY;
  // Over an edge, the axle that has ground carries it.
  if (std::fabs(climb) > SteepestClimb)
    return Footing{std::max(front.value_or(-INFINITY), rear.value_or(-INFINITY)), 0};
  return Footing{(*front + *rear) / 2, climb};
}

void FallOrFollowGround(PredictedMotion& motion, const MotionPacket& packet, float time) {
  constexpr float Headroom = 1.5f, ClimbAllowed = 0.3f;
  const Vector3 start = packet.pose.position, level = Level(motion.velocity);
  Vector3& place = motion.pose.position;
  const Vector3 ahead = Unit(Level(Length(level) > 1 ? level : packet.pose.rotation * Forward));
  const float rise = std::max(0.f, packet.velocity.y * time) + ClimbAllowed * Distance(start, place);
  const std::optional<Footing> then = FootingAt(start, ahead, Headroom),
                               now = FootingAt(place, ahead, Headroom + rise);

  const float gravity = Length(GameSettings::General().gravity);
  place.y = start.y + packet.velocity.y * time - gravity / 2 * time * time;
  motion.velocity.y = packet.velocity.y - gravity * time;
  if (!then || !now) return;
  const float clearance = start.y - then->height - HeightOfOrigin(packet.pose.rotation);
  motion.restHeight =
      now->height + HeightOfOrigin(motion.pose.rotation) + (clearance < HighestRest ? clearance : 0);
  if (place.y > *motion.restHeight) return;
  place.y = *motion.restHeight;
  motion.velocity.y = now->climb * Length(level);
}
}  // namespace

PredictedMotion Predict(const MotionPacket& packet, double now) {
  float time = static_cast<float>(std::max(0., now - packet.time)), fade = 1;
  if (time > FullSpeedInSilence) {
    fade = std::exp(-(time - FullSpeedInSilence) / GlideInSilence);
    time = FullSpeedInSilence + GlideInSilence * (1 - fade);
  }
  const Vector3 push = Toward({}, packet.isFlying ? Vector3(packet.push) : Level(packet.push), StrongestPush);
  Course travel = LevelTravel(Level(packet.velocity), Level(push), time);
  if (packet.isFlying) {
    travel.way.y = packet.velocity.y * time + push.y * WayFromPush(time);
    travel.velocity.y = packet.velocity.y + push.y * SpeedFromPush(time);
  }
  travel = Slide(packet.pose.position, travel);

  PredictedMotion motion{{packet.pose.position + travel.way,
                          Spun(packet.spin * std::min(time, LongestSpin)) * packet.pose.rotation},
                         travel.velocity,
                         std::nullopt};
  if (!packet.isFlying) FallOrFollowGround(motion, packet, time);
  motion.velocity *= fade;
  return motion;
}

void MotionSender::Step(const Pose& pose, Vector3 velocity, Vector3 spin, bool isFlying, float seconds) {
  constexpr float Leap = 3;  // metres that its speed doesn't explain
  if (Distance(pose.position, newest.pose.position + newest.velocity * seconds) > Leap) {
    newest.placings++;
    earlierVelocities.fill(velocity);
  }
  const Vector3 push = (velocity - earlierVelocities[1]) / (2 * seconds);
  earlierVelocities = {velocity, earlierVelocities[0]};
  newest.pose = pose;
  newest.velocity = velocity;
  newest.spin = spin;
  newest.push = Length(push) > Blow ? Vector3() : push;  // a blow doesn't last
  newest.isFlying = isFlying;
}

MotionPacket MotionSender::Send(double timeOfLastStep) {
  newest.time = timeOfLastStep;
  return *(sent = newest);
}

bool MotionSender::IsUrgent(double timeOfLastStep) const {
  constexpr float LeastInterval = 0.033f;
  if (!sent || timeOfLastStep - sent->time < LeastInterval) return false;
  return sent->placings != newest.placings ||
         Distance(Predict(*sent, timeOfLastStep).velocity, newest.velocity) > Surprise;
}

// What is left of the speed before, by its owner's word and by the way that it has really gone.
static float SpeedKept(const MotionPacket& before, const MotionPacket& now, float seconds) {
  const Vector3 way = now.pose.position - before.pose.position;
  const float kept =
      std::min(Dot(now.velocity, Unit(before.velocity)), Dot(way, Unit(now.velocity)) / seconds);
  return now.placings == before.placings ? std::max(0.f, kept) : 0;
}

void RemoteMotion::Receive(const MotionPacket& newPacket) {
  constexpr float HardestAcceleration = 30, LongestPause = 0.5f;
  if (packet && newPacket.time <= std::max(packet->time, knownUntil)) return;
  if (packet) {
    const auto seconds = static_cast<float>(newPacket.time - packet->time);
    gatheredSpeed = std::min(gatheredSpeed, SpeedKept(*packet, newPacket, seconds)) +
                    HardestAcceleration * std::min(seconds, LongestPause);
    if (newPacket.placings != packet->placings) placesAtOnce = true;
  }
  packet = newPacket;
  isNew = true;
}

// Its owner sees the same knock at nearly the same time of the room, so what it says of the time before no
// longer counts. Who only leans against it moves it no further than its owner says, or it would tremble.
void RemoteMotion::Knock(Vector3 change) {
  constexpr double Lateness = 0.06;
  if (!packet || placesAtOnce || Length(change) < Surprise) return;
  old.velocity += change;
  packet->pose = old.pose;
  packet->velocity = old.velocity;
  packet->spin = packet->push = Vector3();
  packet->time = oldTime;
  knownUntil = oldTime + Lateness;
  gatheredSpeed = Length(old.velocity);
}

// Whoever leaps to and fro beside others and claims full speed would throw them across the map.
float RemoteMotion::MostSpeed() const {
  constexpr float Leeway = 5;
  return gatheredSpeed + Leeway;
}

void RemoteMotion::Fade(float seconds) {
  const Vector3 pull = drift + offset * stiffness;
  const float left = std::exp(-stiffness * seconds);
  offset = (offset + pull * seconds) * left;
  drift = pull * left - offset * stiffness;
  twist = Damp(twist, Rotation(), turnSmoothing, seconds);
}

// Whatever the target does that its own velocity doesn't explain becomes error, so that nothing jolts.
void RemoteMotion::TakeUpError(const PredictedMotion& target, float seconds) {
  const Vector3 expected = isNew ? old.velocity : (old.velocity + target.velocity) / 2;
  offset += old.pose.position + expected * seconds - target.pose.position;
  if (!isNew) return;
  drift += old.velocity - target.velocity;
  twist = Unit(twist * Spun(packet->spin * seconds) * old.pose.rotation * Inverse(target.pose.rotation));
}

// Where only its error has taken it into a wall or the ground, they brake it and press it back. They never
// move it at once: from one frame to the next, another kerb or roof may count.
void RemoteMotion::StayOutOfMap(const PredictedMotion& target, float seconds) {
  constexpr float Give = 0.4f, Firmness = 200;
  const Vector3 start = packet->pose.position, way = target.pose.position + offset - start;
  Vector3 push = Slide(start, {way, {}}).way - way;
  if (target.restHeight) push.y = std::max(push.y, *target.restHeight - DeepestSink - (start + way).y);
  const Vector3 outward = Unit(push);
  const float depth = Clamp(-Dot(offset, outward), 0, Length(push));
  const float approach = -Dot(target.velocity + drift, outward) * seconds;
  offset += outward * (Clamp(approach, 0, depth) * std::min(depth / Give, 1.f));
  drift += outward * (depth * Firmness * seconds);
}

std::optional<PredictedMotion> RemoteMotion::Frame(double now, float seconds) {
  if (!packet) return std::nullopt;
  const PredictedMotion target = Predict(*packet, now);
  Fade(seconds);  // first: the other way round jolts three times as often
  TakeUpError(target, seconds);
  if (std::exchange(placesAtOnce, false) || !(Length(offset) <= LongestSlide)) {
    offset = drift = {};
    twist = {};
  }
  isNew = false;
  old = target;
  oldTime = now;

  StayOutOfMap(target, seconds);
  return PredictedMotion{{target.pose.position + offset, twist * target.pose.rotation},
                         target.velocity + drift,
                         target.restHeight};
}
