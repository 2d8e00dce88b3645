// The surroundings of a monkey.
#pragma once

#include <QProcessEnvironment>
#include <QTemporaryDir>

#include <functional>

// A small book in a folder that is also the home; or one that is there already. While it exists the program reaches no
// network, finds no other program, and doesn't quit.
class Cage : public QObject {
public:
    explicit Cage(const QString& folder = {});
    ~Cage() override;

    QString folder() const { return m_place; }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QTemporaryDir m_folder;
    QString m_place;
    QProcessEnvironment m_before = QProcessEnvironment::systemEnvironment();
};

// Listens to the developer's log of the database server, to know its errors again on the screen.
class DatabaseErrors {
public:
    DatabaseErrors();
    ~DatabaseErrors();

    QString among(const std::function<QString()>& wordsOnScreen);  // the first that stands there; it is forgotten
};
