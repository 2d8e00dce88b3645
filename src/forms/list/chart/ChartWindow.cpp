/*
 * Gathers the sums of a chart, draws them in a view and keeps the same figures in a hidden grid
 * for printing. The figures come from load(), which sums up the definition's table, or ready-made
 * through showChart(); both ways meet in setData(), which fills the grid, draws and adds the keys.
 * From then on m_data and m_look are the shared state: the keys change m_look and redraw, while
 * saving, printing and clicking draw a paper picture anew from both. Failures to save travel as
 * exceptions up to the key or click that began them, and are shown there.
 */
#include "forms/list/chart/ChartWindow.h"

#include "actions/ScriptError.h"
#include "actions/library/Library.h"
#include "dialogs/pictures/Attachments.h"
#include "formbuilder/layout/HotKeys.h"
#include "forms/list/chart/ChartView.h"
#include "forms/list/engines/ListLoaders.h"
#include "reports/FrmReports.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/UserPath.h"
#include "sheets/GridExport.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QBoxLayout>
#include <QDir>
#include <QFileInfo>
#include <QKeyEvent>

namespace {

constexpr QSize usualSize{1000, 620};

constexpr Phrase notSaved{u"تصویر در \u2066%1\u2069 ذخیره نشد", u"The picture could not be saved as %1",
                          u"تعذر حفظ الصورة في \u2066%1\u2069"},
    saved{u"تصویر در \u2066%1\u2069 ذخیره شد", u"The picture was saved as %1", u"تم حفظ الصورة في \u2066%1\u2069"};

constexpr FormProfile ofDefinition{
    .profile = In::Chart, .commands = chartCommands, .scripts = &listScripts, .icon = "bar-chart"};
// Differs from ofDefinition only in keepsPlacement; showChart() uses it, the default constructor
// uses the other.
constexpr FormProfile ofList{.profile = In::Chart,
                             .commands = chartCommands,
                             .scripts = &listScripts,
                             .icon = "bar-chart",
                             .keepsPlacement = false};

// A series for each key, a bar for each group that the whole table has. Dates are grouped by their month. Groups that
// read the same, as those of "" and of no text at all, are one bar.
ChartData BuildChart(const TFormInfo& form, const QString& keyList) {
    // The names are bound by position, so they must follow the order of the members of OnDetail.
    const auto& [summed, keyColumn, titleColumn, groupColumn] = form.OnDetail;
    // A date written as 2024/05/17 becomes 2024/05. The column's name decides, and "Date" must be
    // spelled with this case.
    const QString group = groupColumn.contains(u"Date") ? sql("Left(%c,7)", groupColumn) : groupColumn;
    TZyQuery query = sourceQuery(form);
    ChartData figures;
    for (const QString& key : SplitText(keyList, u",")) {
        if (key.isEmpty()) continue;
        // Read once, before the first series exists, and without the limits on key and AType that
        // the sums have. So all series share one row of labels, even where a series has nothing to
        // sum.
        if (figures.series.empty()) {
            for (const QString& label :
                 query.ExecSQL(sql("Select %c As SumName From %c Group By %c Order By 1", group, form.TableName, group),
                               "SumName"))
                figures.labels << label.trimmed();
            // Labels can become equal by trimming. Since the sums are looked up by trimmed label,
            // a label left twice would show its whole sum twice.
            figures.labels.removeDuplicates();
        }
        query.ExecSQL(sql("Select Top 1 %c From %c Where %c=%u", titleColumn, form.TableName, keyColumn, key));
        // The reference holds only until the next emplace_back, so it must not be kept beyond this
        // round of the loop.
        ChartSeries& series = figures.series.emplace_back(ChartSeries{query.text(0).trimmed()});
        QHash<QString, Amount> sums;
        // Adds up rather than assigns, because several groups of the query can have the same
        // trimmed name.
        for (query.ExecSQL(sql("Select Sum(%c) As SumCode, %c As SumName From %c Where AType=%n And %c=%u Group By %c",
                               summed, group, form.TableName, form.AType, keyColumn, key, group));
             !query.atEnd(); query.next())
            sums[query.text(u"SumName").trimmed()] += amountOrZero(query.text(u"SumCode"));
        // The value at an index belongs to the label at the same index; a label without a sum gets
        // a default Amount.
        for (const QString& label : std::as_const(figures.labels)) series.values.push_back(sums.value(label));
    }
    if (figures.series.size() == 1) figures.title = figures.series.front().title;
    return figures;
}

// Shown with their decimals only where those count: a long row of digits needs its separators more.
bool readAsAmounts(const std::vector<Amount>& values) {
    const auto isWhole = [](Amount value) { return value == value.truncated(); };
    const auto isLong = [](Amount value) { return magnitude(value) >= Amount(10'000.0); };
    // 12.5 and 300 give false and are shown with decimals; 12.5 and 10000 give true because of the
    // second value. A series without values counts as amounts.
    return std::ranges::all_of(values, isWhole) || std::ranges::any_of(values, isLong);
}

void fillFigures(GridTable& grid, const ChartData& figures) {
    const auto add = [&](const QString& field, const QString& title, TVelmoraEditorType type) -> TZyColumn& {
        TZyColumn& column = grid.addColumn();
        column.FieldName = column.DisplayName = field;
        column.Title = title;
        column.ColumnType = type;
        column.Width = 130;
        column.Alignment = type == EtText ? taCenter : taRightJustify;
        return column;
    };
    grid.clearColumns();
    if (grid.columnCount() == 0) grid.addColumn();
    // One row for the headings and at least one below it: three labels give 4 rows, no labels
    // still give 2.
    grid.setRowCount(int(std::max<qsizetype>(figures.labels.size(), 1)) + 1);
    const int labels = add("SumName", figures.bottomTitle, EtText).index();
    for (int row = 1; row <= figures.labels.size(); ++row) grid.setCell(labels, row, figures.labels[row - 1]);
    // The fields are numbered from 1, as SumCode1 and SumCode2, and a series without a title is
    // headed by the title of the left axis.
    for (int number = 0; const ChartSeries& series : figures.series) {
        TZyColumn& column =
            add(QStringLiteral("SumCode%1").arg(++number), series.title.isEmpty() ? figures.leftTitle : series.title,
                readAsAmounts(series.values) ? EtCurency : EtDecimal);
        // The row is raised before it is used, so the first value stands in row 1, beside the
        // first label.
        for (int row = 0; const Amount value : series.values) grid.setCell(column.index(), ++row, value.text());
    }
    grid.columnsChanged();
}

// A chart has no filter to answer with pages, so what follows a step ShowFilter never runs.
void runSteps(Call& call) {
    Steps steps = assignmentSteps(call.p1);
    // Without a ShowFilter step the search ends at end(), and nothing is erased.
    steps.erase(std::ranges::find(steps, QStringLiteral("ShowFilter"), &Step::name), steps.end());
    // Emptied before the run so that nothing left by an earlier script counts, and again
    // afterwards so that nothing is left for a later one.
    scriptState().NewSqlText = scriptState().LoadDataKey = {};
    runScript(call.window, steps, listScripts, call.result);
    scriptState().NewSqlText = scriptState().LoadDataKey = {};
    call.result = QStringLiteral("Nothing");
}

// Print casts the window to a ChartWindow reference, which throws for any other kind, so it must
// stay limited to In::Chart. Any second parameter other than "print" means a preview.
const Command commands[] = {
    {"Execute", In::Chart, "lines of name=parameter", "Runs the lines, as far as one named ShowFilter", runSteps},
    {"Print", In::Chart, "; print", "Previews the chart with its figures; with \"print\" prints at once",
     [](Call& call) { dynamic_cast<ChartWindow&>(call.window).print(!sameName(call.p2.trimmed(), u"print")); },
     twoOrThreePacked},
    {"Help", In::Chart, "", "Shows the help",
     [](Call& call) { RunAction(call.window, "Help", {}, {}, {}, call.result); }},
    {"Close", In::Chart, "", "Closes the chart", [](Call& call) { call.window.closeWindow(); }},
};

}  // namespace

const CommandTable& chartCommands() {
    static const CommandTable table("Charts", In::Chart, {{"The chart's window", commands}});
    return table;
}

ChartWindow::ChartWindow() : ChartWindow(ofDefinition) {}

// The view is a child of the window and is deleted with it. The grid is hidden, not dropped,
// because print() hands its table to the report.
ChartWindow::ChartWindow(const FormProfile& profile)
    : FormFrame(profile), m_view(new ChartView(ChartView::Ground::Screen, this)), m_look(chosenChartLook()) {
    grid().hide();
    toolStrip().hide();
    middle().addWidget(m_view, 1);
    m_view->setFrameShape(QFrame::NoFrame);
    resize(usualSize);
}

// The window lives on the stack until showWindow() returns, so the closing functions may hold it
// by reference. Esc is given both to the key strip and to m_ownKeys, where takeKey() looks. The
// wait box is closed first, as it would otherwise stay up for as long as the chart is open.
void ChartWindow::showChart(const ChartData& figures, const QString& caption) {
    ChartWindow window(ofList);
    window.setTitle(caption);
    window.FormInfo.ActionActive = true;
    window.keyStrip().addClosingKey([&window] { window.close(); });
    window.m_ownKeys.insert(QStringLiteral("Esc"), [&window] { window.close(); });
    window.setData(figures);
    CloseWaitBox();
    window.showWindow();
}

void ChartWindow::built() {
    addBackground();
}

bool ChartWindow::load() {
    // Keeps the shading and returns everything else, the shape included, to its default.
    m_look = {.shaded = m_look.shaded};
    setData(BuildChart(FormInfo, FormInfo.openedFor.ChartKeyList));
    return true;
}

void ChartWindow::setData(const ChartData& figures) {
    m_data = figures;
    // A pie shows one series, and F5, which switches it, is added only for one. With none or
    // several the look therefore falls back to the default shape.
    if (figures.series.size() != 1) m_look = {.shaded = m_look.shaded};
    fillFigures(grid().table(), figures);
    m_view->draw(m_data, m_look);

    if (figures.series.size() == 1)
        addKey("F5", {u"تغيير نمودار", u"Pie or bars", u"تغيير المخطط"}, [this] { toggleShape(ChartLook::Pie); });
    addKey("F6", {u"نمودار خطی", u"Line or bars", u"مخطط خطي"}, [this] { toggleShape(ChartLook::Line); });
    addKey("F7", {u"سه‌بعدی", u"3D", u"ثلاثي الأبعاد"}, [this] {
        m_look.shaded = !m_look.shaded;
        m_view->draw(m_data, m_look);
    });
    addKey("Ctrl+P", {u"چاپ نمودار", u"Print", u"طباعة المخطط"}, [this] { print(true); });
    // savePicture() throws when it fails, so the file is announced only once it has been written.
    addKey("Ctrl+S", {u"ذخیره تصویر", u"Save picture", u"حفظ الصورة"}, [this] {
        const QString file = freeFileName(exportFolder(), QStringLiteral("Chart"), QStringLiteral(".png"));
        savePicture(file);
        tellOfFile(saved, file);
    });
}

// A key that the definition uses stays the definition's.
void ChartWindow::addKey(const char* key, const Phrase& caption, const std::function<void()>& run) {
    const QString name = QString::fromLatin1(key);
    if (FormInfo.ObjectId != 0 && keyEvent(FormInfo, name)) return;
    // The strip and takeKey() get the same function. The name must be spelled as keyText() spells
    // it, or the key press is not found.
    keyStrip().addKey(
        name, caption, m_ownKeys[name] = [run] {
            // Qt does not support exceptions passing through its event handling, so they end here.
            try {
                run();
            } catch (const std::exception& error) {
                showError(error);
            }
        });
}

// The same key again leads back to bars, another key leads straight to its shape: from bars, F5
// gives the pie, F6 then the line, and F6 again the bars.
void ChartWindow::toggleShape(ChartLook::Shape shape) {
    m_look.shape = m_look.shape == shape ? ChartLook::Bars : shape;
    m_view->draw(m_data, m_look);
}

bool ChartWindow::takeKey(const QKeyEvent& event) {
    // Menu and F9 are reported as taken though nothing runs, which keeps them from any further
    // handling.
    if (event.key() == Qt::Key_Menu || event.key() == Qt::Key_F9) return true;
    // value() copies the function, so it stays whole even if its entry changes while it runs; an
    // unknown key gives an empty one and false.
    const std::function<void()> run = m_ownKeys.value(keyText(event.key(), event.modifiers()));
    if (run) run();
    return bool(run);
}

// A click leaves the picture where other programs look for it.
bool ChartWindow::eventFilter(QObject* watched, QEvent* event) {
    // A graphics view gets its mouse presses on the viewport, not on itself. Any button counts,
    // and the press is used up even when saving fails.
    if (watched != m_view->viewport() || event->type() != QEvent::MouseButtonPress)
        return FormFrame::eventFilter(watched, event);
    try {
        savePicture(mappedPath(QLatin1String(m_look.shape == ChartLook::Pie ? "C:\\ChartP.Bmp" : "C:\\Chart.Bmp")));
    } catch (const std::exception& error) {
        showProblem(reasonOf(error));
    }
    return true;
}

void ChartWindow::savePicture(const QString& file) const {
    QDir().mkpath(QFileInfo(file).absolutePath());
    // The leading :: is needed, since the member of the same name hides the global function.
    // Callers rely on the throw and check no result.
    if (!::savePicture(ChartView::onPaper(m_data, m_look), file)) throw ScriptError(notSaved.text().arg(file));
}

void ChartWindow::print(bool preview) {
    const QString file = mappedPath(QStringLiteral("C:\\ChartPrint.png"));
    // Must come before the report, which is given the file's name; if saving throws, no report is
    // opened.
    savePicture(file);
    frmReports().KindReport = 1;
    frmReports().ShowReport(
        {.ReportTitle = titleStrip().title(), .WithDelay = preview, .MaGrid = &grid().table(), .picture = file});
}
