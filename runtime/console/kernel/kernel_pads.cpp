// The kernel's own pad reading: at every vertical blank it fills the buffers that the game gave it.
#include "console/interrupts.h"
#include "console/kernel/kernel_parts.h"
#include "host/pads.h"
#include "host/settings.h"

namespace {

struct PadBuffer {
    u32 address, size;
};
// Two leading bytes and four slots of 8 bytes each.
constexpr u32 kMultitapSize = 34;

struct {
    bool started;
    bool acknowledges = true;  // the vertical blank
    PadBuffer buffers[2];
    Ptr<Ram<u32>> button_word;  // where the old-style calls want both pads' buttons
} pads;

// A set bit means not pressed, so buttons 0x0001 give 0xFFFE; an empty port looks like a pad with
// nothing held.
u16 released_buttons(u32 slot) { return pad_ports[slot].connected ? u16(~pad_ports[slot].buttons) : 0xFFFF; }

// A digital pad's answer, or that of an empty slot.
void append_pad(std::vector<u8>& out, u32 slot) {
    const bool connected = pad_ports[slot].connected;
    const u16 buttons = released_buttons(slot);
    // The buttons go out low byte first. An empty slot answers with four bytes of 0xFF.
    out.insert(out.end(), {u8(connected ? 0x00 : 0xFF), u8(connected ? 0x41 : 0xFF), u8(buttons), u8(buttons >> 8)});
}

std::vector<u8> multitap_answer() {
    std::vector<u8> out{0x00, 0x80};
    for (u32 slot = 0; slot < 4; ++slot) {
        append_pad(out, slot);
        // A digital pad fills only 4 of its slot's 8 bytes; the rest is padded so that the next
        // slot starts where it should.
        out.insert(out.end(), 4, 0xFF);
    }
    return out;
}

void fill_buffer(u32 port) {
    const PadBuffer& buffer = pads.buffers[port];
    if (!buffer.address) return;
    std::vector<u8> answer;
    // Only the first port can answer as a multitap, and only into a buffer with room for all 34
    // bytes; otherwise the port gives the plain answer of one pad.
    if (port == 0 && console_settings().multitap && buffer.size >= kMultitapSize) answer = multitap_answer();
    else append_pad(answer, port);
    kernel_write(buffer.address, answer);
}

// Swaps the two bytes: 0xFFFE becomes 0xFEFF.
u32 high_byte_first(u16 n) { return u32(n >> 8 | (n & 0xFF) << 8); }

// The interrupt has to pass both the controller's mask and the CPU's status register, where bit 0
// enables interrupts and bit 10 lets the hardware line through. The update comes last so that it
// sees both.
void want_vblanks(CpuState& cpu) {
    irq_mask |= 1 << kVblankInterrupt;
    cpu.status() |= 0x401;
    irq_update();
}

u32 set_buffers(u32 address1, u32 size1, u32 address2, u32 size2) {
    pads.buffers[0] = {address1, size1};
    pads.buffers[1] = {address2, size2};
    for (const PadBuffer& buffer : pads.buffers)
        if (buffer.address) kernel_fill(buffer.address, 0xFF, buffer.size);
    return 1;
}

u32 start(CpuState& cpu) {
    pads.started = true;
    want_vblanks(cpu);
    return 1;
}

u32 stop() {
    pads.started = false;
    return 1;
}

// The word starts as all ones, nothing pressed, until the next vertical blank fills it. A null
// pointer turns this way of reading off.
u32 start_old_style(CpuState& cpu, u32 /*type*/, Ptr<Ram<u32>> button_word) {
    pads.button_word = button_word;
    if (button_word) *button_word = 0xFFFFFFFF;
    want_vblanks(cpu);
    return 2;
}

// Here a set bit means pressed, unlike in the buffers and the button word. The second port is in
// the upper half.
u32 old_style_buttons() { return u32(pad_ports[1].buttons) << 16 | pad_ports[0].buttons; }

void set_acknowledge(bool on) { pads.acknowledges = on; }

const KernelFunctions calls({
    {0xB12, translated<set_buffers>},
    {0xB13, translated<start>},
    {0xB14, translated<stop>},
    {0xB15, translated<start_old_style>},
    {0xB16, translated<old_style_buttons>},
    {0xB5B, translated<set_acknowledge>},
});

}  // namespace

// The button word is filled whether or not the pads are started, so stop does not end it. The
// interrupt is acknowledged last, and only while the pads are started.
void kernel_pads_vblank() {
    if (pads.started)
        for (const u32 port : {0u, 1u}) fill_buffer(port);
    if (pads.button_word)
        *pads.button_word = high_byte_first(released_buttons(0)) | high_byte_first(released_buttons(1)) << 16;
    if (pads.started && pads.acknowledges) irq_status &= ~(1u << kVblankInterrupt);
}

void kernel_pads_reset() {
    // Also brings the acknowledging back to its default, on.
    pads = {};
    for (PadPortState& port : pad_ports) port = {};
}
