/*
 * Works out whether the tag over one robot is seen, how far it is opened and where on the canvas
 * it ends up. Follow comes first: it drains the damage strip, settles visibility and focus, fades
 * the tag and puts it at its projected place. Settle then handles a tag that stayed active: it
 * draws the content, measures it with Room and claims that rectangle from the FreeRoom that the
 * tags share. Draw has to precede Room, because the measure goes by which panels are active.
 * Alphas and times are carried over between calls, so that a tag fades out and a lost place is not
 * retaken at once.
 */
#include "hud/markers/name_tag.h"

#include "assembly/player_part_collider.h"
#include "base/clock.h"
#include "base/easing.h"
#include "base/random.h"
#include "bots/offline_player.h"
#include "camera/car_smooth_follow.h"
#include "catalogue/body.h"
#include "catalogue/body_class.h"
#include "catalogue/player_customizables.h"
#include "core/colors.h"
#include "core/debug_values.h"
#include "hud/markers/name_tag_rules.h"
#include "language/language_manager.h"
#include "match/match_manager.h"
#include "match/modes/match_mode.h"
#include "objects/component_entry.h"
#include "physics/cast.h"
#include "player/aim_spotting.h"
#include "robot/player.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "tuning/game_ui_settings.h"
#include "tuning/gamemodes.h"

COMPONENT(NameTag);

namespace {
constexpr float FadeSeconds = 0.1f;

// Where robots are found part by part, it tells how long the core holds.
std::optional<float> CoreShare(const Player& robot) {
  const auto core = robot.playerPartColliders.find(CorePart);
  // The end of the map is tested before core->second is read. An empty answer makes DrawHealth
  // fall back on health plus shield.
  if (!MatchMode::Current().FindsParts() || core == robot.playerPartColliders.end() || !core->second)
    return {};
  return ShareOfMost(core->second->health, core->second->startHealth);
}

// Guards the hover as well as the title: an enemy that may not be named never gains focus, so its
// health stays closed too.
bool MayBeNamed(const Player& robot) {
  return robot.SameTeamAsLocalPlayer || Gamemodes::CurrentGamemode().showEnemyNameInNametag;
}

// What had to give way comes back only once its room has
// been free for a while, or it would flicker in a crowd.
bool Claim(const Rectangle& box, float& timeCovered) {
  constexpr float Patience = 0.35f;
  FreeRoom& room = ViewRoom::Instance->room;
  // Each covered call restarts the wait: a box last covered at 10.0 s can be claimed from 10.35 s
  // on. Only a claim that succeeds takes the room, so a waiting tag doesn't block the others.
  if (!room.IsFree(box)) timeCovered = Clock::Now();
  if (Clock::Since(timeCovered) < Patience) return false;
  room.Take(box);
  return true;
}

// The ends are shares of the parent's width. An empty or reversed span hides the panel.
void Span(Panel& panel, float from, float to) {
  panel.Object().SetActive(to > from);
  panel.anchorLow.x = from;
  panel.anchorHigh.x = to;
}
}  // namespace

Vector3 NameTag::Anchor() const {
  // The held place is the one Scatter picked last, which is why Follow calls Scatter before
  // anything asks for the anchor.
  if (GameSettings::Graphics().nametagUpdateDelayMinMax.y > 0) return overridePosition;
  return player->nameTagTransform ? player->nameTagTransform->Position() : player->centerPosition;
}

// Picks a new held place only when the random delay has run out; until then the tag stands still
// while its robot moves on. As the time starts at 0, the first call picks one at once.
void NameTag::Scatter() {
  const GameGraphicsSettings& tuning = GameSettings::Graphics();
  // The general delay switches this on for both sides, as it does in Anchor; the team's own range
  // only sets how often a mate's place changes.
  if (tuning.nametagUpdateDelayMinMax.y <= 0 || Clock::Now() < nextNametagUpdateTime ||
      !player->nameTagTransform)
    return;
  const bool isMate = player->SameTeamAsLocalPlayer;
  const Vector2 delay = isMate ? tuning.nametagUpdateDelayMinMaxTeam : tuning.nametagUpdateDelayMinMax;
  nextNametagUpdateTime = Clock::Now() + Chance().Real(delay.x, delay.y);
  overridePosition =
      player->nameTagTransform->Position() +
      Chance().InSphere() * (isMate ? tuning.nametagRandomRadiusTeam : tuning.nametagRandomRadius);
}

