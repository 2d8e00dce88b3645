// Asks for a first and a last line of the voucher.
#pragma once

#include "dialogs/DialogFrame.h"

class QLineEdit;

class TFrmSndAsTa : public DialogFrame {
public:
    TFrmSndAsTa(int first, int last, int lineCount);

    int CopyLineAz = 0, CopyLineTa = 0;  // stay 0 when it is cancelled

    void accept() override;

private:
    QLineEdit *m_first, *m_last;
    int m_lineCount;
};
