/*
 * Reads a table of codes arranged as a tree and proposes free codes for new children. A code is
 * the chain of its ancestors' pieces, cut by widths from the options; putLevels() spreads it over
 * the level columns. Single columns are looked up through value(), where empty text stands for a
 * missing row as well. For proposals, freeCodes() collects what is taken here, in other years'
 * books and among serial numbers, and the caller goes on with next() and take().
 */
#include "actions/engines/codes/CodedTable.h"

#include "admin/years/CarriedCodes.h"
#include "catalog/Languages.h"
#include "catalog/Options.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

#include <ranges>

namespace {

constexpr int profiles = 10, usualWidth = 3;

QString numbered(const char* name, int number) {
    return QLatin1String(name) + QString::number(number);
}

// Letters take the places of digits from the left: 999, A00 … Z99, AA0 … ZZ9, AAA … ZZZ. E is none of them, since
// spreadsheets read 103E02 as a number, nor are I and O, which look like digits.
QString pieceBehind(QString piece) {
    static constexpr QStringView signs = u"0123456789ABCDFGHJKLMNPQRSTUVWXYZ";
    // Counts up from the right: A09 becomes A10, and in A99 both nines turn to 0 and carry, giving
    // B00.
    for (QChar& sign : piece | std::views::reverse) {
        const bool isLast = sign == u'9' || sign == u'Z';
        sign = !isLast ? signs[signs.indexOf(sign) + 1] : sign == u'9' ? u'0' : u'A';
        if (!isLast) return piece;
    }
    // All places have carried. The first 0 from the left becomes a letter: 999 is now 000 and
    // gives A00, Z99 is now A00 and gives AA0. ZZZ leaves no digit, and the empty answer says that
    // the pieces are used up.
    const qsizetype digit = piece.indexOf(u'0');
    return digit < 0 ? QString() : piece.replace(digit, 1, u'A');
}

}  // namespace

bool isTopCode(const QString& code) {
    return code.trimmed().isEmpty() || code.trimmed() == topCode;
}

// Lists of codes are joined by "-" and ",", and zero stands for "no code".
bool isWellFormedCode(const QString& piece) {
    // The lookahead refuses 000 but lets 010 and 0A0 pass; empty text doesn't match.
    static const QRegularExpression pattern(QStringLiteral("^(?!0+$)[0-9A-Za-z]+$"));
    return pattern.match(piece).hasMatch();
}

QString rightColumn(CodeRight right) {
    // The value of the enum is the letter itself: profile 3 with the letter A gives O3A.
    return numbered("O", session().CurrentUserProfile) + QLatin1Char(char(right));
}

QStringList allRightColumns() {
    QStringList columns;
    for (int profile = 1; profile <= profiles; ++profile)
        for (const QChar letter : QStringView(u"AEDSP")) columns << numbered("O", profile) + letter;
    return columns;
}

void put(TDualList& record, const QString& name, const QString& value, TFieldType type) {
    TDualItem* known = record.ItemByName(name);
    (known ? *known : record.Add()) = {.Name = name, .Value = value, .FieldType = type};
}

CodedTable::CodedTable(const QString& name, const QString& kind) : m_name(name.trimmed()), m_kind(kind.trimmed()) {}

bool CodedTable::is(QStringView name) const {
    return sameName(m_name, name);
}

bool CodedTable::holdsGoods() const {
    // Looks for a part of the name, so views such as MaterialMojodi count as goods, too.
    return m_name.contains(u"material", Qt::CaseInsensitive);
}

CodedTable CodedTable::stored() const {
    for (const QStringView view :
         {u"MaterialMojodi", u"MaterialMojodiNew", u"MaterialMojodiGha", u"MaterialMojodiNewGha"})
        if (is(view)) return {QStringLiteral("Material"), m_kind};
    return *this;
}

bool CodedTable::has(const QString& column) const {
    // The column names are read once for this object, by a statement that returns no rows, and
    // kept in lower case.
    if (m_columns.isEmpty() && !m_name.isEmpty()) {
        TZyQuery query = companyRecords(sql("Select Top 0 * From %c", m_name));
        for (int index = 0; index < query.fieldCount(); ++index) m_columns << query.fieldName(index).toLower();
    }
    return m_columns.contains(column.trimmed().toLower());
}

QString CodedTable::own(QStringView ending) const {
    // The kind's column is answered without a test that it exists, so a caller that depends on it
    // asks has() as well.
    const QString byName = m_name + ending.toString();
    return has(byName) ? byName : m_kind + ending.toString();
}

