// A tree beside the record of its chosen node. It edits a table whose rows name their parent, or only shows one; the
// settings window is the same with the options of a group in place of a record.
#pragma once

#include "forms/accounts/tree/TreeCall.h"
#include "forms/frame/FormFrame.h"

class CodeTree;
class TZyRStringGrid;

struct TreeProfile : FormProfile {
    Phrase root;
    const char* top;            // the parent key of the first level
    bool takesOptions = false;  // the first is a key or a condition, the second the heading
    bool hasBackground = false;
};

class TreeWindow : public FormFrame, public TreeView {
public:
    explicit TreeWindow(const TreeProfile& profile);
    ~TreeWindow() override;

    QString showForm(int objectId, const QString& option1, const QString& option2) override;  // of its close event
    void ActionForm(const QString& name, const QString& p1, const QString& p2, const QString& p3,
                    QString& result) override;
    void refreshEditors() override;

    TreeState& state() override { return m_state; }
    TreeFace& tree() override;
    void loadTree() override;
    QMap<QString, QString> changedOptions() override { return {}; }

protected:
    FormLayout buildLayout() override;
    std::vector<ToolButton> toolButtons() const override { return {Tools::help}; }
    bool load() override;
    void shown() override;
    bool takeKey(const QKeyEvent& event) override;
    QString runColumnEvent(TZyColumn& column, int col, int row) override;

    virtual CodeNodes readNodes() const;
    virtual void showNode(const QString& key);

    TreeState m_state;
    CodeTree* const m_tree;
    TZyRStringGrid* const m_record;

private:
    const TreeProfile& m_traits;
    bool m_inColumnEvent = false;
};
