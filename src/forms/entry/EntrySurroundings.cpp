// What stands round the grid of a data-entry window: tools, title, balances, panels, the plan and pictures.
#include "actions/engines/messages/SharedPhrases.h"
#include "actions/engines/rows/LastRow.h"
#include "catalog/Options.h"
#include "catalog/tokens/CalendarWords.h"
#include "dialogs/pictures/Attachments.h"
#include "dialogs/pictures/PictureWindows.h"
#include "formbuilder/editors/PanelWalk.h"
#include "forms/entry/EntryWindow.h"
#include "forms/frame/FormTitles.h"
#include "forms/frame/SearchStrip.h"
#include "pickers/filter/FilterTags.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/look/Theme.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QBoxLayout>
#include <QFileInfo>
#include <QLabel>
#include <QLineEdit>
#include <QTabWidget>

namespace {

constexpr int backgroundSize = 96, pictureSize = 160, paneWidth = 360, arabic = 3;
constexpr Phrase noPicture{u"تصویری برای نمایش نیست", u"There is no picture to show", u"لا توجد صورة للعرض"},
    zoomHint{u"با اسکرول موس ميتوانيد تصوير را درشت يا ريز نماييد",
             u"The mouse wheel makes the picture larger or smaller", u"عجلة الفأرة تكبّر الصورة وتصغّرها"},
    fontHint{u"تغییر رنگ/فونت/سایز", u"Change Font and Color of the Form", u"تغيير اللون / الخط / الحجم"},
    clickColumn{u"كاربر محترم ، برای تغییر فونت یا رنگ برروی ستون مورد نظر قرار گرفته کلید موس را بفشارید.",
                u"Dear user, Press the mouse button to change the font or color on the desired column.",
                u"عزيزي المستخدم ، اضغط على زر الماوس لتغيير الخط أو اللون في العمود المطلوب."};

// The columns in which a row says on which page of the plan it was typed, and their parts of the page's keyword.
constexpr std::pair<QStringView, char16_t> pageKinds[] = {
    {u"STypeTarkibi", u's'}, {u"ATypeTarkibi", u'a'}, {u"VTypeTarkibi", u'v'}};

// The lines are parted by \r and the last one takes the argument: "TanzimatDefault" ends the
// script with "ShowObject=TanzimatDefault". An argument with a \r of its own adds further lines,
// as the print settings do with "PageSizeLoad=".
Step settingsStep(const QString& lines) {
    return {"Execute", "SaveObjectId=\rSaveBodyGrid=\rShowObject=" + lines};
}

}  // namespace

// The order of the list is that of the buttons. A profile without tools gets the search and the
// help and none of the buttons below, whatever the session says about help.
std::vector<ToolButton> EntryWindow::toolButtons() const {
    if (!m_rules.hasTools) return {Tools::find, Tools::help};
    std::vector<ToolButton> tools{Tools::find, Tools::findNext, Tools::findPrior};
    if (session().HelpButtonFlag) tools.push_back(Tools::help);
    tools.push_back({"upload",
                     {u"دريافت گزارش از فايل اکسل", u"Import Report from Excel", u"تلقي تقرير من ملف Excel"},
                     {"ImportExcelNew"},
                     u"ImportExcel"});
    // Arabic has a settings window of its own; the other languages share one.
    const QString settings = session().CurrentLanguageId == arabic ? "TanzimatChapAr" : "TanzimatChap";
    tools.push_back({"sliders", phrases::printSettings, settingsStep(settings + "\rPageSizeLoad="), u"PrintSetting"});
    tools.push_back({"gear",
                     {u"تنظيمات پيش فرض", u"Default values", u"القيم الافتراضية"},
                     settingsStep("TanzimatDefault"),
                     u"ShowDefault"});
    tools.push_back(Tools::hotKeys);
    tools.push_back({"table",
                     {u"تنظيم صدور سند", u"Voucher template", u"قالب القيد"},
                     {"ShowForm", FormInfo.Name.trimmed(), "5"},
                     u"ShowSanadBuild"});
    return tools;
}

// These buttons depend on options alone. The caller checks hasTools before it comes here.
void EntryWindow::addOwnTools() {
    if (optionIs(u"ExportExcel", u"yes"))
        addTool("file-earmark-spreadsheet", phrases::exportToSheet, [this] { exportRows(); });
    if (optionIs(u"DesignFormKey", u"yes")) m_look.addButton(fontHint, clickColumn);
}

