#pragma once

namespace tindrel::tests
{

// Leads this process to a message bus of its own, on which nobody offers a keychain. Call it before anything
// asks for the session bus.
void usePrivateBus();

// Puts a real keychain on that bus, unlocked and empty. It stays until the process ends: tests that need none
// come first in their file.
void useKeychain();

} // namespace tindrel::tests
