/** How a long action is displayed: not at all, or over the whole page, which then ignores touches. */
export const c_oZylAsyncActionType = { Information: 0, BlockInteraction: 1 } as const

export const c_oZylAsyncAction = {
  Open: 0,
  Save: 1,
  Print: 2,
  Upload: 3,
  Replace: 4,
  Compare: 5,
  Redact: 6,
  Pages: 7,
  UpdateLinks: 8,
} as const
