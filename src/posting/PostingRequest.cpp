/*
 * Parses the texts that scripts pass into a PostingRequest, and lends the form the posting's year
 * through PostingScope. The constructor reads recognizeField before it settles the year, since
 * "column-N" chooses the second database and thereby the year of new documents. PostingScope
 * restores the form in its destructor, so this happens also when an exception ends the posting.
 */
#include "posting/PostingRequest.h"

#include "session/Session.h"
#include "toolkit/values/ConversionError.h"
#include "toolkit/values/Texts.h"

namespace {

int wholeNumber(const QString& text) {
    bool isNumber = false;
    const int number = text.trimmed().toInt(&isNumber);
    if (!isNumber) throw ConversionError(QStringLiteral("'%1' is no whole number").arg(text));
    return number;
}

// Works out a value such as "12+activedoreh": 15 in period 3. Any other text behind "+" is dropped.
QString withPeriod(const QString& value) {
    const qsizetype plus = value.indexOf(u'+');
    if (plus < 0) return value;
    if (value.mid(plus + 1).trimmed().compare(u"activedoreh", Qt::CaseInsensitive) != 0) return value.left(plus);
    return QString::number(wholeNumber(value.left(plus)) + wholeNumber(session().ActiveDorehCode));
}

}  // namespace

PostingRequest::PostingRequest(const QString& tables, const QString& recognizeField, const QString& recognizeValue,
                               bool avalDore, const QString& yearMode)
    : vouchers(activeVouchers()), field(recognizeField.trimmed()), opening(avalDore), PostingYearMode(yearMode) {
    const QStringList names = SplitText(tables, u"-");
    if (!tables.trimmed().isEmpty()) vouchers.lines = names[0];
    if (names.size() > 1) vouchers.headers = names[1];
    // "NoChek" counts only as the whole text, in this letter case. It leaves `field` empty, so the
    // document id finds the old lines.
    if (field == u"NoChek") {
        checksForStrays = false;
        field.clear();
    }
    if (field.contains(u'-')) {
        const QStringList parts = SplitText(field, u"-");
        field = parts[0];
        NewYearSanadNum = int(CleanTextToInt64(parts[1]));
        vouchers.secondDatabase = true;
    }
    setValue(recognizeValue);
    const bool nextYear = sameName(yearMode.trimmed(), u"newyear");
    if (nextYear || vouchers.secondDatabase) vouchers.year = yearOfNewDocuments();
    if (nextYear) vouchers.inNetwork = false;
}

void PostingRequest::setValue(const QString& recognizeValue) {
    // "7-ab" gives value "7" and secondField "ab"; "7-ab-x" also sets evenWithoutAmounts. All
    // three members are set anew, so a second call leaves nothing of the first.
    const QStringList parts = SplitText(recognizeValue, u"-");
    evenWithoutAmounts = parts.size() == 3;
    secondField = parts.size() > 1 ? parts[1] : QString();
    value = withPeriod(parts.size() > 1 ? parts[0] : recognizeValue);
}

QString yearOfNewDocuments() {
    const QString year = session().NewYearValue.trimmed();
    return year.isEmpty() ? session().ActiveYear : year;
}

PostingScope::PostingScope(TFormInfo& form, const PostingRequest& request)
    : m_form(form), m_kinds{form.AType, form.SType, form.VType, form.ATypeText, form.STypeText, form.VTypeText} {
    if (form.Grid) m_currentRow = form.Grid->currentRow();
    form.ActiveYear = request.vouchers.year;
}

PostingScope::~PostingScope() {
    // The year is emptied, not put back to an earlier value. This and the cursor's return happen
    // also after completed(), which just keeps the document kinds from being reset.
    m_form.ActiveYear.clear();
    if (m_form.Grid) m_form.Grid->setCurrentRow(m_currentRow);
    if (m_completed) return;
    m_form.AType = m_kinds.aType;
    m_form.SType = m_kinds.sType;
    m_form.VType = m_kinds.vType;
    m_form.ATypeText = m_kinds.aText;
    m_form.STypeText = m_kinds.sText;
    m_form.VTypeText = m_kinds.vText;
}
