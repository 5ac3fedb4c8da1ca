#include "sound/sound_device.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include "base/easing.h"
#include "base/log.h"
#include "sound/effect_slot.h"
#include "sound/mixer.h"
#include "sound/playback.h"
#include "sound/synthesis/baked_sound.h"

namespace {
// More than are heard, for those that fade or run out.
constexpr int VoiceCount = Mixer::MostHeard + 16;
constexpr float FadeSeconds = 0.05f, RunOutSeconds = 0.3f;

// A base of its own, so that it is opened before the effects and closed after them.
struct AlContext {
  ALCdevice* const device;
  ALCcontext* const context;
  ~AlContext() {
    alcMakeContextCurrent(nullptr);
    alcDestroyContext(context);
    alcCloseDevice(device);
  }
};

class AlDevice final : AlContext, public SoundDevice {
 public:
  AlDevice(ALCdevice* opened, ALCcontext* made) : AlContext{opened, made} {
    alDistanceModel(AL_NONE);
    alGenFilters(1, &filter);
    for (Voice& voice : voices) alGenSources(1, &voice.source);
  }

  ~AlDevice() override {
    for (const Voice& voice : voices) alDeleteSources(1, &voice.source);
    for (const auto& [samples, buffer] : buffers) alDeleteBuffers(1, &buffer);
    alDeleteFilters(1, &filter);
  }

  void BeginChanges(float secondsPassed) override {
    alcSuspendContext(context);
    for (Voice& voice : voices)
      if (voice.secondsLeft > 0 && (voice.secondsLeft -= secondsPassed) <= 0) alSourceStop(voice.source);
  }

  void EndChanges() override { alcProcessContext(context); }

  void Start(Playback& playback) override {
    const auto free = std::ranges::min_element(voices, {}, &Voice::secondsLeft);
    free->secondsLeft = INFINITY;
    playback.voice = static_cast<int>(free - voices.begin());
    alSourceStop(free->source);
    alSourcei(free->source, AL_BUFFER, static_cast<ALint>(BufferOf(*playback.sound, playback.variant)));
    alSourcei(free->source, AL_LOOPING, playback.isLooped);
    alSourcef(free->source, AL_SEC_OFFSET, playback.time);
    Adjust(playback);
    if (playback.time > 0) alSourcef(free->source, AL_GAIN, 0);  // it would click; the next frame fades it in
    alSourcePlay(free->source);
  }

  void Adjust(const Playback& playback) override {
    const ALuint source = voices[*playback.voice].source;
    const Heard& heard = playback.heard;
    alSourcef(source, AL_GAIN, heard.gain);
    alSourcef(source, AL_PITCH, heard.pitch);
    alSource3f(source, AL_POSITION, heard.direction.x, heard.direction.y, -heard.direction.z);

    const bool isInWorld = playback.group < SoundGroup::Voice;
    const EffectSlot& echoes = playback.group == SoundGroup::Loud ? loudEchoSlot : echoSlot;
    const ALint shelves = FilterFor(heard);
    alSource3i(source, AL_AUXILIARY_SEND_FILTER, isInWorld ? reverbSlot.Target() : 0, 0, shelves);
    alSource3i(source, AL_AUXILIARY_SEND_FILTER, isInWorld ? echoes.Target() : 0, 1, shelves);
    // Last, since all share one filter, which each source copies.
    const float dryMix = isInWorld ? echoes.DryMix() : 1;
    alSourcei(source, AL_DIRECT_FILTER, dryMix == 1 ? shelves : FilterFor(heard, dryMix));
  }

  void Release(int voice, bool letsRunOut) override {
    voices[voice].secondsLeft = letsRunOut ? RunOutSeconds : FadeSeconds;
    if (!letsRunOut) alSourcef(voices[voice].source, AL_GAIN, 0);
  }

  void SetSurroundings(Reverb reverb, const SoundEcho& echo, const SoundEcho& loudEcho) override {
    reverbSlot.Set(reverb);
    echoSlot.Set(echo);
    loudEchoSlot.Set(loudEcho);
  }

  bool IsLost() const override {
    ALCint isThere = 1;
    alcGetIntegerv(device, ALC_CONNECTED, 1, &isThere);
    return !isThere;
  }

  void Render(std::span<float> leftAndRight) override {
    alcRenderSamplesSOFT(device, leftAndRight.data(), static_cast<ALCsizei>(leftAndRight.size() / 2));
  }

 private:
  struct Voice {
    ALuint source = 0;
    float secondsLeft = 0;  // until it is free; endless while a playback has it
  };
  std::array<Voice, VoiceCount> voices;
  std::map<const std::int16_t*, ALuint> buffers;  // by where their samples lie in the pack
  ALuint filter = 0;                              // a voice takes a copy of it
  EffectSlot reverbSlot, echoSlot, loudEchoSlot;

  ALuint BufferOf(const Sound& sound, int variant) {
    const std::span<const std::int16_t> samples = sound.variants[variant];
    ALuint& buffer = buffers[samples.data()];
    if (buffer) return buffer;
    alGenBuffers(1, &buffer);
    alBufferData(buffer, sound.channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, samples.data(),
                 static_cast<ALsizei>(samples.size_bytes()), SampleRate);
    return buffer;
  }

  // Shelves cost time, so one that nobody would hear is left out.
  ALint FilterFor(const Heard& heard, float gain = 1) const {
    constexpr float Unnoticed = 0.9f;
    if (std::min(heard.highGain, heard.lowGain) > Unnoticed && gain == 1) return AL_FILTER_NULL;
    // It takes the gain half-way down the slope.
    alFilteri(filter, AL_FILTER_TYPE, AL_FILTER_BANDPASS);
    alFilterf(filter, AL_BANDPASS_GAIN, Clamp01(gain));
    alFilterf(filter, AL_BANDPASS_GAINHF, heard.highGain > Unnoticed ? 1 : std::sqrt(heard.highGain));
    alFilterf(filter, AL_BANDPASS_GAINLF, heard.lowGain > Unnoticed ? 1 : std::sqrt(heard.lowGain));
    return static_cast<ALint>(filter);
  }
};

std::unique_ptr<SoundDevice> Opened(ALCdevice* device, std::vector<ALCint> wishes) {
  wishes.insert(wishes.end(), {ALC_FREQUENCY, SampleRate, ALC_MAX_AUXILIARY_SENDS, 2, 0});
  ALCcontext* context = device ? alcCreateContext(device, wishes.data()) : nullptr;
  if (context && alcMakeContextCurrent(context)) return std::make_unique<AlDevice>(device, context);
  if (device) alcCloseDevice(device);
  Log::WarnOnce("no sound device here: playing without sound");
  return nullptr;
}
}  // namespace

std::unique_ptr<SoundDevice> SoundDevice::OpenSpeakers() {
  return Opened(alcOpenDevice(nullptr), {});
}

std::unique_ptr<SoundDevice> SoundDevice::OpenLoopback() {
  return Opened(alcLoopbackOpenDeviceSOFT(nullptr),
                {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT});
}
