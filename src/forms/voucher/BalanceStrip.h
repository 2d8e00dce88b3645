// Below the lines of a voucher: the levels and balance of the current line's account, and what the voucher lacks to
// balance, in red until it is nothing.
#pragma once

#include "toolkit/values/Amount.h"

#include <QWidget>

class QLabel;
class TFormInfo;

class BalanceStrip : public QWidget {
public:
    explicit BalanceStrip(QWidget* parent);

    void showAccount(const TFormInfo& form, const QString& code);  // reads the books only for another code
    void forgetAccount() { m_code.reset(); }
    void showDifference(Amount debitsLessCredits);

private:
    QLabel *m_levels, *LblMondeh, *m_difference;
    std::optional<QString> m_code;
};

QString differenceText(Amount debitsLessCredits);
