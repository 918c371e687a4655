#include "host/windows/device.h"

#include "host/log.h"
#include "host/windows/wide.h"
#include "host/windows/window.h"

#include <algorithm>
#include <utility>

namespace {

constexpr UINT kBuffers = 3;

ComPtr<IDXGIAdapter1> fastest_adapter() {
    ComPtr<IDXGIFactory6> factory;
    ComPtr<IDXGIAdapter1> adapter;
    if (SUCCEEDED(CreateDXGIFactory1(IID_PPV_ARGS(&factory))))
        factory->EnumAdapterByGpuPreference(0, DXGI_GPU_PREFERENCE_HIGH_PERFORMANCE, IID_PPV_ARGS(&adapter));
    return adapter;
}

bool create_device_on(IDXGIAdapter1* adapter) {
    const D3D_FEATURE_LEVEL level = D3D_FEATURE_LEVEL_11_0;
    return SUCCEEDED(D3D11CreateDevice(adapter, adapter ? D3D_DRIVER_TYPE_UNKNOWN : D3D_DRIVER_TYPE_HARDWARE, nullptr,
                                       0, &level, 1, D3D11_SDK_VERSION, &display.device, nullptr, &display.context));
}

bool tearing_allowed() {
    ComPtr<IDXGIFactory5> newer;
    BOOL allowed = FALSE;
    return SUCCEEDED(display.factory.As(&newer)) &&
           SUCCEEDED(newer->CheckFeatureSupport(DXGI_FEATURE_PRESENT_ALLOW_TEARING, &allowed, sizeof allowed)) &&
           allowed;
}

HRESULT create_swap_chain(UINT flags) {
    DXGI_SWAP_CHAIN_DESC1 chain{};
    chain.Format = DXGI_FORMAT_R8G8B8A8_UNORM;
    chain.SampleDesc.Count = 1;
    chain.BufferUsage = DXGI_USAGE_RENDER_TARGET_OUTPUT;
    chain.BufferCount = kBuffers;
    chain.Scaling = DXGI_SCALING_STRETCH;
    chain.SwapEffect = DXGI_SWAP_EFFECT_FLIP_DISCARD;
    chain.AlphaMode = DXGI_ALPHA_MODE_UNSPECIFIED;
    chain.Flags = display.flags = flags;
    return display.factory->CreateSwapChainForHwnd(display.device.Get(), platform_window_handle(), &chain, nullptr,
                                                   nullptr, &display.swap_chain);
}

void take_frame_latency_handle() {
    ComPtr<IDXGISwapChain2> chain;
    if (!(display.flags & DXGI_SWAP_CHAIN_FLAG_FRAME_LATENCY_WAITABLE_OBJECT) || FAILED(display.swap_chain.As(&chain)))
        return;
    chain->SetMaximumFrameLatency(1);
    display.frame_latency = chain->GetFrameLatencyWaitableObject();
    if (display.frame_latency) WaitForSingleObjectEx(display.frame_latency, 100, TRUE);
}

// The window has room for one, which goes with the last command that used it.
void let_go_of_swap_chain() {
    if (display.frame_latency) CloseHandle(std::exchange(display.frame_latency, nullptr));
    display.back_buffer.Reset();
    display.context->OMSetRenderTargets(0, nullptr, nullptr);
    display.swap_chain.Reset();
    display.context->Flush();
}

}  // namespace

bool platform_create_device() {
    const ComPtr<IDXGIAdapter1> fastest = fastest_adapter();
    if (!(fastest && create_device_on(fastest.Get())) && !create_device_on(nullptr)) return false;

    ComPtr<IDXGIDevice1> device;
    ComPtr<IDXGIAdapter> adapter;
    DXGI_ADAPTER_DESC description{};
    if (FAILED(display.device.As(&device)) || FAILED(device->GetAdapter(&adapter)) ||
        FAILED(adapter->GetParent(IID_PPV_ARGS(&display.factory))))
        return false;
    device->SetMaximumFrameLatency(1);
    adapter->GetDesc(&description);
    log_printf("gpu: %s\n", utf8(description.Description).c_str());
    adapter.As(&display.adapter);

    platform_make_swap_chain(false);
    log_printf("display: tearing with vsync off %s, frame latency %s\n", display.tearing ? "allowed" : "not available",
               display.frame_latency ? "waitable" : "device");
    if (!platform_make_back_buffer()) return false;
    platform_make_presenter();
    return true;
}

