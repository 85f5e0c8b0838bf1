#pragma once

namespace tindrel::compute
{

// Makes the tensor library keep the large blocks that it frees, for its next operation. The system clears
// fresh memory page by page, which takes longer than most operations do.
void keepMemory();

// Gives the kept blocks back to the system.
void releaseMemory();

} // namespace tindrel::compute
