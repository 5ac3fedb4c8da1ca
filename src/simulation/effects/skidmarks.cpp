/*
 * Finds the kind of ground at a hit, and joins a wheel's successive points into a strip of track.
 * The caller keeps a SkidChain per wheel, which holds the strip's last edge; each new point starts
 * the strip afresh, waits for more distance or lays a piece. The pieces of all wheels go into one
 * Decals object per game.
 */
#include "effects/skidmarks.h"

#include "base/text.h"
#include "objects/per_game.h"
#include "objects/scene.h"
#include "physics/collider.h"
#include "physics/solid_landscape.h"
#include "picture/model.h"

namespace {
constexpr int MostMarks = 1024;
constexpr float GroundOffset = 0.02f, LongestStep = 12;  // more is a respawn
constexpr float SteepestStep = 0.7f;                     // from the ground; more is a robot set down anew

struct MarksOfMap {
  Ref<Decals> decals;
};

Decals& Marks() {
  Ref<Decals>& decals = PerGame<MarksOfMap>().decals;
  // Made on first use, and again whenever the Ref has come to hold nothing.
  if (!decals)
    decals = Scenes::Active().Add("Skidmarks").Add<Decals>([](Decals& made) { made.capacity = MostMarks; });
  return *decals;
}
}  // namespace

const GroundKind& Skidmarks::GetGroundTypeFromName(std::string_view name) {
  const GroundKind* kind = GroundKind::Find(name);
  // The recipes must have a kind named "dirt", as this last resort is not tested.
  return kind ? *kind : *GroundKind::Find("dirt");
}

const GroundKind& Skidmarks::GetGroundTypeFromHit(Vector3 point, const Collider& collider) {
  const SceneObject& object = collider.Object();
  const SolidLandscape* landscape = object.FindAbove<SolidLandscape>();
  // Off the landscape the object's tag decides. On it, terrain asks the map at that very point,
  // and other things go by the model that bears their object's name, or count as rock.
  if (!landscape || !landscape->map) return GetGroundTypeFromName(object.tag);
  if (IsTerrain(collider)) return GetGroundTypeFromName(landscape->map->KindAt(point));
  const Asset<Model> thing = Assets::Find<Model>(object.name);
  return GetGroundTypeFromName(thing ? thing->ground : "rock");
}

std::optional<Color> Skidmarks::DustOfThing(Vector3 point, const Collider* collider) {
  if (!collider || collider->Body() || IsTerrain(*collider)) return std::nullopt;
  return GetGroundTypeFromHit(point, *collider).dust;
}

bool Skidmarks::IsTerrain(const Collider& collider) {
  return collider.Object().name == "Ground";
}

Asset<Sound> Skidmarks::GetAudio(const GroundKind& ground) {
  return Sound::Named("roll_" + Lower(ground.material));
}

bool Skidmarks::AddSkidMark(SkidChain& chain, const SkidPoint& point, float leastStep) {
  const Vector3 place = point.position + point.normal * GroundOffset;
  const Vector3 step = chain.last ? place - (chain.last->left + chain.last->right) / 2 : Vector3{};
  // The share of the step that runs along the normal is what counts: a step of 1 that rises by 0.8
  // breaks the strip, one that rises by 0.5 goes on.
  const bool leavesGround =
      Length(step) >= leastStep && std::fabs(Dot(step, point.normal)) > SteepestStep * Length(step);
  if (!chain.last || Length(step) > LongestStep || leavesGround) {
    // Which way it runs is not known yet; it will fade in from here.
    chain.last = TrackEdge{place, place, {point.color.r, point.color.g, point.color.b, 0}, 0};
    return false;
  }
  // The last edge stays where it is, so short steps add up over several calls until they are long
  // enough.
  if (Length(step) < leastStep) return false;

  const Vector3 across = Unit(Cross(point.normal, step)) * (point.width / 2);
  TrackEdge& last = *chain.last;
  // An edge without width is a strip's start. Now that the direction is known it is opened to the
  // full width, and keeps its alpha of 0.
  if (last.left == last.right) last = {last.left - across, last.right + across, last.color, 0};
  // The way along the strip is counted in double widths: a step of 0.5 at a width of 0.25 adds 1.
  // The width must not be 0.
  const TrackEdge next{place - across, place + across, point.color,
                       last.way + Length(step) / (2 * point.width)};
  Marks().AddTrack(last, next);
  last = next;
  return true;
}
