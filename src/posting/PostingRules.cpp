/*
 * Makes voucher line records from posting rules, in which each column holds a text that says where
 * its value comes from. RowToSanad() resolves these texts for one grid row, SumToSanad() for the
 * whole document with its header and column totals. Both go through LineBuilder::columns(), which
 * asks the derived class for values and expands descriptions last. Names of accounts and centres
 * are kept in the caller's CodeNames; readAccountNames() can fill it with one query beforehand,
 * and nameOf() adds what is still unknown.
 */
#include "posting/PostingRules.h"

#include "catalog/BookLanguage.h"
#include "catalog/DmLocal.h"
#include "catalog/OwnQueries.h"
#include "catalog/formulas/BookTexts.h"
#include "catalog/formulas/RowTemplate.h"
#include "posting/RecordItems.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace {

struct Value {
    QString text;
    TFieldType type = ftString;
};

bool isAny(const QString& name, std::initializer_list<QStringView> names) {
    return std::find(names.begin(), names.end(), QStringView(name)) != names.end();
}

bool steersOnly(const QString& column) {  // columns that steer a posting rule, and aren't written to the voucher line
    // RowName is listed because the LineBuilder constructor fills it from ObjectDocId. Letter case
    // doesn't matter here, unlike in isAny() and namedCode().
    static const QStringList names{QStringLiteral("NoSanadForLine"), QStringLiteral("ObjectDocSum"),
                                   QStringLiteral("ObjectDocId"),    QStringLiteral("ObjectId"),
                                   QStringLiteral("ObjectDocPro"),   QStringLiteral("ObjectDocDetail"),
                                   QStringLiteral("RowName"),        QStringLiteral("TabName")};
    return names.contains(column, Qt::CaseInsensitive);
}

bool isDescription(const QString& column) {
    return isAny(column, {u"DocNote", u"Note"});
}
bool isSecondDescription(const QString& column) {
    return isAny(column, {u"DocNoteR", u"NoteR"});
}

// Column of a voucher line for the name of an account or centre. The name is looked up by the code if the posting rule
// leaves it empty.
struct NamedCode {
    QStringView name, code, table;
    bool alsoForWholeDocument;  // true: fills the name in lines for a whole document, too, not just for a row
};
constexpr NamedCode namedCodes[] = {{u"SubjectName", u"SubjectCode", u"Subject", true},
                                    {u"SubjectFreeName", u"SubjectFreeCode", u"SubjectFree", true},
                                    {u"SubjectFree2Name", u"SubjectFree2Code", u"SubjectFree2", false}};

const NamedCode* namedCode(const QString& column) {
    const auto found = std::find_if(std::begin(namedCodes), std::end(namedCodes),
                                    [&column](const NamedCode& named) { return column == named.name; });
    return found == std::end(namedCodes) ? nullptr : found;
}

// The key is the column, a blank and the code, such as "SubjectName 101". readAccountNames() must
// build the same key, or its names won't be found. The result of each query is kept, so a code is
// sought once per cache.
QString nameOf(const NamedCode& named, const QString& code, CodeNames& names) {
    if (code.isEmpty()) return {};
    const QString column = named.name.toString(), key = column + u' ' + code;
    if (const auto known = names.constFind(key); known != names.cend()) return *known;
    return *names.insert(key, companyQuery().ExecSQLScaler(sql(u"Select %i From %i Where %i=%s", column,
                                                               named.table.toString(), named.code.toString(), code),
                                                           column));
}

}  // namespace

// This only saves queries: nameOf() looks up what is absent. With fewer than two different codes
// there is nothing to save. The codes come from form.GetValue(), so a code that a rule takes from
// a row's cell may still be looked up later.
void readAccountNames(TFormInfo& form, const std::vector<TDualList>& rules, CodeNames& names) {
    const NamedCode& account = namedCodes[0];
    QStringList codes;
    for (const TDualList& rule : rules)
        if (const QString code = form.GetValue(rule.ByName(account.code)).trimmed(); !code.isEmpty())
            codes << sql("%s", code);
    codes.removeDuplicates();
    if (codes.size() < 2) return;
    for (TZyQuery known = companyRecords(
             sql("Select SubjectCode,SubjectName From Subject Where SubjectCode In (%c)", codes.join(u',')));
         !known.atEnd(); known.next())
        names.insert(account.name.toString() + u' ' + known.text(account.code), known.text(account.name));
}

