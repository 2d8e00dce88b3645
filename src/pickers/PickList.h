// A short list of names with a value behind each, with or without ticks. Typed letters go to the first name that holds
// them, the space bar ticks, Enter is left to the window.
#pragma once

#include <QElapsedTimer>
#include <QListWidget>

class PickList : public QListWidget {
public:
    enum Kind { Plain, Ticks };
    explicit PickList(Kind kind, QWidget* parent = nullptr);

    void add(const QString& name, const QString& value);
    QString value(int row) const { return item(row)->data(Qt::UserRole).toString(); }
    QStringList values() const;

    bool isTicked(int row) const { return item(row)->checkState() == Qt::Checked; }
    void setTicked(int row, bool on) { item(row)->setCheckState(on ? Qt::Checked : Qt::Unchecked); }
    QStringList tickedNames() const;
    QStringList tickedValues() const;
    void setTickedValues(const QStringList& ticked);

    void keyboardSearch(const QString& letters) override;
    void showRows(int rows);  // fixes the height

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    Kind m_kind;
    QString m_typed;
    QElapsedTimer m_lastLetter;
};
