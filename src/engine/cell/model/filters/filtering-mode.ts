/**
 * Whether changes of filters and tables are shared with other users of the document. The host sets this. If it is off,
 * they only apply to this user.
 */
export const sharedFilteringMode = { isOn: true }

/** Whether tables are extended by text that is typed directly beside or below them. */
export const tableGrowth = { isOn: true }
