/*
 * Shows one user at a time, lets his fields and rights be changed, and saves or deletes him.
 * showUser() reads a user into m_stored, and fillIn() puts him into the widgets. typedUser() goes
 * the other way and lays the widgets' contents over a copy of m_stored, so the difference between
 * the two is what hasn't been saved. mayLeaveUser() asks about it before another user is chosen or
 * the window closes. save() first lets settleTypedName() decide whether the edited user becomes a
 * new one, and then shows what was stored.
 */
#include "admin/users/UsersWindow.h"

#include "catalog/menus/Menus.h"
#include "dialogs/DialogLook.h"
#include "dialogs/HelpWindow.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Texts.h"

#include <QCheckBox>
#include <QComboBox>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>

namespace {

constexpr int fieldsInLine = 3, profiles = 10;

constexpr Phrase title{u"کاربران", u"Users", u"المستخدمون"}, newUser{u"کاربر جدید", u"New user", u"مستخدم جديد"},
    otherPassword{u"رمز عبور و تکرار آن یکسان نیست", u"The two passwords differ", u"تكرار كلمة المرور غير مطابق"},
    keepsPassword{u"بدون تغییر", u"unchanged", u"بلا تغيير"},
    ofCompany{u"مانند تنظیمات", u"as in the settings", u"كما في الإعدادات"};

// Read by the index of accountColumns(): a column added there needs a caption at the same place
// here. Nothing checks the length, and a longer list of columns would read past the end.
constexpr Phrase accountTitles[] = {
    // captions in the order of accountColumns()
    {u"صندوق", u"Cash box", u"الصندوق"},
    {u"چک نزد صندوق", u"Cheques in hand", u"شيكات لدينا"},
    {u"چک در جریان وصول", u"Cheques at the bank", u"برسم التحصيل"},
    {u"چک برگشتی", u"Bounced cheques", u"شيكات مرتجعة"},
    {u"پیش‌پرداخت", u"Prepayments", u"الدفعات المقدمة"},
    {u"فروش", u"Sales", u"المبيعات"},
    {u"برگشت از فروش", u"Sales returns", u"مرتجع المبيعات"},
    {u"تخفیفات فروش", u"Sales discounts", u"خصم المبيعات"},
    {u"خرید", u"Purchases", u"المشتريات"},
    {u"برگشت از خرید", u"Purchase returns", u"مرتجع المشتريات"},
    {u"تخفیفات خرید", u"Purchase discounts", u"خصم المشتريات"},
};

// %1 is the stored name and %2 the typed one. The text explains the buttons, so it must agree with
// settleTypedName(): Yes leads to makeNew(), No saves the typed name under the stored id.
constexpr Phrase otherName{
    u"«%2» کاربر تازه‌ای است، یا نام تازهٔ «%1»؟\nبلی: کاربر تازه؛ «%1» همان که بود می‌ماند.\n"
    u"خیر: «%1» از این پس «%2» نام دارد.",
    u"Is \"%2\" a new user, or another name for \"%1\"?\nYes: a new user, and \"%1\" stays as before.\n"
    u"No: \"%1\" is called \"%2\" from now on.",
    u"هل «%2» مستخدم جديد أم اسم آخر لـ«%1»؟\nنعم: مستخدم جديد، ويبقى «%1» كما كان.\n"
    u"لا: يصبح اسم «%1» من الآن «%2»."},
    deleteQuestion{u"کاربر «%1» حذف شود؟", u"Delete the user \"%1\"?", u"هل يُحذف المستخدم «%1»؟"};

constexpr Phrase alsoAllows{
    u"«اصلاح» در سطر «%1»، که یک منو است، کارهای آن را هم مجاز می‌کند: %2",
    u"\"Edit\" in the row \"%1\", a menu, also allows its functions: %2",
    u"«تعديل» في سطر «%1»، وهو قائمة، يسمح أيضا بوظائفها: %2"};

// Templates of rights. In the list "Rights the same as" they stand above the users.
constexpr std::pair<RightsPattern, Phrase> patterns[] = {
    {RightsPattern::Seller, {u"الگو: فروشنده", u"Template: seller", u"نمط: بائع"}},
    {RightsPattern::Accountant, {u"الگو: حسابدار", u"Template: accountant", u"نمط: محاسب"}},
};

// Ties a column of ticks to the field of TUserAccess that it shows. showRights() and typedUser()
// both run through rightColumns, so a tick is read back into the field it came from.
struct RightColumn {
    Phrase title;
    bool TUserAccess::* right;
};
constexpr RightColumn rightColumns[] = {
    {{u"دیدن", u"View", u"عرض"}, &TUserAccess::CanView},
    {{u"افزودن", u"Add", u"إضافة"}, &TUserAccess::CanInsert},
    {{u"اصلاح", u"Edit", u"تعديل"}, &TUserAccess::CanEdit},
    {{u"حذف", u"Delete", u"حذف"}, &TUserAccess::CanDelete},
};
// Column 0 holds the row numbers. Both constants follow the order of the addColumn() calls in
// buildRights() and must change with it.
constexpr int captionColumn = 1, firstRightColumn = 2;

// The id becomes the entry's data, which currentData() and findData() use. Qt selects the first
// entry added to an empty list, so the current one has to be set after filling.
void fill(QComboBox* list, const std::vector<NamedId>& entries) {
    list->clear();
    for (const NamedId& entry : entries) list->addItem(entry.name, entry.id);
}

}  // namespace

