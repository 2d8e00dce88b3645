// A report on the screen: print, save as PDF, page set-up, turn pages, zoom, find a text. Printing from here counts as
// a print and closes the window.
#pragma once

#include "reports/Printing.h"

#include <QDialog>

class PageView;
class QBoxLayout;
class QComboBox;
class QLabel;
class QLineEdit;
class QToolButton;

class PreviewWindow : public QDialog {
public:
    explicit PreviewWindow(PrintJob job, QWidget* parent = nullptr);

    int shownPage() const { return m_shown; }  // from 0

    // No printer took the report, and nobody asked for a window: what is scanned or typed up to Enter or Tab closes it
    // and belongs to the one behind it.
    void standForPaper() { m_standsForPaper = true; }

protected:
    bool event(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    bool focusNextPrevChild(bool next) override;

private:
    using Action = std::function<void()>;
    void addActions(QBoxLayout& bar);
    void addPaging(QBoxLayout& bar);
    void addZoom(QBoxLayout& bar);
    void addFinding(QBoxLayout& bar);
    QToolButton* addTool(QBoxLayout& bar, const QString& iconName, const QString& words, const QKeySequence& key,
                         const Action& action);
    void bind(const QKeySequence& key, const Action& action);
    void guarded(const Action& action);

    bool showPage(int index);
    void zoomBy(int step);
    void chooseFirstZoom();
    void keepZoom();
    void findNext();
    void print();
    void saveAsPdf();
    void setUpPage();
    void handOn(const QKeyEvent& last);

    PrintJob m_job;
    std::shared_ptr<const ReportPages> m_pages;
    int m_shown = -1, m_found = -1;
    bool m_standsForPaper = false;
    std::vector<std::unique_ptr<QEvent>> m_typed;
    PageView* m_view;
    QLabel* m_position;
    QComboBox* m_zoom;
    QLineEdit* m_find;
    QList<QToolButton*> m_backwards, m_forwards;
};
