// Dialog that asks for the voucher of a document. VoucherPicker decides what may be chosen; the dialog only shows it,
// and hands over the typed texts.
#pragma once

#include "posting/vouchers/VoucherPicker.h"

#include <QDialog>

class QLineEdit;
class QRadioButton;

class TFrmSelectSanad : public QDialog {
public:
    enum Result { Saved = 1, Left = 2, WithoutVoucher = 5 };

    explicit TFrmSelectSanad(VoucherPicker& picker, QWidget* parent = nullptr);

    void accept() override;  // keeps the dialog open while the chosen voucher is refused
    void reject() override { done(Left); }
    void done(int result) override;

private:
    void showSuggestion();
    void showWays();
    void showButtons();
    void openList();
    VoucherPicker::Way way() const;

    VoucherPicker& m_picker;
    QRadioButton *m_last, *m_append, *m_toDate;
    QLineEdit *m_number, *m_numberDate, *m_date;
};