TDualList CodedTable::fitted(const TDualList& record) const {
    TDualList kept;
    for (const TDualItem& item : record)
        if (has(item.Name)) kept.Add() = item;
    return kept;
}

bool CodedTable::contains(const QString& code) const {
    return !value(code, codeField()).isEmpty();
}

// Whoever typed the code of such an item would sell the piece that has the number.
QString CodedTable::ownerOf(const QString& code) const {
    const QString own = value(code, codeField());
    // Among goods a serial number takes a code, too: the answer is then the item that the piece
    // belongs to.
    if (!own.isEmpty() || !holdsGoods()) return own;
    return companyRecords(sql("Select MaterialCode From Serial Where SerialNo=%s", code)).text(0).trimmed();
}

QString CodedTable::value(const QString& code, const QString& column) const {
    TZyQuery query =
        companyRecords(sql("Select Top 1 %i From %c Where %i=%s", column, m_name, codeField(), code.trimmed()));
    return query.text(0).trimmed();
}

int CodedTable::levelOf(const QString& code) const {
    const QString level = value(code, own(u"Type"));
    // With -1, a child reckoned as one level deeper lands on level 0.
    return level.isEmpty() ? -1 : level.toInt();
}

bool CodedTable::hasChildren(const QString& code) const {
    // Looks at the rows themselves rather than at the stored count Nsub.
    return companyQuery().ExecSQL(sql("Select Top 1 ParentCode From %c Where ParentCode=%s", m_name, code)) > 0;
}

bool CodedTable::allows(const QString& code, CodeRight right) const {
    return isTrue(value(code, rightColumn(right)));
}

int CodedTable::width(int level) const {
    // For the kind Subject and level 1 the option is SubjectLevel1.
    const int named = optionNumber(QString(m_kind + numbered("Level", level)));
    return named > 0 ? named : usualWidth;
}

int CodedTable::levelCount() const {
    return optionNumber(QString(m_kind + QStringLiteral("LevelCount")));
}

QString CodedTable::levelCaption(int level) const {
    return CaptionTable(u"Dictionary")
        .shown(0, optionText(QString(QStringLiteral("Name") + m_kind + numbered("Level", level))));
}

QStringList CodedTable::pieces(const QString& code, int level) const {
    QStringList all;
    // With the widths 1, 2 and 3, code 102003 of level 2 gives 1, 02 and 003. There are level + 1
    // pieces even if the code is shorter; the last ones are then empty.
    for (int index = 0, start = 0; index <= level; start += width(index++)) all << code.mid(start, width(index));
    return all;
}

void CodedTable::putLevels(TDualList& record, const QString& code, int level, const QString& name) const {
    const QStringList all = pieces(code, level);
    // For code 102003 of level 2 and those widths, CLevel0 is 1, CLevel1 is 102, and from CLevel2
    // on it is the code itself. Below its own level the Level columns get topCode, and the names
    // repeat the code's own.
    for (int index = 0; index < mostLevels; ++index) {
        const bool above = index < level;
        const QString ancestor = above ? all.first(index + 1).join(QString()) : code;
        const std::pair<const char*, QString> columns[] = {
            {"Level", all.value(index, topCode)}, {"CLevel", ancestor}, {"NLevel", above ? nameOf(ancestor) : name}};
        for (const auto& [column, text] : columns)
            if (has(numbered(column, index))) put(record, numbered(column, index), text);
    }
}

QStringList CodedTable::childCodes(const QString& parent, const QString& books) const {
    const QString table = books.isEmpty() ? m_name : sql("%i.dbo.%i", books, m_name);
    return companyQuery().ExecSQL(sql("Select %i From %c Where ParentCode=%s", codeField(), table, parent),
                                  codeField());
}

QStringList CodedTable::childCodesOfYearsBeside(const QString& parent) const {
    QStringList codes;
    try {
        // An error ends the loop, but the codes read up to then still count.
        for (const QString& books : booksOfYearsBeside()) codes << stored().childCodes(parent, books);
    } catch (const sqlserver::Error&) {  // a table that only this year has, or books that can't be read
    }
    return codes;
}

