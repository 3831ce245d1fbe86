#pragma once

namespace eng {
class Object;
}

namespace lumivex {

class MobileUIManager;
struct LobbyServices;
struct V539BagSlotItem;
enum class BagFolder;

/// Everything the player owns, in four folders of paged cells, with the actions on the selected entry.
class BagPanel {
public:
    explicit BagPanel(MobileUIManager& ui) : _ui(ui) {}

    void BuildV539ModernCohesiveBagPanel(const LobbyServices& game, eng::Object& panel);
    /// Selects the first entry of that page; the next build shows it.
    void TurnTo(BagFolder folder, int page);

private:
    /// What one build works out for its parts.
    struct Contents;

    void BuildHeader(const LobbyServices& game, eng::Object* root, const Contents& bag);
    void BuildFolderTabs(const LobbyServices& game, eng::Object* root);
    void BuildGrid(const LobbyServices& game, eng::Object* root, const Contents& bag);
    void BuildPager(eng::Object* toolbar, const Contents& bag);
    void BuildToolbar(const LobbyServices& game, eng::Object* root, const Contents& bag);

    void TapEntry(const LobbyServices& game, const V539BagSlotItem& entry, int index);
    void OpenWorkshop(const V539BagSlotItem* entry);
    void Sort(const LobbyServices& game);

    MobileUIManager& _ui;
    int _selectedIdx = 0; ///< into the folder's entries; it may lie on another page
    double _deletedAt = -1;
};

} // namespace lumivex
