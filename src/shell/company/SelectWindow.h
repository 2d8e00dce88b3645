// Walks from a company to one of its years, stores or registers, and on into the company's start form; the same list
// also offers the entries of a menu definition (Type 7). Every row carries the action that choosing it runs.
#pragma once

#include "dialogs/ChoiceWindow.h"
#include "forms/FormWindow.h"

class MainWindow;

class SelectWindow : public FormWindow {
public:
    explicit SelectWindow(MainWindow& window);

    QString showForm(int objectId, const QString& option1, const QString& option2) override;

    int ShowCompany(const QString& openPage, bool withYears);  // 1 after a company was opened, 2 when left
    bool pickOnly = false;                                     // lists and lets pick, opens nothing

    // What its commands do.
    void listCompanies();
    void listParts(int kind, const QString& company);
    void drawMenu(const QString& openPage);
    void fillData(const QString& statement, const QString& nameField, const QString& codeField);
    void openData();
    void moveBy(int rows);  // no further than the first or the last one
    void finish(QDialog::DialogCode answer) { m_list.done(answer); }
    QString currentCode() const { return m_rows.value(m_list.current()).code; }

private:
    struct Row {
        QString caption, code;
        TEvents action;
    };
    void show(const QString& title, QList<Row> rows);
    void runAction(const TEvents& action);
    void leave();

    MainWindow& m_window;
    ChoiceWindow m_list;
    QList<Row> m_rows;
    QString m_openPage;
    int m_objectId = 0;
    bool m_withYears = true;
};
