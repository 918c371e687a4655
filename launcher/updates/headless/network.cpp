// Without Windows there is no network, nothing can be proved, and nothing unpacked.
#include "launcher/updates/network.h"

int update_http_get(const HttpGet&, std::string&) { return 0; }
int update_http_get(const HttpGet&, std::FILE*, std::string&) { return 0; }
bool update_signature_valid(std::string_view, std::string_view, std::span<const u8>) { return false; }
std::string update_tar_program() { return {}; }
