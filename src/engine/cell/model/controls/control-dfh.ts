/**
 * Numbers of form controls in the history, from the range 8750 to 8799. Their fields are numbered from `FirstField` in
 * the order of their table.
 */
export const ControlDFH = { Control: 8750, FirstField: 8751 } as const

/** Descriptions of actions on form controls in the history. */
export const ControlAction = { ChangeValue: 8799 } as const
