/*
 * Plays clips through SDL_mixer in two ways, chosen by length: short ones as unpacked chunks on
 * the mixer's channels, long ones as its single music stream. The stream has a channel number of
 * its own, so callers set gain and stop both kinds alike.
 */
#include "engine/audio/SoundDevice.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include "engine/core/Log.h"

namespace {

constexpr int channelCount = 48;
// The mixer's channels are 0 to 47, so 48 is free to mean the stream.
constexpr int streamChannel = channelCount;
constexpr float longestUnpacked = 15;  // seconds

SDL_RWops* Open(std::string_view bytes) { return SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size())); }

}  // namespace

SoundDevice::SoundDevice() {
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) throw std::runtime_error(SDL_GetError());
    // All short clips stay unpacked, and floats would double their size.
    // With half as many samples in the buffer the music crackles on a busy computer.
    if (Mix_OpenAudio(44'100, AUDIO_S16SYS, 2, 2048) != 0) {
        // Copies the message before the shutdown can change it. The destructor does not run after
        // a throw here, so SDL audio is closed by hand.
        const std::runtime_error error(Mix_GetError());
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        throw error;
    }
    Mix_AllocateChannels(channelCount);
}

SoundDevice::~SoundDevice() {
    // Music and chunks must be freed before the mixer closes.
    Stop(streamChannel);
    for (const auto [bytes, chunk] : chunks) Mix_FreeChunk(chunk);
    Mix_CloseAudio();
    Mix_Quit();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

int SoundDevice::Play(AudioClip clip, bool loops, Vector2 gain) {
    if (clip.Length() > longestUnpacked) return Stream(clip, loops, gain);
    Mix_Chunk* chunk = Unpacked(clip);
    const int channel = Mix_GroupAvailable(-1);
    if (!chunk || channel < 0) return -1;
    // Set before playing, so that the first samples already have the right gain.
    SetGain(channel, gain);
    return Mix_PlayChannel(channel, chunk, loops ? -1 : 0);
}

void SoundDevice::SetGain(int channel, Vector2 gain) {
    // Music has one volume for both sides, so the louder side counts: (0.25, 0.5) gives 0.5 * 128
    // = 64.
    if (channel == streamChannel) Mix_VolumeMusic(RoundToInt(std::max(gain.x, gain.y) * MIX_MAX_VOLUME));
    else Mix_SetPanning(channel, RoundToInt(gain.x * 255), RoundToInt(gain.y * 255));
}

void SoundDevice::Stop(int channel) {
    // Leaves null behind, so stopping twice frees nothing twice.
    if (channel == streamChannel) Mix_FreeMusic(std::exchange(stream, nullptr));
    else Mix_HaltChannel(channel);
}

void SoundDevice::SetPaused(bool paused) {
    if (paused) Mix_Pause(-1), Mix_PauseMusic();
    else Mix_Resume(-1), Mix_ResumeMusic();
}

int SoundDevice::Stream(AudioClip clip, bool loops, Vector2 gain) {
    Stop(streamChannel);
    SetGain(streamChannel, gain);
    // The mixer closes the reader itself, but reads from the clip's bytes as it plays, so these
    // must stay in place.
    stream = Mix_LoadMUS_RW(Open(clip.Bytes()), true);
    if (!stream || Mix_PlayMusic(stream, loops ? -1 : 1) != 0)
        LogError("Cannot play {}: {}", clip.Text(), Mix_GetError());
    return streamChannel;
}

Mix_Chunk* SoundDevice::Unpacked(AudioClip clip) {
    const std::string_view bytes = clip.Bytes();
    if (Mix_Chunk** known = chunks.Find(bytes.data())) return *known;
    Mix_Chunk* chunk = Mix_LoadWAV_RW(Open(bytes), true);
    if (!chunk) LogError("Cannot play {}: {}", clip.Text(), Mix_GetError());
    // A failed clip is kept as null, so it is neither tried nor logged again.
    return chunks[bytes.data()] = chunk;
}
