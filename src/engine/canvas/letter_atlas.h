#pragma once

#include "engine/canvas/typeface.h"

#include <cstdint>
#include <unordered_map>
#include <vector>

/// All letters that texts show, drawn once per size and packed into one picture of coverage.
///
/// When it is full it grows, and at its largest it starts anew; both change `generation`, and texts of an
/// older one have to be built again.
namespace eng::canvas {

class LetterAtlas {
public:
    /// Where a letter stands in the picture, one empty texel around it included; row 0 is the top row.
    struct Letter {
        std::uint16_t x = 0, y = 0, width = 0, height = 0;
        std::int16_t left = 0, top = 0; ///< pixels from the pen on the baseline to the upper left corner
    };

    explicit LetterAtlas(int size = 1024, int largest = 4096) : _largest(largest) { reset(size); }

    /// The size that a letter is drawn at: beyond the largest it is stretched, which nobody sees, and one
    /// clock digit doesn't fill the picture.
    static float drawnSize(float pixelSize) { return pixelSize < 400 ? pixelSize : 400; }
    /// At a drawn size. `pen` is where the letter's origin falls, in pixels; its fraction is drawn into the
    /// letter. Nothing for a letter without a picture.
    const Letter* find(const LetterShape& shape, float pixelSize, float pen, bool bold, bool italic);

    int generation() const { return _generation; }
    int size() const { return _size; }
    std::size_t letters() const { return _letters.size(); }
    const std::vector<std::uint8_t>& coverage() const { return _coverage; }
    /// The device's largest texture; it starts anew if it is larger than that.
    void setLargest(int largest);

    /// The rows that changed since the last call, as first and one behind the last.
    struct Rows {
        int first = 0, end = 0;
    };
    Rows takeChanges();

private:
    struct Shelf {
        int y, height, used;
    };
    void reset(int size);
    bool place(int width, int height, int& x, int& y);
    void makeRoom();

    int _size = 0, _largest, _generation = 0, _top = 0;
    std::vector<std::uint8_t> _coverage;
    std::vector<Shelf> _shelves;
    std::unordered_map<std::uint64_t, Letter> _letters;
    LetterPicture _picture;
    Rows _changed;
};

/// The one that all texts share.
LetterAtlas& letterAtlas();

} // namespace eng::canvas
