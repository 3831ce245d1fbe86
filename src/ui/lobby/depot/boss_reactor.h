#pragma once

#include "engine/ref.h"

namespace eng {
class Image;
class Object;
class Routine;
class Text;
} // namespace eng

namespace lumivex {

class MobileUIManager;
struct LobbyServices;

/// The mastery of the four expedition bosses: levels, attack and defend points, and the passive boss skill.
class BossReactor {
public:
    explicit BossReactor(MobileUIManager& ui) : _ui(ui) {}

    void BuildV531PcTinhThongBossReactorTab(const LobbyServices& game, eng::Object& panel);

private:
    void BuildDungeonCards(const LobbyServices& game, eng::Object* column);
    void BuildMachine(const LobbyServices& game, eng::Object* column);
    void BuildEffectObjects(eng::Object* machine);
    void BuildCosts(const LobbyServices& game, eng::Object* column);

    void Convert(const LobbyServices& game, bool toAttack);
    void Activate(const LobbyServices& game) const;
    void BuyBooks(const LobbyServices& game) const;
    void Upgrade(const LobbyServices& game);

    /// The flip-book and, unless `polarityPulseOnly`, the stamp and the banner.
    eng::Routine CoPlayTinhThongLvUpVfx(bool polarityPulseOnly);
    void ShowEffectFrame(int frame, bool polarityPulseOnly);

    MobileUIManager& _ui;
    int _boss = 0;
    // Of the latest build. A running effect rereads them at every step.
    eng::Ref<eng::Image> _flipbook, _stamp;
    eng::Ref<eng::Text> _banner;
};

} // namespace lumivex
