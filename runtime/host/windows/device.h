// The Direct3D 11 device and the window's swap chain.
#pragma once
#include "host/present.h"
#include "host/shader_cache.h"
#include "host/windows/window.h"

#include <d3d11.h>
#include <dxgi1_6.h>
#include <wrl/client.h>

using Microsoft::WRL::ComPtr;

struct DisplayDevice {
    ComPtr<ID3D11Device> device;
    ComPtr<ID3D11DeviceContext> context;
    ComPtr<IDXGIFactory2> factory;
    ComPtr<IDXGIAdapter3> adapter;
    ComPtr<IDXGISwapChain1> swap_chain;
    ComPtr<ID3D11RenderTargetView> back_buffer;
    UINT flags = 0;  // of the swap chain
    bool tearing = false;
    HANDLE frame_latency = nullptr;
};
inline DisplayDevice display;

bool platform_create_device();      // for the window
void platform_resize_swap_chain();  // to the window's size
bool platform_make_back_buffer();
void platform_close_device();

// In place of the old one. Only the `exclusive` kind can have the screen for itself.
void platform_make_swap_chain(bool exclusive);

inline unsigned long hex(HRESULT result) { return static_cast<unsigned long>(result); }  // for %08lX

// A failed step is logged once by its name; a lost device ends the program, with the cards saved.
bool platform_device_succeeded(HRESULT, const char* step);

ID3D11Device* platform_d3d_device();
ID3D11DeviceContext* platform_d3d_context();

// From the table (which may be null). One that the driver refuses is compiled from the source.
ComPtr<ID3D11VertexShader> platform_make_vertex_shader(const ShaderCache* table, const std::string& source,
                                                       const char* entry);
ComPtr<ID3D11PixelShader> platform_make_pixel_shader(const ShaderCache* table, const std::string& source,
                                                     const char* entry, const std::string& defines = {});

// A picture on the graphics card: the part of a texture from `left`, `top` on, `across` by `down`, all as shares of it.
struct GpuPicture {
    ID3D11ShaderResourceView* view;
    f32 left, top, across, down;
    u32 width, height;  // of that part, in the console's pixels
    u32 lines;          // that the display has
    bool drawn;         // false for a blanked display
};
void platform_present_frame(const GpuPicture&);  // a frame: presents, waits for its moment, lets the input poll run
void platform_present(const GpuPicture&);        // a picture in between: presents alone
void platform_make_presenter();
