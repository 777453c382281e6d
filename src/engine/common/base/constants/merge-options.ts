/** How selected cells are merged, and how they stand: not merged, merged, or not to be merged at all. */
export const c_oZylMergeOptions = { None: 0, Merge: 1, MergeCenter: 2, MergeAcross: 3, Disabled: 4 } as const

export type MergeOption = (typeof c_oZylMergeOptions)[keyof typeof c_oZylMergeOptions]
