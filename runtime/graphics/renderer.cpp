#include "graphics/renderer.h"

void gpu_set_renderer(std::unique_ptr<Renderer> renderer) { gpu_renderer = std::move(renderer); }
std::unique_ptr<Renderer> gpu_create_soft_renderer() { return nullptr; }
