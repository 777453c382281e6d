/**
 * Type of a selection on a sheet: cells, whole columns, whole rows, the whole sheet, a drawing, or text in a drawing.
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
