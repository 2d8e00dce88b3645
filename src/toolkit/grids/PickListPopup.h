// The list that drops down from a cell: seven lines high, chosen by keys, typing finds an item by its beginning.
#pragma once

#include <QListWidget>

class PickListPopup : public QListWidget {
    Q_OBJECT

public:
    explicit PickListPopup(QWidget* parent);
    void open(const QStringList& items, const QString& current, const QRect& cellOnScreen);

Q_SIGNALS:
    void chosen(int index, const QString& text);
    void closed();  // chosen or not: the keyboard goes back

protected:
    bool event(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private:
    void accept();
};
