#pragma once

#include "charts/engine/TAObj.h"
#include "libs/controls/IconButton.h"

class CToolPaneBase;

// A compact chart of the newest bars that fills a window of another kind: candles, three averages, and what its
// features add. The window derives from ForwardedGeometry where it wants the inspector, and calls the operations below
// from its handlers; the chart invalidates what changes.
class SmallKChart {
public:
    static constexpr UINT FrequencyButtonId = 8998;

    struct Features {
        bool hasVolume = true;
        bool hasFrequencyButton = true; // the window hears its id as a command, and calls ChooseFrequency
        bool hasEndOfDayNotice = true;
        bool offersTicks = false; // among the frequencies
    };

    SmallKChart(CToolPaneBase& window, Features features);

    // Also for another symbol, frequency or font. The key (null: none) must live until the next call.
    void Show(CStockKey* key, const CModeData& settings, int frequency, int lineWidth = 1);
    void Layout(); // its window has another size, or other colors
    void OnDataNotify(const DataNotify& notify);
    void Draw(CDC& dc, const CRect& clip) const;
    void PrintButton(CDC& dc, int scale); // over what Draw has printed
    // Asks the user in a menu. None: cancelled, the one that is shown already, or the window has ended meanwhile.
    std::optional<int> ChooseFrequency();

    const CTAObj& GetChart() const { return m_chart; }
    bool CanShowData() const { return !m_showsNotice; }

private:
    CToolPaneBase& m_window;
    Features m_features;
    CTAObj m_chart;
    ChartLook m_look;
    CStockKey* m_key = nullptr;
    int m_frequency = 0;
    int m_lineWidth = 1;
    bool m_showsNotice = false;
    CQOTwoStateBtn m_button;
};
