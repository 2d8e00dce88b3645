// A list to pick from: one row of a definition's table, several rows of a statement, or a document found by its fields.
// The keyboard stays in the search box; the arrows move in the list from there.
#pragma once

#include "forms/frame/FormFrame.h"

class FilterPanel;
class FormRegistry;
class QLineEdit;

struct PickProfile : FormProfile {
    bool ticksRows = false;  // answers a condition for the ticked rows; false: a single row
    bool hasFilter = false;  // search fields stand beside the list; Enter on a document's line opens the document
};

class PickWindow : public FormFrame {
public:
    explicit PickWindow(const PickProfile& profile);

    void fill();
    void answer(const QString& text);  // and closes

private:
    void built() override;
    bool load() override;
    void shown() override;
    bool takeKey(const QKeyEvent& key) override;
    std::vector<ToolButton> toolButtons() const override { return {Tools::help}; }

    void buildFilter();
    QString statement();
    QString presetCondition();
    void addMissingColumns(const TZyQuery& query);
    void narrow();
    bool hasRow();
    void tick();
    void tickAll();
    void choose();
    QString plainText(int column, int row);
    QString tickedCondition();

    const PickProfile& m_kind;
    QLineEdit* m_search;
    FilterPanel* m_filter = nullptr;
    QString m_keyField;  // the statement's first
    int m_records = 0;
};

void registerPickWindows(FormRegistry& registry);
const CommandTable& pickCommands();
