#pragma once

#include "engine/space.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

/// Records to JSON and back. A record lists its fields once, beside its definition:
///
///     struct Mail { std::string Title; int Gold = 0; };
///     ENG_RECORD(Mail, Title, Gold)
///
/// Writing emits exactly these names in this order. Reading skips unknown keys; a missing key, null or an
/// out-of-range number keeps the field's default. Fields may be numbers, booleans, strings, enums, vectors,
/// quaternions, colours, lists, optionals, records and shared pointers to them. An absent one of the last
/// three is written as its default ("", [], a default record), and stays absent when its key is missing.
///
/// An enum is written as its number, or by name if a function beside it lists the names of its values from 0
/// on. These are read ignoring case:
///
///     constexpr std::array<std::string_view, 2> enumNames(Side) { return {"left", "right"}; }
namespace eng {

struct JsonError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

namespace json {
// The writer: each call appends one value.
void write(std::string& out, bool value);
void write(std::string& out, std::int64_t value);
void write(std::string& out, std::uint64_t value);
void write(std::string& out, float value);
void write(std::string& out, double value);
void write(std::string& out, std::string_view value);

/// A node of a parsed document; a JSON null reads as missing.
class Node {
public:
    Node() = default;
    explicit Node(const void* value) : _value(value) {}
    explicit operator bool() const { return _value != nullptr; }
    Node member(std::string_view name) const;
    std::size_t size() const; ///< of a list
    bool isList() const;
    bool isObject() const;
    Node item(std::size_t index) const;
    bool read(bool& value) const;
    bool read(std::int64_t& value) const;
    bool read(std::uint64_t& value) const;
    bool read(double& value) const;
    bool read(std::string& value) const;

private:
    const void* _value = nullptr;
};

/// Keeps the parsed document while it is read. Throws JsonError for malformed text or nesting deeper than 64.
class Document {
public:
    explicit Document(std::string_view text);
    ~Document();
    Document(const Document&) = delete;
    Document& operator=(const Document&) = delete;
    Node root() const;

private:
    struct Tree;
    std::unique_ptr<Tree> _tree;
};

template <class T>
concept Described = requires(T& record) {
    engFields(record, [](const char*, auto&) {});
};

template <class T>
concept NamedEnum = requires(T value) {
    enumNames(value);
};

template <class T> struct IsList : std::false_type {};
template <class T, class A> struct IsList<std::vector<T, A>> : std::true_type {};
template <class T> struct IsOptional : std::false_type {};
template <class T> struct IsOptional<std::optional<T>> : std::true_type {};
template <class T> struct IsShared : std::false_type {};
template <class T> struct IsShared<std::shared_ptr<T>> : std::true_type {};

template <class T> void writeValue(std::string& out, const T& value);
template <class T> void readValue(Node node, T& value);
/// None when the text is no name of the list.
std::optional<std::size_t> readName(Node node, std::span<const std::string_view> names);

template <class T> void writeRecord(std::string& out, const T& record) {
    out += '{';
    bool first = true;
    engFields(const_cast<T&>(record), [&](const char* name, const auto& field) {
        if (!first) out += ',';
        first = false;
        write(out, std::string_view(name));
        out += ':';
        writeValue(out, field);
    });
    out += '}';
}

template <class T> void writeValue(std::string& out, const T& value) {
    if constexpr (std::is_same_v<T, bool> || std::is_floating_point_v<T>)
        write(out, value);
    else if constexpr (NamedEnum<T>)
        write(out, enumNames(value).at(static_cast<std::size_t>(value)));
    else if constexpr (std::is_enum_v<T> || (std::is_integral_v<T> && std::is_signed_v<T>))
        write(out, static_cast<std::int64_t>(value));
    else if constexpr (std::is_integral_v<T>)
        write(out, static_cast<std::uint64_t>(value));
    else if constexpr (std::is_convertible_v<T, std::string_view>)
        write(out, std::string_view(value));
    else if constexpr (IsOptional<T>::value || IsShared<T>::value) {
        using Inner = std::remove_cvref_t<decltype(*value)>;
        if (value)
            writeValue(out, *value);
        else
            writeValue(out, Inner{});
    } else if constexpr (IsList<T>::value) {
        out += '[';
        for (std::size_t i = 0; i < value.size(); ++i) {
            if (i) out += ',';
            writeValue(out, static_cast<const T::value_type&>(value[i]));
        }
        out += ']';
    } else {
        static_assert(Described<T>, "list the fields of this record with ENG_RECORD");
        writeRecord(out, value);
    }
}

template <class T> void readValue(Node node, T& value) {
    if (!node) return;
    if constexpr (std::is_same_v<T, bool> || std::is_same_v<T, std::string>)
        node.read(value);
    else if constexpr (NamedEnum<T>) {
        if (const auto index = readName(node, enumNames(value))) value = static_cast<T>(*index);
    } else if constexpr (std::is_enum_v<T>) {
        std::underlying_type_t<T> number = static_cast<std::underlying_type_t<T>>(value);
        readValue(node, number);
        value = static_cast<T>(number);
    } else if constexpr (std::is_integral_v<T>) {
        std::conditional_t<std::is_signed_v<T>, std::int64_t, std::uint64_t> wide = 0;
        if (node.read(wide) && std::in_range<T>(wide)) value = static_cast<T>(wide);
    } else if constexpr (std::is_floating_point_v<T>) {
        double wide = 0;
        if (node.read(wide) && (sizeof(T) == 8 || std::abs(wide) <= 3.4028234663852886e38))
            value = static_cast<T>(wide);
    } else if constexpr (IsOptional<T>::value) {
        if (IsList<typename T::value_type>::value && !node.isList()) return;
        if (Described<typename T::value_type> && !node.isObject()) return;
        typename T::value_type inner{};
        readValue(node, inner);
        value = std::move(inner);
    } else if constexpr (IsShared<T>::value) {
        auto inner = std::make_shared<typename T::element_type>();
        readValue(node, *inner);
        value = std::move(inner);
    } else if constexpr (IsList<T>::value) {
        if (!node.isList()) return;
        value.clear();
        value.reserve(node.size());
        for (std::size_t i = 0; i < node.size(); ++i) {
            typename T::value_type inner{};
            readValue(node.item(i), inner);
            value.push_back(std::move(inner));
        }
    } else {
        static_assert(Described<T>, "list the fields of this record with ENG_RECORD");
        if (!node.isObject()) return;
        engFields(value, [&](const char* name, auto& field) { readValue(node.member(name), field); });
    }
}
} // namespace json

template <class T> std::string toJson(const T& value) {
    std::string out;
    json::writeValue(out, value);
    return out;
}

/// Empty for a blank string; throws JsonError for malformed JSON.
template <class T> std::optional<T> fromJson(std::string_view text) {
    if (text.find_first_not_of(" \t\r\n") == std::string_view::npos) return std::nullopt;
    const json::Document document(text);
    if (!document.root()) return std::nullopt;
    T value{};
    json::readValue(document.root(), value);
    return value;
}

// clang-format off
#define ENG_PARENS ()
#define ENG_EXPAND(...) ENG_EXPAND3(ENG_EXPAND3(ENG_EXPAND3(ENG_EXPAND3(__VA_ARGS__))))
#define ENG_EXPAND3(...) ENG_EXPAND2(ENG_EXPAND2(ENG_EXPAND2(ENG_EXPAND2(__VA_ARGS__))))
#define ENG_EXPAND2(...) ENG_EXPAND1(ENG_EXPAND1(ENG_EXPAND1(ENG_EXPAND1(__VA_ARGS__))))
#define ENG_EXPAND1(...) __VA_ARGS__
#define ENG_EACH_FIELD(name, ...) visit(#name, record.name); __VA_OPT__(ENG_EACH_FIELD_AGAIN ENG_PARENS (__VA_ARGS__))
#define ENG_EACH_FIELD_AGAIN() ENG_EACH_FIELD
// clang-format on

/// At namespace scope of the record, after its definition.
#define ENG_RECORD(Type, ...)                                                                                \
    template <class Visit> void engFields(Type& record, Visit&& visit) {                                     \
        ENG_EXPAND(ENG_EACH_FIELD(__VA_ARGS__))                                                              \
    }

} // namespace eng

namespace glm {
template <class Visit> void engFields(vec2& v, Visit&& visit) {
    visit("x", v.x);
    visit("y", v.y);
}
template <class Visit> void engFields(vec3& v, Visit&& visit) {
    visit("x", v.x);
    visit("y", v.y);
    visit("z", v.z);
}
template <class Visit> void engFields(vec4& v, Visit&& visit) {
    visit("x", v.x);
    visit("y", v.y);
    visit("z", v.z);
    visit("w", v.w);
}
template <class Visit> void engFields(quat& q, Visit&& visit) {
    visit("x", q.x);
    visit("y", q.y);
    visit("z", q.z);
    visit("w", q.w);
}
} // namespace glm
namespace eng {
ENG_RECORD(Color, r, g, b, a)
}
