/*
 * Shows what an import would bring and answers whether the user accepts it. fill() copies the
 * first rows into a grid of the dialog's own, and the notes below count all rows and name what was
 * left out. Neither the target grid nor the import is changed here, so the caller has to do the
 * import after the answer true.
 */
#include "sheets/ImportWindow.h"

#include "session/Direction.h"
#include "session/Texts.h"
#include "sheets/GridImport.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/look/StoredColors.h"

#include <QApplication>
#include <QDialog>
#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

namespace {

// Limits the preview, not the import: of 1000 rows 200 are shown, while the summary says 1000.
constexpr int shownRows = 200;
constexpr Phrase caption{u"ورود اطلاعات از Excel", u"Import from Excel", u"استيراد من Excel"};
constexpr Phrase summary{u"%1 سطر جایگزین سطرهای فعلی می شود.", u"Rows that will replace the present ones: %1",
                         u"الأسطر التي ستحل محل الحالية: %1"};
constexpr Phrase ignored{u"ستون های بدون استفاده: %1", u"Columns without use: %1", u"أعمدة غير مستخدمة: %1"};
constexpr Phrase missing{u"ستون های پنجره که این برگه ندارد: %1", u"Columns of the window that the sheet lacks: %1",
                         u"أعمدة النافذة التي ليست في الورقة: %1"};
constexpr Phrase leftOut{u"%1 سطر عنوان یا جمع است و خوانده نمی‌شود: %2",
                         u"Rows of titles or sums, which are left out (%1): %2",
                         u"أسطر عناوين أو مجاميع لا تُقرأ (%1): %2"};
constexpr Phrase takeCaption{u"تائید", u"OK", u"موافق"}, leaveCaption{u"انصراف", u"Cancel", u"إلغاء"};

void fill(GridTable& shown, const GridTable& target, const SheetImport& import) {
    // The column of "#" comes first, so column n of the import stands at n + 1 in the preview.
    TZyColumn& numbers = shown.addColumn();
    numbers.Title = QStringLiteral("#");
    numbers.Width = 40;
    for (const int index : import.columns) {
        TZyColumn& column = shown.addColumn();
        column.Assign(target.column(index));
        // In a session that reads from the right, texts at the left edge move to the right one;
        // other alignments stay as the target has them.
        if (!readsFromLeft() && column.Alignment == taLeftJustify) column.Alignment = taRightJustify;
    }
    const int rows = std::min(shownRows, int(import.rows.size()));
    // One more than the data, because row 0 holds the titles; data row 0 goes into row 1.
    shown.setRowCount(rows + 1);
    for (int row = 0; row < rows; ++row) {
        for (int col = 0; col < int(import.columns.size()); ++col) {
            shown.setShown(col + 1, row + 1, import.rows[row][col]);
        }
    }
    // A first colour of 0 counts as no choice by the user, and the colours of
    // GetFormStyleColors(2) take its place.
    const auto colours = session().StyleColors[0] != 0 ? session().StyleColors : GetFormStyleColors(2);
    shown.AColor = colours[2];
    shown.BColor = colours[3];
    shown.HighColor = colours[4];
    // Typing here would change the preview alone and be lost, as the import is const.
    shown.Readonly = true;
}

}  // namespace

bool showImportWindow(const GridTable& grid, const SheetImport& import) {
    // The dialog lives on the stack and owns the widgets made below, so all of them go when the
    // function returns.
    QDialog window(QApplication::activeWindow());
    window.setObjectName(QStringLiteral("ImportWindow"));
    window.setWindowTitle(caption);
    window.setLayoutDirection(sessionDirection());
    window.resize(760, 460);

    auto* rows = new TZyStringGrid(&window);
    fill(rows->table(), grid, import);
    QString text = summary.text().arg(import.rows.size());
    if (!import.ignored.isEmpty()) {  // the grid may have these columns under other titles, so its titles are named
        text += u'\n' + ignored.text().arg(import.ignored.join(QStringLiteral("، ")));
        // Columns that the sheet lacks are named only beside ignored ones, and only if there are
        // any.
        if (const QString others = titlesOf(grid, import.columns); !others.isEmpty())
            text += u'\n' + missing.text().arg(others);
    }
    // Both values go into one call of arg(), so a "%2" inside the name of a row isn't taken for a
    // place to fill.
    if (!import.leftOut.isEmpty())
        text += u'\n' + leftOut.text().arg(QString::number(import.leftOut.size()), namesOfRows(import.leftOut));
    auto* notes = new QLabel(text, &window);
    notes->setWordWrap(true);

    auto* take = new QPushButton(takeCaption, &window);
    auto* leave = new QPushButton(leaveCaption, &window);
    setFirstAction(take);
    setKeyName(take, QStringLiteral("Enter"));
    setKeyName(leave, QStringLiteral("Esc"));
    QObject::connect(take, &QPushButton::clicked, &window, &QDialog::accept);
    QObject::connect(leave, &QPushButton::clicked, &window, &QDialog::reject);

    // Has no parent yet; addLayout() below hands it to the dialog's layout.
    auto* buttons = new QHBoxLayout;
    buttons->addWidget(take);
    buttons->addWidget(leave);
    buttons->addStretch();
    auto* all = new QVBoxLayout(&window);
    // The factor 1 gives the grid the height that a larger window gains; notes and buttons keep
    // theirs.
    all->addWidget(rows, 1);
    all->addWidget(notes);
    all->addLayout(buttons);
    // Without this the grid could hold the focus and take the Enter key for itself.
    take->setFocus();
    // Waits until the dialog closes. Esc and the close button of the window count as a refusal,
    // like the second button.
    return window.exec() == QDialog::Accepted;
}
