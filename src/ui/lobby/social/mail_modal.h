#pragma once

#include "engine/ui_widgets.h"
#include "ui/widgets/kept_scroll.h"

#include <set>
#include <utility>

namespace lumivex {

class MobileUIManager;
struct MailEntry;

/// The mailbox: the list of mails, the selected one with its gifts, and claiming them.
class MailModal {
public:
    explicit MailModal(MobileUIManager& ui) : _ui(ui) {}

    void OpenMailModal();

private:
    /// Whether it is the service's, and its id: local mails and those of the service are numbered apart.
    using MailKey = std::pair<bool, int>;
    static MailKey KeyOf(const MailEntry& mail);
    static MailEntry* FindMail(const MailKey& key);

    void BuildTopRow(eng::Object* well);
    void BuildList(eng::Object* well);
    void BuildReader(eng::Object* well, const MailEntry& mail);
    void Select(const MailKey& key, const eng::Ref<eng::Image>& row);

    eng::Routine ClaimSelected(MailKey key);
    eng::Routine ClaimAll();
    eng::Routine Refresh();
    void ShowClaimedGifts();
    /// A flow that ends after the player has closed the modal, or left the lobby, doesn't bring it back.
    void RebuildIfOpen();

    MobileUIManager& _ui;
    MailKey _shownMail;
    eng::Ref<eng::Image> _selectedRow;
    eng::Ref<eng::Object> _reader;
    KeptScroll _listScroll;
    eng::Ref<eng::Object> _body;
    eng::Ref<eng::Button> _claimButton, _claimAllButton;
    std::set<MailKey> _claimsInFlight;
    bool _claimingAll = false;
};

} // namespace lumivex
