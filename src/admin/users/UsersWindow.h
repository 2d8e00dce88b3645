// Edits a user: his fields above, and below them his rights as a table of definitions with four ticks.
#pragma once

#include "admin/users/Users.h"
#include "dialogs/DialogFrame.h"

class QCheckBox;
class QComboBox;
class QGridLayout;
class QLineEdit;
class TZyStringGrid;

class UsersWindow : public DialogFrame {
public:
    explicit UsersWindow(QWidget* parent = nullptr);
    void reject() override;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void buildFields();
    void buildRights();
    void addField(const QString& label, QWidget* editor);
    void showUser(int id);
    void fillIn(const User& user);
    void showRights(const Rights& rights);
    User typedUser() const;
    bool settleTypedName();
    void makeNew(const User& typed);
    bool save();
    void remove();
    bool mayLeaveUser();

    // The user as last read, with id 0 for a new one; changes are recognised by comparison with
    // him.
    User m_stored;
    // Filled before the constructor's body runs. Its order is that of the table's rows and must
    // not change afterwards.
    std::vector<NamedId> m_definitions = listGuardedDefinitions();
    QGridLayout* m_fields;
    int m_fieldCount = 0;
    // m_profile stays null if usesOwnForms() is false, so test it before use.
    QComboBox *m_users, *m_group, *m_profile = nullptr, *m_sameAs;
    QLineEdit *m_name, *m_fullName, *m_password, *m_repeated;
    QCheckBox *m_supervisor, *m_dailyForms;
    // Editors by accountColumns(), without the columns that aren't asked for.
    std::map<QString, QLineEdit*> m_accounts;
    TZyStringGrid* m_rights;
};
