#pragma once

#include <string>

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

    void TapEntry(const LobbyServices& game, const V539BagSlotItem& entry);
    /// An index into the folder's entries.
    void Select(int index);
    void OpenWorkshop(const V539BagSlotItem* entry);
    void Sort(const LobbyServices& game);

    MobileUIManager& _ui;
    std::string _selectedId; ///< it may lie on another page
    int _selectedIdx = 0;    ///< where it was, for when it is gone
    double _usedAt = -1;     ///< when a tap on its cell last used the selected entry
};

} // namespace lumivex
