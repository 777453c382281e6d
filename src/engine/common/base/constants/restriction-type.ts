/** What the user may still do in a document; several can hold at once. */
export const c_oZylRestrictionType = {
  None: 0,
  /** Reading only. */
  View: 1,
  OnlyComments: 2,
  OnlyForms: 4,
} as const

export type RestrictionType = (typeof c_oZylRestrictionType)[keyof typeof c_oZylRestrictionType]
