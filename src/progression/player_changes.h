#pragma once

#include "engine/object.h"

namespace lumivex {

/// How a rule ends, and who hears of it.
class PlayerChanges {
public:
    /// After every successful change of the player's state.
    eng::Event<> OnSystemsChanged;
    /// A card was made, changed or deleted: pictures of cards are stale.
    eng::Event<> CardsChanged;
    /// The content store's card list lost the card at this place. Who holds such a place lowers it by one
    /// when it was greater, and forgets it when it was the same.
    eng::Event<int> CardRemovedAtIndex;

    /// Ends every change: saves the active class and everything else, then raises `OnSystemsChanged`.
    void NotifyChanged();
    /// Copies the active class's fields into its profile, and writes all profiles when asked to. No event.
    void SyncActiveCharacterProfile(bool persistToPrefs);

    /// While one lives, saves wait for its end: an operation of many steps saves once.
    class OneSave {
    public:
        explicit OneSave(PlayerChanges& changes) : _changes(changes) { ++_changes._held; }
        ~OneSave() { _changes.release(); }
        OneSave(const OneSave&) = delete;
        OneSave& operator=(const OneSave&) = delete;

    private:
        PlayerChanges& _changes;
    };

protected:
    PlayerChanges() = default;
    ~PlayerChanges() = default;
    virtual void SaveActiveClass(bool persistToPrefs) = 0;

private:
    void release();

    int _held = 0;
    bool _saveAsked = false, _persistAsked = false;
};

} // namespace lumivex
