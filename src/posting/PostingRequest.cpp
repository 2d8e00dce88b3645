#include "posting/PostingRequest.h"

#include "catalog/DmLocal.h"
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

// "12+activedoreh" is document 12 of the active period.
QString withPeriod(const QString& value) {
    const qsizetype plus = value.indexOf(u'+');
    if (plus < 0) return value;
    if (value.mid(plus + 1).trimmed().compare(u"activedoreh", Qt::CaseInsensitive) != 0) return value.left(plus);
    return QString::number(wholeNumber(value.left(plus)) + wholeNumber(session().ActiveDorehCode));
}

const QString softwareKind = QStringLiteral("SoftwareKind");

}  // namespace

PostingRequest::PostingRequest(const QString& tables, const QString& recognizeField, const QString& recognizeValue,
                               bool avalDore)
    : field(recognizeField.trimmed()), opening(avalDore) {
    if (!tables.trimmed().isEmpty()) lineTable = tables.trimmed();
    if (lineTable.contains(u'-')) {
        const QStringList names = SplitText(lineTable, u"-");
        lineTable = names[0];
        headerTable = names[1];
    }
    if (field == u"NoChek") {
        checksForStrays = false;
        field.clear();
    }
    if (field.contains(u'-')) {
        const QStringList parts = SplitText(field, u"-");
        field = parts[0];
        presetNumber = int(CleanTextToInt64(parts[1]));
        intoSecondDatabase = true;
    }
    const QStringList parts = SplitText(recognizeValue, u"-");
    evenWithoutAmounts = parts.size() == 3;
    if (parts.size() > 1) secondField = parts[1];
    value = withPeriod(parts.size() > 1 ? parts[0] : recognizeValue);
}

PostingScope::PostingScope(TFormInfo& form, const PostingRequest& request)
    : m_form(form), m_activeYear(session().ActiveYear), m_kinds{form.AType,     form.SType,     form.VType,
                                                                form.ATypeText, form.STypeText, form.VTypeText} {
    PostingState& state = postingState();
    if (form.Grid) m_currentRow = form.Grid->currentRow();
    state.PostingStampTime.clear();
    state.PostingStampDate.clear();
    state.PostingStampUser.clear();
    state.CurrentSanadTable = request.headerTable;
    state.CurrentDocumentTable = request.lineTable;

    const bool nextYear = state.PostingYearMode.trimmed().compare(u"newyear", Qt::CaseInsensitive) == 0;
    if (nextYear || request.intoSecondDatabase) switchToNextYear();
    if (nextYear) {
        state.PostingYearMode.clear();
        m_withoutNetwork = true;
        m_softwareKind = DmLocal().GetOption(softwareKind);
        DmLocal().OptionList.SetByName(softwareKind, {});
    }
}

PostingScope::~PostingScope() {
    PostingState& state = postingState();
    session().ActiveYear = m_activeYear;
    if (m_withoutNetwork) DmLocal().OptionList.SetByName(softwareKind, m_softwareKind);
    state.CurrentSanadTable = QStringLiteral("Sanads");
    state.CurrentDocumentTable = QStringLiteral("Documents");
    state.PostingDate.clear();
    state.NewYearSanadNum = 0;
    state.VSaveSanad = true;
    if (m_form.Grid) m_form.Grid->setCurrentRow(m_currentRow);
    if (m_completed) return;
    m_form.AType = m_kinds.aType;
    m_form.SType = m_kinds.sType;
    m_form.VType = m_kinds.vType;
    m_form.ATypeText = m_kinds.aText;
    m_form.STypeText = m_kinds.sText;
    m_form.VTypeText = m_kinds.vText;
}

void PostingScope::switchToNextYear() {
    if (const QString year = session().NewYearValue.trimmed(); !year.isEmpty()) session().ActiveYear = year;
}
