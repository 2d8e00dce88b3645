/*
 * Turns a list of columns into an upright form in a modal window and writes the edited values
 * back. ShowForm() runs the whole course: fill() copies the columns behind a header column,
 * fitSize() sets the measures, exec() waits, and on acceptance the values return to the list by
 * position. accept() puts the columns to objectionTo() in turn and stays open at the first
 * objection. reject() compares values() with the snapshot from fill(), and may itself end in
 * accept().
 */
#include "dialogs/details/GetRow.h"

#include "dialogs/DialogLook.h"
#include "dialogs/details/CellDetails.h"
#include "session/Services.h"
#include "toolkit/grids/ZyRStringGrid.h"
#include "toolkit/look/Theme.h"

#include <QBoxLayout>
#include <QRegularExpression>

namespace {

constexpr int usualWidth = 510, usualTitleWidth = 170, mostLines = 14, cancelled = 2;

constexpr Phrase titles{u"عنوان", u"Field", u"الحقل"}, valueTitle{u"مقدار", u"Value", u"القيمة"},
    save{u"ذخیره", u"Save", u"حفظ"}, cancel{u"انصراف", u"Cancel", u"إلغاء"},
    required{u"«%1» باید پر شود.", u"\"%1\" must be filled in.", u"يجب ملء «%1»."},
    wrongLength{u"«%1» باید %2 نویسه باشد.", u"\"%1\" must have %2 characters.", u"يجب أن يكون عدد خانات «%1»: %2"},
    notAccepted{u"مقدار «%1» درست نیست.", u"The value of \"%1\" is not right.", u"قيمة «%1» غير صحيحة."},
    saveChanges{u"تغییرات ذخیره شود؟", u"Save the changes?", u"هل تريد حفظ التغييرات؟"};

bool isEmpty(const TZyColumn& column) {
    // A date with only its century and strokes.
    static const QRegularExpression blankDate(QStringLiteral("^\\d{0,2}[ /]*$"));
    // "14  /  /" matches and counts as empty; "1403/  /" has a third digit in a row and doesn't.
    return column.isDate() ? blankDate.match(column.Value()).hasMatch() : column.Value().trimmed().isEmpty();
}

bool wantsFixedSize(const TZyColumn& column) {
    // target() gives a pointer only if the handler holds a plain function pointer of this very
    // type. FixSize wrapped in a lambda isn't recognised and gets the general message.
    const auto* handler = column.OnSaveColumn.target<decltype(&TFrmGetRow::FixSize)>();
    return handler && *handler == &TFrmGetRow::FixSize;
}

}  // namespace

RecordWindowWidths& recordWindowWidths() {
    static RecordWindowWidths widths;
    return widths;
}

TFrmGetRow::TFrmGetRow(QWidget* parent)
    : DialogFrame(QStringLiteral("pencil-square"), parent), m_grid(new TZyRStringGrid(this)) {
    GridTable& table = m_grid->table();
    table.AdvOptions |= EnterNext | ShowImportant;
    table.OnShowDetail = TFrmDetail::ShowDetail;
    table.OnEndRow = [this](TZyColumn& column, int, int) {
        accept();
        return column.Value();
    };
    colourRows(table);
    body().addWidget(m_grid);
}

int TFrmGetRow::ShowForm(const QString& caption, TZyColumnList& list, TFormMode mode) {
    GridTable& table = m_grid->table();
    const int first = list.columnCount() > 0 && list.column(0).FieldName.isEmpty() ? 1 : 0;
    setHeading(caption);
    fill(list, first);
    table.Readonly = mode == FmViewMode || mode == FmDeleteMode;
    // Both read-only modes drop OnEndRow, so that Enter on the last line doesn't accept; a
    // deletion takes the button or its key.
    if (mode == FmViewMode) {
        addClose();
        table.OnEndRow = {};
    } else if (mode == FmDeleteMode) {
        addOkAndCancel(QStringLiteral("Ctrl+Enter"));
        table.OnEndRow = {};
    } else {
        addButton(save, QStringLiteral("Ctrl+S"), [this] { accept(); });
        addButton(cancel, QStringLiteral("Esc"), [this] { reject(); });
    }
    fitSize();
    m_grid->setFocus();
    if (exec() != Accepted) return cancelled;
    // Column 0 here is the header, so column 1 belongs to the list's column 0, or to its column 1
    // where the row-state column was left out.
    for (int index = 1; index < table.columnCount(); ++index)
        list.column(first + index - 1).setValue(table.column(index).Value());
    return Accepted;
}

