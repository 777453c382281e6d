/** From 8,750 to 8,799: form controls. Their fields have the numbers from `FirstField` on, in the order of their table. */
export const ControlDFH = { Control: 8750, FirstField: 8751 } as const

/** What the history calls the steps on form controls. */
export const ControlAction = { ChangeValue: 8799 } as const
