// Every window of the start menu in a book of a million lines, from its menu entry, or the key that ends its filter, to
// the painted rows. None may read far more than it shows.
#include "Office.h"

#include "catalog/OwnQueries.h"
#include "catalog/menus/Menus.h"
#include "forms/frame/FormFrame.h"
#include "pickers/filter/FilterPanel.h"
#include "session/Services.h"
#include "support/Marks.h"
#include "support/Widgets.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QApplication>
#include <QTimer>

#include <algorithm>

namespace {

// Answers the filter as it stands, and closes whatever opens.
class Visitor {
public:
    explicit Visitor(Stopwatch& watch) : m_watch(watch) {
        QObject::connect(&m_timer, &QTimer::timeout, [this] { look(); });
        m_timer.setSingleShot(true);
        m_timer.start(5);
    }
    bool hasSeen() const { return m_hasSeen; }
    int rows() const { return m_rows; }

private:
    void look() {
        m_timer.start(5);
        QWidget* window = QApplication::activeModalWidget();
        if (!window || !window->isVisible() || window == m_visited) return;
        m_visited = window;
        activate(window->focusWidget() ? window->focusWidget() : window);
        if (window->findChild<FilterPanel*>()) {
            m_watch.start();
            typeKey(Qt::Key_Return, Qt::ControlModifier);
        } else {
            m_watch.stop();
            m_hasSeen = true;
            if (auto* form = dynamic_cast<FormFrame*>(window)) m_rows = form->grid().table().rowCount() - 1;
            window->close();
        }
        m_visited = nullptr;
    }

    Stopwatch& m_watch;
    QTimer m_timer;
    QWidget* m_visited = nullptr;
    bool m_hasSeen = false;
    int m_rows = -1;
};

struct Window {
    MenuEvent entry;
    double milliseconds;
    int rows;  // -1: none opened, or one without rows
};

Window timeWindow(const MenuEvent& entry) {
    constexpr double longOnes = 5'000;
    Stopwatch watch;
    int rows = -1;
    for (int round = 0; round < scaled(2) && (round == 0 || watch.milliseconds() < longOnes); ++round) {
        Visitor visitor(watch);
        watch.start();
        ShowObject(entry.param1, entry.param2, entry.param3);
        if (!visitor.hasSeen()) watch.stop();  // an empty list says so, without a window
        rows = visitor.rows();
    }
    return {entry, watch.milliseconds(), rows};
}

// Each ten thousand rows on show may take as long as the least that a window may.
double againstItsRows(const Window& window, double least) {
    return window.milliseconds / (least * (1 + std::max(window.rows, 0) / 10'000.0));
}

// They value the whole stock, or look at all payments, and have marks of their own.
bool readsTheWholeBook(const Window& window) {
    static const QStringList names{"ItemProfit", "StockValue", "ProfitAndLoss", "OpenInvoices"};
    return names.contains(window.entry.param1);
}

double slowestWindow() {
    Office office(largeBook);
    Stopwatch bare;
    for (int round = 0; round < scaled(3); ++round) timeBareSum(bare);
    std::vector<Window> windows;
    TZyQuery codes = mainQuery();
    codes.ExecSQL("Select MenuCode From MenuDesign Where MenuEvent='ShowObject' And MenuType=1");
    for (; !codes.atEnd(); codes.next()) windows.push_back(timeWindow(menuEvent(codes.integer(u"MenuCode")).value()));
    std::ranges::sort(windows, std::greater(), &Window::milliseconds);
    double slowest = 0;
    for (const Window& window : windows) {
        const double value = againstItsRows(window, bare.milliseconds());
        if (!readsTheWholeBook(window)) slowest = std::max(slowest, value);
        std::printf("  %.0f ms, %d rows, %.2f: %s %s\n", window.milliseconds, window.rows, value,
                    qUtf8Printable(window.entry.param1), qUtf8Printable(window.entry.param3));
    }
    return slowest;
}

const Mark mark("the slowest window for the rows that it shows / one bare grouped sum", 7, slowestWindow);

}  // namespace
