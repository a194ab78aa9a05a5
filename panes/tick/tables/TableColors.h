/*
 * Names the entries of the color set that the tables draw with, so that drawing code needn't
 * repeat their numbers.
 */
#pragma once

// Of the color set.
namespace table_color {

// Unscoped with an int base, so that an offset can be added to an entry, as the alternating bands
// do.
enum : int {
    Label = 22,
    Plot = 41,
    PlotBorder = 70,
    PlotGrid = 73,
    DealerSummary = 91,
    Title = 92,
    PriceTableTitle = 93,
    CurrentPrice = 94,
    CurrentVolume = 95,
    VolumeAxis = 96,
    VolumeLine = 97,
    CurrentVolumeLine = 99,
    LevelsTitle = 115,
    CurrentLevel = 117,
    NoticeHeading = 120,
    Band = 124, // + 1 for every other one
    BandFrame = 126, // likewise
    Separator = 130,
    NeutralBar = 306,
    CorrectedBill = 379,
    CancelledBill = 380,
    OddBill = 384,
    EvenBill = 385,
    BillTitleBack = 386,
    BillTitle = 387,
    BillFrame = 388,
    CallWarrants = 464,
    PutWarrants = 465,
};

}
