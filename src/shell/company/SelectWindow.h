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
    QString actionForm(const QString& action, const QString& p1, const QString& p2, const QString& p3);

    int ShowCompany(const QString& openPage, bool withYears);  // 1 after a company was opened, 2 when left
    bool pickOnly = false;                                     // lists and lets pick, opens nothing

private:
    struct Row {
        QString caption, code;
        TEvents action;
    };
    void show(const QString& title, QList<Row> rows);
    void listCompanies();
    void listParts(int kind, const QString& company);
    void drawMenu();
    void fillData(const QString& statement, const QString& nameField, const QString& codeField);
    void openData();
    void chooseRow(int index);
    void leave();

    MainWindow& m_window;
    ChoiceWindow m_list;
    QList<Row> m_rows;
    QString m_openPage;
    int m_objectId = 0;
    bool m_withYears = true;
};
