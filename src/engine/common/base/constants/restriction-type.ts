/** What the user may still do in a restricted document. Several values can be combined. */
export const c_oZylRestrictionType = {
  None: 0,
  /** The document can only be read. */
  View: 1,
  OnlyComments: 2,
  OnlyForms: 4,
} as const

export type RestrictionType = (typeof c_oZylRestrictionType)[keyof typeof c_oZylRestrictionType]
