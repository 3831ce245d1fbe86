#pragma once

#include "engine/object.h"

namespace lumivex {

/// Saves changes to the player and notifies listeners.
class PlayerChanges {
public:
    /// Raised after every successful change of the player's state, for screens that show it.
    eng::Event<> OnSystemsChanged;
    /// Raised whenever the player was saved on the device. The cloud client uploads from this mark, so
    /// nothing can be saved on the device only.
    eng::Event<> Saved;
    /// A card was created, changed or deleted, so card images are stale.
    eng::Event<> CardsChanged;
    /// The card at this index was removed from the content store's card list. Listeners must decrement stored
    /// indices above it and discard those equal to it.
    eng::Event<int> CardRemovedAtIndex;

    /// Call after every change: saves the active class and everything else, then raises `OnSystemsChanged`.
    void NotifyChanged();
    /// Copies the active class's fields into its profile, and saves all profiles when asked to. Screens are
    /// not told.
    void SyncActiveCharacterProfile(bool persistToPrefs);

    /// Defers saves until it is destroyed, so that a multi-step operation saves once.
    class SaveBatch {
    public:
        explicit SaveBatch(PlayerChanges& changes) : _changes(changes) { ++_changes._held; }
        ~SaveBatch() { _changes.release(); }
        SaveBatch(const SaveBatch&) = delete;
        SaveBatch& operator=(const SaveBatch&) = delete;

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
    bool _saveRequested = false, _persistRequested = false;
};

} // namespace lumivex
