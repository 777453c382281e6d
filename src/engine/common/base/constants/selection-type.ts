/** What a selected rectangle takes of its sheet: a block of cells, whole columns, whole rows, or all. */
export const c_oZylSelectionType = { RangeCells: 1, RangeCol: 2, RangeRow: 3, RangeMax: 4 } as const

export type SelectionType = (typeof c_oZylSelectionType)[keyof typeof c_oZylSelectionType]