namespace {

TFieldType typeOf(const TZyColumn* column) {
    return column ? column->FieldType() : ftString;
}

// The parts are strung together as text, not added: values "12" and "5" give "125".
QString joinedValues(TFormInfo& form, const QString& text) {
    QString value;
    for (const QString& part : SplitText(text, u"+")) value += form.GetValue(part);
    return value;
}

// Sum(Field) or Sum(Field,n): a column total, rounded to n zeros.
struct ColumnSum {
    QString field;
    int zeros = 0;

    bool isSound() const { return zeros >= 0 && zeros <= 3; }

    // If the rule's ObjectDocSum names a field, rows in which that field is empty don't count.
    // Decimals are cut only when zeros are asked for; otherwise total() rounds the sum.
    Amount over(const GridTable& grid, const TDualList& rule) const {
        const QString mark = rule.ByName(u"ObjectDocSum").trimmed();
        Amount sum;
        for (const int row : grid.dataRows())
            if (mark.isEmpty() || !grid.GetByField(mark, row).isEmpty())
                sum += amountOrZero(grid.GetByName(field, row));
        return zeros == 0 ? sum : withZeros(sum.truncated());
    }

    // Half a step goes towards 0: 12 345 500 with three zeros is 12 345 000.
    Amount withZeros(Amount whole) const {
        // Negative sums mirror positive ones: -1 600 with three zeros becomes -2 000, as 1 600
        // becomes 2 000.
        if (whole < Amount()) return -withZeros(-whole);
        const Amount step(std::pow(10, zeros)), below = (whole / step).truncated() * step;
        return whole - below > step / Amount(2) ? below + step : below;
    }
};

std::optional<ColumnSum> columnSum(const QString& text) {
    const QString call = text.trimmed();
    if (!call.startsWith(u"Sum", Qt::CaseInsensitive)) return std::nullopt;
    // "Sum(Price,3)" loses its last character and its first four, which leaves "Price,3": field
    // "Price" and 3 zeros.
    const QString inside = call.chopped(1).mid(4);
    return ColumnSum{inside.section(u',', 0, 0).trimmed(), int(CleanTextToInt64(inside.section(u',', 1)))};
}

// Makes a voucher line by a posting rule. The derived classes know where values come from in lines for a row, and in
// lines for a whole document.
class LineBuilder {
public:
    // The form must have a grid. The kinds are those that the form has now, so a builder has to be
    // made after the form was set to the row's kinds. The rule and the names are held by reference
    // and must outlive the builder.
    LineBuilder(TFormInfo& form, const TDualList& rule, int describedRow, CodeNames& names)
        : m_form(form), m_grid(*form.Grid), m_rule(rule), m_describedRow(describedRow), m_names(names) {
        number(QStringLiteral("ObjectNum"), m_form.ObjectId);
        number(QStringLiteral("AType"), m_form.AType);
        number(QStringLiteral("SType"), m_form.SType);
        number(QStringLiteral("VType"), m_form.VType);
        number(QStringLiteral("ASType"), m_form.ASType);
        number(QStringLiteral("VSType"), m_form.VSType);
        number(QStringLiteral("VVType"), m_form.VVType);
        m_line.AddItem(QStringLiteral("RowName"), m_rule.ByName(u"ObjectDocId"));
    }
    virtual ~LineBuilder() = default;

