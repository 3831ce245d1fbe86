/*
 * Builds a row of buttons under `parent`: slot 0 is the back arrow, then come the page numbers,
 * then the forward arrow. The inner `add` lambda places each one and wires its click to
 * `onSelectPage`. Nothing is kept between calls, so the caller builds the row again for a new
 * page.
 */
#include "ui/widgets/pagination.h"

#include "audio/sound_synthesizer.h"
#include "ui/palette.h"
#include "ui/widgets/buttons.h"

#include <algorithm>
#include <string>

namespace lumivex {

void BuildV508NumberedPagination(eng::Object* parent, int currentPage, int totalPages, float y0, float y1,
                                 std::function<void(int)> onSelectPage, float centerX, bool playClickSfx) {
    constexpr float kWidth = 0.068f, kStep = 0.078f;
    constexpr int kMaxPages = 5;
    const int visible = std::clamp(totalPages, 0, kMaxPages);
    // The row spans `visible + 1` steps plus one width. Five pages give 6 * 0.078 + 0.068 = 0.536,
    // so around 0.5 it runs from 0.232 to 0.768.
    const float start = centerX - (static_cast<float>(visible + 1) * kStep + kWidth) / 2;
    const auto add = [&](const std::string& name, int slot, int page, bool enabled, const std::string& label,
                         const eng::Color& background, const eng::Color& border) {
        eng::Ref<eng::Text> text;
        const eng::Ref<eng::Button> button =
            CreateGlossyButton(name, parent, background, border, text, label, 13);
        const float x0 = start + static_cast<float>(slot) * kStep;
        SetAnchors(button->object().rectangle(), {x0, y0, x0 + kWidth, y1});
        button->setInteractable(enabled);
        // Captures by value, because the click comes after this function has returned.
        button->clicked.add([=] {
            if (!enabled) return;
            auto* sound = MobileSoundSynthesizer::Instance();
            if (playClickSfx && sound) sound->PlayUiClick();
            if (onSelectPage) onSelectPage(page);
        });
        return button;
    };

    add("PgPrev", 0, currentPage - 1, currentPage > 0, "◀", ColCardGlass, ColCyan);
    // Keeps the window inside the list: of 12 pages, page 6 shows 4 to 8, and page 11 shows 7 to
    // 11.
    const int first = std::clamp(currentPage - 2, 0, std::max(0, totalPages - visible));
    for (int i = 0; i < visible; ++i) {
        const int page = first + i;
        const std::string number = std::to_string(page + 1);
        const bool current = page == currentPage;
        const auto button =
            add("Pg_" + number, i + 1, page, true, number,
                current ? eng::Color{0.88f, 0.58f, 0.12f, 0.98f} : ColCardGlass, {1, 1, 1, 1});
        if (current) AddOutline(&button->object(), ColGold, 1.8f);
    }
    add("PgNext", visible + 1, currentPage + 1, currentPage < totalPages - 1, "▶", ColCardGlass, ColGold);
}

} // namespace lumivex
