// What the books would have twice: goods and balances that stand there already, and openings that say what there is
// now, with all that has moved since the first day.
#include "actions/Command.h"
#include "actions/engines/accounts/AccountFacts.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/CurrentRow.h"
#include "actions/engines/rows/KeepRows.h"
#include "actions/engines/stock/OneStore.h"
#include "catalog/ActiveYear.h"
#include "catalog/BookLanguage.h"
#include "catalog/OwnQueries.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/ShownLines.h"
#include "toolkit/values/Texts.h"

#include <set>

namespace {

constexpr Phrase isInPaper{u"%1 %2 (برگه %3)", u"%1 %2 (No. %3)", u"%1 %2 (رقم %3)"},
    takeTwice{
        u"این کالاها برای همان انبار در برگهٔ دیگری هستند:\n%1\nاگر اینجا هم بمانند، دو بار به حساب می‌آیند. ذخیره شود؟",
        u"These items stand in another document, for the same store:\n%1\nHere, too, they would count twice. Save them?",
        u"هذه الأصناف في مستند آخر للمخزن نفسه:\n%1\nإن بقيت هنا أيضا حسبت مرتين. هل تحفظ؟"},
    sameFigures{
        u"این‌ها با همین مقدار پیش از این ثبت شده‌اند:\n%1\nاگر اینجا هم بمانند، دو بار به حساب می‌آیند. ذخیره شود؟",
        u"These were entered before, with the same figures:\n%1\nHere, too, they would count twice. Save them?",
        u"هذه سجلت من قبل بالأرقام نفسها:\n%1\nإن بقيت هنا أيضا حسبت مرتين. هل تحفظ؟"},
    replacesCount{
        u"این کالاها در برگهٔ دیگری برای همان انبار و روز شمرده شده‌اند:\n%1\nشمارش اینجا جای آن را می‌گیرد. اگر قفسهٔ "
        u"دیگری را شمرده‌اید، جمع هر دو را بنویسید. ذخیره شود؟",
        u"These items were counted on another sheet of that store and day:\n%1\nThis count replaces that one. If you "
        u"counted another shelf, type the sum of both. Save them?",
        u"جردت هذه الأصناف في ورقة أخرى للمخزن واليوم نفسيهما:\n%1\nهذا الجرد يحل محل ذاك. إن كنت قد جردت رفا آخر "
        u"فاكتب مجموع الاثنين. هل تحفظ؟"};

constexpr Phrase goodsMoved{
    u"این کالاها از روز اول جابه‌جا شده‌اند:\n%1\nآیا آن‌ها را پس از آن شمرده‌اید؟ با «بله» موجودی روز اول از روی آن به دست "
    u"می‌آید.",
    u"These goods have moved since the first day:\n%1\nDid you count them after that? With Yes the stock of the first day is "
    u"worked out.",
    u"تحركت هذه الأصناف منذ اليوم الأول:\n%1\nهل عددتها بعد ذلك؟ مع «نعم» يحسب منها رصيد اليوم الأول."},
    balancesMoved{
        u"این حساب‌ها از روز اول گردش داشته‌اند:\n%1\nآیا مانده‌های کنونی را نوشته‌اید؟ با «بله» مانده‌های روز اول از روی آن به "
        u"دست می‌آید.",
        u"These accounts have moved since the first day:\n%1\nDid you type what they stand at now? With Yes the balances of "
        u"the first day are worked out.",
        u"تحركت هذه الحسابات منذ اليوم الأول:\n%1\nهل كتبت أرصدتها الحالية؟ مع «نعم» تحسب منها أرصدة اليوم الأول."},
    cameSince{u"روز اول نبود و در اول دوره ردیفی ندارد: %1",
              u"Wasn't there on the first day, so the openings don't have it: %1",
              u"لم يكن موجودا في اليوم الأول فلا سطر له في أول المدة: %1"},
    fewerThanCame{
        u"از آنچه امسال آمده کمتر شمرده‌اید: %1. کمبود را در «انبارگردانی» وارد کنید.",
        u"You counted fewer than have come this year: %1. Enter in \"Count of the stock\" what is missing.",
        u"عددت أقل مما وصل هذا العام: %1. أدخل الناقص في «جرد المخزون»."};

QString quotedList(QStringList codes) {
    codes.removeDuplicates();
    for (QString& code : codes) code = sql("%s", code);
    return codes.join(u',');
}

// What the rows hold: "MaterialCode-AnbarColCode-FCount" names the item, its store, and how much. An account lies in no
// store, and the second of two amounts is a credit: "SubjectCode--Bedehkar-Bestankar".
class Holdings {
public:
    enum Part { Code, Store, Debit, Credit };

