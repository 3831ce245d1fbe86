#pragma once

#include <string>

namespace eng {
class Object;
}

namespace lumivex {

class LumivexGameSystems;
class MobileUIManager;
struct Outcome;

/// The hall of the player's guild or the form that founds one, and the list of public guilds.
class GuildModal {
public:
    explicit GuildModal(MobileUIManager& ui) : _ui(ui) {}

    void OpenGuildModal();

private:
    enum class Tab { Own, Public };

    void BuildTabs(eng::Object* panel, bool hasGuild);
    void BuildHall(eng::Object* panel, LumivexGameSystems& systems);
    void AskToLeave(LumivexGameSystems& systems);
    void BuildCreationForm(eng::Object* panel, LumivexGameSystems& systems);
    void BuildBadgeCard(eng::Object* panel);
    void BuildBadgePicker(eng::Object* panel);
    void BuildPublicList(eng::Object* panel, LumivexGameSystems& systems);
    /// Refreshes the header and rebuilds after a success, and shows the message either way.
    void ShowResult(const Outcome& action);

    MobileUIManager& _ui;
    Tab _pcGuildTabIdx = Tab::Own;
    int _pcGuildDraftBadge = 8;
    std::string _pcGuildDraftName;
    std::string _pcGuildDraftManifesto = "Đoàn kết - Bất bại - Vinh quang!";
    bool _pcGuildBadgePickerOpen = false;
};

} // namespace lumivex
