#pragma once

#include "ui/lobby/lobby_tab.h"
#include "ui/lobby/stage_slots.h"
#include "ui/widgets/builders.h"

namespace lumivex {

class MobileUIManager;
struct ShowroomAccess;

/// The left part of the lobby, behind which the showroom's hero stands: the controls that turn and pose him,
/// his slots, and the camera's framing.
class LobbyStage {
public:
    explicit LobbyStage(MobileUIManager& ui);

    void Build(eng::Object& panel);
    void SetVisible(bool visible);
    void Refresh(LumivexGameSystems& systems, const ShowroomAccess& showroom);

    /// Sets the hero's pose family and the camera for a tab.
    void ApplyShowroomFramingForTab(LobbyTab tab) const;
    /// After the screen has changed its shape. The avatar workshop keeps its own framing.
    void Refit() const;
    /// Where the hero should stand, as a fraction of the screen's width; `fallbackX` outside the lobby.
    float ComputeShowroomStageViewportCenterX(float fallbackX) const;
    /// Whether one of the workshop's pages that preview a weapon is shown.
    bool IsInEnhanceWorkshopPreview() const;

private:
    enum class Pose { Front, Victory };

    void BuildInspectBanner(eng::Object& stage);
    void BuildPoseBar(eng::Object& stage);
    void BackToOwnHero();
    void StrikePose(Pose pose);
    /// The camera's distance at which the hero fits the stage's width.
    float FittingDistance() const;

    MobileUIManager& _ui;
    StageSlots _slots;
    eng::Ref<eng::Object> _lobbyStageArea, _inspectBannerGo;
    eng::Ref<eng::Text> _inspectBannerTxt;
    LabeledButton _stagePreviewBtn;
};

} // namespace lumivex
