#pragma once

namespace tindrel::tests
{

// Leads this process to a message bus of its own, on which nobody offers a keychain. Call it before anything
// asks for the session bus.
void usePrivateBus();

// Puts a real keychain on that bus, unlocked and empty. It stays until the process ends, and so does its
// lock: in a file, tests without a keychain come first, and the one that locks it last.
void useKeychain();
void lockKeychain();

// As when the desktop's session ends. Nothing can be asked on the bus after that.
void endBus();

} // namespace tindrel::tests
