/*
 * Parses JSON text into a Boost.JSON value tree and gives access to it through Node handles. The
 * Document constructor feeds the whole text to a parser whose events build values on a stack, then
 * keeps the finished root; a failure throws JsonError instead. Nodes point into that tree, so they
 * must not outlive their Document. A JSON null reads the same as something absent: both give an
 * empty Node, on which further lookups are empty and reads return false.
 */
#include "engine/record.h"
#include "engine/text.h"

#include <boost/json/basic_parser_impl.hpp>
#include <boost/json/monotonic_resource.hpp>
#include <boost/json/src.hpp>

namespace eng::json {
namespace {

namespace bj = boost::json;

/// Builds the tree. The library's own builder rounds long numbers a little differently from other parsers, so
/// numbers with a fraction are reparsed from their text.
struct Builder {
    // The parser takes these limits from its handler; the largest size_t leaves lengths unlimited.
    static constexpr std::size_t max_object_size = std::size_t(-1);
    static constexpr std::size_t max_array_size = std::size_t(-1);
    static constexpr std::size_t max_key_size = std::size_t(-1);
    static constexpr std::size_t max_string_size = std::size_t(-1);

    using Text = bj::string_view;
    using Error = boost::system::error_code;

    bj::value_stack stack;

    bool on_document_begin(Error&) { return true; }
    bool on_document_end(Error&) { return true; }
    bool on_object_begin(Error&) { return true; }
    // Replaces the last `count` key and value pairs on the stack with one object. For
    // {"a":1,"b":2} the stack holds a, 1, b, 2 and count is 2. If a key is repeated, its last
    // value wins.
    bool on_object_end(std::size_t count, Error&) { return stack.push_object(count), true; }
    bool on_array_begin(Error&) { return true; }
    bool on_array_end(std::size_t count, Error&) { return stack.push_array(count), true; }
    // The fragment waits on the stack until push_key or push_string joins it with the final part.
    bool on_key_part(Text text, std::size_t, Error&) { return stack.push_chars(text), true; }
    bool on_key(Text text, std::size_t, Error&) { return stack.push_key(text), true; }
    bool on_string_part(Text text, std::size_t, Error&) { return stack.push_chars(text), true; }
    bool on_string(Text text, std::size_t, Error&) { return stack.push_string(text), true; }
    bool on_number_part(Text, Error&) { return true; }
    bool on_int64(std::int64_t value, Text, Error&) { return stack.push_int64(value), true; }
    bool on_uint64(std::uint64_t value, Text, Error&) { return stack.push_uint64(value), true; }
    // Also receives numbers with an exponent and integers too large for 64 bits. The parser's own
    // value is used when parseDouble gives none.
    bool on_double(double value, Text text, Error&) {
        return stack.push_double(parseDouble({text.data(), text.size()}).value_or(value)), true;
    }
    bool on_bool(bool value, Error&) { return stack.push_bool(value), true; }
    bool on_null(Error&) { return stack.push_null(), true; }
    bool on_comment_part(Text, Error&) { return true; }
    bool on_comment(Text, Error&) { return true; }
};

bj::parse_options options() {
    bj::parse_options options;
    options.max_depth = 64;
    return options;
}

const bj::value* of(const void* value) { return static_cast<const bj::value*>(value); }

} // namespace

struct Document::Tree {
    bj::monotonic_resource memory;
    bj::value root;
};

Document::Document(std::string_view text) : _tree(std::make_unique<Tree>()) {
    // Skips a UTF-8 byte order mark, so the byte position in an error counts from after it.
    if (text.starts_with("\xef\xbb\xbf")) text.remove_prefix(3);
    bj::basic_parser<Builder> parser(options());
    // Must precede the first push, as it sets the memory that values are built in.
    parser.handler().stack.reset(&_tree->memory);
    boost::system::error_code error;
    // `false` says that no more text follows, which turns a document cut short into an error.
    const std::size_t read = parser.write_some(false, text.data(), text.size(), error);
    // The parser stops after one document and the white space behind it: for "{} x" it reads 3 of
    // 4 bytes, and the rest is refused.
    if (!error && read < text.size()) error = bj::error::extra_data;
    if (error) throw JsonError(format("JSON can't be read at byte {0}: {1}", read, error.message()));
    _tree->root = parser.handler().stack.release();
}

Document::~Document() = default;

Node Document::root() const { return _tree->root.is_null() ? Node() : Node(&_tree->root); }

Node Node::member(std::string_view name) const {
    const bj::object* object = _value ? of(_value)->if_object() : nullptr;
    const bj::value* found = object ? object->if_contains({name.data(), name.size()}) : nullptr;
    return found && !found->is_null() ? Node(found) : Node();
}

bool Node::isList() const { return _value && of(_value)->is_array(); }
bool Node::isObject() const { return _value && of(_value)->is_object(); }
std::size_t Node::size() const { return isList() ? of(_value)->get_array().size() : 0; }

Node Node::item(std::size_t index) const {
    // Covers empty nodes and values that aren't lists too, as their size is 0. Null elements do
    // count in the size.
    if (index >= size()) return {};
    const bj::value& found = of(_value)->get_array()[index];
    return found.is_null() ? Node() : Node(&found);
}

bool Node::read(bool& value) const {
    if (!_value || !of(_value)->is_bool()) return false;
    value = of(_value)->get_bool();
    return true;
}

// Doubles are cut toward zero, so 2.9 gives 2; the bound stays just below 2^63, beyond which the
// cast is undefined. Unsigned values are refused because the parser makes them only for numbers
// above the signed range.
bool Node::read(std::int64_t& value) const {
    if (!_value) return false;
    const bj::value& from = *of(_value);
    if (from.is_int64()) {
        value = from.get_int64();
    } else if (from.is_double() && std::abs(from.get_double()) < 9.2e18) {
        value = static_cast<std::int64_t>(from.get_double());
    } else {
        return false;
    }
    return true;
}

// Numbers up to 2^63 - 1 are parsed as signed, hence the second case. A double of -0.5 passes and
// becomes 0, while -1 is refused.
bool Node::read(std::uint64_t& value) const {
    if (!_value) return false;
    const bj::value& from = *of(_value);
    if (from.is_uint64()) {
        value = from.get_uint64();
    } else if (from.is_int64() && from.get_int64() >= 0) {
        value = static_cast<std::uint64_t>(from.get_int64());
    } else if (from.is_double() && from.get_double() > -1 && from.get_double() < 1.8e19) {
        value = static_cast<std::uint64_t>(from.get_double());
    } else {
        return false;
    }
    return true;
}

bool Node::read(double& value) const {
    if (!_value) return false;
    const bj::value& from = *of(_value);
    if (from.is_int64())
        value = static_cast<double>(from.get_int64());
    else if (from.is_uint64())
        value = static_cast<double>(from.get_uint64());
    else if (from.is_double() && std::isfinite(from.get_double()))
        value = from.get_double();
    else
        return false;
    return true;
}

bool Node::read(std::string& value) const {
    if (!_value || !of(_value)->is_string()) return false;
    const bj::string& from = of(_value)->get_string();
    value.assign(from.data(), from.size());
    return true;
}

// Gives the index of the first name that matches, or nothing if the node isn't a string or no name
// fits.
std::optional<std::size_t> readName(Node node, std::span<const std::string_view> names) {
    std::string text;
    if (!node.read(text)) return std::nullopt;
    const auto found = std::ranges::find_if(names, [&](auto name) { return equalCaseless(name, text); });
    if (found == names.end()) return std::nullopt;
    return found - names.begin();
}

} // namespace eng::json
