#include "sdk/kernel.h"

#include "console/kernel/kernel.h"

namespace {

// A stub puts the number of a kernel function into t1 and goes to its table. 0xB08 is B0:08.
template <u32 Id>
void stub(CpuState& cpu) {
    cpu.r[9] = Id & 0xFF;
    cpu.r[10] = Id >> 4 & 0xF0;
    kernel_bios_call(cpu, cpu.r[10]);
}

u32 system_call(CpuState& cpu, u32 number) {
    cpu.a(0) = number;
    kernel_syscall(cpu);
    return cpu.v0();
}

}  // namespace

bool sdk_enter_critical_section(CpuState& cpu) { return system_call(cpu, 1); }
void sdk_exit_critical_section(CpuState& cpu) { system_call(cpu, 2); }

static const TranslatedFunctions functions(kMain, {
    {0x80020494, translated<sdk_exit_critical_section>},
    {0x800207A4, translated<sdk_enter_critical_section>},
    {0x80028150, stub<0xA49>},  // sdk_gpu_write_word
    {0x80028840, stub<0xB5B>},  // sdk_set_pad_vblank_ack
    {0x80028850, stub<0xC0A>},  // sdk_set_timer_irq_ack
    {0x80029720, stub<0xB32>},  // sdk_file_open
    {0x80029730, stub<0xB36>},  // sdk_file_close
    {0x80029740, stub<0xB33>},  // sdk_file_seek
    {0x80029750, stub<0xB34>},  // sdk_file_read
    {0x80029760, stub<0xB35>},  // sdk_file_write
    {0x8002A5BC, stub<0xA34>},  // sdk_kernel_free
    {0x8002B230, stub<0xB19>},  // sdk_set_exception_resume
    {0x8002B4E8, stub<0xA72>},  // sdk_leave_cd_library
    {0x8002B500, stub<0xB17>},  // sdk_return_from_exception
    {0x8002B510, stub<0xB18>},  // sdk_clear_exception_resume
    {0x8002C910, stub<0xB0B>},  // sdk_test_event
    {0x8002F9D0, stub<0xC03>},  // sdk_remove_irq_handler
    {0x8002F9E0, stub<0xC02>},  // sdk_add_irq_handler
    {0x8002FAF0, stub<0xB07>},  // sdk_deliver_event
    {0x8002FDF0, stub<0xB08>},  // sdk_open_event
    {0x8002FE00, stub<0xB0C>},  // sdk_enable_event
    {0x8002FE10, stub<0xB09>},  // sdk_close_event
    {0x8002FE20, stub<0xB50>},  // sdk_card_acknowledge_new
    {0x8002FE30, stub<0xB4E>},  // sdk_card_write_sector
    {0x8002FE80, stub<0xB4F>},  // sdk_card_read_sector
    {0x8002FF40, stub<0xA44>},  // sdk_flush_cache
    {0x80030410, stub<0xB4A>},  // sdk_card_calls_off
    {0x80030640, stub<0xB4B>},  // sdk_card_calls_on
});
