/**
 * What a selected rectangle takes of its sheet: a block of cells, whole columns, whole rows, or all. The others stand for a drawing
 * that is selected, or for text in one.
 */
export const c_oZylSelectionType = {
  RangeCells: 1,
  RangeCol: 2,
  RangeRow: 3,
  RangeMax: 4,
  RangeImage: 5,
  RangeShape: 6,
  RangeChart: 7,
  RangeChartText: 8,
  RangeShapeText: 9,
} as const

export type SelectionType = (typeof c_oZylSelectionType)[keyof typeof c_oZylSelectionType]
