// What a definition is, for anybody to read: the form's page of the designer, its version, and its keys.
#pragma once

#include "designer/forms/PropertySheet.h"
#include "dialogs/DialogFrame.h"

class TFrmShowDetail : public DialogFrame {
public:
    TFrmShowDetail() : DialogFrame(QStringLiteral("info-circle")) {}
    void ShowForm(int FObjectId);  // modal

private:
    Draft m_shown;
};