    // Descriptions are only noted in the loop and expanded behind it. If a rule has both DocNote
    // and Note, the later one wins, and likewise for the second description.
    void columns() {
        const TDualItem *note = nullptr, *secondNote = nullptr;
        for (const TDualItem& item : m_rule) {
            const NamedCode* named = namedCode(item.Name);
            if (steersOnly(item.Name)) continue;
            if (item.Value.isEmpty()) {
                // An empty text in a rule leaves the column out of the line, except for names that
                // can be found by their code.
                if (named && looksUp(*named)) setItem(m_line, item.Name, nameOf(*named, codeOf(*named), m_names));
                continue;
            }
            if (isDescription(item.Name)) {
                note = &item;
            } else if (isSecondDescription(item.Name)) {
                secondNote = &item;
            } else if (!column(item)) {
                // This also drops the descriptions, even if they were noted before.
                return;
            }
        }
        if (!note && !secondNote) return;
        // The templates see the grid row and the header, not the finished line. The values are
        // gathered once for both descriptions, and not at all without one.
        const TDualList values = rowValues();
        for (const TDualItem* text : {note, secondNote})
            if (text)
                setItem(m_line, text->Name,
                        ExpandRowTemplate(descriptionIn(booksLanguage(), text->Value), values, m_form.ActiveYear));
    }

    TDualList m_line;

protected:
    virtual bool looksUp(const NamedCode& named) const = 0;
    // The code is worked out from the rule, not read from the line, so a rule may have SubjectName
    // before SubjectCode.
    virtual QString codeOf(const NamedCode& named) = 0;
    // Fills the line's column that `item` names. False: the rule can't be read, so its remaining columns are left out.
    virtual bool column(const TDualItem& item) = 0;

    void set(const TDualItem& item, const Value& value) { setItem(m_line, item.Name, value.text, value.type); }

    // Joined values keep the blanks of their parts; a single value is trimmed. Both count as
    // strings, since Value's type isn't given.
    Value valueByName(const QString& text) {
        if (text.contains(u'+')) return {joinedValues(m_form, text)};
        return {m_form.GetValue(text).trimmed()};
    }

    TFormInfo& m_form;
    GridTable& m_grid;
    const TDualList& m_rule;

private:
    void number(const QString& name, int value) { m_line.AddItem(name, QString::number(value), ftInteger); }

    TDualList rowValues() const {
        TDualList values = m_grid.ToDualList(m_describedRow, true);
        for (int i = 0; i < m_form.MasterColumn.columnCount(); ++i) {
            const TZyColumn& header = m_form.MasterColumn.column(i);
            // The prefix keeps a header field apart from a grid column of the same name.
            values.AddItem(QStringLiteral("Master.") + header.FieldName, header.Value(), header.FieldType());
        }
        values.AddItem(QStringLiteral("STypeText"), m_form.STypeText);
        return values;
    }

    int m_describedRow;
    CodeNames& m_names;
};

// Line for one grid row. A text that names a grid column gives the row's cell or the column's own
// value; other texts go to the form.
class RowLine : public LineBuilder {
public:
    RowLine(TFormInfo& form, const TDualList& rule, int row, const QString& relation, CodeNames& names)
        : LineBuilder(form, rule, row, names), m_row(row), m_relation(relation) {}

    // False: the rule books only rows in which the field that its ObjectDocSum names is filled, and here it is empty.
    bool wanted() const {
        const QString field = m_rule.ByName(u"ObjectDocSum").trimmed();
        return field.isEmpty() || !m_grid.GetByField(field, m_row).isEmpty();
    }

protected:
    bool looksUp(const NamedCode&) const override { return true; }

    QString codeOf(const NamedCode& named) override {
        const QString source = m_rule.ByName(named.code);
        const TZyColumn* column = m_grid.ColumnByName(source);
        if (column && column->RowTops() == 0) return m_grid.GetByField(source, m_row).trimmed();
        return valueByName(source).text.trimmed();
    }

