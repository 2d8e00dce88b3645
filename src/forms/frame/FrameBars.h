// Strips around a window's data: title, tools, keys, status. They show and take clicks; the frame does the work.
#pragma once

#include "catalog/menus/MenuActions.h"
#include "session/Texts.h"
#include "toolkit/look/StoredColors.h"

#include <QWidget>

class QHBoxLayout;
class QLabel;
class QToolButton;

FormStyleColors chosenStyleColors();  // the company's choice, else blue

class TitleStrip : public QWidget {
public:
    TitleStrip(const QString& iconName, QWidget* parent);
    void setTitle(const QString& title);
    QString title() const { return m_title; }
    void setColor(std::optional<TColor> color);                   // nothing: the colour of the form style
    void setBadge(const QString& iconName, const QString& text);  // "has a note"; an empty text takes it away

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QString m_icon, m_title;
    std::optional<TColor> m_color;
    std::map<QString, QString> m_badges;
};

class ToolStrip : public QWidget {
public:
    explicit ToolStrip(QWidget* parent);
    QToolButton* menuButton() const { return m_menu; }
    QToolButton* addButton(const QString& iconName, const QString& hint);
    void addPane(QWidget* pane);                             // takes the room behind the buttons
    void setNote(const QString& text, bool isDone = false);  // at the far end: a balance, a count, what is done

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QHBoxLayout* m_buttons;
    QToolButton* m_menu;
    QLabel* m_note;
    bool m_isDone = false;
};

class KeyStrip : public QWidget {
public:
    explicit KeyStrip(QWidget* parent);
    void addKey(const QString& key, const QString& caption, const std::function<void()>& run);
    void addClosingKey(const std::function<void()>& run);  // Esc, at the far end
    void setForFingers() { m_forFingers = true; }          // before keys are added: they are high and have a frame

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QHBoxLayout *m_keys, *m_farKeys;
    bool m_forFingers = false;
};

class StatusStrip : public QWidget {
public:
    explicit StatusStrip(QWidget* parent);
    void setProblem(const QString& text);
    void setNotice(const QString& text);  // in place of the facts, until a problem is set or cleared
    void setFacts(const QString& text);
    QString problem() const { return m_problem; }

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QString m_problem, m_notice, m_facts;
};
