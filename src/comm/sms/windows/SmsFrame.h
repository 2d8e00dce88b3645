// What the windows of short messages share: Enter walks from field to field and never sends, and fields have the names
// by which they are found.
#pragma once

#include "dialogs/DialogFrame.h"
#include "dialogs/keyboard/TypedTexts.h"

class QCheckBox;
class QComboBox;
class QFormLayout;
class QLineEdit;
class QPlainTextEdit;
class QTabWidget;

class SmsFrame : public DialogFrame {
public:
    void reject() override;

protected:
    SmsFrame(const QString& iconName, const QString& heading);

    // Numbers, ports and addresses read from the left in every language.
    QLineEdit* latinField(const char* name, const QString& text = {});
    QLineEdit* secretField(const char* name, const QString& text);
    QComboBox* choice(const char* name, const QStringList& items, const QString& current);
    QCheckBox* tickBox(const char* name, const QString& caption, bool ticked);
    QPlainTextEdit* memo(const char* name, Qt::LayoutDirection direction);
    QLabel* plainLabel(const char* name, const QString& text = {});
    QFormLayout* addPage(QTabWidget* pages, const QString& title);

    bool attempt(const std::function<void()>& work);  // a DeviceError becomes the window's refusal
    static bool maySend(qsizetype messages);          // F2 sends here, and opens a list elsewhere
    void keyPressEvent(QKeyEvent* event) override;

    TypedTexts m_typed;
};

QBoxLayout* rowOf(std::initializer_list<QWidget*> widgets);
QStringList typedNumbers(const QString& text);  // a line each, or with ";" between them
