// A strip above the bottom bar with the everyday forms: invoices, cash, cheques, accounts, goods.
#pragma once

#include <QWidget>

struct StartFormSettings;

class HotButtons : public QWidget {
public:
    explicit HotButtons(QWidget* parent);
    void showFor(const StartFormSettings& settings);  // a start form without them hides the strip

    std::function<void()> beforeOpening;

private:
    void add(const QString& iconName, const QString& caption, const QStringList& formAndOptions);
};
