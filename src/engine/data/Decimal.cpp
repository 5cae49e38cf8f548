#include "engine/data/Decimal.h"

#include <fmt/format.h>
#include <algorithm>

#include "engine/data/Text.h"
#include "engine/data/Types.h"

namespace {

using Digits = __int128;

constexpr int mostDigits = 28;
constexpr int workingDigits = 37;  // the sum of two such numbers still fits

constexpr Digits PowerOfTen(int exponent) { return exponent == 0 ? 1 : 10 * PowerOfTen(exponent - 1); }

Digits Abs(Digits digits) { return digits < 0 ? -digits : digits; }

int CountDigits(Digits digits) {
    int count = 0;
    for (; digits != 0; digits /= 10) ++count;
    return count;
}

Digits DropDigits(Digits digits, int count) {
    if (count > workingDigits + 1) return 0;
    const Digits unit = PowerOfTen(count);
    const Digits kept = digits / unit;
    const Digits dropped = Abs(digits % unit);
    const bool up = dropped > unit - dropped || (dropped == unit - dropped && kept % 2 != 0);
    return up ? kept + (digits < 0 ? -1 : 1) : kept;
}

}  // namespace

Decimal::Decimal(float number) : Decimal(Parse(fmt::format("{:.7g}", number))) {}
Decimal::Decimal(double number) : Decimal(Parse(fmt::format("{:.15g}", number))) {}

Decimal Decimal::Parse(std::string_view whole) {
    const auto refusal = [whole] { return DataError(fmt::format("'{:.40}' is not a number", whole)); };
    std::string_view text = Trim(whole);
    if (text.size() >= 2 && text.front() == '"' && text.back() == '"') text = text.substr(1, text.size() - 2);
    const bool negative = text.starts_with('-');
    if (negative || text.starts_with('+')) text.remove_prefix(1);

    short exponent = 0;
    if (const std::size_t mark = text.find_first_of("eE"); mark != text.npos) {
        ReadText(exponent, text.substr(mark + 1));
        text = text.substr(0, mark);
    }
    if (text.find_first_of("0123456789") == text.npos || text.size() > 100) throw refusal();

    Digits digits = 0;
    int scale = -exponent;
    bool behindPoint = false;
    for (const char letter : text) {
        if (letter == '.' && !std::exchange(behindPoint, true)) continue;
        if (letter < '0' || letter > '9') throw refusal();
        const bool hasRoom = CountDigits(digits) < workingDigits;
        if (hasRoom) digits = digits * 10 + (letter - '0');
        scale += behindPoint - !hasRoom;
    }
    if (CountDigits(digits) - scale > mostDigits) throw DataError("the number is out of range");
    return Fitted(negative ? -digits : digits, scale);
}

std::string Decimal::ToString() const {
    std::string text = fmt::format("{:0{}}", Abs(digits), scale + 1);
    if (scale > 0) text.insert(text.size() - scale, ".");
    return digits < 0 ? '-' + text : text;
}

std::int64_t Decimal::Truncate() const {
    const Digits whole = digits / PowerOfTen(scale);
    if (Abs(whole) >= INT64_MAX) throw std::overflow_error(ToString() + " is too large");
    return static_cast<std::int64_t>(whole);
}

std::int64_t Decimal::Floor() const { return Truncate() - (digits % PowerOfTen(scale) < 0); }

Decimal Decimal::Round(int places) const {
    return places >= scale ? *this : Fitted(DropDigits(digits, scale - places), places);
}

double Decimal::ToDouble() const {
    double number = 0;
    ReadText(number, ToString());
    return number;
}

Decimal Decimal::Fitted(Digits digits, int scale) {
    if (CountDigits(digits) - scale > mostDigits) throw std::overflow_error("The number has more than 28 digits");
    if (scale < 0) return {digits * PowerOfTen(-scale), 0};
    const int surplus = std::max({0, CountDigits(digits) - mostDigits, scale - mostDigits});
    return {DropDigits(digits, surplus), scale - surplus};
}

// Gives both one scale. Digits are lost only where they lie far beyond the 28 of the larger number.
void Decimal::Align(Decimal& a, Decimal& b) {
    Decimal& coarse = a.scale < b.scale ? a : b;
    Decimal& fine = a.scale < b.scale ? b : a;
    const int shift = std::min(fine.scale - coarse.scale, workingDigits - CountDigits(coarse.digits));
    coarse = {coarse.digits * PowerOfTen(shift), coarse.scale + shift};
    fine = {DropDigits(fine.digits, fine.scale - coarse.scale), coarse.scale};
}

Decimal operator+(Decimal a, Decimal b) {
    Decimal::Align(a, b);
    return Decimal::Fitted(a.digits + b.digits, a.scale);
}

Decimal operator*(Decimal a, Decimal b) {
    while (CountDigits(a.digits) + CountDigits(b.digits) > workingDigits) {
        Decimal& longer = Abs(a.digits) > Abs(b.digits) ? a : b;
        longer = {DropDigits(longer.digits, 1), longer.scale - 1};
    }
    return Decimal::Fitted(a.digits * b.digits, a.scale + b.scale);
}

Decimal operator/(Decimal a, Decimal b) {
    if (b.digits == 0) throw std::domain_error("Division by zero");
    Digits quotient = a.digits / b.digits;
    int scale = a.scale - b.scale;
    for (Digits rest = a.digits % b.digits; rest != 0 && CountDigits(quotient) < workingDigits; ++scale) {
        quotient = quotient * 10 + rest * 10 / b.digits;
        rest = rest * 10 % b.digits;
    }
    return Decimal::Fitted(quotient, scale);
}

std::weak_ordering operator<=>(Decimal a, Decimal b) {
    Decimal::Align(a, b);
    return a.digits <=> b.digits;
}
