// The states of an animator and the ways between them, from content/animators/. See docs/animators.md.
#pragma once
#include "motion/channel.h"
#include "objects/template.h"

struct BlendPoint {
  MEMBERS(BlendPoint);
  FIELD(std::string, clip);
  FIELD(Vector2, at);
  const AnimationClip* found = nullptr;
};

struct AnimatorState {
  MEMBERS(AnimatorState);
  FIELD(std::string, name);
  FIELD(std::string,
        clip);  // the one of the state's name, if there is one, unless this or blend says otherwise
  FIELD(std::vector<BlendPoint>, blend);
  FIELD(std::vector<std::string>, blendBy);  // one or two numbers
  FIELD(float, speed) = 1;
  FIELD(std::string, speedBy);
  std::array<int, 2> blendParameters{-1, -1};
  int speedParameter = -1;
};

struct AnimatorTransition {
  struct Condition {
    enum Test { IsSet, IsClear, Above, Below, Equal } test;
    int parameter;
    float number;
  };
  MEMBERS(AnimatorTransition);
  FIELD(std::string, from);  // any state where none is named
  FIELD(std::string, to);
  FIELD(std::vector<std::string>, when);  // all of "OnGround", "!Jump", "Speed > 0.1"
  FIELD(float, after) = 0;                // the share of the clip that must have played
  FIELD(float, fade) = 0;                 // seconds
  int fromState = -1, toState = 0;
  std::vector<Condition> conditions;
};

struct AnimatorLayer {
  MEMBERS(AnimatorLayer);
  FIELD(float, weight) = 1;
  FIELD(std::vector<AnimatorState>, states);  // it begins in the first
  FIELD(std::vector<AnimatorTransition>, transitions);

  int StateNamed(std::string_view name) const;  // -1 where there is none
};

struct AnimatorGraph {
  using Clips = std::map<std::string, AnimationClip>;
  using Numbers = std::map<std::string, float>;
  using Bools = std::map<std::string, bool>;
  MEMBERS(AnimatorGraph);
  FIELD(Numbers, numbers);
  FIELD(Bools, bools);
  FIELD(std::vector<std::string>, triggers);
  FIELD(Clips, clips);
  FIELD(std::vector<AnimatorLayer>, layers);  // later ones lie over earlier ones

  struct Parameter {
    std::string name;
    float start;
    bool isTrigger;
  };
  std::vector<Parameter> parameters;
  std::vector<ClipChannel> channels;

  static Asset<AnimatorGraph> Load(const std::string& name);
  int ParameterNamed(std::string_view name) const;  // -1 where there is none
};

void ReadJson(const Json& json, AnimatorGraph& graph, JsonNotes& notes);
