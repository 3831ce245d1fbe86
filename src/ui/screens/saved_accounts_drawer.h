#pragma once

#include "engine/object.h"

#include <functional>
#include <string>

namespace lumivex {

struct SavedLoginAccountEntry;

/// The list of accounts saved on this device, which opens over the login form.
class SavedAccountsDrawer {
public:
    std::function<void(const SavedLoginAccountEntry&)> OnPicked;
    /// The number of saved accounts may have changed.
    std::function<void()> OnListChanged;

    /// Closed at first. Build it last, so that it lies over the fields.
    void Build(eng::Object& card);
    /// Stays closed, with a toast, while no account is saved.
    void Toggle();
    void Close();
    void RebuildLoginSavedAccountDrawer();

private:
    void AddRow(int index, const SavedLoginAccountEntry& account);

    eng::Ref<eng::Object> _loginSavedDrawerGo, _loginSavedListRoot;
    bool _loginSavedAccountsOpen = false;
};

} // namespace lumivex