void NameTag::Follow(const HudView& view) {
  constexpr float DamageStays = 0.22f, DamageDrain = 3;
  const float seconds = Clock::FrameTime();
  // The strip waits until 0.22 s after the last hit and then drains by 3 a second, so a hit worth
  // 0.3 is gone 0.1 s later.
  if (Clock::Since(timeLastReceivedDamage) > DamageStays)
    damageReceivedPercentage = Toward(damageReceivedPercentage, 0, DamageDrain * seconds);

  Scatter();
  HandleVisibility(view);
  // The lift grows with distance, since a fixed one would shrink on the screen and let the tag
  // sink onto a far robot.
  const Vector3 place =
      Anchor() + Up * (player->distanceFromCamera * GameSettings::Graphics().nameTagUpPerCamDistance);
  // A tag appears at once but takes FadeSeconds to go.
  canvasAlpha = visible ? 1 : Toward(canvasAlpha, 0, seconds / FadeSeconds);
  // IsAhead is asked first, as a point behind the camera would project to a misleading place. The
  // top edge is not tested: Settle moves a tag that stands too high back onto the screen.
  const bool isOnScreen = view.IsAhead(place) && std::abs(view.Of(place).x) < view.Size().x / 2 &&
                          view.Of(place).y > -view.Size().y / 2;
  if (!player->IsOnMap() || !isOnScreen) canvasAlpha = 0;
  // NameTags::Place passes only active tags on to Settle, so this also decides who competes for
  // room.
  Object().SetActive(canvasAlpha > 0);
  // Needs the visible flag that HandleVisibility has just set, and also runs for hidden tags so
  // that their hover time falls back to 0.
  HandleFocus(view.local);
  if (canvasAlpha > 0) fade->OwnPanel().position = view.Of(place);
}

void NameTag::HandleVisibility(const HudView& view) {
  constexpr float Linger = 1;
  const Player& robot = *player;
  const bool isTeammate = robot.SameTeamAs(view.local);
  // A teammate counts as in view even while its renderers are hidden.
  const bool isInView = robot.IsOnMap() && robot.inCameraView && (robot.renderersShown || isTeammate);
  // The cast for walls is made only for a robot in view, as the test before it short-circuits.
  const TagVisibility visibility = NameTagVisibility({
      .isTeammate = isTeammate,
      .isInView = isInView,
      .isBehindWall = isInView && !IsWayClear(view.eye.pose.position, Anchor()),
      .distance = robot.distanceFromCamera,
      .angle = robot.angleFromCamera,
      .isSpotted = robot.spottedIn3D,
      .isHeldInAim = IsHeldInAim(robot),
      .isUnderCrosshair = robot.aimingDirectlyOnThisPlayer,
      .wasJustSeen = Clock::Since(timeLastSeen) < Linger,
      .isViewerAlive = view.local.IsAlive(),
      .isViewersKiller = CarSmoothFollow::Instance->killerPlayer == player,
      .modeShowsEnemies =
          !MatchManager::HardcoreMode() &&
          Gamemodes::CurrentGamemode().enemyNametagShowOption != NametagShowOption::DontShowAtAll,
      .teammateRangeThroughWalls = GameSettings::UI().teammateDistanceToShowNametagThruWalls,
  });
  visible = visibility != TagVisibility::Hidden || (robot.IsOnMap() && DebugValues::Current().showsAllNames);
  // Only Seen renews the time. If Shown did too, a lingering tag would keep itself alive for good
  // instead of ending after a second.
  if (visibility == TagVisibility::Seen) timeLastSeen = Clock::Now();
}

