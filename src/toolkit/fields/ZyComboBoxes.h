// Combo boxes that show names and answer codes. The code travels with its item, so sorting keeps the pairs.
#pragma once

#include <QComboBox>

class TZyDualComboBox : public QComboBox {
    Q_OBJECT

public:
    explicit TZyDualComboBox(QWidget* parent = nullptr);

    void AddItems(const QString& name, const QString& code);
    QString Code() const;               // "0" without items or choice
    void setCode(const QString& code);  // any letter case; an unknown code changes nothing
    QStringList ListCode() const;
};

// A radio mark beside every name: the list can be looked through without choosing; a click or the space bar chooses.
class TZyRadioComboBox : public TZyDualComboBox {
    Q_OBJECT

public:
    explicit TZyRadioComboBox(QWidget* parent = nullptr);
    bool Selected(int index) const { return index >= 0 && index == m_selected; }

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    void choose(int index);
    int m_selected = -1;
    bool m_looking = false;
};
