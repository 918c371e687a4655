// Threads that leave the processor to the game.
#pragma once

void ai_yield_to_game();  // lowers the priority of the calling thread
