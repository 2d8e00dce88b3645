// The settings: their groups as a tree, the options of the chosen one beside it. Changes are kept while the user goes
// from group to group, and saved together.
#pragma once

#include "forms/accounts/tree/TreeWindow.h"

class OptionsWindow : public TreeWindow {
public:
    explicit OptionsWindow(const TreeProfile& profile);

    void loadTree() override;
    QMap<QString, QString> changedOptions() override;

protected:
    void shown() override;
    FormLayout buildLayout() override;
    CodeNodes readNodes() const override;
    void showNode(const QString& key) override;
    bool mayClose() override;

private:
    struct Line {
        QString key, stored;
        QStringList codes;  // of the choices
    };
    void addLine(const TZyQuery& option);

    std::vector<Line> m_lines;  // of the group on show
    QMap<QString, QString> m_changed;
};
