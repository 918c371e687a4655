#include "console/images.h"

TranslatedFunctions::TranslatedFunctions(ImageId, std::initializer_list<TranslatedFunction>) {}
void cpu_build_registry() {}
HostFunction cpu_lookup(u32) { return nullptr; }
u32 images_address_of(HostFunction) { return 0; }
std::string cpu_loaded_image_names() { return {}; }
const char* disc_serial() { return "SLUS-09931"; }
const char* disc_region() { return "USA"; }