// FirstCaption is "title+key", parted at the first plus sign. With "Wages+ActiveMonthName" and
// month 3 the title is "Wages" and the name of the third month. A key with "variable." adds the
// value of that variable, and the rest is left to composedTitle.
void EntryWindow::composeTitle() {
    const QString key = state.FirstCaption.section(u'+', 1).trimmed();
    const QString title = columnsTitle(grid().table(), state.FirstCaption.section(u'+', 0, 0).trimmed());
    // A month that is empty or no number becomes 0. It fails the range check, so monthName isn't
    // asked for a month outside 1 to 12.
    const int month = session().ActiveMonth.toInt();
    if (sameName(key, u"activemonthname") && month >= 1 && month <= 12) {
        // The window with tabs adds the word for month after the name; in the others nothing
        // follows it.
        const QString word = m_rules.hasTabs ? Phrase{u" ماه", u" ", u" "}.text() : QString();
        state.LblLogo = (title + u' ' + monthName(month) + word).trimmed();
    } else if (key.contains(u"variable.", Qt::CaseInsensitive)) {
        state.LblLogo = (title + u' ' + FormInfo.GetValue(key)).trimmed();
    } else {
        state.LblLogo = composedTitle(state.FirstCaption, FormInfo, state.titleValues);
    }
}

// Fields of the grid that stand on a panel keep what was typed into them; only a command or a new row reloads them.
void EntryWindow::refreshEditors() {
    // Master panels and grid panels are updated from what their editors hold, while the plan is
    // read anew from the current row.
    const FormPanels& all = panels();
    for (QWidget* panel : {all.masterTop, all.masterBottom, all.gridTop, all.gridBottom}) UpdatePanelEditors(panel);
    LoadPanelFromGrid(all.plan, grid().table());
    const bool rows = state.SgMainIsVisible;
    grid().setVisible(rows);
    if (state.FlagFillListBox) grid().setFooterShown(false);
    // With the grid hidden the titles that belong to rows are passed as an empty list, which
    // leaves none of an earlier row on show.
    showTitles(state, state.LblTed, rows ? state.titleValues + state.stamps : QList<FilterWords>());
    m_accountTitles->setVisible(rows);
    followRow();
}

void EntryWindow::loadTopPanel() {
    LoadPanelFromGrid(panels().gridTop, grid().table());
}

void EntryWindow::loadBottomPanel() {
    LoadPanelFromGrid(panels().gridBottom, grid().table());
}

void EntryWindow::storeTopPanel() {
    SavePanelToAllRows(panels().gridTop, grid().table());
}

// Brings everything that depends on the current row up to date: its place, the count of the
// search, balances and picture.
void EntryWindow::followRow() {
    if (leaveHiddenRow()) return;  // moving the cursor calls this function again
    const GridTable& rows = grid().table();
    // Row 0 holds the titles, so a table with 11 rows has 10 to count.
    const int count = rows.rowCount() - 1;
    showPlace(state, state.SgMainIsVisible ? count : 0);
    if (!m_searchStrip->isHidden()) {
        int shown = 0;
        for (int row = 1; row <= count; ++row) shown += !rows.rowState(row).Hidden;
        // The total is given when the search hides something: 4 of 10 rows pass 4 and 10, all 10
        // pass 10 and -1.
        m_searchStrip->setCount(shown, shown < count ? count : -1);
    }
    showBalances();
    // Until the window is visible no picture is read, so loading rows doesn't open files or a
    // picture window.
    if (!pictureField().isEmpty() && isVisible()) showRowPicture();
}

// The label takes rich text, so caption and amount are escaped before they go between the tags. An
// empty list clears the label.
void EntryWindow::showBalances() {
    QStringList notes;
    for (const BalanceNote& note : std::as_const(state.balances))
        notes << QStringLiteral("%1 <b style='color:%2'>%3</b>")
                     .arg(note.caption.toHtmlEscaped(), textColor(note.color, theme().surface).name(),
                          moneyOnScreen(note.text).toHtmlEscaped());
    // The notes stand in one line, parted by a wide space.
    m_balances->setText(notes.join(QStringLiteral("&emsp;")));
}

// Pictures

// The pane stands at the right in every language, where a scanned paper is read beside what is typed from it.
void EntryWindow::addPictures() {
    m_background->setFixedSize(backgroundSize, backgroundSize);
    m_background->setScaledContents(true);
    middle().addWidget(m_background, 0, Qt::AlignTop);
    if (m_rules.hasPicturePane) {
        m_picture->setFixedWidth(paneWidth);
        m_picture->setToolTip(zoomHint);
        m_picture->setFocusPolicy(Qt::NoFocus);
        // A layout that runs from right to left has its index 0 at the right edge; in the other
        // direction -1 appends, which is the right edge too.
        middle().insertWidget(QApplication::isRightToLeft() ? 0 : -1, m_picture);
    } else {
        m_picture->setFixedSize(pictureSize, pictureSize);
        middle().addWidget(m_picture, 0, Qt::AlignTop);
    }
    // The mark differs from an empty name. Without it showPicture would take the empty file for
    // the one on show and return before it had set the note and the visibility.
    m_pictureFile = QStringLiteral("?");
    showPicture({});
}

