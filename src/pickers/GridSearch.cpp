/*
 * Searches the cells of a grid for a typed text and moves the cursor to the first hit.
 * searchInGrid builds the dialog and keeps the history of texts in a file; each OK runs goTo,
 * which walks the rows, and only a hit lets the window close. The typed text and the cells both
 * pass through comparable, so a change to it touches both sides alike.
 */
#include "pickers/GridSearch.h"

#include "dialogs/DialogFrame.h"
#include "pickers/TypedText.h"
#include "session/Markers.h"
#include "sqlserver/Collation.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/values/Texts.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFile>
#include <QLabel>
#include <QVBoxLayout>

namespace {

constexpr int keptTexts = 30;

struct Wanted {
    QString text;
    bool exact, upwards, fromCurrentRow;
};

// Either keyboard's letters and digits.
QString comparable(const QString& text) {
    return sqlserver::withPersianLetters(latinDigits(text.trimmed()));
}

bool goTo(GridTable& grid, const Wanted& wanted) {
    // Row 0 is never searched. The current row itself is included, and the columns of a row go in
    // display order even when the rows are walked upwards.
    const int first = wanted.fromCurrentRow ? grid.currentRow() : wanted.upwards ? grid.rowCount() - 1 : 1;
    for (int row = first; row >= 1 && row < grid.rowCount(); row += wanted.upwards ? -1 : 1)
        for (int col = 1; col < grid.VisibleColumn() && !grid.rowState(row).Hidden; ++col) {
            // col counts displayed columns, as select() takes them; the cell is fetched by the
            // column's own index.
            const int index = grid.RealToColumn(col);
            const QString cell = comparable(editorText(grid.column(index), grid.cell(index, row)));
            // An empty text finds an empty cell when exact, and nothing otherwise.
            if (wanted.exact ? cell == wanted.text : !wanted.text.isEmpty() && containsTyped(cell, wanted.text))
                return grid.select(col, row);
        }
    return false;
}

}  // namespace

void searchInGrid(GridTable& grid) {
    QFile file(markerPath(Marker::SearchHistory));
    QStringList history = file.open(QIODevice::ReadOnly)
                              ? QString::fromUtf8(file.readAll()).split(u'\n', Qt::SkipEmptyParts)
                              : QStringList();
    file.close();

    DialogFrame window(QStringLiteral("search"));
    window.setHeading(Phrase{u"جستجوي اطلاعات", u"Find", u"بحث"});
    auto* text = new QComboBox;
    text->setEditable(true);
    text->setCompleter(nullptr);
    text->addItems(history);
    // Filling an empty box selects its first entry, which would stand there as the text.
    text->clearEditText();
    window.body().addWidget(fieldLabel(Phrase{u"مورد جستجو", u"Text", u"النص"}));
    window.body().addWidget(text);
    const auto addChoice = [&](const Phrase& caption) {
        auto* choice = new QCheckBox(caption);
        window.body().addWidget(choice);
        return choice;
    };
    const QCheckBox* exact = addChoice({u"جستجوي دقيق عبارت", u"The whole cell", u"الخلية كاملة"});
    const QCheckBox* upwards = addChoice({u"از پايين به بالا", u"From the bottom upwards", u"من الأسفل إلى الأعلى"});
    const QCheckBox* fromCurrentRow = addChoice({u"جستجو از خط جاري", u"From the current row", u"من السطر الحالي"});
    window.addOkAndCancel();
    window.mayConfirm = [&] {
        const QString typed = comparable(text->currentText());
        // A repeated text moves to the front instead of standing twice. Texts that aren't found
        // are kept as well.
        history.removeAll(typed);
        history.prepend(typed);
        const bool found = goTo(grid, {typed, exact->isChecked(), upwards->isChecked(), fromCurrentRow->isChecked()});
        window.refuse(found ? QString()
                            : Phrase{u"مورد جستجو پیدا نگردید", u"It was not found", u"لم يعثر عليه"}.text());
        return found;
    };
    window.run(text);
    // Also reached after a cancel. If the file can't be opened, only the history is lost, not the
    // search.
    if (file.open(QIODevice::WriteOnly)) file.write(history.mid(0, keptTexts).join(u'\n').toUtf8());
}