UsersWindow::UsersWindow(QWidget* parent)
    : DialogFrame(QStringLiteral("person-gear"), parent), m_fields(new QGridLayout) {
    setHeading(title);
    body().addLayout(m_fields);
    // Fields and table must exist before showUser() below writes into them. The rows come from
    // m_definitions, which its initialiser in the class has already filled.
    buildFields();
    buildRights();
    addButton(Phrase{u"ذخیره", u"Save", u"حفظ"}, QStringLiteral("Ctrl+S"), [this] { save(); });
    addButton(newUser, QStringLiteral("Ctrl+N"), [this] {
        if (!mayLeaveUser()) return;
        showUser(0);
        m_name->setFocus();
    });
    addButton(Phrase{u"حذف کاربر", u"Delete user", u"حذف المستخدم"}, QStringLiteral("Ctrl+D"), [this] { remove(); });
    addHelp(*this, QStringLiteral("Users"));
    addClose();
    resize(920, 680);
    showUser(session().CurrentUserId);
    m_users->setFocus();
}

void UsersWindow::addField(const QString& label, QWidget* editor) {
    const int line = m_fieldCount / fieldsInLine, place = m_fieldCount % fieldsInLine * 2;
    ++m_fieldCount;
    m_fields->addWidget(new QLabel(label), line, place);
    m_fields->addWidget(editor, line, place + 1);
    m_fields->setColumnStretch(place + 1, 1);
    if (auto* edit = qobject_cast<QLineEdit*>(editor))
        edit->setAlignment(Qt::Alignment(leadingEdge(layoutDirection())));
    editor->installEventFilter(this);
}

