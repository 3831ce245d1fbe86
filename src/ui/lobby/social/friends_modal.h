#pragma once

#include "engine/task.h"
#include "ui/widgets/kept_scroll.h"

#include <map>
#include <string>
#include <vector>

namespace lumivex {

class LumivexGameSystems;
class MobileUIManager;
struct Outcome;
struct PcFriendEntry;

/// The friend list with whispers, the pending requests, and adding a friend by name.
class FriendsModal {
public:
    explicit FriendsModal(MobileUIManager& ui) : _ui(ui) {}

    void OpenPcFriendsModal();
    /// Rebuilds an open list if a friend came or went.
    void RefreshPcFriendsModal();

private:
    eng::Routine RefreshWhenIdle();
    /// Nobody tells who has left.
    eng::Routine AskWhileListIsOpen();
    bool IsListOpen() const;

    enum class Tab { List, Requests, Add };

    void BuildTopBar(eng::Object* panel, LumivexGameSystems& systems);
    void BuildFriendList(eng::Object* panel, LumivexGameSystems& systems);
    void BuildDetailHeader(eng::Object* card, LumivexGameSystems& systems, const PcFriendEntry& entry);
    void BuildConversation(eng::Object* card, LumivexGameSystems& systems, int friendId);
    void BuildRequests(eng::Object* panel, LumivexGameSystems& systems);
    void BuildAddForm(eng::Object* panel, LumivexGameSystems& systems);
    /// Rebuilds after a success, and shows the message either way.
    void ShowResult(const Outcome& action);

    MobileUIManager& _ui;
    Tab _pcSelectedFriendTab = Tab::List;
    int _pcSelectedFriendId = 5001;
    KeptScroll _listScroll;
    eng::Ref<eng::Object> _friendList;
    std::vector<std::string> _shownStatus; ///< of each friend in `_friendList`
    /// By friend. The list is rebuilt whenever a friend comes or goes, and the inputs with it.
    std::map<int, std::string> _whisperDrafts;
    eng::RoutineHandle _asking;
};

} // namespace lumivex
