// Waiting for a device without a frozen program: windows are painted, calls and messages arrive, and Esc gives up.
// Other keys and clicks reach no window meanwhile, since the window that waits is in the midst of a command.
#pragma once

#include <QObject>

#include <functional>

class QWidget;

// Keeps keys and clicks from the windows and counts Esc. A box that opens meanwhile gets its input.
class InputHold : public QObject {
public:
    InputHold();
    ~InputHold() override;

    int escapes() const;  // since the outermost hold began
    bool isOutermost() const { return m_outermost; }
    bool holds() const;  // no box has opened above it

private:
    bool eventFilter(QObject* receiver, QEvent* event) override;

    QWidget* m_modal;
    bool m_outermost;
};

// False when the user gave up; a long wait tells him how. Inside another hold that takes a second Esc: the first is
// that hold's, which stops its work after this step.
[[nodiscard]] bool waitUntil(const std::function<bool()>& condition);

// From the event loop, and never in the midst of a transaction of the books: long work paints its progress there, and
// what a device reports must neither become part of that work nor hold it up with a window.
void whenNotWriting(QObject* context, std::function<void()> event);
