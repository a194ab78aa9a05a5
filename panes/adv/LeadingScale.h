#pragma once

// The values along the height of a chart, with as many labelled rows as have room, from the lowest up.
struct LeadingScale {
    double minimum = 0;
    double maximum = 0;
    int rows = 0; // 0: too low for labels

    static int CountRows(int height, int rowHeight); // 0, 3, 5 or 11
    // Round numbers at every row.
    static LeadingScale Fit(double lowest, double highest, int rows);
    // Whole percents around the reference.
    static LeadingScale FitPercents(double lowest, double highest, double reference, int rows);

    double ValueAt(int row) const { return minimum + (maximum - minimum) * row / (rows - 1); }
    int ToY(double value, int top, int bottom) const; // held within both
};