FreeCodes CodedTable::freeCodes(const QString& parent, int level) const {
    FreeCodes free;
    free.m_width = width(level);
    // Letters begin behind the last number, with A00 for width 3. At the top there are none, so
    // next() answers an empty piece when the numbers run out.
    if (!isTopCode(parent)) free.m_lettered = pieceBehind(QString(free.m_width, u'9'));
    const auto pieceIn = [](const QString& code, const QString& above) {
        return code.mid(!isTopCode(above) && code.startsWith(above) ? above.size() : 0).trimmed();
    };
    const auto takeBelow = [&](const QString& above) {
        for (const QString& code : childCodes(above)) free.take(pieceIn(code, above));
    };
    takeBelow(parent);
    // Kept apart from the numbers in use here: they block a piece but don't move the last number
    // that next() counts from.
    for (const QString& code : childCodesOfYearsBeside(parent)) free.m_beside.insert(pieceIn(code, parent).toUpper());
    // The cheque accounts of a bank take its piece. Some outlive their bank, and the next one must not get them.
    const bool isBanks = parent == optionText(u"BanksKol");
    if (isBanks && is(u"Subject") && !optionIs(u"RelationBnk", u"on"))
        for (const QStringView cheques : {u"AsnadD", u"AsnadP"})
            if (const QString above = optionText(cheques); !isTopCode(above)) takeBelow(above);
    if (isBanks) free.m_first = 2;  // piece 1 belongs to the cash box
    // In Like an underscore stands for one character, so below 1001 with width 3 the serial number
    // 1001007 blocks piece 007, a code that createCode() would refuse.
    if (holdsGoods() && !isTopCode(parent))
        for (const QString& serial : companyQuery().ExecSQL(
                 sql("Select SerialNo From Serial Where SerialNo Like %s", parent + QString(free.m_width, u'_')),
                 "SerialNo"))
            free.m_pieces.insert(serial.mid(parent.size()).toUpper());
    return free;
}

CodeProposal CodedTable::nextChild(const QString& parent, int level) const {
    return freeCodes(parent, level).next();
}

// The first gap behind the first child, else one before it; with the option Inslast the number behind the last one.
// Letters only where no number is left.
CodeProposal FreeCodes::next() {
    // Proposes without taking: until take() is called, the same piece comes again. A number that
    // is too wide gives an empty piece, as 1000 does for width 3.
    const auto asPiece = [&](qint64 number) {
        const QString piece = QString::number(number).rightJustified(m_width, u'0');
        return piece.size() > m_width ? QString() : piece;
    };
    const auto isTaken = [&](const QString& piece) { return m_pieces.contains(piece) || m_beside.contains(piece); };
    const auto freeFrom = [&](qint64 number) {
        while (m_numbers.contains(number) || isTaken(asPiece(number))) ++number;
        return number;
    };
    const bool isFirst = m_numbers.empty(), fillsGaps = !isFirst && !optionIs(u"Inslast", u"yes");
    // With 3, 4 and 6 in use, a fresh search for gaps gives 5, and Inslast gives 7.
    const qint64 afterLast = isFirst ? m_first : *m_numbers.rbegin() + 1;
    m_next = freeFrom(fillsGaps ? std::max(m_next, *m_numbers.begin()) : afterLast);
    // Nothing fits behind, so the search starts again from the lowest number allowed, which may
    // lie before the first child.
    if (asPiece(m_next).isEmpty()) m_next = m_first = freeFrom(m_first);
    if (const QString piece = asPiece(m_next); !piece.isEmpty())
        return {piece, isFirst ? QString() : QString::number(afterLast)};
    while (isTaken(m_lettered)) m_lettered = pieceBehind(m_lettered);
    return {m_lettered, {}};
}

bool FreeCodes::take(const QString& piece) {
    bool isNumber = false;
    // The number is kept besides the text, so that 7 and 007 block the same one.
    if (const qint64 number = piece.toLongLong(&isNumber); isNumber) m_numbers.insert(number);
    if (piece.isEmpty() || m_pieces.contains(piece.toUpper())) return false;
    m_pieces.insert(piece.toUpper());
    return true;
}

QString CodedTable::nextLongCode(const QString& parent) const {
    // Stays negative without children, and then there is nothing to count from.
    qint64 largest = -1;
    for (const QString& code : childCodes(parent)) largest = std::max(largest, CleanTextToInt64(code));
    if (largest < 0) return {};
    // With 1007 the largest here and 1008 in another year's books, the answer is 1009.
    const QStringList beside = childCodesOfYearsBeside(parent);
    while (beside.contains(QString::number(++largest))) continue;
    return QString::number(largest);
}
