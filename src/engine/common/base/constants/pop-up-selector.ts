/** Kinds of text that `zyl_insertInCell` inserts. */
export const c_oZylPopUpSelectorType = {
  None: 0,
  Func: 1,
  Range: 2,
  Table: 3,
  TableThisRow: 4,
  TotalRowFunc: 5,
} as const
export type PopUpSelectorType = (typeof c_oZylPopUpSelectorType)[keyof typeof c_oZylPopUpSelectorType]
