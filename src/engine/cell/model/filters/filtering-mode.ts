/** Whether changes of filters and tables are for everybody who has the document. The host says so; otherwise they stay here. */
export const sharedFilteringMode = { isOn: true }

/** Whether tables take in what is typed right beside or below them. */
export const tableGrowth = { isOn: true }
