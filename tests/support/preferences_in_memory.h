/*
 * Makes the engine use the preferences held here until destruction, which passes null whatever was
 * set before, so two lifetimes must not overlap.
 */
#pragma once

#include "engine/store.h"

/// The game's preferences while it lives, empty at first.
class PreferencesInMemory {
public:
    PreferencesInMemory() { eng::replacePreferences(&_preferences); }
    ~PreferencesInMemory() { eng::replacePreferences(nullptr); }
    PreferencesInMemory(const PreferencesInMemory&) = delete;
    PreferencesInMemory& operator=(const PreferencesInMemory&) = delete;

    eng::Preferences* operator->() { return &_preferences; }

private:
    eng::Preferences _preferences{""};
};
