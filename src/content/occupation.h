#pragma once

#include <array>
#include <cstddef>
#include <string_view>

namespace lumivex {

/// A hero's class. The numbers are stored in profiles and sent to the service. A record that was received or
/// loaded may hold any other number; see `ClampOccupation`.
enum class Occupation : int {
    None = -1, ///< In place of a class: none or every class, as the declaration says.
    Guardian = 0,
    Gunner = 1,
    Assassin = 2,
    Chemist = 3,
};

inline constexpr int kOccupationCount = 4;
/// In the order of the numbers.
inline constexpr std::array<Occupation, kOccupationCount> kOccupations{
    Occupation::Guardian, Occupation::Gunner, Occupation::Assassin, Occupation::Chemist};

constexpr bool IsKnownOccupation(Occupation occ) {
    return occ >= Occupation::Guardian && occ <= Occupation::Chemist;
}

/// Anything that is not a class becomes the guardian.
constexpr Occupation ClampOccupation(Occupation occ) {
    return IsKnownOccupation(occ) ? occ : Occupation::Guardian;
}

/// As it is stored, sent and written into the names of widgets.
constexpr int NumberOf(Occupation occ) { return static_cast<int>(occ); }

/// The bit of a class in the masks that weapons carry.
constexpr int MaskOf(Occupation occ) { return 1 << NumberOf(occ); }

/// The classes take turns.
constexpr Occupation OccupationInTurn(int turn) {
    return ClampOccupation(Occupation{turn % kOccupationCount});
}

/// One value for each class. What is not a class reads the guardian's.
template <class T> struct PerClass {
    T Values[kOccupationCount];

    constexpr T& operator[](Occupation occ) { return Values[IndexOf(occ)]; }
    constexpr const T& operator[](Occupation occ) const { return Values[IndexOf(occ)]; }
    constexpr T* begin() { return Values; }
    constexpr T* end() { return Values + kOccupationCount; }
    constexpr const T* begin() const { return Values; }
    constexpr const T* end() const { return Values + kOccupationCount; }

private:
    static constexpr std::size_t IndexOf(Occupation occ) {
        return static_cast<std::size_t>(ClampOccupation(occ));
    }
};

inline constexpr PerClass<std::string_view> OccNames{"Hộ Vệ", "Pháo Thủ", "Sát Thủ", "Bác Học Điên"};

/// The max health of each class without any bonus.
inline constexpr PerClass<int> kClassBaseHp{2300, 2800, 1900, 2100};

} // namespace lumivex
