/*
 * Keeps the ring's indexes and slot states on the player's side. sdk_stream_get_next hands out the
 * complete frame at `read`, and sdk_stream_free_ring empties its slots and moves `read` on, so the
 * player holds one frame at a time.
 */
#include "sdk/movies/stream_ring.h"

static void sdk_stream_clear_ring() {
    stream->read = 0;
    stream->frame_start = 0;
    stream->write = 0;
    stream->finishing = 0;
    sdk_stream_clear_slots(0, stream->slots);
    stream->postponed = 0;
    stream->sectors = 0;
    stream->frame = 0;
}

void sdk_stream_set_ring(Ptr<StreamSlotHeader> ring, u32 slots) {
    stream->ring = ring;
    stream->slots = slots;
    sdk_stream_clear_ring();
}

void sdk_stream_clear_slots(u32 first, u32 count) {
    for (u32 i = first; i < first + count; ++i) {
        stream->ring[i].state = kSlotFree;
        stream->ring[i].channel = 0;
    }
}

StreamAnswer sdk_stream_get_next(Ptr<Ram<u32>> data, Ptr<Ram<u32>> header) {
    if (stream->ring[stream->read].state == kSlotWrap) {
        // A stream that goes round needs the slot again; otherwise the mark stays.
        if (stream->end_frame) stream->ring[stream->read].state = kSlotFree;
        stream->read = 0;
    }
    const Ptr<StreamSlotHeader> slot = stream->ring.get() + stream->read;
    if (slot->state != kSlotComplete) return kNoFrame;
    // A second call finds no frame until this one is given back.
    slot->state = kSlotTaken;
    *data = stream->data_of(stream->read).address;
    *header = slot.address;
    return kFrame;
}

StreamAnswer sdk_stream_free_ring(Ptr<Ram<u8>> data) {
    // 6048 bytes behind the first data is slot 3. An address before them wraps to a huge number
    // and is refused.
    const u32 slot = (data.address - stream->data_of(0).address) / kStreamData;
    if (slot >= stream->slots || stream->ring[slot].state != kSlotTaken) return kNoFrame;
    // Read first: once the slots are free, an interrupt may write a new header here.
    const u32 sectors = stream->ring[slot].sectors;
    sdk_stream_clear_slots(slot, sectors);
    stream->read = slot + sectors;
    return kFrame;
}

static const TranslatedFunctions functions(kMain, {
    {0x8001FED4, translated<sdk_stream_set_ring>},
    {0x80020014, translated<sdk_stream_get_next>},
    {0x800204A4, translated<sdk_stream_free_ring>},
    {0x80028180, translated<sdk_stream_clear_slots>},
    {0x80028660, translated<sdk_stream_clear_ring>},
});
