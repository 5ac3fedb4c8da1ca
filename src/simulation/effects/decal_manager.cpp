/*
 * Puts marks on the world and on robots, and remembers where fires burn. World marks go through
 * MarkWorld into one shared Decals, made when first needed. Hits on robots are traced again
 * against the visible meshes, then stored on the struck piece by the robot's HitMarks, which
 * limits them over the whole robot. Fires are just places with an end time, dropped when someone
 * asks for the distance to them.
 */
#include "effects/decal_manager.h"

#include <deque>

#include "base/clock.h"
#include "base/random.h"
#include "camera/camera_manager.h"
#include "environment/destructible_object.h"
#include "objects/component_entry.h"
#include "objects/per_game.h"
#include "objects/scene.h"
#include "physics/cast.h"
#include "physics/collider.h"
#include "picture/decals.h"
#include "picture/display.h"
#include "picture/effect_facts.h"
#include "picture/visual.h"
#include "robot/player.h"

namespace {

constexpr int MarksOnWorld = 48;

struct Fire {
  Vector3 place;
  float timeOut;
};

struct WorldMarks {
  Ref<Decals> decals;
  std::vector<Fire> fires;
};

// An effect without facts leaves no mark. The lift along the normal keeps the mark just off the
// surface, as two faces at the same depth would flicker.
void Mark(Decals& decals, std::string_view effect, Vector3 point, Vector3 normal, float width, float lift) {
  if (const EffectFacts* facts = EffectFacts::Find(effect))
    decals.Add(*facts, point + normal * lift, width, normal);
}

// What moves or breaks would leave its marks behind in the air.
bool Stays(const Collider& struck) {
  return !struck.Body() && !struck.Object().FindAbove<DestructibleObject>();
}

void MarkWorld(std::string_view effect, const Hit& hit, float width, float lift) {
  if (!Display::IsOpen() || !Stays(*hit.collider)) return;
  Ref<Decals>& decals = PerGame<WorldMarks>().decals;
  // Made only once a mark is sure to be wanted, after the checks above, so a game without a
  // display never gets the object.
  if (!decals)
    decals = Scenes::Active().Add("Marks").Add<Decals>([](Decals& made) { made.capacity = MarksOnWorld; });
  Mark(*decals, effect, hit.point, hit.normal, width, lift);
}

// The first face that the ray meets from outside, as its point and normal.
std::optional<Ray> FirstFace(const ModelMesh& mesh, const Ray& ray, float length) {
  std::optional<Ray> first;
  for (size_t i = 0; i + 2 < mesh.indices.size(); i += 3) {
    const auto corner = [&](size_t which) { return mesh.vertices[mesh.indices[i + which % 3]].place; };
    // Left at its full length, which cancels out in the division below; it is brought to unit
    // length only for the result.
    const Vector3 normal = Cross(corner(1) - corner(0), corner(2) - corner(0));
    const float facing = Dot(normal, ray.direction);
    // Drops faces seen from behind or edge on, and triangles without area, whose normal is zero.
    // This also keeps the division below from being by zero.
    if (facing >= 0) continue;
    // Along the ray to the triangle's plane, which counts as a length only if the ray's direction
    // is a unit vector. From 3 above a plane, straight down, with a normal of length 2: -6 / -2 =
    // 3.
    const float distance = Dot(normal, corner(0) - ray.start) / facing;
    if (distance < 0 || distance > length) continue;
    // The point must lie on the inner side of each edge; one right on an edge counts as inside.
    // corner wraps around, so edge 2 runs from the last corner to the first.
    const auto isInside = [&](size_t edge) {
      return Dot(Cross(corner(edge + 1) - corner(edge), ray.At(distance) - corner(edge)), normal) >= 0;
    };
    if (!isInside(0) || !isInside(1) || !isInside(2)) continue;
    // Shortening the reach makes later triangles compete with the nearest found so far, so the
    // order of the mesh does not matter.
    length = distance;
    first = Ray{ray.At(distance), Unit(normal)};
  }
  return first;
}

}  // namespace

// Where a robot was struck, each mark with the part that took it. It keeps so many in all.
class HitMarks : public Component {
  MEMBERS(HitMarks);
  static constexpr int Most = 21;

  // On an object of their own, which tells them from other marks that a part may carry.
  Decals& OnPart(SceneObject& part) {
    constexpr const char* Name = "HitMarks";
    SceneObject* marks = part.At(Name);
    if (!marks) {
      marks = &part.AddChild(Name);
      // Room for the robot's whole allowance, since one part may take all the hits. With less, the
      // part would drop marks by itself and the queue would no longer agree with it.
      marks->Add<Decals>().capacity = Most;
    }
    // The limit spans all parts: the 22nd hit removes the first, wherever that sits. Entries of
    // one part stand in the order its marks were made, so the front entry always means that part's
    // oldest mark. If the part is gone, just its entry is dropped.
    if (struck.size() >= Most) {
      if (struck.front()) struck.front()->RemoveOldest();
      struck.pop_front();
    }
    return *struck.emplace_back(marks->Find<Decals>());
  }

