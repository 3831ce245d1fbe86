/*
 * Serializes named byte blocks into two bundle forms, in memory and without padding. Both put a
 * count before each list and a length before each name and content, so a reader can walk them only
 * from the front. The container form has three lists in fixed order: texts, known entries without
 * bytes, then entries.
 */
#include "tools/sample_content/formats/bundle_file.h"

namespace sample {

namespace {

// The length takes 16 bits, so a name must stay below 65,536 bytes; contents have 32 bits.
void AddName(eng::ByteWriter& out, std::string_view name) {
    out.add(static_cast<std::uint16_t>(name.size())).add(name);
}

void AddAll(eng::ByteWriter& out, const NamedBytes& all) {
    for (const auto& [name, bytes] : all) {
        AddName(out, name);
        out.add(static_cast<std::uint32_t>(bytes.size())).add(eng::ByteView(bytes));
    }
}

} // namespace

eng::Bytes PlainBundle(const NamedBytes& entries) {
    eng::ByteWriter out;
    out.add(static_cast<std::uint32_t>(entries.size()));
    AddAll(out, entries);
    return out.take();
}

eng::Bytes ContainerBundle(const NamedBytes& texts, const NamedBytes& entries,
                           const std::vector<std::pair<std::string, std::uint32_t>>& known) {
    eng::ByteWriter out;
    out.add("LXPK").add(std::int32_t{1});
    out.add(static_cast<std::int32_t>(texts.size()));
    AddAll(out, texts);
    out.add(static_cast<std::int32_t>(known.size()));
    for (const auto& [path, size] : known) {
        AddName(out, path);
        out.add(size).add(std::uint8_t{0});
    }
    out.add(static_cast<std::int32_t>(entries.size()));
    AddAll(out, entries);
    return out.take();
}

} // namespace sample
