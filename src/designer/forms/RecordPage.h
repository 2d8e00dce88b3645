// A page of the designer: the draft's fields, groups, menu entries or posting rules as a tree, beside the properties of
// the chosen record. PageRule tells the pages apart.
#pragma once

#include "designer/forms/DesignerParts.h"
#include "designer/forms/PropertySheet.h"

class QBoxLayout;
class QTreeWidgetItem;

struct PageSection {
    Phrase title;
    using Values = QList<QPair<QString, QString>>;
    Values tested = {};  // a record lies in the section of which it matches most
    Values given = {};   // a record that comes into the section takes these too
};

struct PageRule {
    QString table;
    std::vector<TDualList> Design::* records;
    std::vector<PageSection> sections;
    QList<QPair<Phrase, int>> columns;  // of the list, with their widths
    QStringList (*cells)(const TDualList& record);
    Properties properties;
    QString orderColumn = {};
    QString codeColumn = {}, parentColumn = {};  // where records nest
    void (*prepare)(TDualList& added, const Design&) = nullptr;
    void (*edited)(TDualList& record) = nullptr;
    void (*arranged)(Design&) = nullptr;  // records came, went or moved
};

class RecordPage : public QWidget {
public:
    RecordPage(Draft& draft, const PageRule& rule, const ButtonMaker& makeButton);

    void showDraft();  // the row at the cursor's place stays chosen
    void forgetPlace();
    void focusList();
    bool enter();  // from the list into the sheet; false where the keyboard is elsewhere
    QBoxLayout& buttons() { return *m_buttons; }

private:
    class Tree;
    enum class Place { Beside, Below };

    std::vector<TDualList>& records() { return m_draft.design.*m_rule.records; }
    TDualList* recordOf(const QTreeWidgetItem* item);
    int sectionOf(const TDualList& record) const;
    QTreeWidgetItem* makeItem(int index);
    void addChildren(QTreeWidgetItem& parent, int index, const QMultiHash<QString, int>& byParent);
    void showCells(QTreeWidgetItem& item);

    void add(Place place);
    void remove();
    void move(int steps);
    void adopt(QTreeWidgetItem& item);
    void settle(QTreeWidgetItem* moved, bool hasNewParent);

    Draft& m_draft;
    const PageRule& m_rule;
    Tree* m_tree;
    PropertySheet* m_sheet;
    QBoxLayout* m_buttons;
};
