/** Target of a cell's link: a web address or cells in the workbook. */
export const c_oZylHyperlinkType = { WebLink: 1, RangeLink: 2 } as const

export type HyperlinkType = (typeof c_oZylHyperlinkType)[keyof typeof c_oZylHyperlinkType]
