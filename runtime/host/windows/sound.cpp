// Sound through XAudio2.
#include "host/windows/sound.h"

#include "host/log.h"
#include "host/platform.h"
#include "host/sound_blocks.h"
#include "host/windows/dll.h"

#include <windows.h>
#include <mmdeviceapi.h>
#include <wrl/client.h>
#include <xaudio2.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdlib>
#include <utility>

using Microsoft::WRL::ComPtr;

namespace {

constexpr u64 kRetryAfter = 2000;  // milliseconds

struct {
    ComPtr<IXAudio2> engine;
    IXAudio2MasteringVoice* master = nullptr;
    IXAudio2SourceVoice* voice = nullptr;
    double speed = 1;
    u64 next_attempt = 0;
    std::atomic<bool> reopen = false;

    SoundBlocks blocks;
    int peak = 0;
} output;

struct AudioEngineCallback final : IXAudio2EngineCallback {
    void WINAPI OnProcessingPassStart() override {}
    void WINAPI OnProcessingPassEnd() override {}
    void WINAPI OnCriticalError(HRESULT) override { output.reopen = true; }
} engine_callback;

struct DeviceNotifier final : IMMNotificationClient {
    HRESULT WINAPI QueryInterface(REFIID id, void** out) override {
        const bool known = id == __uuidof(IUnknown) || id == __uuidof(IMMNotificationClient);
        *out = known ? this : nullptr;
        return known ? S_OK : E_NOINTERFACE;
    }
    ULONG WINAPI AddRef() override { return 1; }
    ULONG WINAPI Release() override { return 1; }
    HRESULT WINAPI OnDeviceStateChanged(LPCWSTR, DWORD) override { return S_OK; }
    HRESULT WINAPI OnDeviceAdded(LPCWSTR) override { return S_OK; }
    HRESULT WINAPI OnDeviceRemoved(LPCWSTR) override { return S_OK; }
    HRESULT WINAPI OnDefaultDeviceChanged(EDataFlow flow, ERole role, LPCWSTR) override {
        if (flow == eRender && role == eConsole) platform_audio_device_changed();
        return S_OK;
    }
    HRESULT WINAPI OnPropertyValueChanged(LPCWSTR, const PROPERTYKEY) override { return S_OK; }
} device_notifier;

IMMDeviceEnumerator* endpoints() {
    static const ComPtr<IMMDeviceEnumerator> enumerator = [] {
        ComPtr<IMMDeviceEnumerator> made;
        if (SUCCEEDED(CoCreateInstance(__uuidof(MMDeviceEnumerator), nullptr, CLSCTX_ALL, IID_PPV_ARGS(&made))))
            made->RegisterEndpointNotificationCallback(&device_notifier);
        return made;
    }();
    return enumerator.Get();
}

// Some XAudio2 crash when they are asked for a voice where nothing can sound.
bool has_endpoint() {
    ComPtr<IMMDevice> device;
    return endpoints() && SUCCEEDED(endpoints()->GetDefaultAudioEndpoint(eRender, eConsole, &device));
}

ComPtr<IXAudio2> create_engine() {
    static const HMODULE library = LoadLibraryExW(L"xaudio2_9.dll", nullptr, LOAD_LIBRARY_SEARCH_SYSTEM32);
    ComPtr<IXAudio2> engine;
    constexpr UINT32 kProcessor = 1, kVersion = 0x0A000010;
    using CreateWithVersion = HRESULT WINAPI(IXAudio2**, UINT32, UINT32, DWORD);
    using Create = HRESULT WINAPI(IXAudio2**, UINT32, UINT32);
    if (const auto create = dll_function<CreateWithVersion>(library, "XAudio2CreateWithVersionInfo"))
        create(&engine, 0, kProcessor, kVersion);
    else if (const auto create = dll_function<Create>(library, "XAudio2Create")) create(&engine, 0, kProcessor);
    return engine;
}

bool create_voices() {
    constexpr WAVEFORMATEX kStereo{WAVE_FORMAT_PCM, 2, 44100, 176400, 4, 16, 0};
    constexpr f32 kFastest = 2;
    IXAudio2& engine = *output.engine.Get();
    return SUCCEEDED(engine.RegisterForCallbacks(&engine_callback)) &&
           SUCCEEDED(engine.CreateMasteringVoice(&output.master, XAUDIO2_DEFAULT_CHANNELS, XAUDIO2_DEFAULT_SAMPLERATE,
                                                 0, nullptr, nullptr, AudioCategory_GameEffects)) &&
           SUCCEEDED(engine.CreateSourceVoice(&output.voice, &kStereo, 0, kFastest)) &&
           SUCCEEDED(output.voice->Start());
}

struct Voice final : SoundCard {
    u32 queued_blocks() override {
        XAUDIO2_VOICE_STATE state{};
        output.voice->GetState(&state, XAUDIO2_VOICE_NOSAMPLESPLAYED);
        return state.BuffersQueued;
    }
    void send(const SoundBlock& block) override {
        XAUDIO2_BUFFER buffer{};
        buffer.AudioBytes = sizeof block;
        buffer.pAudioData = reinterpret_cast<const BYTE*>(&block);
        output.voice->SubmitSourceBuffer(&buffer);
    }
    void set_speed(f64 speed) override {
        if (speed != output.speed && SUCCEEDED(output.voice->SetFrequencyRatio(f32(speed)))) output.speed = speed;
    }
} voice;

bool ready() {
    if (output.reopen.exchange(false)) {
        log_printf("audio: device changed or lost, reopening\n");
        platform_audio_close();
        output.next_attempt = 0;
    }
    if (output.voice) return true;
    const u64 now = GetTickCount64();
    if (now < output.next_attempt) return false;
    output.next_attempt = now + kRetryAfter;
    if (!platform_audio_open()) return false;
    log_printf("audio: output opened\n");
    return true;
}

}  // namespace

void platform_audio_device_changed() { output.reopen = true; }

bool platform_audio_open() {
    if (platform_is_hidden_run() || !has_endpoint()) return false;
    output.engine = create_engine();
    if (!output.engine) return false;
    if (!create_voices()) {
        platform_audio_close();
        return false;
    }
    output.speed = 1;
    return true;
}

void platform_audio_close() {
    if (output.voice) std::exchange(output.voice, nullptr)->DestroyVoice();
    if (output.master) std::exchange(output.master, nullptr)->DestroyVoice();
    if (output.engine) output.engine->UnregisterForCallbacks(&engine_callback);
    output.engine.Reset();
}

void platform_audio_submit(const s16* frames, u32 count) {
    for (u32 i = 0; i < 2 * count; ++i) output.peak = std::max(output.peak, std::abs(int(frames[i])));
    if (!ready()) return;
    output.blocks.add(frames, count, voice);
}

int platform_audio_take_peak() { return std::exchange(output.peak, 0); }
