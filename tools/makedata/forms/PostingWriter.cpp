/*
 * Reads lines such as "debit ACCOUNT AMOUNT : description" and stores each as a row of ObjectDoc.
 * Account, amount and description are checked against the fields, options and accounts in the
 * form's context before the row is written, so the context must know the form's fields by then.
 * Settings below a line are applied last, on top of the columns made here.
 */
#include "PostingWriter.h"

#include <QRegularExpression>

namespace {

// A field that a rule reads must exist, or the voucher would lack an account or an amount without a word.
void checkFields(const FormContext& form, const QString& text, const Place& place) {
    // The sign behind a name is looked at but not consumed, so it can also begin the next match:
    // "Price+Master.Tax" gives Price, a field of the grid, and Tax, one of the header. Numbers and
    // words between blanks don't match.
    static const QRegularExpression field(QStringLiteral(R"((?:^|\[|\+)(Master\.)?([A-Za-z]\w*)(?=\]|\+|$))"));
    for (auto found = field.globalMatch(text); found.hasNext();) {
        const auto match = found.next();
        const Names& fields = match.capturedLength(1) > 0 ? form.headerFields : form.gridFields;
        if (fields.count(match.captured(2)) == 0)
            throw SourceError(place,
                              QStringLiteral("the form has no field %1%2").arg(match.captured(1), match.captured(2)));
    }
}

}  // namespace

void PostingWriter::write(FormContext& form, const std::vector<PostingLine>& lines) {
    int number = 0;
    for (const auto& [eachRow, line] : lines) {
        QString text = line.text;
        const QString note = cutBehind(text, QStringLiteral(" : "));
        const QStringList words = text.split(QLatin1Char(' '), Qt::SkipEmptyParts);
        const bool debit = words.value(0) == QLatin1String("debit");
        // The size is tested first, so words[0] is read only when it exists. Account and amount
        // can't contain blanks, as either would then count as several words.
        if (words.size() != 3 || (!debit && words[0] != QLatin1String("credit")) || note.isEmpty())
            throw SourceError(line.place,
                              QStringLiteral("should read \"debit ACCOUNT AMOUNT : description\", or credit"));

        const QString account = words[1], amount = words[2];
        // An account in brackets is an option; otherwise it is made of fields.
        if (account.startsWith(QLatin1Char('[')))
            form.checkOptions(account, line.place);
        else
            checkFields(form, account, line.place);
        checkFields(form, amount, line.place);
        form.checkAccounts(account, line.place);
        checkFields(form, note, line.place);

        // The second rule of form 12 gets the number 1202. A debit for each row is RowToSanad with
        // BedRow, a credit for the document SumToSanad with Bes. The amount goes into one of the
        // two amount columns, and the other isn't set.
        ColumnValues values{
            {QStringLiteral("ObjectDocId"), QString::number(form.id * 100 + ++number)},
            {QStringLiteral("ObjectID"), QString::number(form.id)},
            {QStringLiteral("ObjectDocPro"), eachRow ? QStringLiteral("RowToSanad") : QStringLiteral("SumToSanad")},
            {QStringLiteral("ObjectDocDetail"),
             (debit ? QStringLiteral("Bed") : QStringLiteral("Bes")) + (eachRow ? QStringLiteral("Row") : QString())},
            {QStringLiteral("SubjectCode"), account},
            {debit ? QStringLiteral("Bedehkar") : QStringLiteral("Bestankar"), amount},
            {QStringLiteral("DocNote"), note}};
        form.applySettings(m_rules, line.children, values);
        m_rules.write(values, line.place);
    }
}
