#pragma once

namespace lumivex {

class ModalShell;

/// Lets a new player choose between the tutorial and the lobby.
void OpenNoviceVsVeteranModal(ModalShell& modals);

} // namespace lumivex