void platform_make_swap_chain(bool exclusive) {
    let_go_of_swap_chain();
    display.tearing = !exclusive && tearing_allowed();
    const UINT shared = DXGI_SWAP_CHAIN_FLAG_FRAME_LATENCY_WAITABLE_OBJECT |
                        (display.tearing ? UINT(DXGI_SWAP_CHAIN_FLAG_ALLOW_TEARING) : 0);
    if (FAILED(create_swap_chain(exclusive ? UINT(DXGI_SWAP_CHAIN_FLAG_ALLOW_MODE_SWITCH) : shared))) {
        display.tearing = false;
        const HRESULT result = create_swap_chain(0);
        if (FAILED(result)) platform_fatal("Direct3D 11 has no picture for this window (%08lX)", hex(result));
    }
    display.factory->MakeWindowAssociation(platform_window_handle(), DXGI_MWA_NO_ALT_ENTER);
    take_frame_latency_handle();
}

void platform_close_device() {
    if (display.frame_latency) CloseHandle(std::exchange(display.frame_latency, nullptr));
}

bool platform_device_succeeded(HRESULT result, const char* step) {
    if (SUCCEEDED(result)) return true;
    if (result == DXGI_ERROR_DEVICE_REMOVED || result == DXGI_ERROR_DEVICE_RESET) {
        const HRESULT reason = display.device ? display.device->GetDeviceRemovedReason() : result;
        platform_fatal(
            "The graphics device was lost (driver reset or GPU removed, reason %08lX).\n"
            "Please restart the game.",
            hex(reason));
    }
    log_once(step, "display: %s failed (%08lX)\n", step, hex(result));
    return false;
}

bool platform_make_back_buffer() {
    ComPtr<ID3D11Texture2D> buffer;
    HRESULT result = display.swap_chain->GetBuffer(0, IID_PPV_ARGS(&buffer));
    if (SUCCEEDED(result)) result = display.device->CreateRenderTargetView(buffer.Get(), nullptr, &display.back_buffer);
    return platform_device_succeeded(result, "the back buffer");
}

void platform_resize_swap_chain() {
    if (!display.swap_chain) return;
    display.back_buffer.Reset();
    display.context->OMSetRenderTargets(0, nullptr, nullptr);
    const HRESULT result = display.swap_chain->ResizeBuffers(kBuffers, 0, 0, DXGI_FORMAT_R8G8B8A8_UNORM, display.flags);
    platform_device_succeeded(result, "resizing the swap chain");
    platform_make_back_buffer();
}

ID3D11Device* platform_d3d_device() { return display.device.Get(); }
ID3D11DeviceContext* platform_d3d_context() { return display.context.Get(); }

template <class Shader, class Create>
static ComPtr<Shader> make_shader(const ShaderCache* table, const char* entry, Create create) {
    ComPtr<Shader> shader;
    HRESULT result = create(table, &shader);
    if (FAILED(result) && table) {
        log_printf("shaders: the driver refuses %s (%08lX), compiling it\n", entry, hex(result));
        result = create(nullptr, &shader);
    }
    platform_device_succeeded(result, entry);
    return shader;
}

ComPtr<ID3D11VertexShader> platform_make_vertex_shader(const ShaderCache* table, const std::string& source,
                                                       const char* entry) {
    return make_shader<ID3D11VertexShader>(table, entry, [&](const ShaderCache* from, ID3D11VertexShader** shader) {
        const std::vector<u8> code = platform_compile_shader(from, source, entry, "vs_5_0");
        return display.device->CreateVertexShader(code.data(), code.size(), nullptr, shader);
    });
}

ComPtr<ID3D11PixelShader> platform_make_pixel_shader(const ShaderCache* table, const std::string& source,
                                                     const char* entry, const std::string& defines) {
    return make_shader<ID3D11PixelShader>(table, entry, [&](const ShaderCache* from, ID3D11PixelShader** shader) {
        const std::vector<u8> code = platform_compile_shader(from, source, entry, "ps_5_0", defines);
        return display.device->CreatePixelShader(code.data(), code.size(), nullptr, shader);
    });
}

int platform_vram_mb() {
    DXGI_QUERY_VIDEO_MEMORY_INFO memory{};
    if (!display.adapter || FAILED(display.adapter->QueryVideoMemoryInfo(0, DXGI_MEMORY_SEGMENT_GROUP_LOCAL, &memory)))
        return -1;
    return int(memory.CurrentUsage >> 20);
}
