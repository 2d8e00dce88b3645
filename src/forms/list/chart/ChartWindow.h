// The window of a chart: of a definition of Type 24, or of what a list's command hands it. Its grid is never on show;
// it holds the chart's figures, which are printed below the picture.
#pragma once

#include "forms/frame/FormFrame.h"
#include "forms/list/chart/ChartData.h"

class ChartView;

const CommandTable& chartCommands();

class ChartWindow : public FormFrame {
public:
    ChartWindow();
    static void showChart(const ChartData& figures, const QString& caption);  // returns when it is closed

    void print(bool preview);

protected:
    FormLayout buildLayout() override { return {}; }
    std::vector<ToolButton> toolButtons() const override { return {}; }
    void built() override;
    bool load() override;
    bool takeKey(const QKeyEvent& event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    explicit ChartWindow(const FormProfile& profile);
    void setData(const ChartData& figures);
    void addKey(const char* key, const Phrase& caption, const std::function<void()>& run);
    void toggleShape(ChartLook::Shape shape);
    void savePicture(const QString& file) const;

    ChartView* m_view;
    ChartData m_data;
    ChartLook m_look;
    QHash<QString, std::function<void()>> m_ownKeys;
};
