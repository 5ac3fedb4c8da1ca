// Who goes first within a phase of the frame. A class that cares says: static constexpr int order =
// UpdateOrder::Camera;
#pragma once

struct UpdateOrder {
  static constexpr int Typing = -100,  // says who is typing, before anything reads keys
      Bones = -20,                     // feet find the ground
      Joints = -10,                    // and what hangs on them follows
      Arrivals = -10,                  // other machines' robots move, sticks and places are set
      Bots = -5,                       // decide before their robots read the stick
      Usual = 0,                       // robots move
      Guns = 2,                        // fire from where their robots are now
      Beams = 3,                       // leave their guns
      Bullets = 5,                     // fly on, once guns have fired
      Garage = 8,                      // may close, and the match shows again
      Screens = 9,                     // say what shows, and so where the camera stands
      Camera = 10,                     // all that it may follow has moved
      GunLooks = 12,                   // the camera decides whether the sights hide them
      Aids = 14,                       // paths and marks for whoever aims, once all that aims has moved
      Effects = 15,                    // sounds, particles and ribbons, seen from the camera's new place
      Hud = 20,                        // shows what is so now
      HudSections = 30,                // the HUD has said which of them show
      Last = 40;                       // after all that looks at robots and panels
};
