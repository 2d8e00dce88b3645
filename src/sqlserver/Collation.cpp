// The weight of a character is its code point and a constant, except where the Persian alphabet disagrees: its letters
// share out their own code points among themselves in alphabetical order, so that all others stay where they are.
#include "sqlserver/Collation.h"

#include <QChar>

#include <algorithm>
#include <array>
#include <cstring>
#include <utility>

namespace sqlserver {
namespace {

constexpr char32_t alphabet[] = U"آاأإءبپتثجچحخدذرزژسشصضطظعغفقکگلمنوؤهۀةیئ";

constexpr std::pair<char32_t, char32_t> sameLetters[] = {
    {0x064A, 0x06CC},  // Arabic Yeh
    {0x0649, 0x06CC},  // Yeh without dots looks like Yeh at the end of a word
    {0x0643, 0x06A9},  // Arabic Kaf
};

// Half-space, joiner, writing direction, byte order mark: nobody sees them.
constexpr char32_t invisible[] = {0x200B, 0x200C, 0x200D, 0x200E, 0x200F, 0x202A, 0x202B, 0x202C, 0xFEFF};

// Control characters lie between the blank and all others, which move up to make room.
constexpr char32_t shift = blankWeight;

class Weights {
public:
    Weights() {
        for (char32_t c = 0; c < m_weights.size(); ++c) m_weights[c] = QChar::toCaseFolded(c);

        constexpr size_t count = std::size(alphabet) - 1;
        std::array<char32_t, count> places;
        std::copy_n(alphabet, count, places.begin());
        std::sort(places.begin(), places.end());
        for (size_t i = 0; i < count; ++i) m_weights[alphabet[i]] = places[i];

        for (const auto& [letter, twin] : sameLetters) m_weights[letter] = m_weights[twin];
        for (char32_t digit = 0; digit < 10; ++digit)
            m_weights[0x0660 + digit] = m_weights[0x06F0 + digit] = '0' + digit;

        for (char32_t& weight : m_weights) weight += shift;
        m_weights[' '] = blankWeight;
        m_weights[0] = 0;
        for (char32_t c : invisible) m_weights[c] = 0;
    }

    char32_t operator[](char32_t c) const { return c < m_weights.size() ? m_weights[c] : c + shift; }

private:
    std::array<char32_t, 0x10000> m_weights;
};

const Weights weights;

size_t equalBytes(std::string_view left, std::string_view right) {
    const size_t common = std::min(left.size(), right.size());
    size_t i = 0;
    for (; i + 8 <= common; i += 8) {
        quint64 a, b;
        std::memcpy(&a, left.data() + i, 8);
        std::memcpy(&b, right.data() + i, 8);
        if (a != b) break;
    }
    while (i < common && left[i] == right[i]) ++i;
    return i;
}

char32_t takeWeight(std::string_view& text) {
    while (!text.empty()) {
        const unsigned char byte = text.front();
        if (byte < 0x80) {
            text.remove_prefix(1);
            if (const char32_t weight = weights[byte]) return weight;
            continue;
        }
        if (const char32_t weight = weights[takeCharacter(text)]) return weight;
    }
    return 0;
}

bool onlyBlanks(std::string_view text) {
    while (const char32_t weight = takeWeight(text))
        if (weight != blankWeight) return false;
    return true;
}

}  // namespace

char32_t collationWeight(char32_t character) {
    return weights[character];
}

char32_t takeCharacter(std::string_view& text) {
    const auto byte = [&](size_t i) { return char32_t(static_cast<unsigned char>(text[i])); };
    const char32_t first = byte(0);
    const size_t length = first < 0xC0 ? 1 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
    if (length == 1 || length > text.size()) {  // ASCII, or bytes that are no UTF-8: taken one by one
        text.remove_prefix(1);
        return first;
    }
    char32_t character = (first & (0x7F >> length)) << 6 | (byte(1) & 0x3F);
    for (size_t i = 2; i < length; ++i) character = character << 6 | (byte(i) & 0x3F);
    text.remove_prefix(length);
    return character;
}

void readWeights(std::string_view text, std::u32string& result) {
    result.clear();
    while (const char32_t weight = takeWeight(text)) result.push_back(weight);
    while (!result.empty() && result.back() == blankWeight) result.pop_back();
}

int compareTexts(std::string_view left, std::string_view right) {
    size_t same = equalBytes(left, right);
    if (same == left.size() && same == right.size()) return 0;
    const std::string_view& longer = left.size() > same ? left : right;
    while (same > 0 && (static_cast<unsigned char>(longer[same]) & 0xC0) == 0x80) --same;  // back to a whole character
    left.remove_prefix(same);
    right.remove_prefix(same);
    for (;;) {
        const std::string_view leftRest = left;
        const std::string_view rightRest = right;
        const char32_t a = takeWeight(left);
        const char32_t b = takeWeight(right);
        if (a == b) {
            if (a == 0) return 0;
            continue;
        }
        if (a == 0) return onlyBlanks(rightRest) ? 0 : -1;
        if (b == 0) return onlyBlanks(leftRest) ? 0 : 1;
        return a < b ? -1 : 1;
    }
}

QString withPersianLetters(QStringView text) {
    QString result = text.toString();
    std::ranges::transform(result, result.begin(), persianLetter);
    return result;
}

}  // namespace sqlserver
