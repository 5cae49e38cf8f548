#pragma once

class Input;
union SDL_Event;

// Tells the input what an event of the window means for fingers, mouse and keys. Other events are ignored.
void HandleWindowEvent(Input& input, const SDL_Event& event);