void NameTag::HandleFocus(const Player& local) {
  constexpr float StaysOpen = 0.4f, AnyAngle = 1000;
  const float distance = player->distanceFromCamera;
  // For a dead viewer the limit lies beyond any real angle, so the angle rules out no tag.
  const float fullAngle =
      local.IsAlive() ? GameSettings::Graphics().nametagAngleFromCameraToShowFull.At(distance) : AnyAngle;
  const Player* assisted = local.playerAimAssistAimingAt;
  const bool isHovered =
      visible && MayBeNamed(*player) &&
      IsHovered({.isTeammate = player->SameTeamAsLocalPlayer,
                 .distance = distance,
                 .angle = player->angleFromCamera,
                 .fullAngle = fullAngle,
                 .isAssistElsewhere = assisted && assisted != player,
                 .isAssistedRobotAside = assisted && assisted->angleFromCamera > fullAngle});
  // The hover must be unbroken: a single frame off the tag starts the count from 0 again.
  hoverTime = isHovered ? hoverTime + Clock::FrameTime() : 0;
  if (isHovered && hoverTime >= GameSettings::UI().nametagHoverTimeVsDistance.At(distance))
    timeLastShowedFull = Clock::Now();
  // Once opened, the tag stays full for 0.4 s after the last frame that met the hover time, and
  // then closes over FadeSeconds.
  fullness = Clock::Since(timeLastShowedFull) < StaysOpen
                 ? 1
                 : Toward(fullness, 0, Clock::FrameTime() / FadeSeconds);
}

// Tags are settled in the order NameTags::Place sorted them, and each finds the room already taken
// by those before it.
void NameTag::Settle(bool keepsName) {
  constexpr float LeastAbsence = 0.25f;  // any shorter is a blink
  FreeRoom& room = ViewRoom::Instance->room;
  // Read before Draw, which overwrites it: here the title still tells what the previous frame
  // showed.
  if (title->Object().IsActive()) timeTitleShown = Clock::Now();
  // A name dropped 0.1 s ago has to pass Claim even if it is told to keep its place.
  const bool hasJustShrunk = !title->Object().IsActive() && Clock::Since(timeTitleShown) < LeastAbsence;
  // Drawn in full first, so that Room measures what the tag would like to show.
  Draw(false);
  const Rectangle box = Room();
  const Vector2 onto = room.ShiftOntoScreen(box);
  Vector2 shift;
  if (keepsName && fullness > 0 && !hasJustShrunk) {
    // Forgets any earlier covering, so that losing the right to keep its name doesn't bring a wait
    // on top.
    timeTitleCovered = LongAgo;
    shift = sidestep.ShiftFor(box);
  } else if (Claim(Shifted(box, onto), timeTitleCovered)) {
    shift = sidestep.GlideTo(onto);
  } else {
    ShrinkToArrow();
    shift = sidestep.GlideTo({});
  }
  fade->OwnPanel().position = fade->OwnPanel().position + shift;
  // Undoes the sideways shift, so that the arrow still points at the robot: a tag moved 30 to the
  // right has its arrow at -30.
  arrow->OwnPanel().position.x = -shift.x;
  // Comes after the arrow has moved, as the badge may stand beside it.
  PlaceStreak();
}

void NameTag::PlaceStreak() {
  constexpr float BesideBar = 97, BesideArrow = 31;
  killstreakBadge->OwnPanel().position.x =
      healthBG->Object().IsActive() ? BesideBar : arrow->OwnPanel().position.x + BesideArrow;
}

void NameTag::ShrinkToArrow() {
  constexpr float ArrowReach = 9;
  Draw(true);
  const Vector2 tip = fade->OwnPanel().position - Vector2{0, ArrowReach + 4};
  // Has to follow Draw, which sets the alpha anew. The object stays active, so a later frame can
  // claim the room again.
  if (!Claim(Rectangle{tip, tip}.Grown(ArrowReach), timeArrowCovered)) fade->alpha = 0;
}

