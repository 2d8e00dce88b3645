// The log-in dialog: admits one user for the run. Three wrong tries end it.
#pragma once

#include <QDialog>

class QLabel;
class QLineEdit;
class QPushButton;

class LoginWindow : public QDialog {
public:
    explicit LoginWindow(QWidget* parent = nullptr);

    bool logInUser();  // false: he left, or was refused

    QLineEdit* userEdit() const { return m_user; }
    QLineEdit* passwordEdit() const { return m_password; }

protected:
    void paintEvent(QPaintEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void layOut();
    int firstFieldTop() const;
    int editorLeft() const;
    QRect besideEditors(int top, int height) const;
    void paintAreas(QPainter& painter, const QRect& place) const;
    void paintNotice(QPainter& painter, int lead) const;
    void check();
    void refuse();

    QLineEdit* m_user;
    QLineEdit* m_password;
    QLabel* m_userLabel;
    QLabel* m_passwordLabel;
    QLabel* m_reason;
    QPushButton* m_ok;
    QPushButton* m_exit;
};
