#pragma once

#include <concepts>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>

// One argument of a printf-like text, with its type: a specifier that does not fit prints the argument plainly.
class FormatArgument {
public:
    using Value = std::variant<long long, unsigned long long, double, std::string_view, const void*>;

    template <class T>
    FormatArgument(const T& value)
        : m_value(ToValue(value))
        , m_size(sizeof(T))
    {
    }

    const Value& Get() const { return m_value; }
    // Bytes of the original type: %x of a negative int shows 32 bits.
    std::size_t Size() const { return m_size; }

private:
    template <class T> static Value ToValue(const T& value)
    {
        if constexpr (std::is_enum_v<T>)
            return ToValue(static_cast<std::underlying_type_t<T>>(value));
        else if constexpr (std::is_floating_point_v<T>)
            return static_cast<double>(value);
        else if constexpr (std::is_integral_v<T> && std::is_signed_v<T>)
            return static_cast<long long>(value);
        else if constexpr (std::is_integral_v<T>)
            return static_cast<unsigned long long>(value);
        else if constexpr (std::is_convertible_v<T, const char*>) {
            const char* text = value;
            return std::string_view(text ? text : "");
        } else if constexpr (std::is_convertible_v<T, std::string_view>)
            return std::string_view(value);
        else
            return static_cast<const void*>(value);
    }

    Value m_value;
    std::size_t m_size;
};

// printf's texts (%d %u %x %c %s %f %g %e %p %%, flags, width, precision and *, l, ll, I64, h, z), safe for any
// arguments.
std::string FormatText(std::string_view format, std::span<const FormatArgument> arguments);

template <class... Arguments> std::string FormatText(std::string_view format, const Arguments&... arguments)
{
    if constexpr (sizeof...(arguments) == 0)
        return FormatText(format, std::span<const FormatArgument> {});
    else {
        const FormatArgument list[] = { FormatArgument(arguments)... };
        return FormatText(format, std::span<const FormatArgument>(list));
    }
}
