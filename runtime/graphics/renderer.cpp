#include "graphics/renderer.h"

std::unique_ptr<Renderer> gpu_create_soft_renderer() { return nullptr; }