    explicit Holdings(const Call& call)
        : m_grid(call.grid()), m_fields(itemsOf(call.p1, u"-")), m_isOneStore(hasOneStore(call, field(Store))) {}

    QString field(Part part) const { return m_fields.value(part); }
    bool has(Part part) const { return !field(part).isEmpty(); }

    // Goods of a shop with one store are there, whatever old rows name.
    QString placeOf(const QString& code, const QString& store) const {
        if (!has(Store)) return code.trimmed();
        const QString place = m_isOneStore ? placeInShop(store.trimmed()) : store.trimmed();
        return code.trimmed() + u'\t' + (place.isEmpty() ? optionText(u"DefaultAnbar").trimmed() : place);
    }

    QString code(int row) const { return text(Code, row); }
    QString place(int row) const { return placeOf(code(row), text(Store, row)); }
    QString name(int row) const { return m_grid.GetByField(field(Code).replace("Code", "Name"), row).trimmed(); }
    Amount amount(int row) const { return amountOrZero(text(Debit, row)) - amountOrZero(text(Credit, row)); }
    void setAmount(int row, const Amount& amount) const {
        const bool isCredit = has(Credit) && amount < Amount();
        if (has(Credit)) m_grid.SetByField(field(isCredit ? Debit : Credit), row, {});
        const QString text = (isCredit ? -amount : amount).text();
        m_grid.SetByField(field(isCredit ? Credit : Debit), row, amount.isZero() ? QString() : text);
    }

    QStringList codes() const {
        QStringList codes;
        for (const int row : m_grid.dataRows()) codes << code(row);
        return codes;
    }

    // Code, store and amount of a stored row.
    QString selected() const {
        const auto orNothing = [&](Part part, const char* nothing) {
            return has(part) ? sql("IsNull(%i,%c)", field(part), nothing) : QString(nothing);
        };
        return sql("%i,%c,%c-%c", field(Code), orNothing(Store, "''"), orNothing(Debit, "0"), orNothing(Credit, "0"));
    }

private:
    QString text(Part part, int row) const {
        return has(part) ? m_grid.GetByField(field(part), row).trimmed() : QString();
    }

    GridTable& m_grid;
    const Items m_fields;
    const bool m_isOneStore;
};

// What the books have already. A sheet of records, such as the opening balances, is one paper, and all rows are its
// own.
class Stored {
public:
    Stored(const Call& call, const Holdings& rows)
        : m_call(call),
          m_rows(rows),
          m_isSheet(!call.form.MasterColumn.LocateField(u"FactorId")),
          m_id(call.form.MasterColumn.ItemByField(u"FactorId").trimmed()) {
        for (TZyQuery stored = select(inActiveYear(ResolveFormTokensInSql(call.form, call.p2))); !stored.atEnd();
             stored.next()) {
            const QString place = rows.placeOf(stored.text(0), stored.text(1)), number = stored.text(3);
            const bool isOwn = m_isSheet || stored.text(4) == m_id;
            isOwn ? void(m_own += place) : void(m_papers[place] = number);
            m_figures[figureIn(stored)] =
                isOwn ? QString() : kindWord(stored.text(5).toInt(), stored.text(6)) + u' ' + number;
            if (isOwn) ++m_ownFigures[figureIn(stored)];
        }
    }

