// Typing in the main window finds menu entries: those that have the typed words in their caption are listed at each
// letter. Enter goes into the list, and Enter or the digit before an entry runs it. Menus stand behind the entries and
// list what they hold. Where these are few, the sentences of the help that have the text follow; where no menu has the
// word, windows with a column or field of that name stand before them. A number runs an entry at once: "02031" is page
// 2, button 3, its first item.
#pragma once

#include <QFrame>
#include <QPointer>

class QLineEdit;
class QListWidget;
class QMenu;

class FastSelection : public QFrame {
public:
    FastSelection(const QMenu& entries, QWidget* parent);
    void start(const QString& typed);

    std::function<void(int page)> showPage;  // from 0
    QPointer<QWidget> focusWithoutEntry;  // when nothing opened: one more Enter would press the card that had the focus

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    void find();
    void readAnswers();
    void search();
    void list(const QList<QAction*>& entries);
    void sayNothingFound();
    void runNumbered(const QString& digits);
    void run(QAction* entry);
    void dismiss();
    void place();

    const QMenu& m_entries;
    QLineEdit* m_text;
    QListWidget* m_list;
    QList<QPointer<QAction>> m_found;       // as listed
    QList<QAction*> m_titles, m_sentences;  // in windows and in the help, read when first needed
    QPointer<QWidget> m_focusBefore;
};
