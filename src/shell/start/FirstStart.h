// A new installation has no user with a password: one dialog asks for the shop, its year, currency, value-added tax and
// the owner, and fills in what the starter data leaves open.
#pragma once

#include <QDialog>
#include <optional>

class QCheckBox;
class QLabel;
class QLineEdit;
class QPushButton;

inline constexpr int firstVatPercent = 10;  // of a shop that charges it, until its owner changes the option

struct FirstStartAnswers {
    QString shop, year, currency, user, password;
    bool valueAddedTax = false;
};

struct FirstStartFault {
    int field;  // counted from the top: shop, year, currency, user, password, its repetition
    QString reason;
};

QString currencyOfDesktop();  // as its region names it: "GBP"; "" without a region
std::optional<FirstStartFault> firstStartFault(const FirstStartAnswers& answers, const QString& repeatedPassword);
bool applyFirstStart(const FirstStartAnswers& answers);  // false: another program was quicker, nothing is written

class FirstStartWindow : public QDialog {
public:
    explicit FirstStartWindow(QWidget* parent = nullptr);
    bool ask();  // false: left without an answer, nothing is written

protected:
    void paintEvent(QPaintEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void layOut();
    FirstStartAnswers answers() const;
    void goOn();
    void save();
    void refuse(const FirstStartFault& fault);
    void tellLogin();
    QList<QLineEdit*> fields() const { return {m_shop, m_year, m_currency, m_user, m_password, m_repeated}; }

    QLineEdit* m_shop;
    QLineEdit* m_year;
    QLineEdit* m_currency;
    QCheckBox* m_tax;
    QLineEdit* m_user;
    QLineEdit* m_password;
    QLineEdit* m_repeated;
    QLabel* m_note;  // why an answer is refused, else who will log in
    QPushButton* m_ok;
    QPushButton* m_exit;
    QList<QLabel*> m_labels;
};