    // Relation gets the caller's text whatever the rule says, but the rule must have some text
    // there, since columns() skips empty ones. No text makes a row's rule unreadable, hence always
    // true.
    bool column(const TDualItem& item) override {
        if (item.Name == u"Relation")
            set(item, {m_relation});
        else
            set(item, value(item.Value));
        return true;
    }

private:
    Value value(const QString& text) {
        const TZyColumn* column = m_grid.ColumnByName(text);
        if (!column) return valueByName(text);
        // With RowTops other than 0 the value is taken from the column itself and is the same for
        // each row. codeOf() makes the same distinction.
        if (column->RowTops() != 0) return {column->Value().trimmed(), column->FieldType()};
        if (!text.contains(u'[')) return {m_grid.GetByField(text, m_row).trimmed(), column->FieldType()};
        // "[Rate]" becomes "Rate": the option's value replaces the cell. Its type is that of the
        // grid column with the option's name, or string if there is none.
        const QString option = text.mid(1).chopped(1);
        return {DmLocal().GetOption(option), typeOf(m_grid.ColumnByName(option))};
    }

    int m_row;
    QString m_relation;
};

class SumLine : public LineBuilder {
public:
    // Row 1 serves as the described row, so descriptions of a whole document quote the grid's
    // first row.
    SumLine(TFormInfo& form, const TDualList& rule, CodeNames& names) : LineBuilder(form, rule, 1, names) {}

    VoucherTotals m_roundedOff;

protected:
    // SubjectFree2Name thus stays out of these lines if the rule leaves it empty.
    bool looksUp(const NamedCode& named) const override { return named.alsoForWholeDocument; }
    QString codeOf(const NamedCode& named) override { return m_form.GetValue(m_rule.ByName(named.code)); }

    // The order of the tests matters: account levels and sums have to be recognised before value()
    // would take the text for a field. Only total() can give up on the rule.
    bool column(const TDualItem& item) override {
        const QString text = item.Value;
        if (text.startsWith(u"Moein") || text.startsWith(u"Kol")) {
            set(item, levels(item));
        } else if (const auto sum = columnSum(text)) {
            return total(item, *sum);
        } else {
            set(item, value(item));
        }
        return true;
    }

private:
    static int levelLength(const char* option) {
        return int(CleanTextToInt64(DmLocal().GetOption(QString::fromLatin1(option))));
    }

    TZyColumn* headerOf(const QString& text) const {  // header field that "Master.Field" names; null: none
        return m_form.MasterColumn.ColumnByName(QStringView(text).mid(7));
    }

    // Kol(Field) and Moein(Field): the account cut to its second or third level.
    QString level(const QString& reference) const {
        const bool third = reference.startsWith(u"Moein");
        if (!third && !reference.startsWith(u"Kol")) return {};
        // With lengths 1, 2 and 2 in the options, Kol cuts account 1030507 to 103, and Moein cuts
        // it to 10305. A shorter account stays whole.
        int length = levelLength("SubjectLevel0") + levelLength("SubjectLevel1");
        if (third) length += levelLength("SubjectLevel2");
        return m_form.GetValue(fieldOf(reference)).trimmed().left(length);
    }
    static QString fieldOf(const QString& reference) {
        // "Moein(" has six characters and "Kol(" four; the closing bracket goes as well.
        return reference.mid(reference.startsWith(u"Moein") ? 6 : 4).chopped(1);
    }

    // Two references can be joined, as in "Kol(A)+Moein(B)"; further ones are ignored. The first
    // alone decides the type: that of its header field, or else of the grid column named like the
    // voucher column.
    Value levels(const TDualItem& item) {
        const QStringList references = SplitText(item.Value, u"+");
        const QString field = fieldOf(references[0]);
        const TZyColumn* source = field.contains(u"Master") ? headerOf(field) : m_grid.ColumnByName(item.Name);
        return {level(references[0]) + (references.size() > 1 ? level(references[1]) : QString()), typeOf(source)};
    }

