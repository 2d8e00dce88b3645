// Functions on texts. They count characters, from 1, and find texts the way a comparison would.
#include "sqlserver/Collation.h"
#include "sqlserver/engine/Like.h"
#include "sqlserver/functions/Call.h"

namespace sqlserver {
namespace {

bool startsCharacter(char byte) {
    // In UTF-8 the bytes after the first of a character have the form 10xxxxxx. Of the two bytes
    // of 'é', C3 and A9, only C3 counts.
    return (static_cast<unsigned char>(byte) & 0xC0) != 0x80;
}

qint64 characterCount(std::string_view text) {
    return std::count_if(text.begin(), text.end(), startsCharacter);
}

// How many bytes the first characters take.
size_t bytesOf(std::string_view text, qint64 characters) {
    if (characters <= 0) return 0;
    size_t i = 0;
    // Stops at the byte where the character after the wanted ones begins. For 'éa' and 1 that is
    // byte 2, so a character is never cut in two. A count beyond the end gives the size of the
    // whole text.
    for (; i < text.size(); ++i)
        if (startsCharacter(text[i]) && characters-- == 0) break;
    return i;
}

std::string_view withoutTrailingBlanks(std::string_view text) {
    // For a text of blanks only, npos + 1 wraps to 0 and leaves an empty text.
    return text.substr(0, text.find_last_not_of(' ') + 1);
}

struct Place {
    size_t at = 0;
    size_t length = 0;
};

// Where `wanted` begins in `text`, compared by weights.
std::optional<Place> findText(std::string_view text, std::string_view wanted, size_t from = 0) {
    // Gives the bytes of `rest` that match the whole `part`, or nothing. Both are views of its
    // own, which takeCharacter shortens from the front.
    const auto beginLength = [](std::string_view rest, std::string_view part) -> std::optional<size_t> {
        const size_t size = rest.size();
        while (!part.empty()) {
            const char32_t weight = collationWeight(takeCharacter(part));
            // Characters without weight are skipped on both sides. So a match may be longer or
            // shorter in bytes than the wanted text, and a wanted text of only such characters
            // matches with length 0.
            if (weight == 0) continue;
            char32_t other = 0;
            while (other == 0 && !rest.empty()) other = collationWeight(takeCharacter(rest));
            // When `rest` runs out, `other` is still 0 and so differs from the weight, which ends
            // the search at this place.
            if (other != weight) return {};
        }
        return size - rest.size();
    };
    for (size_t at = from; at < text.size(); ++at) {
        // A match may only begin at a whole character, never inside the bytes of one.
        if (!startsCharacter(text[at])) continue;
        if (const auto length = beginLength(text.substr(at), wanted)) return Place{at, *length};
    }
    return {};
}

void len(Call& call) {
    // Blanks at the end don't count, those in front do: len(' ab  ') is 3.
    call.returnInteger(characterCount(withoutTrailingBlanks(call.text(0))));
}
void datalength(Call& call) {
    // Two bytes for each character, as nvarchar stores them, whatever the text takes in UTF-8.
    // Here blanks at the end count.
    call.returnInteger(2 * characterCount(call.text(0)));
}

void left(Call& call) {
    const std::string_view text = call.text(0);
    call.returnText(text.substr(0, bytesOf(text, call.integer(1))));
}

void right(Call& call) {
    const std::string_view text = call.text(0);
    // Skips the characters in front: right('abcde', 2) leaves out 5 - 2 = 3. A count above the
    // length makes the difference negative, for which bytesOf gives 0 and the whole text remains.
    // A negative count is taken as 0 and gives an empty text.
    call.returnText(text.substr(bytesOf(text, characterCount(text) - std::max<qint64>(call.integer(1), 0))));
}

// Characters before the first count too: substring('abc', 0, 2) is 'a'.
void substring(Call& call) {
    const std::string_view text = call.text(0);
    const qint64 from = call.integer(1) - 1;
    const qint64 length = call.integer(2);
    // Without this the end could lie before the beginning, and the unsigned difference below would
    // wrap round to a huge length.
    if (length < 0) throw Error(ErrorKind::Conversion, QStringLiteral("Invalid length passed to SUBSTRING"));
    // A start before the text gives byte 0, but the end is still reckoned from the true start. For
    // substring('abc', 0, 2), `from` is -1 and the end is -1 + 2 = 1, which leaves 'a'.
    const size_t begin = bytesOf(text, from);
    call.returnText(text.substr(begin, bytesOf(text, from + length) - begin));
}

void ltrim(Call& call) {
    const std::string_view text = call.text(0);
    // Without a character other than a blank the search gives npos, for which substr would throw.
    // The size of the text gives an empty result instead.
    call.returnText(text.substr(std::min(text.find_first_not_of(' '), text.size())));
}
void rtrim(Call& call) {
    call.returnText(withoutTrailingBlanks(call.text(0)));
}
void trim(Call& call) {
    const std::string_view text = withoutTrailingBlanks(call.text(0));
    call.returnText(text.substr(std::min(text.find_first_not_of(' '), text.size())));
}

QString unicode(std::string_view text) {
    return QString::fromUtf8(text.data(), qsizetype(text.size()));
}

void lower(Call& call) {
    call.returnText(unicode(call.text(0)).toLower());
}
void upper(Call& call) {
    call.returnText(unicode(call.text(0)).toUpper());
}

void reverse(Call& call) {
    std::string_view text = call.text(0);
    std::string result(text.size(), ' ');
    size_t end = text.size();
    // Fills the result from its end, one whole character at a time, so that the bytes within a
    // character keep their order: 'éa' puts 'é' at byte 1 and then 'a' at byte 0.
    while (!text.empty()) {
        const size_t length = bytesOf(text, 1);
        end -= length;
        text.copy(result.data() + end, length);
        text.remove_prefix(length);
    }
    call.returnText(std::string_view(result));
}

void replace(Call& call) {
    const std::string_view text = call.text(0);
    const std::string_view wanted = call.text(1);
    const std::string_view other = call.text(2);
    std::string result;
    size_t done = 0;
    // An empty wanted text skips the loop and leaves the text as it is.
    while (!wanted.empty()) {
        const auto place = findText(text, wanted, done);
        // A match of length 0, from characters without weight, would not move `done` forward and
        // the loop would never end.
        if (!place || place->length == 0) break;
        result.append(text, done, place->at - done).append(other);
        // The search goes on behind the match in the old text, so what was put in isn't searched
        // again: replace('aa', 'a', 'aa') ends with four letters.
        done = place->at + place->length;
    }
    call.returnText(std::string_view(result.append(text.substr(done))));
}

void charindex(Call& call) {
    const std::string_view text = call.text(1);
    // The start counts characters from 1; 0 or less searches from the beginning.
    const size_t from = call.count() > 2 ? bytesOf(text, call.integer(2) - 1) : 0;
    const std::string_view wanted = call.text(0);
    const auto place = wanted.empty() ? std::nullopt : findText(text, wanted, from);
    // The place found is in bytes and must be turned back into characters: 'a' in 'éa' is at byte
    // 2, with one character before it, so the result is 2.
    call.returnInteger(place ? characterCount(text.substr(0, place->at)) + 1 : 0);
}

void replicate(Call& call) {
    // The limit counts UTF-8 bytes, not characters.
    constexpr qint64 limit = 100'000'000;
    const std::string_view text = call.text(0);
    const qint64 times = call.integer(1);
    if (times < 0) return call.returnNull();
    if (times * qint64(text.size()) > limit) throw Error(ErrorKind::Conversion, QStringLiteral("The text is too long"));
    std::string result;
    result.reserve(text.size() * size_t(times));
    for (qint64 i = 0; i < times; ++i) result += text;
    call.returnText(std::string_view(result));
}

void space(Call& call) {
    if (call.integer(0) < 0) return call.returnNull();
    // A longer text is cut to this limit without an error, unlike in replicate.
    call.returnText(std::string(size_t(std::clamp<qint64>(call.integer(0), 0, 100'000)), ' '));
}

void stuff(Call& call) {
    const std::string_view text = call.text(0);
    const qint64 from = call.integer(1) - 1;
    const qint64 length = call.integer(2);
    // The start must lie on a character of the text, so an empty text gives NULL whatever the
    // start is.
    if (from < 0 || length < 0 || from >= characterCount(text)) return call.returnNull();
    const size_t begin = bytesOf(text, from);
    // NULL as the new text only deletes. stuff('abcdef', 2, 3, NULL) is 'aef', and with 'x' it is
    // 'axef'.
    const std::string_view other = call.isNull(3) ? std::string_view{} : call.text(3);
    call.returnText(std::string(text.substr(0, begin)).append(other).append(text.substr(bytesOf(text, from + length))));
}

void character(Call& call) {
    const qint64 code = call.integer(0);
    // 0x10FFFF is the last code point of Unicode. The test comes before the narrowing to char32_t,
    // which would make other codes of negative or huge numbers.
    if (code <= 0 || code > 0x10FFFF) return call.returnNull();
    const char32_t letter = char32_t(code);
    call.returnText(QString::fromUcs4(&letter, 1));
}

void characterCode(Call& call) {
    std::string_view text = call.text(0);
    if (text.empty()) return call.returnNull();
    call.returnInteger(takeCharacter(text));
}

void concat(Call& call) {
    std::string result;
    for (int i = 0; i < call.count(); ++i)
        if (!call.isNull(i)) result += call.text(i);
    call.returnText(std::string_view(result));
}

// A number right-aligned: str(x, length = 10, decimals = 0); decimals give way, then come stars.
void str(Call& call) {
    const qint64 length = call.count() > 1 ? std::clamp<qint64>(call.integer(1), 0, 8000) : 10;
    int decimals = call.count() > 2 ? int(std::clamp<qint64>(call.integer(2), 0, 16)) : 0;
    // Each round starts from the number itself, not from one already rounded. str(123.456, 5, 2)
    // first gives '123.46', six characters, and then '123.5', which fits. str(1234, 3) doesn't fit
    // even without decimals and gives '***'.
    for (; decimals >= 0; --decimals) {
        const QString text = QString::number(roundDecimal(call.number(0), decimals), 'f', decimals);
        if (text.size() <= length) return call.returnText(text.rightJustified(length));
    }
    call.returnText(QString(length, u'*'));
}

void isnull(Call& call) {
    call.returnArgument(call.isNull(0) ? 1 : 0);
}

void quotename(Call& call) {
    // A closing bracket is doubled, so a]b becomes [a]]b], which objectId reads back as one name.
    call.returnText(u'[' + unicode(call.text(0)).replace(u']', QStringLiteral("]]")) + u']');
}

// Reading a pattern costs more than matching it, and one that comes from a column is often the same for many rows.
const LikePattern& pattern(std::string_view text, std::string_view escape = {}) {
    struct Recent {
        std::string text, escape;
        LikePattern pattern{""};
    };
    // Each thread has its own patterns, so no lock is needed. The slots start with an empty text
    // and its pattern, which is already a right answer for an empty one.
    thread_local std::array<Recent, 8> recent;
    thread_local size_t next = 0;
    for (const Recent& known : recent)
        if (known.text == text && known.escape == escape) return known.pattern;
    // Slots are reused in turn, however recently they were read. The reference that this function
    // returns therefore holds only until its slot is filled again, so use it at once and don't
    // keep it.
    Recent& oldest = recent[next++ % recent.size()];
    // The order of the members matters: takeCharacter shortens `escape`, so its text must be
    // copied before. An escape of 0 means that there is none.
    oldest = {std::string(text), std::string(escape), LikePattern(text, escape.empty() ? 0 : takeCharacter(escape))};
    return oldest.pattern;
}

// SQLite writes x LIKE y ESCAPE z as like(y, x, z).
void like(Call& call) {
    call.returnInteger(
        pattern(call.text(0), call.count() > 2 ? call.text(2) : std::string_view{}).matches(call.text(1)));
}
void likeFrom(Call& call) {
    call.returnText(std::string_view(pattern(call.text(0)).prefix()));
}
void likeTo(Call& call) {
    // With likeFrom this makes a range around the matches: for the prefix 'ab' it reaches from
    // 'ab' to 'ab' with U+10FFFF behind it, and 'abz' lies between.
    call.returnText(pattern(call.text(0)).prefix() + "\xF4\x8F\xBF\xBF");  // the last character there is
}

// The first place where the pattern without its outer wildcards begins.
void patindex(Call& call) {
    std::string_view wanted = call.text(0);
    std::string_view text = call.text(1);
    const LikePattern whole(wanted);
    // The whole pattern decides first whether there is a match at all, so the search below only
    // has to find where it begins.
    if (!whole.matches(text)) return call.returnInteger(0);
    // Without a wildcard in front the match can only begin at the first character.
    if (!wanted.starts_with('%')) return call.returnInteger(1);
    while (wanted.starts_with('%')) wanted.remove_prefix(1);
    // Only the leading % are gone; one at the end stays, so that anything may follow. For '%b%' in
    // 'abc' the rest is 'b%': it fails on 'abc' and matches 'bc', which gives 2.
    const LikePattern rest(wanted);
    qint64 place = 1;
    for (; !text.empty() && !rest.matches(text); ++place) takeCharacter(text);
    call.returnInteger(place);
}

// A most of -1 sets no upper limit, as for concat. The handlers of stuff, concat and isnull test
// for NULL themselves, and their rows have Nulls::Count.
constexpr FunctionRow rows[] = {
    {{"len", 1, 1, Returns::Integer}, len},
    {{"datalength", 1, 1, Returns::Integer}, datalength},
    {{"left", 2, 2, Returns::Text}, left},
    {{"right", 2, 2, Returns::Text}, right},
    {{"substring", 3, 3, Returns::Text}, substring},
    {{"ltrim", 1, 1, Returns::Text}, ltrim},
    {{"rtrim", 1, 1, Returns::Text}, rtrim},
    {{"trim", 1, 1, Returns::Text}, trim},
    {{"lower", 1, 1, Returns::Text}, lower},
    {{"upper", 1, 1, Returns::Text}, upper},
    {{"reverse", 1, 1, Returns::Text}, reverse},
    {{"replace", 3, 3, Returns::Text}, replace},
    {{"charindex", 2, 3, Returns::Integer}, charindex},
    {{"patindex", 2, 2, Returns::Integer}, patindex},
    {{"replicate", 2, 2, Returns::Text}, replicate},
    {{"space", 1, 1, Returns::Text}, space},
    {{"stuff", 4, 4, Returns::Text}, stuff, Nulls::Count},
    {{"char", 1, 1, Returns::Text}, character},
    {{"nchar", 1, 1, Returns::Text}, character},
    {{"ascii", 1, 1, Returns::Integer}, characterCode},
    {{"unicode", 1, 1, Returns::Integer}, characterCode},
    {{"concat", 1, -1, Returns::Text}, concat, Nulls::Count},
    {{"str", 1, 3, Returns::Text}, str},
    {{"quotename", 1, 1, Returns::Text}, quotename},
    {{"isnull", 2, 2, Returns::LikeFirstArgument}, isnull, Nulls::Count},
    {{"coalesce", 2, -1, Returns::LikeFirstArgument}, nullptr},
    {{"nullif", 2, 2, Returns::LikeFirstArgument}, nullptr},
    {{"like", 2, 3, Returns::Bit}, like},
    {{"like_from", 1, 1, Returns::Text}, likeFrom},
    {{"like_to", 1, 1, Returns::Text}, likeTo},
};

}  // namespace

// The span refers to the constant table, which lives as long as the program, so callers may keep
// it.
std::span<const FunctionRow> textFunctions() {
    return rows;
}

}  // namespace sqlserver
