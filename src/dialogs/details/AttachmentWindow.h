// The files of one cell or of up to ten: a large view, a strip of slots, and the ways to fill one. New files are copied
// into the attachment folder only when the user confirms, so cancelling leaves nothing behind.
#pragma once

#include "dialogs/DialogFrame.h"

#include <QTemporaryDir>

#include <optional>

class PictureView;
class QListWidget;

enum class Attachable { Pictures, PicturesAndPdf, Anything };

class AttachmentWindow : public DialogFrame {
public:
    struct Rule {
        Attachable takes = Attachable::Pictures;
        QString title = {};
        QString fileName = {};  // how the names of the copies begin
        bool readOnly = false;
    };
    AttachmentWindow(const Rule& rule, const QStringList& paths);  // `paths`: by slot; "" for an empty slot

    std::optional<QStringList> edit();  // the new paths, by slot; nothing: the user cancelled
    void accept() override;

protected:
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    struct Slot {
        QString path;
        bool isNew = false;
    };

    void addSources(QBoxLayout& side);
    void addViewButtons(QBoxLayout& side);
    void addStrip();
    QPushButton* addSideButton(QBoxLayout& side, const Phrase& caption, const char* key, std::function<void()> action);
    void tryTo(const std::function<void()>& action);
    bool takes(const QString& file) const;
    void put(const QString& file);
    void putData(const QMimeData* offered);
    void setSlot(const Slot& slot);
    void showSlot();
    void showThumbnail(int index, const QImage& picture);
    int current() const;

    Rule m_rule;
    QList<Slot> m_slots;
    QTemporaryDir m_work;
    PictureView* m_view;
    QListWidget* m_strip;
    QList<QPushButton*> m_needFile;
};
