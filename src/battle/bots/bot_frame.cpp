#include "battle/bots/bot_frame.h"

namespace lumivex {

void BotFrame::UpdateBots(float) {}

} // namespace lumivex
