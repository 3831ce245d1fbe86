#pragma once

/// What other folders call of the shop. Without an interface nothing happens.
namespace lumivex {

void OpenPcChestMachineModal(int initialChestIdx);

} // namespace lumivex
