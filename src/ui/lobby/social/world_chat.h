#pragma once

#include "engine/task.h"
#include "engine/ui.h"
#include "engine/ui_widgets.h"
#include "ui/lobby/social/world_chat_log.h"
#include "ui/widgets/anchors.h"

#include <optional>
#include <string>
#include <string_view>

namespace lumivex {

class MobileUIManager;

/// The lobby's shared chat: its log, what the player is about to send, and the three views of it. The lobby
/// only opens the modal; no screen builds the dock or the ticker.
class WorldChat {
public:
    explicit WorldChat(MobileUIManager& ui) : _ui(ui) {}

    /// A view that is shown gets the line in the next frame.
    void PushWorldChatMessage(int channel, std::string_view sender, int rankTier, std::string_view message,
                              bool isMegaphone);
    WorldChatLog& Log() { return _log; }
    /// Shows `LobbyState::LatestMegaphone` in the views that are open.
    void RefreshMegaphoneBanners() const;

    void OpenV511ExpandedWorldChatModal();
    bool IsModalOpen() const { return _modalFeed != nullptr; }
    /// The last four lines with tabs and an input, for the right panel of the arena tab.
    void BuildV511AuthenticWorldChatDock(eng::Object& parent);
    void BuildV511StageTopWorldChatTicker(eng::Object& stageParent);
    /// Hides the ticker.
    void RefreshV511StageTopWorldChatTicker() const;

private:
    enum class View { Dock, Modal };

    /// While the lobby socket is open the line only appears once the service sends it back.
    void SubmitV511LocalChatDraft(View from);
    void RebuildView(View view);
    void ChooseFilter(std::optional<ChatChannel> filter, View view);
    void CycleSendChannel(View view);
    void ToggleMegaphone(View view);
    void AddDraftInput(std::string_view name, eng::Object* parent, std::string_view placeholder,
                       const Anchors& at);

    void BuildDockMegaphoneBar(eng::Object* dock);
    void BuildDockControls(eng::Object* dock);
    void BuildModalControls(eng::Object* body);
    void FillDockFeed();
    void FillModalFeed();
    eng::Routine RefreshFeedsNextFrame();
    /// Puts the line back into its field if it can't be sent.
    eng::Routine KeepUnsent(eng::Task<bool> sending, std::string text);

    MobileUIManager& _ui;
    WorldChatLog _log;
    std::optional<ChatChannel> _v511ChatChannelFilter; ///< none shows every channel
    ChatChannel _v511ChatSendChannel = ChatChannel::World;
    bool _v511ChatUseMegaphone = false;
    std::string _v511ChatDraftInput;

    eng::Ref<eng::Object> _v511StageTopTickerGo, _dockFeed, _modalFeed;
    eng::Ref<eng::Text> _dockBanner, _modalBanner;
    eng::Ref<eng::InputField> _draftInput; ///< the newest one, which is the one shown
    bool _feedRefreshPending = false;
};

} // namespace lumivex
