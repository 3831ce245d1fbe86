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
struct ItemAccess;

/// The mastery of the four expedition bosses: levels, attack and defend points, and the passive boss skill.
class BossReactor {
public:
    explicit BossReactor(MobileUIManager& ui) : _ui(ui) {}

    void BuildV531PcTinhThongBossReactorTab(const ItemAccess& items, eng::Object& panel);

private:
    void BuildDungeonCards(const ItemAccess& items, eng::Object* column);
    void BuildMachine(const ItemAccess& items, eng::Object* column);
    void BuildEffectObjects(eng::Object* machine);
    void BuildCosts(const ItemAccess& items, eng::Object* column);

    void Convert(const ItemAccess& items, bool toAttack);
    void Activate(const ItemAccess& items) const;
    void BuyBooks(const ItemAccess& items) const;
    void Upgrade(const ItemAccess& items);

    /// The flip-book and, unless `polarityPulseOnly`, the stamp and the banner.
    eng::Routine CoPlayTinhThongLvUpVfx(bool polarityPulseOnly);
    void ShowEffectFrame(int frame, bool polarityPulseOnly);

    MobileUIManager& _ui;
    int _boss = 0;
    // Of the latest build. A running effect reads them anew at every step.
    eng::Ref<eng::Image> _flipbook, _stamp;
    eng::Ref<eng::Text> _banner;
};

} // namespace lumivex
