/** Where the link on a cell leads: to an address, or to cells of the workbook. */
export const c_oZylHyperlinkType = { WebLink: 1, RangeLink: 2 } as const

export type HyperlinkType = (typeof c_oZylHyperlinkType)[keyof typeof c_oZylHyperlinkType]
