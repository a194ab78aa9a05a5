#pragma once

class CQotReportCtrl;

// Gives the grid the color style of the frame that it stands in, if it follows that.
void FollowColorSet(CQotReportCtrl& grid);
