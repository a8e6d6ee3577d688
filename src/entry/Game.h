#pragma once

namespace karvo {

class FiniteStateMachine;
struct Options;

// The lists that join the game's parts to what lies below them. Whoever adds a part adds its lines here.

// Answers to what lower libraries ask of the game.
void fillHooks();
// Through which the lobby's state opens screens and dialogs.
void createPresenter();
// The game's states, or the one scene that the command line names.
void registerStates(FiniteStateMachine& states, const Options& options);

}  // namespace karvo