void UsersWindow::buildFields() {
    addField(Phrase{u"کاربر", u"User", u"المستخدم"}, m_users = new QComboBox(this));
    addField(Phrase{u"نام ورود *", u"Login name *", u"اسم الدخول *"}, m_name = new QLineEdit(this));
    addField(Phrase{u"نام کامل", u"Full name", u"الاسم الكامل"}, m_fullName = new QLineEdit(this));
    addField(Phrase{u"رمز عبور", u"Password", u"كلمة المرور"}, m_password = new QLineEdit(this));
    addField(Phrase{u"تکرار رمز", u"Repeat password", u"تكرارها"}, m_repeated = new QLineEdit(this));
    addField(Phrase{u"گروه", u"Group", u"المجموعة"}, m_group = new QComboBox(this));
    // If false, m_profile stays null and CodePishA gets no editor. What is stored for both
    // survives a save, because typedUser() starts from m_stored.
    const bool all = usesOwnForms();
    if (all)
        addField(Phrase{u"پروفایل حساب‌ها", u"Account profile", u"ملف الحسابات"},
                 m_profile = new QComboBox(this));
    addField({}, m_supervisor = new QCheckBox(Phrase{u"مسئول سیستم", u"Supervisor", u"مشرف"}, this));
    addField({}, m_dailyForms = new QCheckBox(Phrase{u"یادآوری روزانهٔ چک‌ها",
                                                     u"Daily cheque reminders", u"تذكير يومي بالشيكات"},
                                              this));
    for (qsizetype index = 0; index < accountColumns().size(); ++index) {
        if (!all && accountColumns()[index] == u"CodePishA") continue;
        QLineEdit* account = m_accounts[accountColumns()[index]] = new QLineEdit(this);
        account->setPlaceholderText(ofCompany);
        addField(accountTitles[index], account);
    }
    addField(Phrase{u"دسترسی‌ها مانند", u"Rights the same as", u"الصلاحيات مثل"},
             m_sameAs = new QComboBox(this));

    for (QLineEdit* secret : {m_password, m_repeated}) secret->setEchoMode(QLineEdit::Password);
    fill(m_group, listUserGroups());
    for (int profile = 1; m_profile && profile <= profiles; ++profile) m_profile->addItem(QString::number(profile));
    // activated comes only from a choice of the user, not from setCurrentIndex(), so fillIn() can
    // refill and set the list without starting this again.
    connect(m_users, &QComboBox::activated, this, [this] {
        // Read before mayLeaveUser(): if that saves, fillIn() refills the list and the choice is
        // lost.
        const int chosen = m_users->currentData().toInt();
        if (mayLeaveUser())
            showUser(chosen);
        else
            m_users->setCurrentIndex(m_users->findData(m_stored.id));
    });
    // For a new user, each click replaces all ticks: by the rights of the user at work if the box
    // is now checked, else by those of readUser(0). A stored user's ticks stay as they are.
    connect(m_supervisor, &QCheckBox::clicked, this, [this](bool supervisor) {
        if (m_stored.id == 0) showRights(readUser(supervisor ? session().CurrentUserId : 0).rights);
    });
    // The templates stand first and carry no id, so they are told by index: 0 and 1 are templates,
    // and from 2 on the entry's data is a user's id. Only the ticks change; nothing is saved yet.
    connect(m_sameAs, &QComboBox::activated, this, [this](int index) {
        showRights(index < std::ssize(patterns) ? rightsOfPattern(patterns[index].first)
                                                : readUser(m_sameAs->currentData().toInt()).rights);
    });
}

void UsersWindow::buildRights() {
    body().addWidget(m_rights = new TZyStringGrid(this), 1);
    GridTable& table = m_rights->table();
    table.clearColumns();
    TZyColumn& number = table.addColumn();
    number.Title.clear();
    number.Width = 35;
    TZyColumn& caption = table.addColumn();
    caption.Title = Phrase{u"فرم", u"Form", u"النموذج"};
    caption.FieldName = QStringLiteral("Caption");
    caption.ReadOnly = true;
    caption.Alignment = isRightToLeft() ? taRightJustify : taLeftJustify;
    caption.Width = 400;
    for (const RightColumn& right : rightColumns) {
        TZyColumn& tick = table.addColumn();
        tick.Title = right.title;
        tick.ColumnType = EtBoolean;
        tick.ColumnModel = EmCheckbox;
        tick.Alignment = taCenter;
    }
    table.columnsChanged();
    colourRows(table);
    // Row 0 holds the titles, so definition 0 stands in row 1. showRights() and typedUser() count
    // in the same way.
    table.setRowCount(int(m_definitions.size()) + 1);
    for (const int row : table.dataRows()) table.setCell(captionColumn, row, m_definitions[size_t(row - 1)].name);
    m_rights->installEventFilter(this);
    for (const NamedId& definition : m_definitions) {
        const QStringList functions = entriesForEditors(definition.id);
        if (functions.isEmpty()) continue;
        QLabel* note = fieldLabel(alsoAllows.text().arg(definition.name, functions.join(Phrase{u"، ", u", ", u"، "})));
        note->setWordWrap(true);
        body().addWidget(note);
    }
}

