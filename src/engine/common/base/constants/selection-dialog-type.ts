/** The purpose for which selected cells are checked. */
export const c_oZylSelectionDialogType = { Chart: 1 } as const
export type SelectionDialogType = (typeof c_oZylSelectionDialogType)[keyof typeof c_oZylSelectionDialogType]
