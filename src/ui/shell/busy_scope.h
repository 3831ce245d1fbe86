#pragma once

namespace lumivex {

/// Keeps a feature's busy flag set while a flow runs, however it ends.
class BusyScope {
public:
    explicit BusyScope(bool& flag) : _flag(flag) { _flag = true; }
    BusyScope(const BusyScope&) = delete;
    BusyScope& operator=(const BusyScope&) = delete;
    ~BusyScope() { _flag = false; }

private:
    bool& _flag;
};

} // namespace lumivex