// Enter goes to the next field. Keys of buttons, such as Ctrl+S, also work while the table has the cursor.
bool UsersWindow::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() != QEvent::KeyPress) return false;
    const auto& key = *static_cast<QKeyEvent*>(event);
    if (key.modifiers() & Qt::ControlModifier) return pressButtonOf(key);
    // Enter in the table is left to the table. In a field it is used up once the focus has moved.
    return watched != m_rights && isEnter(key) && focusNextChild();
}

// Sets m_stored and the widgets together, so that a user just shown has no unsaved changes.
// makeNew() lets the two differ on purpose.
void UsersWindow::showUser(int id) {
    m_stored = readUser(id);
    fillIn(m_stored);
}

void UsersWindow::fillIn(const User& user) {
    fill(m_users, listUsers());
    // This entry is there only while a new user is shown. With 0 as its data, findData() finds it
    // like a stored user.
    if (user.id == 0) m_users->addItem(newUser, 0);
    m_users->setCurrentIndex(m_users->findData(user.id));
    fill(m_sameAs, listUsers());
    for (int index = 0; const auto& pattern : patterns) m_sameAs->insertItem(index++, pattern.second.text());
    // No entry is current, because the list is a command and not a field: typedUser() doesn't read
    // it.
    m_sameAs->setCurrentIndex(-1);
    m_name->setText(user.name);
    m_fullName->setText(user.fullName);
    for (QLineEdit* secret : {m_password, m_repeated}) {
        secret->setText(user.newPassword);
        secret->setPlaceholderText(user.id == 0 ? QString() : keepsPassword.text());
    }
    // findData() gives -1 for a group that isn't listed. typedUser() then keeps the stored group.
    m_group->setCurrentIndex(m_group->findData(user.group));
    if (m_profile) m_profile->setCurrentIndex(user.profile - 1);
    m_supervisor->setChecked(user.supervisor);
    m_dailyForms->setChecked(user.seesDailyForms);
    // at() throws if a column is missing, so a user shown here needs an entry for every column
    // with an editor, even an empty one.
    for (const auto& [column, editor] : m_accounts) editor->setText(user.accounts.at(column));
    showRights(user.rights);
    refuse({});
}

// A definition without an entry in rights gets no ticks. A cell with "-" is ticked and an empty
// one isn't; typedUser() asks only whether the cell is empty.
void UsersWindow::showRights(const Rights& rights) {
    for (size_t index = 0; index < m_definitions.size(); ++index) {
        const auto found = rights.find(m_definitions[index].id);
        int column = firstRightColumn;
        for (const RightColumn& tick : rightColumns)
            m_rights->table().setCell(column++, int(index) + 1,
                                      found != rights.end() && found->second.*tick.right ? "-" : "");
    }
}

User UsersWindow::typedUser() const {
    // Starting from the stored user keeps what the window doesn't show: the id, rights on
    // definitions that aren't listed, and fields without an editor.
    User user = m_stored;
    user.name = m_name->text();
    user.fullName = m_fullName->text();
    user.newPassword = m_password->text();
    if (m_group->currentIndex() >= 0) user.group = m_group->currentData().toInt();
    if (m_profile) user.profile = m_profile->currentIndex() + 1;
    user.supervisor = m_supervisor->isChecked();
    user.seesDailyForms = m_dailyForms->isChecked();
    for (const auto& [column, editor] : m_accounts) user.accounts[column] = latinDigits(editor->text().trimmed());
    for (size_t index = 0; index < m_definitions.size(); ++index) {
        int column = firstRightColumn;
        for (const RightColumn& tick : rightColumns)
            user.rights[m_definitions[index].id].*tick.right =
                !m_rights->table().cell(column++, int(index) + 1).isEmpty();
    }
    return user;
}

