#include "motion/animator_graph.h"

#include "base/content.h"

static const bool animatorsAreKnown = ContentKind::Enter<AnimatorGraph>("animators");

template <class Named>
static int PlaceOf(const std::vector<Named>& list, std::string_view name) {
  const auto found = std::ranges::find(list, name, &Named::name);
  return found == list.end() ? -1 : static_cast<int>(found - list.begin());
}

int AnimatorLayer::StateNamed(std::string_view name) const {
  return PlaceOf(states, name);
}
int AnimatorGraph::ParameterNamed(std::string_view name) const {
  return PlaceOf(parameters, name);
}

namespace {
// Turns names into numbers once, and notes those that name nothing.
struct GraphLinker {
  AnimatorGraph& graph;
  JsonNotes& notes;

  template <class Part, class... Context>
  void LinkAll(const char* key, std::vector<Part>& parts, const Context&... context) {
    const JsonNotes::Within list(notes, key);
    for (size_t i = 0; i < parts.size(); i++) {
      const JsonNotes::Within place(notes, i);
      Link(parts[i], context...);
    }
  }

  int Needed(int place, const char* kind, const std::string& name) {
    if (place < 0) notes.Add(Text("names no ", kind, ": \"", name, "\""));
    return place;
  }
  int Parameter(const std::string& name) { return Needed(graph.ParameterNamed(name), "parameter", name); }

  void Link(ClipTrack& track) {
    const ClipChannel channel = ClipChannel::Of(track);
    const auto same = std::ranges::find_if(graph.channels, [&](const ClipChannel& one) {
      return one.object == track.object && one.moves == track.moves;
    });
    track.channel = static_cast<int>(same - graph.channels.begin());
    if (same == graph.channels.end()) graph.channels.push_back(channel);
    if (channel.kind == ClipChannel::Active) track.ease = KeyEase::Step;

    if (channel.count == 0) return notes.Add(Text("can't move \"", track.moves, "\""));
    if (track.keys.empty() ||
        std::ranges::count(track.keys, channel.count, &ClipKey::count) != std::ssize(track.keys))
      notes.Add(Text("wants keys of ", channel.count, " numbers"));
    if (std::ranges::adjacent_find(track.keys, std::greater_equal(), &ClipKey::time) != track.keys.end())
      notes.Add("wants keys by rising time");
  }

  void LinkClips() {
    const JsonNotes::Within clips(notes, "clips");
    for (auto& [name, clip] : graph.clips) {
      const JsonNotes::Within place(notes, name);
      LinkAll("tracks", clip.tracks);
      for (const ClipEvent& event : clip.events) clip.length = std::max(clip.length, event.time);
      for (const ClipTrack& track : clip.tracks)
        for (const ClipKey& key : track.keys) clip.length = std::max(clip.length, key.time);
    }
  }

  void Link(AnimatorState& state) {
    if (state.clip.empty() && state.blend.empty() && graph.clips.contains(state.name))
      state.clip = state.name;
    if (!state.clip.empty()) state.blend = {{state.clip}};
    for (BlendPoint& point : state.blend) {
      if (graph.clips.contains(point.clip))
        point.found = &graph.clips[point.clip];
      else
        Needed(-1, "clip", point.clip);
    }
    if (!state.speedBy.empty()) state.speedParameter = Parameter(state.speedBy);
    if (state.blendBy.size() > state.blendParameters.size())
      return notes.Add("blends by two numbers at most");
    for (size_t i = 0; i < state.blendBy.size(); i++) state.blendParameters[i] = Parameter(state.blendBy[i]);
  }

  AnimatorTransition::Condition ConditionOf(const std::string& text) {
    using enum AnimatorTransition::Condition::Test;
    const size_t sign = text.find_first_of("<>=");
    if (sign == text.npos)
      return text.starts_with('!') ? AnimatorTransition::Condition{IsClear, Parameter(text.substr(1))}
                                   : AnimatorTransition::Condition{IsSet, Parameter(text)};
    const std::optional<float> number = NumberIn<float>(Trimmed(std::string_view(text).substr(sign + 1)));
    if (!number) notes.Add(Text("can't understand \"", text, "\""));
    return {text[sign] == '>'   ? Above
            : text[sign] == '<' ? Below
                                : Equal,
            Parameter(std::string(Trimmed(text.substr(0, sign)))), number.value_or(0)};
  }

  void Link(AnimatorTransition& transition, const AnimatorLayer& layer) {
    if (!transition.from.empty())
      transition.fromState = Needed(layer.StateNamed(transition.from), "state", transition.from);
    transition.toState = Needed(layer.StateNamed(transition.to), "state", transition.to);
    for (const std::string& text : transition.when) transition.conditions.push_back(ConditionOf(text));
  }

  void Link(AnimatorLayer& layer) {
    if (layer.states.empty()) notes.Add("wants a state");
    LinkAll("states", layer.states);
    LinkAll("transitions", layer.transitions, layer);
  }
};
}  // namespace

void ReadJson(const Json& json, AnimatorGraph& graph, JsonNotes& notes) {
  const size_t notesBefore = notes.All().size();
  ReadFields(json, graph, notes);
  for (const auto& [name, start] : graph.numbers) graph.parameters.push_back({name, start, false});
  for (const auto& [name, start] : graph.bools) graph.parameters.push_back({name, float(start), false});
  for (const std::string& name : graph.triggers) graph.parameters.push_back({name, 0, true});
  GraphLinker linker{graph, notes};
  linker.LinkClips();
  linker.LinkAll("layers", graph.layers);
  if (notes.All().size() > notesBefore) graph = {};  // so that what runs may trust every number in it
}

Asset<AnimatorGraph> AnimatorGraph::Load(const std::string& name) {
  const auto graph = std::make_shared<AnimatorGraph>();
  return Content::Read("animators/" + name, *graph) ? graph : nullptr;
}
