// The mind of a unit that the computer controls.
#pragma once
#include "battle/objects/world_object.h"

struct Actor;
struct Area;
struct Block;
struct Crate;
struct DecisionRecord;
struct DropZone;
struct MapObject;
struct Task;

enum AttackMode : u32 {
    kAttackStands = 1,             // fires where it stands
    kAttackWeaves = 2,             // and steps from side to side
    kAttackJumps = 4,              // fires in jumps
    kAttackPulls = 8,              // by the weapon that draws units in
    kAttackThrows = 16,            // the block that it carries, in a jump
    kAttackWeavesBack = 0x10000,   // steps to the negative side
    kAttackWeavesForth = 0x20000,  // steps to the other side
    kAttackHasPressed = 0x40000,   // fired in this jump
};
// How a unit of the computer decides, and what it remembers
struct UnitMind : RegisteredObject {
    Ram<Ptr<Actor>> unit;                  // that it drives; 0 none
    Ram<u32> hits_since;                   // milliseconds; when the sum of hits began
    Ram<s32> recent_hits;                  // sum of what hit the unit in a second
    Ram<s32> build_cell;                   // of the base, that the builder stands beside; -1 none
    Ram<s32> next_build_cell;              // second cell
    Ram<u32> task_times[3];                // milliseconds; when tasks 6, 7 and 8 last ended
    Ram<u32> order;                        // number of an ordered decision record; 0 none
    Ram<u32> stuck_count;                  // frames without progress
    Point way_points[16];                  // way points, newest last; rest can be a heading
    Ram<s32> last_way_point;               // index of the newest; -1 none
    Ram<u32> tree_was_reset;               // 1 with every new or emptied tree; read by nobody
    Ram<Ptr<Area>> area;                   // that it goes to; 0 none
    Ram<Ptr<DropZone>> drop_zone;          // that it goes to; 0 none
    Ram<u32> attack_mode;                  // AttackMode: how it attacks; low half 0: not chosen
    Ram<u16> weave_time;                   // frames until it changes sides
    Ram<u16> weave_period;                 // frames on each side
    Ram<Ptr<Actor>> other_unit;            // that its tasks deal with; counted reference
    Ram<Ptr<Block>> wanted_block;          // block that it wants; counted reference
    Ram<Ptr<WorldObject>> target;          // counted reference
    Ram<Ptr<Task>> root_task;              // made once
    Ram<u32> unread_word;                  // cleared, read by nobody
    Ram<Ptr<Crate>> wanted_crate;          // counted reference
    Ram<Ptr<WorldObject>> attacker;        // who hit the unit last; counted reference
    Ram<Ptr<MapObject>> wanted_carrier;    // counted reference
    Ram<Ptr<WorldObject>> goal;            // copy of the reference it goes to; counted reference
    Point goal_point;                      // that it goes to; no_goal_point: none
    Ram<Ptr<Crate>> found_crate;           // by task 418; counted reference
    Ram<Ptr<WorldObject>> chosen_scenery;  // building or other object; counted reference
    Ram<u32> unread_words[2];              // cleared, read by nobody
    Ram<u16> failed_task;                  // entry of the task that failed
    Ram<u16> decision_bank;                // its kind's bank of decision records
    Ram<Ptr<DecisionRecord>> decision;     // current decision record
    Ram<u16> decision_number;              // of the current record
    Ram<u16> task_number;                  // entry last started; 0 none
    Ram<s32> threshold;                    // what another decision must score to win
    Ram<u32> spare_score;                  // 0; scoring reads it, nobody sets it
    Ram<Ptr<Task>> task;                   // last started
};
static_assert(offsetof(UnitMind, unit) == 8 && sizeof(UnitMind) == 284);
