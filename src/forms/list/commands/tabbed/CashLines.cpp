/*
 * Turns one cash record, or one operation of a cheque, into voucher lines that have an account, an
 * amount on one side and a description. The kind picks the description templates, and the kind
 * with AType picks the verbs for debit and credit. Debit lines are made before credit lines. A
 * side that is split is read from the table of parts, a line for each part; if no parts are found
 * there, a cheque falls back to a single line for the whole amount. Whether the two sides balance
 * isn't tested here: makeLines in CashPosting.cpp does that before anything is written.
 */
#include "forms/list/commands/tabbed/CashLines.h"

#include "catalog/DocumentKinds.h"
#include "catalog/FormInfo.h"
#include "catalog/OwnQueries.h"
#include "catalog/formulas/RowTemplate.h"
#include "forms/list/tabbed/ChequeColumns.h"
#include "toolkit/values/Texts.h"

namespace {

struct Templates {
    QString usual, other;  // `other` is for opening balances and petty-cash lines
};

// A kind that is in none of the lists gets empty templates, and its description is then just the
// verb, if any, and names.
Templates templatesOf(const QString& kind) {
    static const QHash<QString, QString> subjects{
        {"hazineh", "هزینه"},    {"daramad", "درآمد"},  {"enteghal", "انتقال حساب "},
        {"bardasht", "وجه نقد"}, {"vazis", "وجه نقد"},  {"dpos", "وجه Pos"},
        {"ppos", "وجه Pos"},     {"dhavaleh", "حواله"}, {"phavaleh", "حواله"},
        {"dnaghd", "نقد"},       {"pnaghd", "نقد"},
    };
    const QString reason = QStringLiteral("{بابت [F13] [F15]} {([F16])}");
    if (subjects.contains(kind)) return {subjects[kind] + " به شماره [F1] ، تاريخ [F14]" + reason, {}};
    if (kind == u"tankhah") return {"پرداخت تنخواه به تاریخ [F14]", "هزینه {بابت [F13]}"};
    if (kind != u"dcheck" && kind != u"pcheck") return {};
    const QString cheque = QString(" به شماره [F28] ، تاريخ [F6] ") + (kind == u"dcheck" ? "[F7] " : "") + reason;
    return {"چک" + cheque, "چک اول دوره" + cheque};
}

// One row may serve several kinds, written with spaces between them; the pair of kind and aType
// finds the row.
struct Words {
    const char* kinds;
    int aType;
    const char *debit, *credit;
};
constexpr Words actionWords[] = {
    {"hazineh", 0, "پرداخت", "پرداخت"},
    {"daramad", 0, "دریافت", "پرداخت"},
    {"bardasht dpos dnaghd dcheck", 1, "دریافت", "پرداخت"},
    {"vazis ppos", 1, "پرداخت", "دریافت"},
    {"dhavaleh", 1, "دریافت", "ارسال"},
    {"phavaleh", 2, "دریافت", "ارسال"},
    {"pnaghd", 2, "دریافت", "پرداخت"},
    {"dcheck", 3, "دریافت", "ارسال"},
    {"dcheck", 5, "وصول", "وصول"},
    {"dcheck", 6, "خرج", "خرج"},
    {"dcheck pcheck", 7, "استرداد", "استرداد"},
    {"dcheck", 8, "برگشت", "برگشت"},
    {"dcheck", 17, "وصول نقدي", "وصول نقدي"},
    {"pcheck", 18, "دریافت", "صدور"},
    {"pcheck", 20, "پرداخت", "پرداخت"},
};

// The kinds are split and compared as whole words. For pcheck and 7 the row "dcheck pcheck"
// matches. Where nothing matches the verbs are empty, and the blank that usual() puts after them
// is trimmed in add().
Words wordsOf(const QString& kind, qint64 aType) {
    for (const Words& row : actionWords)
        if (row.aType == aType && QString::fromLatin1(row.kinds).split(u' ').contains(kind)) return row;
    return {"", 0, "", ""};
}

// The fields of a party stand in the order of CashLine::account, and add() relies on the names
// being at 1 and 3.
QStringList accountOf(const TDualList& record, const Party& party) {
    QStringList account;
    for (const char* field : party) account << record.ByName(QString::fromLatin1(field)).trimmed();
    return account;
}

QStringList openingAccount() {
    const QString code = placeholderNamed(u"TarazE").trimmed();
    return {{}, {}, code, {}};  // the line's writer finds its name
}

enum class CashSide { Debit, Credit };

class LineMaker {
public:
    // Kind and record are held by reference, so the maker must not outlive the call that it
    // serves.
    LineMaker(const CashKind& kind, const TDualList& record)
        : m_kind(kind),
          m_record(record),
          m_templates(templatesOf(kind.name)),
          m_words(wordsOf(kind.name, number(u"AType"))) {}

