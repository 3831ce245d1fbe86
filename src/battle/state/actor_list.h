#pragma once

#include "battle/state/bot_actor.h"

#include <cstddef>
#include <memory>
#include <vector>

namespace lumivex {

/// All actors of the match in order of creation, which decides ties.
///
/// `for (BotActor& actor : *state.Actors)` goes by index up to the count at its start, so actors may be added
/// inside the loop and act from the next one on. They must not be removed inside it.
class ActorList {
public:
    template <class Actor> class Iterator {
    public:
        Iterator(const ActorList& list, std::size_t index) : _list(&list), _index(index) {}
        Actor& operator*() const { return *_list->_actors[_index]; }
        Iterator& operator++() {
            ++_index;
            return *this;
        }
        /// Also ends a loop over a list that has become shorter.
        bool operator!=(const Iterator& end) const {
            return _index < end._index && _index < _list->_actors.size();
        }

    private:
        const ActorList* _list;
        std::size_t _index;
    };

    Iterator<BotActor> begin() { return {*this, 0}; }
    Iterator<BotActor> end() { return {*this, _actors.size()}; }
    Iterator<const BotActor> begin() const { return {*this, 0}; }
    Iterator<const BotActor> end() const { return {*this, _actors.size()}; }

    int Count() const { return static_cast<int>(_actors.size()); }
    BotActor& operator[](int index) { return *_actors[index]; }
    const BotActor& operator[](int index) const { return *_actors[index]; }

    /// Appends a new record; its address never changes.
    BotActor& Add();
    /// Forgets the record only; the caller destroys its scene objects.
    void Remove(const BotActor& actor);
    void Clear() { _actors.clear(); }

    /// None when there is no such actor.
    BotActor* FindRemotePlayer(int roomSlotId);
    BotActor* FindSyncedNpc(int syncedNpcId);

private:
    std::vector<std::shared_ptr<BotActor>> _actors;
};

} // namespace lumivex
