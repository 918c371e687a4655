#include "graphics/direct3d/d3d_renderer.h"
#include "graphics/icons.h"
#include "host/log.h"

#include <algorithm>

static D3D11_BOX box_of(s32 x, s32 y, s32 width, s32 height) {
    return {UINT(x), UINT(y), 0, UINT(x + width), UINT(y + height), 1};
}

void D3DRenderer::create_icon_atlas() {
    u32 width, height;
    const u32* pixels = icons_prompt_picture(width, height);
    if (!pixels) return;
    if (!icons_.make(s32(width), s32(height), 1, true, DXGI_FORMAT_B8G8R8A8_UNORM))
        return log_printf("icons: cannot create glyph atlas\n");
    context_.UpdateSubresource(icons_.texture.Get(), 0, nullptr, pixels, width * 4, 0);
    context_.GenerateMips(icons_.view.Get());
}

// --- Textures ----------------------------------------------------------------------------------------

bool D3DRenderer::create_xbr_atlas(s32 side) {
    cells_ = {};
    return side > 0 && cells_.make(side, side);
}

void D3DRenderer::bake_xbr_cells(std::span<const GpuVertex> vertices) {
    if (!cells_.texture) return;
    DrawConstants constants = this->constants();
    constants.rect[0] = f32(cells_.width);
    set_target(cells_, cells_.whole(), cells_.whole());
    context_.VSSetShader(shader_.bake.Get(), nullptr, 0);
    context_.PSSetShader(shader_.bake_cells.Get(), nullptr, 0);
    set_textures(0, {resolved_.view.Get()});
    draw_vertices(vertices, constants, {{0, solid_.Get()}});
    set_textures(0, {nullptr});
}

void D3DRenderer::upload_xbr_cell(s32 x, s32 y, s32 width, s32 height, const u32* pixels) {
    const D3D11_BOX box = box_of(x, y, width, height);
    if (cells_.texture) context_.UpdateSubresource(cells_.texture.Get(), 0, &box, pixels, UINT(width) * 4, 0);
}

// --- Letters -----------------------------------------------------------------------------------------

bool D3DRenderer::create_letter_atlas(s32 height) {
    if (!letter_fields_.texture && !letter_fields_.make(kLetterFieldsPitch, kLetterFieldsRows)) {
        log_printf("hd text: cannot create the glyph source texture\n");
        return false;
    }
    Texture atlas;
    if (!atlas.make(kLetterAtlasWidth, height, 1, true)) {
        if (!letters_.texture) log_printf("hd text: cannot create the glyph atlas\n");
        else
            log_printf("hd text: no memory for a %dx%d glyph atlas, it stays %d high\n", kLetterAtlasWidth, height,
                       letters_.height);
        return false;
    }
    std::swap(letters_, atlas);
    clear_letter_atlas();
    if (!atlas.texture) return true;
    const D3D11_BOX kept = box_of(0, 0, atlas.width, atlas.height);
    context_.CopySubresourceRegion(letters_.texture.Get(), 0, 0, 0, 0, atlas.texture.Get(), 0, &kept);
    log_printf("hd text: glyph atlas now %dx%d\n", kLetterAtlasWidth, height);
    return true;
}

void D3DRenderer::clear_letter_atlas() {
    constexpr f32 kNothing[4] = {};
    if (letters_.target) context_.ClearRenderTargetView(letters_.target.Get(), kNothing);
    letters_changed_ = true;
}

void D3DRenderer::draw_letter(const VramRect& cell, std::span<const u32> fields, f32 outline) {
    context_.UpdateSubresource(letter_fields_.texture.Get(), 0, nullptr, fields.data(), kLetterFieldsPitch * 4, 0);
    DrawConstants constants = this->constants();
    constants.rect[0] = f32(cell.x);
    constants.rect[1] = f32(cell.y);
    constants.rect[2] = outline;
    const D3D11_RECT area{cell.x, cell.y, cell.x + cell.width, cell.y + cell.height};
    set_target(letters_, area, area);
    set_constants(constants);
    draw_rectangle(shader_.full.Get(), shader_.glyph.Get(), 6, letter_fields_.view.Get());
    context_.OMSetRenderTargets(0, nullptr, nullptr);
    letters_changed_ = true;
}

void D3DRenderer::upload_letter(const VramRect& cell, const u32* pixels) {
    const D3D11_BOX box = box_of(cell.x, cell.y, cell.width, cell.height);
    context_.UpdateSubresource(letters_.texture.Get(), 0, &box, pixels, UINT(cell.width) * 4, 0);
    letters_changed_ = true;
}
