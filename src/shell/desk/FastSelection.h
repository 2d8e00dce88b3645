// Typing in the main window finds menu entries: those that have the typed words in their caption are listed at each
// letter, with what else SearchedLines finds. Enter goes into the list, and Enter or the digit before an entry runs it.
// A number runs an entry at once: "02031" is page 2, button 3, its first item. Typing in a menu of companies or years
// finds books by their names, and Enter opens the first ones.
#pragma once

#include <QFrame>
#include <QPointer>

class QLabel;
class QLineEdit;
class QListWidget;
class QMenu;
class SearchedLines;
struct FoundLines;

class FastSelection : public QFrame {
public:
    FastSelection(const QMenu& entries, QWidget* parent);
    void start(const QString& typed, const QMenu* books = nullptr);

    std::function<void(int page)> showPage;  // from 0
    QPointer<QWidget> focusWithoutEntry;  // when nothing opened: one more Enter would press the card that had the focus

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    void find();
    void search();
    void list(const FoundLines& found);
    void goToLines();
    void sayNothingFound();
    void runNumbered(const QString& digits);
    void run(QAction* entry);
    void dismiss();
    void place();

    const QMenu& m_entries;
    const QMenu* m_books = nullptr;  // null: the start menu is searched
    SearchedLines* m_lines;
    QLabel* m_title;
    QLineEdit* m_text;
    QLabel* m_note;
    QListWidget* m_list;
    QList<QPointer<QAction>> m_found;       // as listed
    qsizetype m_meant = 0, m_numbered = 0;  // so many of them, in front, open by Enter and by a digit
    QPointer<QWidget> m_focusBefore;
};
