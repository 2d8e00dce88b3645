// The program's name, and the facts that one is asked for on the telephone: company, year, user, where the data lie.
#pragma once

#include "dialogs/DialogFrame.h"

class TFrmAbout : public DialogFrame {
public:
    explicit TFrmAbout(QWidget* parent = nullptr);

    void ShowForm() { exec(); }
};
