/*
 * Sets fires round a blast by casting rays in random directions, none of them upwards. A ray that
 * hits nothing, or lands less than 3 from an earlier fire, is not tried again, so fewer than count
 * may burn.
 */
#include "wrecks/scattered_fire.h"

#include <algorithm>
#include <vector>

#include "base/random.h"
#include "effects/decal_manager.h"
#include "effects/particle_systems_manager.h"
#include "objects/layers.h"
#include "physics/cast.h"

void ScatterFire(Vector3 origin, float maxDistance, int count) {
  constexpr float LeastGap = 3;
  std::vector<Vector3> fires;
  for (int i = 0; i < count; i++) {
    Vector3 way = Chance().InSphere();
    // Mirrored downwards: 0.4 becomes -0.4, and -0.4 stays.
    way.y = -std::fabs(way.y);
    const std::optional<Hit> hit =
        CastRay({origin, Unit(way)}, maxDistance, {.layers = Layers::Mask({"Default"})});
    if (!hit ||
        std::ranges::any_of(fires, [&](Vector3 fire) { return Distance(fire, hit->point) < LeastGap; }))
      continue;
    ParticleSystemsManager::ShowParticleSystemAtPoint(ParticleSystemType::SmokeAndFire, hit->point,
                                                      Along(hit->normal));
    DecalManager::AddFire(hit->point);
    DecalManager::AddExplosionDecal(*hit);
    fires.push_back(hit->point);
  }
}
