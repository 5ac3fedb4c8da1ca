// Shows an effect wherever a test scene is clicked, and again and again while the right button is held.
#include "base/clock.h"
#include "base/easing.h"
#include "device/input.h"
#include "effects/particle_systems_manager.h"
#include "objects/component_entry.h"
#include "physics/cast.h"
#include "picture/camera.h"

class TestParticle : public Component {
  MEMBERS(TestParticle);
  FIELD(ParticleSystemType, particle) = ParticleSystemType::Hit_Terrain;
  FIELD(Color, color);
  FIELD(float, delay) = 0.1f;

 private:
  // Far enough back that the first frame with the button held is already due.
  float timeLastShown = -1000;

  void Update() override {
    // A click shows the effect at once, whatever the delay. It also starts the wait anew for a
    // held button.
    const bool isDue = Input::IsDown(Key::Mouse1) && Clock::Since(timeLastShown) >= delay;
    if (!Input::WasPressed(Key::Mouse0) && !isDue) return;
    // Noted before the ray is cast, so a ray that hits nothing uses up its turn as well.
    timeLastShown = Clock::Now();
    const Camera* camera = Camera::Main();
    // No camera counts as no hit, and the effect is turned to face away from the surface.
    if (const auto hit = camera ? CastRay(camera->Through(Input::Mouse()), NoLimit) : std::nullopt)
      ParticleSystemsManager::ShowParticleSystemAtPoint(particle, hit->point, Along(hit->normal),
                                                        {.extraTint = color});
  }
};
COMPONENT(TestParticle);
