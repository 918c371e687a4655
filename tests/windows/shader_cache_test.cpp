#include "host/shader_cache.h"
#include "host/windows/device.h"
#include "tests/windows/windows_test.h"

namespace {

TEST(ShaderCache, ServesOnlyTheSourceItWasMadeFrom) {
    new_log();
    const std::string source = present_hlsl.source;
    EXPECT_EQ(platform_shader_cache(&present_hlsl, source, "present"), &present_hlsl);
    EXPECT_EQ(platform_shader_cache(&present_hlsl, source + " ", "present"), nullptr);
    EXPECT_EQ(platform_shader_cache(nullptr, source, "present"), nullptr);
    set_environment(L"VG_SHADER_SOURCE", "1");
    EXPECT_EQ(platform_shader_cache(&present_hlsl, source, "present"), nullptr);
    set_environment(L"VG_SHADER_SOURCE", "");
    EXPECT_EQ(new_log(),
              "shaders: present shaders precompiled\n"
              "shaders: compiling the present shaders (precompiled ones: made from other HLSL)\n"
              "shaders: compiling the present shaders (precompiled ones: none in this build)\n"
              "shaders: compiling the present shaders (precompiled ones: VG_SHADER_SOURCE=1)\n");
}

TEST(ShaderCache, CompilesWhatIsNotInTheTable) {
    new_log();
    const std::string source = "float4 plain() : SV_Target { return SHADE; }";
    const auto code =
        platform_compile_shader(&present_hlsl, source, "plain", "ps_5_0", "#define SHADE float4(1, 0, 0, 1)\n");
    EXPECT_EQ(std::string(code.begin(), code.begin() + 4), "DXBC");
    EXPECT_EQ(new_log(), "shaders: plain (ps_5_0) not precompiled, compiling it\n");
}

TEST(ShaderCache, WhatTheDriverRefusesIsCompiledAnew) {
    need_window();
    new_log();
    constexpr u8 kNoShader[] = {'D', 'X', 'B', 'C'};
    const std::string source = "float4 plain() : SV_Target { return float4(1, 0, 0, 1); }";
    const ShaderCache::Row row{"plain", "ps_5_0", "", kNoShader};
    const ShaderCache table{source.c_str(), "", {&row, 1}};
    EXPECT_TRUE(platform_make_pixel_shader(&table, source, "plain"));
    EXPECT_TRUE(contains(new_log(), "shaders: the driver refuses plain ("));
}

}  // namespace
