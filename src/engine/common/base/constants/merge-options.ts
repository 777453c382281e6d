/** Ways to merge selected cells. Also describes the selection: not merged, merged, or impossible to merge. */
export const c_oZylMergeOptions = { None: 0, Merge: 1, MergeCenter: 2, MergeAcross: 3, Disabled: 4 } as const

export type MergeOption = (typeof c_oZylMergeOptions)[keyof typeof c_oZylMergeOptions]
