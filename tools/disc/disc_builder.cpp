#include "tools/disc/disc_builder.h"

void DiscBuilder::add_file(const std::string& path, Bytes contents) { files_.push_back({path, std::move(contents)}); }
std::string DiscBuilder::write(const std::string& folder, const std::string& name) const { return folder + name + ".cue"; }
