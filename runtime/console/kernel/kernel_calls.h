// The kernel's functions as the game's C++ code calls them. The call goes the way of one from MIPS code, through the
// kernel's tables: it is counted and traced like that one.
#pragma once
#include "console/calls.h"

template <class Signature>
struct KernelRoutine;  // all of them take the CPU first
template <class R, class... Args>
struct KernelRoutine<R(Args...)> : GameRoutine<R(CpuState&, Args...)> {};

template <class Signature>
constexpr KernelRoutine<Signature> bios_function(u32 id) {  // 0xB08 is B0:08
    return {{0x80001000 + ((id >> 8) - 0xA) * 0x400 + (id & 0xFF) * 4}};
}

// --- Events and interrupts -----------------------------------------------------------------------
inline constexpr auto bios_deliver_event = bios_function<void(u32 event_class, u32 spec)>(0xB07);
inline constexpr auto bios_open_event = bios_function<u32(u32 event_class, u32 spec, u32 mode, u32 handler)>(0xB08);
inline constexpr auto bios_close_event = bios_function<u32(u32 event)>(0xB09);
inline constexpr auto bios_wait_event = bios_function<bool(u32 event)>(0xB0A);
inline constexpr auto bios_test_event = bios_function<bool(u32 event)>(0xB0B);
inline constexpr auto bios_enable_event = bios_function<u32(u32 event)>(0xB0C);
inline constexpr auto bios_disable_event = bios_function<u32(u32 event)>(0xB0D);
inline constexpr auto bios_undeliver_event = bios_function<void(u32 event_class, u32 spec)>(0xB20);

inline constexpr auto bios_add_to_chain = bios_function<u32(u32 chain, u32 entry)>(0xC02);
inline constexpr auto bios_remove_from_chain = bios_function<u32(u32 chain, u32 entry)>(0xC03);
inline constexpr auto bios_set_counter_acknowledge = bios_function<bool(u32 counter, bool on)>(0xC0A);  // the old one
inline constexpr auto bios_set_pad_acknowledge = bios_function<void(bool on)>(0xB5B);
inline constexpr auto bios_set_default_exit = bios_function<void()>(0xB18);
inline constexpr auto bios_set_custom_exit = bios_function<void(u32 jump_buffer)>(0xB19);

// Comes back, and the exception ends when its handler has returned: so this is the last act of whoever calls it, and of
// their callers up to the handler.
void bios_return_from_exception(CpuState&);

// --- Files and memory cards ----------------------------------------------------------------------
inline constexpr auto bios_open_file = bios_function<u32(u32 name, u32 flags)>(0xB32);
inline constexpr auto bios_seek_file = bios_function<u32(u32 file, u32 offset, u32 origin)>(0xB33);
inline constexpr auto bios_read_file = bios_function<u32(u32 file, u32 to, u32 size)>(0xB34);
inline constexpr auto bios_write_file = bios_function<u32(u32 file, u32 from, u32 size)>(0xB35);
inline constexpr auto bios_close_file = bios_function<u32(u32 file)>(0xB36);
inline constexpr auto bios_card_calls_off = bios_function<u32(u32 flag)>(0xB4A);
inline constexpr auto bios_card_calls_on = bios_function<u32()>(0xB4B);
inline constexpr auto bios_write_card = bios_function<u32(u32 port, u32 frame, u32 from)>(0xB4E);
inline constexpr auto bios_read_card = bios_function<u32(u32 port, u32 frame, u32 to)>(0xB4F);
inline constexpr auto bios_acknowledge_new_card = bios_function<u32()>(0xB50);
inline constexpr auto bios_card_library_start = bios_function<u32()>(0xA70);
inline constexpr auto bios_card_information = bios_function<u32(u32 port)>(0xAAB);
inline constexpr auto bios_card_load_directory = bios_function<u32(u32 port)>(0xAAC);

// --- The rest ------------------------------------------------------------------------------------
inline constexpr auto bios_free = bios_function<void(u32 block)>(0xA34);
inline constexpr auto bios_flush_cache = bios_function<void()>(0xA44);
inline constexpr auto bios_gpu_command = bios_function<void(u32 word)>(0xA49);
inline constexpr auto bios_leave_cd_library = bios_function<void()>(0xA72);
inline constexpr auto bios_c0_table = bios_function<u32()>(0xB56);
inline constexpr auto bios_b0_table = bios_function<u32()>(0xB57);