    bool total(const TDualItem& item, const ColumnSum& sum) {
        // Without such a column in the grid, the amount is left out and the rest of the rule still
        // applies.
        if (!m_grid.ColumnByName(sum.field)) return true;
        if (!sum.isSound()) return false;
        // The remainder is kept for restoreExactSums(): 20.8 without decimals is written as 21,
        // with -0.2 rounded off. What ColumnSum took to reach its zeros isn't part of it, so that
        // can't come back.
        const Amount exact = sum.over(m_grid, m_rule), rounded = exact.rounded(numberFormat().roundNumber);
        if (item.Name == u"Bedehkar") m_roundedOff.debit = exact - rounded;
        if (item.Name == u"Bestankar") m_roundedOff.credit = exact - rounded;
        set(item, {rounded.text(), ftInteger});
        return true;
    }

    // Header fields and bracketed texts go straight to the form unless they are joined by "+".
    // Otherwise a grid column named like the voucher column decides the type, and without one the
    // source column does.
    Value value(const TDualItem& item) {
        const QString& text = item.Value;
        if (text.contains(u"Master") && !text.contains(u'+'))
            return {m_form.GetValue(text).trimmed(), typeOf(headerOf(text))};
        if (text.contains(u'[') && !text.contains(u'+')) return {m_form.GetValue(text).trimmed()};
        const TZyColumn* source = m_grid.ColumnByName(text);
        if (const TZyColumn* target = m_grid.ColumnByName(item.Name)) {
            const Value found = valueByName(text);
            // A text such as "12/5" can't be stored as a number, so it gets the source column's
            // type, or string if the text names no column.
            const bool isText = target->FieldType() == ftInteger && found.text.contains(u'/');
            return {found.text, isText ? typeOf(source) : target->FieldType()};
        }
        if (!source) return valueByName(text);
        const QString stored = source->Value().trimmed();
        // A bracket in the column's value marks it as a reference, which the form has to resolve.
        return {stored.contains(u'[') ? m_form.GetValue(text).trimmed() : stored, source->FieldType()};
    }
};

}  // namespace

// If the rule doesn't want the row, the record holds just the columns from the LineBuilder
// constructor, and so no amounts.
TDualList RowToSanad(TFormInfo& form, int row, const TDualList& rule, const QString& relation, CodeNames& names) {
    RowLine line(form, rule, row, relation, names);
    if (line.wanted()) line.columns();
    return line.m_line;
}

// The rounded-off decimals are returned beside the record, because the written amounts no longer
// show them.
DocumentLine SumToSanad(TFormInfo& form, const TDualList& rule, CodeNames& names) {
    SumLine line(form, rule, names);
    line.columns();
    return {line.m_line, line.m_roundedOff};
}

bool isRowRule(const TDualList& rule) {
    return isAny(rule.ByName(u"ObjectDocPro"), {u"RowToSanad", u"RowToSanadS"});
}

// NoSanadForLine names a grid column, and only a cell of exactly "1" suppresses the line. This is
// the reverse of ObjectDocSum, where a filled cell lets the row be booked.
bool givesNoLine(const TDualList& rule, const GridTable& grid, int row) {
    const QString field = rule.ByName(u"NoSanadForLine");
    return !field.isEmpty() && grid.GetByField(field, row) == u"1";
}

// A voucher without lines has no maximum, which reads as 0 and gives place 1. Places may be
// fractions: after 7.5 comes 8.5. The place isn't reserved, so a second call before the line is
// inserted gives the same one.
double NextSanadOrder(TZyQuery query, const QString& table, int sanadNum) {
    const QString next =
        query.ExecSQLScaler(sql(u"Select Max(SanadOrder)+1 As MaxRel From %i Where SanadNum=%n", table, sanadNum),
                            QStringLiteral("MaxRel"));
    const double order = CleanTextToReal(next);
    return order == 0 ? 1 : order;
}

void DeleteRows(GridTable& grid, int rasidNum, int objectNum) {
    // Going from the last row to the first, a deletion doesn't move rows that are still to be
    // checked. Row 0 is left out, as data rows start at 1.
    for (int row = grid.rowCount() - 1; row >= 1; --row)
        if (grid.GetByField(u"RasidNum", row) == QString::number(rasidNum) &&
            grid.GetByField(u"ObjectNum", row) == QString::number(objectNum))
            grid.DelRow(row);
}