    bool hasPlace(const QString& place) const { return m_own.contains(place) || m_papers.contains(place); }

    QString paperWith(int row) const {
        const QString place = m_rows.place(row);
        return m_rows.has(Holdings::Store) && !m_own.contains(place) ? m_papers.value(place) : QString();
    }

    // Asked once for each row: of those that are equal as many aren't new as the document has stored.
    bool isNewWithSameFigure(int row) {
        if (!m_rows.has(Holdings::Debit) || m_rows.amount(row).isZero() || !m_figures.contains(figureIn(row)))
            return false;
        if (m_own.isEmpty() && CleanTextToInt64(m_id) != 0)  // other kinds were asked for
            for (TZyQuery own = select(sql("FactorId=%n", m_id)); !own.atEnd(); own.next()) {
                m_own += m_rows.placeOf(own.text(0), own.text(1));
                ++m_ownFigures[figureIn(own)];
            }
        return m_ownFigures[figureIn(row)]-- <= 0;
    }
    QString paperWithFigure(int row) const { return m_figures.value(figureIn(row)); }  // "": this one

private:
    TZyQuery select(const QString& condition) const {
        TZyQuery stored = sourceQuery(m_call.form);
        stored.ExecSQL(sql("Select %c,%c From %c Where (%c) And %i In (%c)", m_rows.selected(),
                           m_isSheet ? "0,0,0,''" : "FactorNum,FactorId,AType,ATypeText", m_call.form.TableName,
                           condition, m_rows.field(Holdings::Code), quotedList(m_rows.codes())));
        return stored;
    }
    static QString figureOf(const QString& place, const Amount& amount) {
        return place + u'\t' + amount.rounded(6).text();
    }
    QString figureIn(int row) const { return figureOf(m_rows.place(row), m_rows.amount(row)); }
    QString figureIn(const TZyQuery& stored) const {
        return figureOf(m_rows.placeOf(stored.text(0), stored.text(1)), amountOrZero(stored.text(2)));
    }