void TFrmGetRow::fill(TZyColumnList& list, int first) {
    GridTable& table = m_grid->table();
    table.clearColumns();
    TZyColumn& header = table.addColumn();
    header.Title = titles;
    header.setValue(valueTitle);
    for (int index = first; index < list.columnCount(); ++index) {
        TZyColumn& line = table.addColumn();
        line.Assign(list.column(index));
        line.Editmask = list.column(index).Editmask;
        line.setVisible(list.column(index).Visible());
    }
    for (int index = 0; index < table.columnCount(); ++index)  // values start beside their titles, numbers too
        if (table.column(index).Alignment != taCenter)
            table.column(index).Alignment = layoutDirection() == Qt::RightToLeft ? taRightJustify : taLeftJustify;
    table.columnsChanged();
    // The cursor starts on the first editable line, or on the last line if none before it is
    // editable. An editable column with IsSetFocus overrides that; of several, the last one wins.
    int start = 1;
    while (start + 1 < table.rowCount() && table.ColumnByCol(start)->ReadOnly) ++start;
    for (const int line : table.dataRows())
        if (table.ColumnByCol(line)->IsSetFocus && !table.ColumnByCol(line)->ReadOnly) start = line;
    table.placeCursor(1, start);
    table.FirstShow = true;
    m_opened = values();
}

void TFrmGetRow::fitSize() {
    // Taken out and reset to 0 in one step. {200, 0} gives titles of 200 in a window of 510; {0,
    // 700} gives 170 and 510.
    const RecordWindowWidths widths = std::exchange(recordWindowWidths(), {});
    m_grid->setTitleWidth(widths.title != 0 ? widths.title : usualTitleWidth);
    const int lines = std::clamp(m_grid->table().rowCount() - 1, 1, mostLines);
    m_grid->setMinimumHeight(Measure::columnTitles + lines * m_grid->defaultRowHeight() + 4);
    resize(widths.title != 0 && widths.window > 0 ? widths.window : usualWidth, minimumSizeHint().height());
}

QStringList TFrmGetRow::values() const {
    const GridTable& table = m_grid->table();
    QStringList all;
    // Blank fields become the same empty string, so a date that has gained just its strokes is no
    // change to ask about.
    for (int index = 1; index < table.columnCount(); ++index)
        all << (isEmpty(table.column(index)) ? QString() : table.column(index).Value());
    return all;
}

QString TFrmGetRow::objectionTo(TZyColumn& column) {
    const QString title = column.Title.trimmed();
    // A blank is refused unless IsNull allows it, and an allowed blank still goes to the save
    // handler. An empty text from the handler means refusal; any other text it returns is dropped.
    if (!column.IsNull && isEmpty(column)) return required.text().arg(title);
    if (!column.OnSaveColumn || !column.OnSaveColumn(column, 1, column.RealCol()).isEmpty()) return {};
    return wantsFixedSize(column) ? wrongLength.text().arg(title, QString::number(column.MaxLength))
                                  : notAccepted.text().arg(title);
}

void TFrmGetRow::accept() {
    GridTable& table = m_grid->table();
    if (!m_grid->finishEdit()) return;
    for (int index = 1; index < table.columnCount() && !table.Readonly; ++index) {
        const QString objection = objectionTo(table.column(index));
        if (objection.isEmpty()) continue;
        // The watch of an earlier refusal goes first. It compares another column or an older
        // value, and the cursor's jump below could make it wipe out the new message.
        disconnect(m_grid, &TZyVelmoraGrid::currentChanged, this, nullptr);
        refuse(objection);
        if (const int line = table.realCol(index); line > 0) table.placeCursor(1, line);
        // The objection goes once the line is left with another value.
        connect(m_grid, &TZyVelmoraGrid::currentChanged, this, [this, index, refused = table.column(index).Value()] {
            if (m_grid->table().column(index).Value() != refused) refuse({});
        });
        return m_grid->setFocus();
    }
    DialogFrame::accept();
}

void TFrmGetRow::reject() {
    // The edit ends before the comparison, so that the value being typed counts too. Yes may still
    // be refused by accept(); Cancel matches neither branch, and the window stays open.
    m_grid->finishEdit();
    const bool changed = values() != m_opened;
    const int answer = changed ? ShowDialogBox({}, saveChanges, BoxIcon::Question, BoxButtons::YesNoCancel) : AnswerNo;
    if (answer == AnswerYes) accept();
    if (answer == AnswerNo) DialogFrame::reject();
}

QString TFrmGetRow::FixSize(TZyColumn& column, int, int) {
    // With a MaxLength of 10, nine characters give the empty text, which objectionTo() takes as a
    // refusal.
    return column.Value().size() == column.MaxLength ? QStringLiteral("true") : QString();
}
