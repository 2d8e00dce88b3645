// A short list to choose one line from: title strip, numbered rows, two buttons. Arrows wrap around, a row's number or
// letter (1 to 9, A to Z) chooses it at once, unless typing finds names.
#pragma once

#include "toolkit/grids/ZyStringGrid.h"

#include <QDialog>

class QPushButton;

struct ListColumn {
    QString title;
    int width;
    bool isAmount = false;
};

class ChoiceWindow : public QDialog {
public:
    ChoiceWindow(const QString& title, const QString& iconName, const QList<ListColumn>& columns,
                 QWidget* parent = nullptr);

    void setTitle(const QString& title);
    void setRows(const QList<QStringList>& rows);
    void setCurrent(int index) { m_grid->table().setCurrentRow(int(m_shown.indexOf(index)) + 1); }
    int current() const { return m_shown.value(m_grid->table().currentRow() - 1, -1); }  // -1: there is none
    void setColumnTitle(int index, const QString& title);

    // For a question that comes behind Ctrl+S, while the user may be typing the next document: he answers it with the
    // arrows and Enter, and no number chooses.
    void guard();
    void findNames();  // typing leaves the rows that have its words: the digits of a name choose no row
    void speak();      // puts the window's own words into the session's present language

    std::function<void(int index)> passed;  // the cursor came to that row
    // Called with the index of the chosen row; without it the window just closes.
    std::function<void(int index)> choose;
    std::function<void()> leave;  // Esc; closes the window unless set

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void reject() override;

private:
    void take();
    void showRows();
    bool takeKey(const QKeyEvent& event);
    void fitHeight();

    QString m_title, m_icon, m_hint, m_typed;
    QList<QStringList> m_rows;
    QList<int> m_shown;  // places in m_rows
    TZyStringGrid* m_grid;
    QPushButton* m_ok;
    QPushButton* m_back;
    bool m_isGuarded = false, m_findsNames = false;
};
