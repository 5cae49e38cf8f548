// The optimised build allocates with mimalloc; the sanitizers bring an allocator of their own.
#if !__has_feature(address_sanitizer)

#include <mimalloc.h>

// Every few seconds a save takes a copy of the world and drops it again. By default the allocator would hand those
// pages back to the system at once, and faulting them in again takes longer than the copy.
[[gnu::constructor]] static void KeepFreedPagesForAWhile() {
    constexpr long milliseconds = 20'000;
    mi_option_set(mi_option_decommit_delay, milliseconds);
}

#endif