  void Clear() {
    for (Decals* marks : struck)
      if (marks) marks->Clear();
    struck.clear();
  }

 private:
  std::deque<Ref<Decals>> struck;  // once for each mark, the oldest first
};
COMPONENT(HitMarks);

void DecalManager::CreateExplosion(const Player& killedPlayer) {
  constexpr float Reach = 7;
  // Straight down from the robot's centre, so one that dies more than 7 above the ground leaves no
  // blast mark.
  const std::optional<Hit> ground =
      CastRay({killedPlayer.centerPosition, -Up}, Reach, {CameraManager::GeometryRaycastMask()});
  if (ground) MarkWorld("Decal_Blast", *ground, Chance().Real(10.5f, 14), .03f);
}

void DecalManager::AddExplosionDecal(const Hit& hit) {
  MarkWorld("Decal_Scorch", hit, Chance().Real(3.5f, 5), .03f);
}

void DecalManager::AddFire(Vector3 place) {
  constexpr float Burns = 8;  // as its effect does
  PerGame<WorldMarks>().fires.push_back({place, Clock::Now() + Burns});
}

float DecalManager::DistanceToFire(Vector3 place) {
  std::vector<Fire>& fires = PerGame<WorldMarks>().fires;
  // Fires are cleared out here, not by a timer. One added at 100 lasts until 108 and goes at the
  // first question from then on.
  std::erase_if(fires, [](const Fire& fire) { return Clock::Now() >= fire.timeOut; });
  // Starting from NoFire also caps the answer: a fire farther off than 1000 counts as none.
  float nearest = NoFire;
  for (const Fire& fire : fires) nearest = std::min(nearest, Distance(place, fire.place));
  return nearest;
}

void DecalManager::CreateExplosionFromBullet(const Hit& hit, float size) {
  MarkWorld("Decal_Scorch", hit, Chance().Real(1.5f, 2.5f) * size, .03f);
}

void DecalManager::CreateBloodDecal(const Hit& hit) {
  constexpr std::array Splats{"Decal_Splat0", "Decal_Splat1", "Decal_Splat2"};
  MarkWorld(OneOf(Splats), hit, Chance().Real(.85f, 1.45f), .03f);
}

void DecalManager::AddScratchDecal(const Hit& hit) {
  MarkWorld("Decal_Scratch", hit, Chance().Real(.5f, 1), .01f);
}

// Shots strike a box around the part, on which a mark would hang in the air.
void DecalManager::AddHitToPlayer(SceneObject& hitParent, Vector3 worldHitPoint, Vector3 worldNormal,
                                  HitType hitType) {
  // The search starts .3 in front of the struck box and goes 1.2 into it, 1.5 in all, to find the
  // visible face behind or slightly before the box.
  constexpr float OutsideTheBox = .3f, Depth = 1.2f;
  Player* robot = Display::IsOpen() ? hitParent.FindAbove<Player>() : nullptr;
  const Visual* part = robot ? hitParent.FindAbove<Visual>() : nullptr;
  if (!part) return;
  const Vector3 start = worldHitPoint + worldNormal * OutsideTheBox;
  Vector3 end = worldHitPoint - worldNormal * Depth;
  SceneObject* struck = nullptr;
  Vector3 normal;
  // Its plates may be pieces of their own.
  part->Object().Walk(Which::Active, [&](SceneObject& object) {
    const Visual* piece = object.Find<Visual>();
    if (!piece || !piece->shape || !piece->IsEnabled()) return false;
    // The mesh's corners are in the piece's own space, so the ray is taken there, and its length
    // is measured there too in case the piece is scaled.
    const Vector3 from = object.ToLocal(start), way = object.ToLocal(end) - from;
    const std::optional<Ray> face =
        FirstFace(piece->shape->levels[NearDetail], {from, Unit(way)}, Length(way));
    if (!face) return false;
    struck = &object;
    // The next pieces are searched only as far as this face, so in the end the outermost one along
    // the shot keeps the mark.
    end = object.ToWorld(face->start);
    normal = object.WorldRotation() * face->direction;
    return false;
  });
  if (!struck) return;
  HitMarks* marks = robot->Object().Find<HitMarks>();
  if (!marks) marks = &robot->Object().Add<HitMarks>();
  Mark(marks->OnPart(*struck), hitType == HitType::Bullet ? "Decal_Hole" : "Decal_Scratch", end, normal,
       Chance().Real(.18f, .24f), .015f);
}

void DecalManager::ClearHits(Player& player) {
  if (HitMarks* marks = player.Object().Find<HitMarks>()) marks->Clear();
}