// The name is stored and compared in one step, and the same name isn't read again. That keeps
// moving between rows with one picture cheap.
void EntryWindow::showPicture(const QString& file) {
    if (std::exchange(m_pictureFile, file) == file) return;
    m_picture->setFile(file);
    const bool has = !m_picture->picture().isNull();
    // The test is on the picture that was read, so a name whose file is missing or unreadable
    // counts as no picture.
    if (!has) m_picture->setNote(QStringLiteral("image"), noPicture);
    // The pane stays and shows the note, because the grid would change its width otherwise. The
    // small picture gives its place up.
    m_picture->setVisible(has || m_rules.hasPicturePane);
}

// The pane keeps its column while the cursor is in cells without a file: they are typed from the picture.
QString EntryWindow::shownPictureField() {
    GridTable& rows = grid().table();
    const TZyColumn* current = m_rules.hasPicturePane ? rows.ColumnByCol(rows.currentCol()) : nullptr;
    // A column becomes the pane's when it is one of images or when the text of its current cell
    // names a file that exists. It is remembered in m_paneField and holds until another such
    // column is entered.
    if (current && (current->ColumnType == EtImage || QFileInfo(attachmentFile(current->Value().trimmed())).isFile()))
        m_paneField = current->FieldName;
    // Before any such column was entered, the window's own picture field is used.
    return m_paneField.isEmpty() ? pictureField() : m_paneField;
}

void EntryWindow::showRowPicture() {
    const GridTable& rows = grid().table();
    // Of a cell with several parts the first is the file: "a.jpg^b" gives "a.jpg". An empty cell
    // gives an empty name, which clears the picture.
    const QString file = rows.GetByField(shownPictureField(), rows.currentRow()).section(u'^', 0, 0).trimmed();
    if (state.ShowImageInForm)
        showPicture(file);
    else if (m_rules.floatsPicture && std::exchange(m_pictureFile, file) != file)
        FrmShowPicture().showFile(file, formLayout().pictureBounds);
}

void EntryWindow::pictureClicked() {
    ShowImagePreview(QPixmap::fromImage(m_picture->picture()), m_pictureFile);
}

// The plan

void EntryWindow::showPlanPageOfRow() {
    const GridTable& rows = grid().table();
    LoadPanelFromGrid(panels().plan, rows);
    auto* pages = panels().plan->findChild<QTabWidget*>();
    // The first kind stands for all three: a row without it wasn't stamped by the plan's button.
    if (!pages || rows.GetByField(pageKinds[0].first, rows.currentRow()).isEmpty()) return;
    for (int page = 0; page < pages->count(); ++page) {
        const QString keyword = pages->widget(page)->property("HelpKeyword").toString();
        const auto agrees = [&](const auto& kind) {
            return TFormInfo::GetTabSAV(keyword, kind.second) == rows.GetByField(kind.first, rows.currentRow());
        };
        // All three kinds must agree. A row with 1, 2 and 3 opens the page with the keyword
        // "Sale^1^2^3", but not "Sale^1^2^4". They are compared as texts, so "01" isn't "1". The
        // first page that agrees wins.
        if (std::ranges::all_of(pageKinds, agrees)) return pages->setCurrentIndex(page);
    }
}

// The plan's button: the row keeps the kinds of the open page, and the plan goes on to the row that waits for typing.
void EntryWindow::takePlanRecord() {
    GridTable& rows = grid().table();
    // An untouched row gets no kinds. With them it would look typed in, and pressing the button on
    // an empty plan would leave a row behind.
    if (const int row = rows.currentRow(); !isUntouched(rows, row)) {
        for (const auto& [field, part] : pageKinds)
            rows.SetByField(field, row, TFormInfo::GetTabSAV(FormInfo.HelpKeyword, part));
        rows.SetByField(u"STypeText", row, TFormInfo::GetTabSAV(FormInfo.HelpKeyword, u't'));
        // Set by hand, so that the question about unsaved rows is asked even if nothing but the
        // kinds was written.
        rows.Modify = true;
    }
    // The cursor moves before the panel is loaded, since the plan shows the row the cursor is in.
    rows.placeCursor(1, rowToFill(rows));
    LoadPanelFromGrid(panels().plan, rows);
    // The walk ends when the function returns false, here at the first visible editor, which gets
    // the focus. Editors on closed pages are passed over.
    forEachEditor(panels().plan, [](ColumnEditor& editor) {
        if (editor.widget()->isVisible()) editor.widget()->setFocus(Qt::TabFocusReason);
        return !editor.widget()->isVisible();
    });
}
