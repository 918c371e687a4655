// Until there is the real one; it takes this file away.
#include "graphics/renderer.h"

std::unique_ptr<Renderer> gpu_create_d3d_renderer() { return nullptr; }
