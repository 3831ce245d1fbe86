/*
 * Lays out named entries as one archive file. Add checks each part of a path and keeps the bytes
 * in a sorted map; Build hands that map to a temporary Builder, which turns it into a tree of
 * directories and files. Run places everything before it writes anything, because a directory's
 * records hold the block numbers of its children. Contents follow, then the table of block links
 * at the start of each segment, and the keystream comes last.
 */
#include "tools/sample_content/formats/archive_writer.h"

#include "content/pde_format.h"

#include <fmt/format.h>

#include <cstring>
#include <memory>
#include <stdexcept>
#include <vector>

namespace pde = lumivex::pde;

namespace sample {

namespace {

// The root has block 0 to itself and is never chained to another, so its records must fit in one
// block.
constexpr std::size_t kRootRecords = pde::kBlockSize / pde::kRecordSize;

/// A directory, or a file when it has bytes.
struct Node {
    std::map<std::string, std::unique_ptr<Node>> children;
    // Borrowed from the caller's map, which must outlive the Builder. An empty entry still has a
    // non-null pointer, which tells it from a directory.
    const eng::Bytes* bytes = nullptr;
    std::uint32_t block = 0;

    std::size_t size() const { return bytes ? bytes->size() : children.size() * pde::kRecordSize; }
};

class Builder {
public:
    explicit Builder(const std::map<std::string, eng::Bytes>& entries) {
        for (const auto& [path, bytes] : entries) {
            Node* node = &_root;
            for (std::size_t from = 0; from <= path.size();) {
                const std::size_t slash = std::min(path.find('/', from), path.size());
                // A path sorts before longer paths that begin with it, so "a" is already a file
                // when "a/b" arrives. A directory can't become a file later for the same reason.
                if (node->bytes) throw std::invalid_argument(fmt::format("{} lies below a file", path));
                auto& child = node->children[path.substr(from, slash - from)];
                if (!child) child = std::make_unique<Node>();
                node = child.get();
                from = slash + 1;
            }
            node->bytes = &bytes;
        }
        if (_root.children.size() > kRootRecords)
            throw std::invalid_argument("the root takes 32 names at most");
    }

    eng::Bytes Run() {
        _next = 1;
        Place(_root);
        const std::uint32_t segments = (_next + pde::kBlocksPerSegment - 1) / pde::kBlocksPerSegment;
        _file.resize(static_cast<std::size_t>(pde::OffsetOfBlock(_next - 1)) + pde::kBlockSize);
        Put(_root);
        for (std::uint32_t segment = 0; segment < segments; ++segment) {
            for (std::uint32_t i = 0; i < pde::kBlocksPerSegment; ++i) {
                const std::uint32_t block = segment * pde::kBlocksPerSegment + i;
                if (block < _chain.size())
                    Number(std::size_t{segment} * pde::kSegmentSize + std::size_t{i} * 4, _chain[block]);
            }
        }
        // Covers the link tables as well as the blocks, so nothing may be written to the file
        // after it.
        pde::ApplyKeystream(_file, 0);
        return std::move(_file);
    }

private:
    /// Allocates consecutive blocks to everything under a directory.
    void Place(Node& directory) {
        for (auto& [name, child] : directory.children) {
            const auto blocks =
                static_cast<std::uint32_t>((child->size() + pde::kBlockSize - 1) / pde::kBlockSize);
            // An entry without bytes takes no block and is recorded with block 0.
            child->block = blocks ? _next : 0;
            _chain.resize(_next + blocks);
            // Links each block to the next one; the last keeps the 0 that ends a chain. Three
            // blocks from 5 give 6, 7 and 0 in _chain[5] to _chain[7].
            for (std::uint32_t i = 0; i + 1 < blocks; ++i) _chain[_next + i] = _next + i + 1;
            _next += blocks;
            if (!child->bytes) Place(*child);
        }
    }

    void Put(const Node& node) {
        if (node.bytes) {
            PutBlocks(node.block, *node.bytes);
            return;
        }
        eng::ByteWriter records;
        for (const auto& [name, child] : node.children) {
            records.add(child->bytes ? pde::kKindFile : pde::kKindDirectory).add(name);
            // Add limits names to kNameSize, so the subtraction can't wrap. A name of exactly that
            // length gets no padding.
            records.zeros(pde::kNameSize - name.size());
            records.add(child->block).add(static_cast<std::uint32_t>(child->size()));
            Put(*child);
        }
        PutBlocks(node.block, records.bytes());
    }

    // Counts upwards instead of following _chain, so it depends on Place handing out consecutive
    // blocks.
    void PutBlocks(std::uint32_t block, eng::ByteView bytes) {
        for (; !bytes.empty(); ++block) {
            const std::size_t count = std::min<std::size_t>(bytes.size(), pde::kBlockSize);
            std::memcpy(_file.data() + pde::OffsetOfBlock(block), bytes.data(), count);
            bytes = bytes.subspan(count);
        }
    }

    void Number(std::size_t offset, std::uint32_t value) { std::memcpy(_file.data() + offset, &value, 4); }

    Node _root;
    std::uint32_t _next = 1;
    std::vector<std::uint32_t> _chain{0};
    eng::Bytes _file;
};

} // namespace

void ArchiveWriter::Add(std::string_view path, eng::Bytes bytes) {
    for (std::size_t from = 0; from <= path.size();) {
        const std::size_t slash = std::min(path.find('/', from), path.size());
        // Also rejects an empty path and a leading, doubled or trailing slash: the loop runs once
        // more when `from` equals the length.
        if (slash == from || slash - from > pde::kNameSize) {
            throw std::invalid_argument(fmt::format("\"{}\" has a name that is empty or too long", path));
        }
        from = slash + 1;
    }
    _entries[std::string(path)] = std::move(bytes);
}

eng::Bytes ArchiveWriter::Build() const { return Builder(_entries).Run(); }

} // namespace sample
