#pragma once

#include <compare>
#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>

// An exact number for prices and rates, of up to 28 digits. It keeps its scale: 1.50 equals 1.5, and is still written
// as "1.50". What has more digits is rounded half to even; what is too large throws std::overflow_error.
class Decimal {
public:
    constexpr Decimal() = default;
    template <std::integral Whole>
    constexpr Decimal(Whole whole) : digits(whole) {}
    // Keeps the 7 digits that a float can be trusted for, or 15 of a double: 0.1f becomes 0.1.
    explicit Decimal(float number);
    explicit Decimal(double number);

    static Decimal Parse(std::string_view text);  // throws DataError
    std::string ToString() const;

    std::int64_t Truncate() const;  // towards zero
    std::int64_t Floor() const;
    std::int64_t Ceiling() const { return -(-*this).Floor(); }
    Decimal Round(int places = 0) const;
    double ToDouble() const;
    float ToFloat() const { return static_cast<float>(ToDouble()); }

    Decimal operator-() const { return {-digits, scale}; }
    friend Decimal operator+(Decimal a, Decimal b);
    friend Decimal operator-(Decimal a, Decimal b) { return a + -b; }
    friend Decimal operator*(Decimal a, Decimal b);
    friend Decimal operator/(Decimal a, Decimal b);  // throws std::domain_error for zero
    Decimal& operator+=(Decimal other) { return *this = *this + other; }
    Decimal& operator-=(Decimal other) { return *this = *this - other; }
    Decimal& operator*=(Decimal other) { return *this = *this * other; }

    friend std::weak_ordering operator<=>(Decimal a, Decimal b);
    friend bool operator==(Decimal a, Decimal b) { return a <=> b == 0; }

    // In JSON it is a number.
    std::string ToJson() const { return ToString(); }
    void FromText(std::string_view text) { *this = Parse(text); }

private:
    using Digits = __int128;
    constexpr Decimal(Digits digits, int scale) : digits(digits), scale(scale) {}

    static Decimal Fitted(Digits digits, int scale);
    static void Align(Decimal& a, Decimal& b);

    Digits digits = 0;
    int scale = 0;  // how many of them stand behind the point
};