    std::vector<CashLine> make() {
        if (m_kind.isCheque()) {
            addChequeDebit();
            addChequeCredit();
        } else {
            addCashLines();
        }
        return m_lines;
    }

private:
    qint64 number(QStringView field) const { return CleanTextToInt64(m_record.ByName(field)); }
    QString usual(const char* word) const { return QString::fromUtf8(word) + u' ' + m_templates.usual; }
    QString ofPart(const char* word) const { return QString::fromUtf8(word) + " قسمتی از " + m_templates.usual; }
    // accountSet tells which side the parts belong to: 0 asks for the debit, 1 for the credit.
    bool isSplit(int accountSet) const { return number(u"F29") == hasChequeParts && m_kind.accountSet == accountSet; }
    // A received cheque that is given back. Its parts were credited to the first party, so they
    // move to the debit.
    bool isRefund() const { return number(u"SType") == receivedChequeGroup && number(u"AType") == chequeBackKind; }
    QString chequeParts() const {
        return sql("Select * From %i Where IDMCheck=%n Order By 1", m_kind.partsTable, m_record.ByName(u"IDMCheck"));
    }

    // The description ends in the names of the party on the other side.
    CashLine& add(CashSide side, const QStringList& account, const QString& amount, const QString& text,
                  const TDualList& values, const Party& other) {
        // An empty name adds nothing, not even a blank. The names come from the whole record, also
        // for the line of a part.
        const QStringList names = accountOf(m_record, other);
        QString note = ExpandRowTemplate(text, values).trimmed();
        for (const QString& name : {names[1], names[3]})
            if (!name.isEmpty()) note += u' ' + name;
        const bool debit = side == CashSide::Debit;
        return m_lines.emplace_back(CashLine{account, debit ? amount : "0", debit ? "0" : amount, note.trimmed()});
    }

    void addWhole(CashSide side, const QStringList& account, const QString& text, const Party& other) {
        add(side, account, m_record.ByName(u"F10"), text, m_record, other);
    }

    // False: the statement found none.
    bool addParts(CashSide side, const QString& statement, const Party& party, const QString& text,
                  const Party& other) {
        TZyQuery parts = companyRecords(statement);
        for (; !parts.atEnd(); parts.next()) {
            // The values are copied anew for each part, with only F13 replaced. The description
            // thus gives the part's own reason, while its other fields still come from the record.
            TDualList part, values = m_record;
            part.FillDataBase(parts);
            values.SetByName(u"F13", part.ByName(u"F13"));
            add(side, accountOf(part, party), part.ByName(u"F31"), text, values, other).partNote = part.ByName(u"F13");
        }
        return parts.recordCount() > 0;
    }

    void addCashLines() {
        const Party& debited = m_kind.accountSet != 0 ? secondParty : firstParty;
        const Party& credited = m_kind.accountSet != 0 ? firstParty : secondParty;
        addWhole(CashSide::Debit, accountOf(m_record, debited), usual(m_words.debit), credited);
        if (!m_kind.isPettyCash())
            return addWhole(CashSide::Credit, accountOf(m_record, credited), usual(m_words.credit), debited);
        // The result isn't used: without such lines there is no credit, and the balance check in
        // the posting refuses a debit that stands alone.
        addParts(CashSide::Credit, sql("Select * From HDTankhah Where IDMNaghd=%n", m_record.ByName(u"IDMNaghd")),
                 firstParty, m_templates.other, secondParty);
    }

    // An opening cheque has one side in the opening account: the debit for pcheck, the credit for
    // dcheck. The other side keeps its party, and both take the opening template.
    void addWholeCheque(CashSide side, QStringView openedHere, const char* word, const Party& own, const Party& other) {
        const bool opening = number(u"AType") == openingKind;
        addWhole(side, opening && m_kind.name == openedHere ? openingAccount() : accountOf(m_record, own),
                 opening ? m_templates.other : usual(word), other);
    }

    void addChequeDebit() {
        // addParts adds lines as it answers, so the order of the tests matters. A false answer
        // means that nothing was added, and the next choice may be tried without doubling a line.
        if (isRefund() && addParts(CashSide::Debit, chequeParts(), firstParty, ofPart(m_words.credit), secondParty))
            return;
        if (isSplit(0) && addParts(CashSide::Debit, chequeParts(), secondParty, ofPart(m_words.debit), firstParty))
            return;
        addWholeCheque(CashSide::Debit, u"pcheck", m_words.debit, secondParty, firstParty);
    }

    void addChequeCredit() {
        // In a refund the parts are already on the debit side, so the credit is a single line for
        // the whole amount.
        if (!isRefund() && isSplit(1) &&
            addParts(CashSide::Credit, chequeParts(), firstParty, ofPart(m_words.credit), secondParty))
            return;
        addWholeCheque(CashSide::Credit, u"dcheck", m_words.credit, firstParty, secondParty);
    }

    const CashKind& m_kind;
    // Must be declared before m_words, whose initial value reads AType from this record through
    // number(): members are set up in the order of their declaration.
    const TDualList& m_record;
    const Templates m_templates;
    const Words m_words;
    std::vector<CashLine> m_lines;
};

}  // namespace

std::vector<CashLine> cashLines(const CashKind& kind, const TDualList& record) {
    return LineMaker(kind, record).make();
}
