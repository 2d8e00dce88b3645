// The strip below everything: the start menu, the fiscal year, what support wrote; user, date and clock at the far end.
#pragma once

#include <QTimer>
#include <QWidget>

#include <functional>

class QLabel;
class QLineEdit;
class QPushButton;

class BottomBar : public QWidget {
public:
    explicit BottomBar(QWidget* parent = nullptr);

    void refresh();  // user, year, working date from the session
    void setNote(const QString& text);
    void setPeriod(const QString& period);  // month of the meter readings; "" hides the label
    void showTelephone(bool listens);       // a "+" on the start button
    void setRecent(const QString& caption);
    QPushButton* startButton() const { return m_start; }
    QPushButton* yearButton() const { return m_year; }
    QPushButton* recentButton() const { return m_recent; }  // opens the last definition again

    std::function<void(const QString& text)> search;  // for a company; a marker file shows its field
    std::function<void()> dateClicked;

protected:
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    QPushButton* m_start;
    QPushButton* m_year;
    QPushButton* m_recent;
    QLineEdit* m_search;
    QLabel* m_period;
    QLabel* m_note;
    QLabel* m_user;
    QLabel* m_date;
    QLabel* m_clock;
    QTimer m_tick;
};
