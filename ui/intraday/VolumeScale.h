#pragma once

#include "platform/afx.h"

// Volumes from the bottom of an area upwards.
class VolumeScale {
public:
    struct Options {
        bool isLogarithmic = false;
        bool isOverlay = false; // it lies in the price area, and labels only its two ends
        bool operator==(const Options&) const = default;
    };

    VolumeScale() = default;
    VolumeScale(const CRect& area, double largest, int rowHeight, Options options);

    int VolumeToY(double volume) const;
    double YToVolume(int y) const;
    std::vector<double> CalcGrid() const; // the volumes that get a label, ascending

private:
    std::vector<double> CalcLinearGrid() const;
    std::vector<double> CalcLogarithmicGrid() const;

    int m_top = 0;
    int m_bottom = 0; // the last row
    double m_topVolume = 0;
    int m_rowHeight = 0;
    Options m_options;
};

// A round number of about a third of the largest volume.
double CalcVolumeStep(double largest);
