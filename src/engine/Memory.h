#pragma once

namespace engine {

// For the start of the program: takes memory for the first frames, and keeps what is freed later. A frame that takes
// fresh memory from the system lasts ten times as long.
void ReserveMemory();

}  // namespace engine
