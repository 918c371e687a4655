// The ring of memory that a movie streams through: sectors come in by interrupt, whole frames go out to the player.
//
// A slot has room for one sector. All the headers lie in front, then all the data: so a frame's data are one piece. A
// slot's state says whose it is: the drive's side fills free ones, the player takes whole frames and gives them back.
#pragma once
#include "console/calls.h"

struct StreamSlotHeader {
    Ram<u16> state;            // a StreamSlotState; as it comes from the disc, what kind of sector it is
    Ram<u16> channel;          // in bits 10 to 14
    Ram<u16> sector, sectors;  // of the frame
    Ram<u32> frame;
    Ram<u32> size;  // bytes; this and the next two are for the player
    Ram<s16> width, height;
    Ram<u32> unused[2];
    Ram<u32> position;  // where on the disc it lay
};
static_assert(sizeof(StreamSlotHeader) == 32);

enum StreamSlotState : u16 { kSlotFree, kSlotWrap, kSlotComplete, kSlotFilled, kSlotTaken };  // wrap: go on at slot 0

constexpr u32 kStreamData = 2016;  // bytes in a sector

struct StreamState {
    Ram<Ptr<StreamSlotHeader>> slot;  // that the last sector went to
    Ram<u32> unused[3];
    Ram<u32> frame_callback, end_callback;
    Ram<u32> unused2;
    Ram<u32> postponed;  // a sector was left in the drive
    Ram<u32> channel, next_channel;
    Ram<u32> frame;  // that comes in, 0: none
    Ram<u32> in_one_go;
    Ram<u32> end_frame;  // 0: the stream ends with the ring
    Ram<u32> waiting;    // for the start frame
    Ram<u32> unused3;
    Ram<s16> sectors;    // of the frame, so far
    Ram<u32> finishing;  // its last sector is on the way
    Ram<u32> data;

    Ram<Ptr<StreamSlotHeader>> ring;
    Ram<u32> write, frame_start, read, slots;
    Ram<u32> start_frame;  // 0: any

    Ptr<Ram<u8>> data_of(u32 slot) const { return {ring.get().address + 32 * slots + kStreamData * slot}; }
};
static_assert(sizeof(StreamState) == 96);
inline constexpr Ptr<StreamState> stream{0x80013E70};

void sdk_stream_set_ring(Ptr<StreamSlotHeader> ring, u32 slots);
void sdk_stream_clear_slots(u32 first, u32 count);

enum StreamAnswer : u32 { kFrame, kNoFrame };
StreamAnswer sdk_stream_get_next(Ptr<Ram<u32>> data, Ptr<Ram<u32>> header);  // the next whole frame, once it is there
StreamAnswer sdk_stream_free_ring(Ptr<Ram<u8>> data);                        // gives it back, if it is one
