#include "tests/windows/png.h"

#include "host/present.h"
#include "host/windows/wide.h"
#include "tests/windows/windows_test.h"

#include <windows.h>
#include <wincodec.h>
#include <wrl/client.h>

using Microsoft::WRL::ComPtr;

Picture read_png(const std::string& path) {
    CoInitializeEx(nullptr, COINIT_MULTITHREADED);
    Picture picture;
    ComPtr<IWICImagingFactory> factory;
    ComPtr<IWICBitmapDecoder> decoder;
    ComPtr<IWICBitmapFrameDecode> frame;
    ComPtr<IWICFormatConverter> converter;
    if (FAILED(CoCreateInstance(CLSID_WICImagingFactory, nullptr, CLSCTX_INPROC_SERVER, IID_PPV_ARGS(&factory))) ||
        FAILED(factory->CreateDecoderFromFilename(wide(path).c_str(), nullptr, GENERIC_READ,
                                                  WICDecodeMetadataCacheOnDemand, &decoder)) ||
        FAILED(decoder->GetFrame(0, &frame)) || FAILED(factory->CreateFormatConverter(&converter)) ||
        FAILED(converter->Initialize(frame.Get(), GUID_WICPixelFormat32bppBGRA, WICBitmapDitherTypeNone, nullptr, 0,
                                     WICBitmapPaletteTypeCustom)) ||
        FAILED(converter->GetSize(&picture.width, &picture.height)))
        return {};
    picture.pixels.resize(std::size_t(picture.width) * picture.height);
    converter->CopyPixels(nullptr, picture.width * 4, UINT(picture.pixels.size() * 4),
                          reinterpret_cast<BYTE*>(picture.pixels.data()));
    for (u32& pixel : picture.pixels) pixel &= 0xFFFFFF;
    return picture;
}

Picture screenshot() {
    platform_present_again(true);
    const std::string log = new_log(), mark = "saved ";
    const std::size_t at = log.rfind(mark);
    if (at == std::string::npos) return {};
    return read_png(log.substr(at + mark.size(), log.find('\n', at) - at - mark.size()));
}