// Asks whether a name that was typed over a stored user's belongs to a new user: as a mere renaming, it would give that
// person the stored user's rights. Another full name alone is taken for a correction, unless a password was typed, too.
// False: the user cancelled.
bool UsersWindow::settleTypedName() {
    const User typed = typedUser();
    // Empty names and differences only in case or outer blanks don't count: "Ali " is no other
    // name than "ali".
    const auto isOther = [](const QString& name, const QString& stored) {
        return !name.trimmed().isEmpty() && name.trimmed().compare(stored, Qt::CaseInsensitive) != 0;
    };
    const bool isLogin = isOther(typed.name, m_stored.name);
    const bool isPerson = !typed.newPassword.isEmpty() && isOther(typed.fullName, m_stored.fullName);
    if (m_stored.name.isEmpty() || (!isLogin && !isPerson)) return true;
    const QString name = (isLogin ? typed.name : typed.fullName).trimmed();
    const QString stored = isLogin ? m_stored.name : m_stored.fullName;
    const int answer = ShowDialogBox(messageText(messages::attention), otherName.text().arg(stored, name),
                                     BoxIcon::Question, BoxButtons::YesNoCancel);
    if (answer == AnswerYes) makeNew(typed);
    // After No nothing changes here: save() goes on with the stored id and the typed name, which
    // renames the user.
    return answer != AnswerCancel;
}

// Shows a new user with the changes that were typed over a stored one. If an account or a right was changed, all
// accounts or all rights are taken along.
void UsersWindow::makeNew(const User& typed) {
    User added = readUser(0);
    // Copies each listed field that differs from m_stored: a changed group goes to the new user,
    // an untouched one stays as readUser(0) gave it. This must run before m_stored is replaced
    // below.
    const auto take = [&](auto... part) {
        ((typed.*part != m_stored.*part ? void(added.*part = typed.*part) : void()), ...);
    };
    take(&User::name, &User::fullName, &User::newPassword, &User::group, &User::profile, &User::supervisor,
         &User::seesDailyForms, &User::accounts, &User::rights);
    // Not set to added: m_stored has to be the untouched new user, so that the typed data still
    // count as unsaved if saveUser() refuses them.
    m_stored = readUser(0);
    fillIn(added);
}

bool UsersWindow::save() {
    try {
        // Checked before settleTypedName(), because makeNew() writes the first password into both
        // editors and would hide a difference.
        if (m_password->text() != m_repeated->text()) throw UserRefused(otherPassword);
        if (!settleTypedName()) return false;
        // The widgets are read again, since makeNew() may have put a new user with id 0 into them.
        // Reading him back by the returned id also renews m_stored.
        showUser(saveUser(typedUser()));
        ShowAlert(messageText(messages::done));
        return true;
    } catch (const UserRefused& refusal) {
        refuse(reasonOf(refusal));
        return false;
    }
}

void UsersWindow::remove() {
    try {
        // A new user has no record to delete. If deleteUser() refuses, the window goes on showing
        // the user with whatever was typed.
        if (m_stored.id == 0 || !confirm(deleteQuestion.text().arg(m_stored.fullName))) return;
        deleteUser(m_stored.id);
        showUser(session().CurrentUserId);
    } catch (const UserRefused& refusal) {
        refuse(reasonOf(refusal));
    }
}

bool UsersWindow::mayLeaveUser() {
    if (typedUser() == m_stored) return true;
    const int answer = ShowDialogBox(messageText(messages::saveTitle), messageText(messages::saveQuestion),
                                     BoxIcon::Question, BoxButtons::YesNoCancel);
    // Yes counts only if save() succeeds: a refusal, or Cancel in the question about the name,
    // keeps the user in the window. No leaves the widgets as they are, since the callers then show
    // another user or close.
    return answer == AnswerNo || (answer == AnswerYes && save());
}

void UsersWindow::reject() {
    if (mayLeaveUser()) DialogFrame::reject();
}
