// The shape of every plain widget: one proxy over Fusion, no style sheets anywhere. What a style can't see is said
// by the functions below; they work on any editor or button.
#pragma once

#include <QProxyStyle>

class QAbstractButton;
class QPushButton;
class QStyleOptionButton;
class QStyleOptionMenuItem;
class QStyleOptionTab;

void setRefused(QWidget* editor, bool refused);    // red until told otherwise; the text stays
void setEditorColor(QWidget* editor, int stored);  // fill of a definition, as stored; 0 and white: none
void setFirstAction(QPushButton* button);    // the one filled button of a dialog, unless Enter presses another one
void letEnterPressFocused(QWidget* dialog);  // by its own key handling, where Qt wouldn't
void setKeyName(QAbstractButton* button, const QString& keyName);  // shown beside the caption
void setHotKeyButton(QPushButton* button);                         // flat; the text is key, blank, caption
bool isFilled(const QWidget* button);
QString keyNameOf(const QWidget* button);

class LookStyle : public QProxyStyle {
public:
    LookStyle();

    void polish(QWidget* widget) override;
    using QProxyStyle::polish;
    bool eventFilter(QObject* watched, QEvent* event) override;
    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override;
    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override;
    void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                            const QWidget* widget) const override;
    void drawItemText(QPainter* painter, const QRect& place, int flags, const QPalette& palette, bool enabled,
                      const QString& text, QPalette::ColorRole role) const override;
    QRect subElementRect(SubElement element, const QStyleOption* option, const QWidget* widget) const override;
    QRect subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
                         const QWidget* widget) const override;
    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                           const QWidget* widget) const override;
    QIcon standardIcon(StandardPixmap picture, const QStyleOption* option, const QWidget* widget) const override;
    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override;
    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* result) const override;

private:
    static bool isTextArea(const QWidget* widget);
    void drawButtonLabel(const QStyleOptionButton& option, QPainter* painter, const QWidget* widget) const;
    void drawHotKeyLabel(const QStyleOptionButton& option, QPainter* painter) const;
    void drawMenuItem(const QStyleOptionMenuItem& option, QPainter* painter) const;
    void drawTabShape(const QStyleOptionTab& option, QPainter* painter) const;
    void drawTabLabel(const QStyleOptionTab& option, QPainter* painter, const QWidget* widget) const;
    void drawComboBox(const QStyleOptionComplex& option, QPainter* painter, const QWidget* widget) const;
    void drawSpinBox(const QStyleOptionComplex& option, QPainter* painter, const QWidget* widget) const;
    void drawScrollBar(const QStyleOptionComplex& option, QPainter* painter, const QWidget* widget) const;
};
