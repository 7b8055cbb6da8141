/** The colours of a chart block by skin: 0xRRGGBBAA, but 0xRRGGBB for the labels that the block draws itself. */
export const ChartBlockStyles = {
  DARK: {
    backgroundColor: 0x1f1f1fff,
    xAxisLineColor: 0x999999ff,
    xAxisGridLineColor: 0x999999ff,
    xAxisLabelColor: 0x999999ff,
    yAxisLineColor: 0x999999ff,
    yAxisGridLineColor: 0x999999ff,
    yAxisLabelColor: 0x999999ff,
    categoryLabelColor: 0x999999,
  },
  LIGHT: {
    backgroundColor: 0xffffffff,
    xAxisLineColor: 0xddddddff,
    xAxisGridLineColor: 0x666666ff,
    xAxisLabelColor: 0x666666ff,
    yAxisLineColor: 0xddddddff,
    yAxisGridLineColor: 0x666666ff,
    yAxisLabelColor: 0x666666ff,
    categoryLabelColor: 0x666666,
  },
};