// As it was last drawn.
Rectangle NameTag::Room() const {
  constexpr float FiguresHeight = 24, BadgeWidth = 38, IconWidth = 28, BadgeDrop = 10;
  const float badge = killstreakBadge->Object().IsActive() ? BadgeWidth : 0;
  const Panel& own = fade->OwnPanel();
  const float name = title->Object().IsActive() ? title->SizeIn({}).x : arrow->OwnPanel().size.x;
  // Built around the tag's own middle and unscaled; the last line applies the scale and then the
  // position.
  Rectangle box{Vector2{name, own.size.y} * -0.5f, Vector2{name, own.size.y} * 0.5f};
  if (healthBG->Object().IsActive()) {
    const auto icons =
        std::ranges::count_if(abilityIcons, [](Image* icon) { return icon->Object().IsActive(); });
    // Icons extend the bar to the left and the badge to the right: two active icons reach 56 past
    // the left end.
    box.Include({-own.size.x / 2 - IconWidth * float(icons), box.low.y - BadgeDrop});
    box.Include({own.size.x / 2 + badge, 0});
  } else if (badge > 0) {
    box.Include({arrow->OwnPanel().size.x / 2 + badge, box.low.y - BadgeDrop});
  }
  if (figures->IsActive()) {
    const float half = Panel::Of(*figures).SizeIn({}).x / 2;
    box.Include({-half, box.high.y + FiguresHeight});
    box.Include({half, box.high.y});
  }
  return Shifted({Scale(box.low, own.scale), Scale(box.high, own.scale)}, own.position);
}

void NameTag::Draw(bool isCrowded) {
  const GameGraphicsSettings& tuning = GameSettings::Graphics();
  const Tint side = player->team == NoTeam ? Tint() : Tint(ColorOf(*player));
  // Being crowded closes the tag without touching fullness, so it can reopen at once when there is
  // room.
  const bool isFull = fullness > 0 && !isCrowded;
  const bool showsHealth =
      isFull && (player->SameTeamAsLocalPlayer || Gamemodes::CurrentGamemode().showPlayerHealth);
  // Close to the crosshair the bar turns fainter, while the figures appear.
  const bool isInTheWay =
      player->angleFromCamera < tuning.nametagAngleToLowerOpacity || player->aimingDirectlyOnThisPlayer;

  fade->alpha = canvasAlpha * GameSettings::UI().nametagAlpha * LowerAlphaNotInFocus(player->angleFromCamera);
  arrow->color = side;
  arrow->Object().SetActive(!showsHealth);
  title->Object().SetActive(isFull && MayBeNamed(*player));
  healthBG->Object().SetActive(showsHealth);
  healthBG->alpha = fullness * (isInTheWay ? tuning.nametagOpacityWhenAimingOn : 1);
  figures->SetActive(showsHealth && isInTheWay);
  DrawTitle(side, isFull);
  DrawStreak(side, isCrowded);
  DrawGlow();
  // The bar and the figures are switched off by now, so their contents can stay stale until they
  // show again.
  if (!showsHealth) return;
  DrawHealth(side);
  DrawFigures(side);
  DrawAbilities();
}

void NameTag::DrawTitle(Tint side, bool isFull) {
  const auto* bot = DebugValues::Current().showsAllNames ? player->Object().Find<OfflinePlayer>() : nullptr;
  if (bot) {
    // Clearing the cached name makes the next call without the debug text write the real one
    // again.
    nameShown.clear();
    nameText->text = bot->nametagString();
  } else if (nameShown != player->profileName) {
    nameShown = player->profileName;
    nameText->text = ShownName(*player);
  }
  nameText->color = side;
  rankText->Object().SetActive(isFull);
  // Takes the first letter of the class name, so the body must be set and that name must not be
  // empty.
  rankText->text = NameOf(player->body->classType).front();
}

