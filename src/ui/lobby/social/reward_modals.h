#pragma once

#include "engine/ui_widgets.h"

/// The small modals of the lobby header that hand out rewards. They keep no state of their own.
namespace lumivex {

class LumivexGameSystems;
class MobileUIManager;
struct Outcome;

/// The table of VIP privileges, with the buttons that activate a level.
class VipModal {
public:
    explicit VipModal(MobileUIManager& ui) : _ui(ui) {}
    void OpenVipModal();

private:
    void BuildStatusRow(eng::Object* panel, const LumivexGameSystems& systems);
    void BuildActivationButtons(eng::Object* panel, const LumivexGameSystems& systems);
    void Activate(int target);

    MobileUIManager& _ui;
};

/// This month's calendar, the day's gifts and the rewards for many signed days.
class SignInModal {
public:
    explicit SignInModal(MobileUIManager& ui) : _ui(ui) {}
    void OpenPcDailySignInModal();
    void OpenDailySignInModal() { OpenPcDailySignInModal(); }

private:
    void BuildDailyCard(eng::Object* panel, LumivexGameSystems& systems);
    void BuildMilestoneRow(eng::Object* panel, LumivexGameSystems& systems, int row);
    void ShowResult(const Outcome& claim);

    MobileUIManager& _ui;
};

class MissionsModal {
public:
    explicit MissionsModal(MobileUIManager& ui) : _ui(ui) {}
    void OpenMissionsModal();

private:
    MobileUIManager& _ui;
};

class GiftCodeModal {
public:
    explicit GiftCodeModal(MobileUIManager& ui) : _ui(ui) {}
    void OpenOnlineGiftcodeModal();

private:
    /// The widgets may be gone when the reply arrives.
    eng::Routine Redeem(eng::Ref<eng::InputField> input, eng::Ref<eng::Text> status,
                        eng::Ref<eng::Button> button);

    MobileUIManager& _ui;
};

} // namespace lumivex