    const Call& m_call;
    const Holdings& m_rows;
    const bool m_isSheet;
    const QString m_id;
    QHash<QString, QString> m_papers, m_figures;  // by place, and by place with amount
    QSet<QString> m_own;
    QHash<QString, int> m_ownFigures;
};

// Only what the save would add is asked about: what the document has already was asked before.
void askWhatStandsElsewhere(Call& call) {
    const Holdings rows(call);
    const Column counted = Column::byField(call.grid(), call.p3.isEmpty() ? QStringLiteral("-") : call.p3);
    Stored stored(call, rows);
    const Phrase* question = counted.exists() ? &replacesCount : &takeTwice;
    QStringList twice;
    int first = 0;
    for (const int row : call.grid().dataRows()) {
        if (counted.exists() && counted.text(row).isEmpty()) continue;
        if (const QString number = stored.paperWith(row); !number.isEmpty()) {
            twice << isInPaper.text().arg(rows.code(row), rows.name(row), number);
        } else if (stored.isNewWithSameFigure(row)) {
            const QString paper = stored.paperWithFigure(row);
            twice << rows.name(row) + u' ' + FormatThousands(rows.amount(row).text()) +
                         (paper.isEmpty() ? paper : QStringLiteral(" (%1)").arg(paper));
            question = &sameFigures;
        } else {
            continue;
        }
        if (first == 0) first = row;
    }
    if (first == 0) return;
    twice.removeDuplicates();
    if (confirm(question->text().arg(shownLines(twice)))) return;
    call.window.focusCell(counted.exists() ? call.p3 : rows.field(Holdings::Code), first);
    call.stop();
}

// The rows that say what there is of an item in a store, or of an account.
struct Opening {
    QString code, place;
    std::vector<int> rows = {};
    Amount sum = {}, moved = {};  // moved: since the first day
    QString kind = {};            // what is counted on the same day
};
using Openings = std::vector<Opening>;

// By place, as the rows stood once the user had answered: a save that is refused behind that comes again.
struct AnsweredOpenings {
    QHash<QString, Amount> sums;
};

Openings newOpenings(const Call& call, const Holdings& rows) {
    const Stored stored(call, rows);
    Openings openings;
    QHash<QString, size_t> known;
    for (const int row : call.grid().dataRows()) {
        const QString place = rows.place(row);
        if (rows.code(row).isEmpty() || rows.amount(row).isZero() || stored.hasPlace(place)) continue;
        if (!known.contains(place)) {
            known[place] = openings.size();
            openings.push_back({rows.code(row), place});
        }
        Opening& opening = openings[known[place]];
        opening.rows.push_back(row);
        opening.sum += rows.amount(row);
    }
    return openings;
}

QString codesOf(const Openings& openings) {
    QStringList codes;
    for (const Opening& each : openings) codes << each.code;
    return quotedList(codes);
}

void readMoves(Openings& openings, const Holdings& rows, const QString& view) {
    if (openings.empty()) return;
    QHash<QString, Amount> moved;
    TZyQuery moves = companyRecords(
        sql("Select Code,Store,Sum(Moved) From %i Where SanadYear=%n And Code In (%c) Group By Code,Store", view,
            session().ActiveYear, codesOf(openings)));
    for (; !moves.atEnd(); moves.next())
        moved[rows.placeOf(moves.text(0), moves.text(1))] += amountOrZero(moves.text(2));
    for (Opening& each : openings) each.moved = moved[each.place].rounded(6);
    std::erase_if(openings, [](const Opening& each) { return each.moved.isZero(); });
}

// Tills and banks are counted together, customers and suppliers apart. What stands directly below a main group, such as
// capital or VAT, nobody counts.
void readKinds(Openings& openings) {
    if (openings.empty()) return;
    QHash<QString, QString> kinds;
    TZyQuery accounts = companyRecords(
        sql("Select SubjectCode,Case When %c Then '~' Else ParentCode End From Subject Where SubjectCode In (%c) And "
            "ParentCode In (Select p.SubjectCode From Subject p Where p.ParentCode>'0')",
            cashBoxesAndBanks(), codesOf(openings)));
    for (; !accounts.atEnd(); accounts.next()) kinds[accounts.text(0).trimmed()] = accounts.text(1).trimmed();
    for (Opening& each : openings) each.kind = kinds.value(each.code);
    std::erase_if(openings, [](const Opening& each) { return each.kind.isEmpty(); });
    std::ranges::stable_sort(openings, {}, &Opening::kind);
}

// Each row gives what has come since as far as it reaches, and the first one gets what has gone. Answers what came
// beyond all that was counted: no stock begins below zero.
Amount workOutFirstDay(const Opening& opening, const Holdings& rows) {
    Amount left = opening.moved;
    for (const int row : opening.rows) {
        const Amount there = rows.amount(row),
                     taken = std::clamp(there, std::min(left, Amount()), std::max(left, Amount()));
        rows.setAmount(row, there - taken);
        left -= taken;
    }
    if (left > Amount() && !rows.has(Holdings::Credit)) return left;
    rows.setAmount(opening.rows.front(), rows.amount(opening.rows.front()) - left);
    return {};
}

// Behind a changed cell the rest of its row follows, as if somebody had typed there.
void runExitScripts(const Call& call, const QString& field, const std::set<int>& changed) {
    GridTable& grid = call.grid();
    TZyColumn* column = field.isEmpty() ? nullptr : grid.ColumnByField(field);
    if (!column || !column->OnExitColumn) return;
    const int col = grid.currentCol(), current = grid.currentRow();
    for (const int row : changed) {
        grid.placeCursor(column->RealCol(), row);
        runExitScript(grid, *column);
    }
    grid.placeCursor(col, current);
}

// A row without an amount would hold up the save.
void dropEmptied(const Call& call, const Holdings& rows, const std::set<int>& changed) {
    GridTable& grid = call.grid();
    const int col = grid.currentCol(), current = grid.currentRow();
    QStringList names;
    std::set<int> emptied;
    for (const int row : changed)
        if (rows.amount(row).isZero()) emptied.insert(row), names << rows.name(row);
    if (emptied.empty()) return;
    const auto above = std::distance(emptied.begin(), emptied.lower_bound(current));
    keepRows(grid, [&](int row) { return !emptied.contains(row); });
    grid.placeCursor(col, std::min(current - int(above), grid.rowCount() - 1));
    grid.CalCulateFooter();
    names.removeDuplicates();
    ShowAlert(cameSince.text().arg(names.join(QStringLiteral(", "))));
}

// Fewer goods than have come since must be what the first day had, unless others of the list tell otherwise.
bool isOfToday(const Holdings& rows, std::span<const Opening> ofKind) {
    const auto mayBe = [&](const Opening& each) { return rows.has(Holdings::Credit) || each.sum >= each.moved; };
    if (std::ranges::none_of(ofKind, mayBe)) return false;
    QStringList lines;
    for (const Opening& each : ofKind)
        lines << rows.name(each.rows.front()) + u' ' + FormatThousands(each.moved.text());
    return confirm((rows.has(Holdings::Credit) ? balancesMoved : goodsMoved).text().arg(shownLines(lines)));
}

// Whoever types openings weeks after the first day may say what there is now. Each kind was counted on a day of its
// own: the till today, and who owes what may stand in last year's notebook.
void askWhetherOfToday(Call& call) {
    const Holdings rows(call);
    const Items source = itemsOf(call.p3, u"-");
    Openings openings = newOpenings(call, rows);
    QHash<QString, Amount>& answered = call.form.own<AnsweredOpenings>().sums;
    std::erase_if(openings, [&](const Opening& each) { return answered.value(each.place) == each.sum; });
    readMoves(openings, rows, source[0]);
    if (rows.has(Holdings::Credit)) readKinds(openings);

    std::set<int> changed;
    QStringList fewer;
    for (auto first = openings.begin(); first != openings.end();) {
        const auto end =
            std::find_if(first, openings.end(), [&](const Opening& each) { return each.kind != first->kind; });
        const bool worksOut = isOfToday(rows, {first, end});
        for (; first != end; ++first) {
            if (worksOut) {
                changed.insert(first->rows.begin(), first->rows.end());
                if (const Amount left = workOutFirstDay(*first, rows); !left.isZero())
                    fewer << rows.name(first->rows.front()) + u' ' + FormatThousands(left.text());
            }
            Amount& sum = answered[first->place] = {};
            for (const int row : first->rows) sum += rows.amount(row);
        }
    }
    if (changed.empty()) return;
    call.grid().Modify = true;
    runExitScripts(call, source.value(1), changed);
    dropEmptied(call, rows, changed);
    if (!fewer.isEmpty()) ShowAlert(fewerThanCame.text().arg(fewer.join(QStringLiteral(", "))));
}

}  // namespace

extern const Commands twiceInBooksCommands = {
    {"AskStoredElsewhere", In::Documents | In::Entry,
     "code column-store column[-quantity column[-credit column]]; condition of the stored rows[; column of a count]",
     "Asks before a document takes an item that another one of these has for the same store; of counts, where one is "
     "typed. With a quantity column also before a new row that a stored one equals; without a store column, only then",
     askWhatStandsElsewhere},
    {"AskWhetherOfToday", In::Documents | In::Entry,
     "code column-store column-quantity column[-credit column]; condition of the stored openings; view of what has moved "
     "since[-column whose exit script follows]",
     "Asks, once for each kind, whether new openings say what there is now, and works out from that what the first day had",
     askWhetherOfToday},
};