void NameTag::DrawGlow() {
  constexpr float PlateAlpha = 0.72f, RimAlpha = 0.7f, RimWidth = 1.5f;
  const Colors& colors = Colors::Current();
  Tint glow = player->SameTeamAsLocalPlayer ? colors.teamGlowColor : colors.enemyGlowColor;
  glow.alpha = PlateAlpha;
  plate->color = glow;
  glow.alpha = RimAlpha;
  nameText->ownRim = rankText->ownRim = Rim{glow, RimWidth};
}

void NameTag::DrawHealth(Tint side) {
  constexpr float MostOverfill = 1.5f;
  const GameGraphicsSettings& tuning = GameSettings::Graphics();
  const float most = player->maxHealthCached + player->maxShieldCached, all = player->health + player->shield;
  healthFill->color = healthFillOver100->color = side;
  healthFill->share = CoreShare(*player).value_or(ShareOfMost(all, most));
  // Notches stand for equal points, so they lie closer together on a robot that can have more.
  healthFill->notchEvery = ShareOfMost(PointsPerNotch, most);
  shieldFill->color = player->SameTeamAsLocalPlayer ? tuning.teamShieldColor : tuning.enemyShieldColor;
  shieldFill->share = ShareOfMost(player->shield, most);
  // With a most of 150, 165 points give 165 / 225 * 1.5 = 1.1, so the strip runs from 1 to 1.1; at
  // 150 it is empty and hidden.
  Span(healthFillOver100->OwnPanel(), 1, MostOverfill * ShareOfMost(all, most * MostOverfill));
  // Starts where the fill ends, so the fill must be set first: 0.6 left and 0.2 lost cover 0.6 to
  // 0.8.
  Span(*damageReceivedFill, healthFill->share, std::min(healthFill->share + damageReceivedPercentage, 1.f));
}

void NameTag::DrawFigures(Tint side) {
  const int shield = int(std::ceil(100 * ShareOfMost(player->shield, player->maxShieldCached)));
  // Rounded up, so that a robot with 0.4 points left doesn't read 0. The text is translated again
  // only when the number changes.
  if (const int points = int(std::ceil(player->health + player->shield)); pointsShown.Changes(points))
    hpAmountText->text = Translate("[x] HP", Text(points));
  shieldAmountText->text = Text(shield, "%");
  if (bodyShown.Changes(player->body)) bodyNameText->Say(player->body->name);
  bodyNameText->color = side;
  shieldAmountText->Object().SetActive(shield > 0);
  shieldIcon->Object().SetActive(shield > 0);
}

// Also on a tag that is out of focus: it is worth knowing whom to fear.
void NameTag::DrawStreak(Tint side, bool isCrowded) {
  // A crowded tag drops the badge too, since ShrinkToArrow claims room for the arrow alone.
  killstreakBadge->Object().SetActive(!isCrowded &&
                                      player->killstreak >= GameSettings::UI().minKillstreakToShowOnNametag);
  killstreakBadge->color = side;
  killstreakText->text = Text(player->killstreak);
}

void NameTag::DrawAbilities() {
  size_t shown = 0;
  for (const AbilityInUse& ability : player->abilitiesInUse) {
    const BodyClass* bodyClass = PlayerCustomizables::GetBodyClassFromType(ability.classType);
    // Abilities beyond the number of icons are left out, and the used icons are packed from the
    // first.
    if (bodyClass && ability.InUse() && shown < abilityIcons.size())
      abilityIcons[shown++]->picture = bodyClass->abilityIcon;
  }
  for (size_t i = 0; i < abilityIcons.size(); i++) abilityIcons[i]->Object().SetActive(i < shown);
}

// Hits in quick succession add up to one strip and restart its wait: 0.1 and then 0.15 show as
// 0.25.
void NameTag::ShowDamageReceived(float shareOfAll) {
  damageReceivedPercentage += shareOfAll;
  timeLastReceivedDamage = Clock::Now();
}
