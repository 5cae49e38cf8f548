#pragma once

// How much larger than usual the person wants texts and buttons to be, on a desktop that leaves this to the programs:
// X11 scales no window, but tells the resolution that texts are meant for. Elsewhere it is 1. SDL must run already.
float DesktopScale();
