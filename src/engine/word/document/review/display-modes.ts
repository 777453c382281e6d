/** How a document shows its tracked changes. `Simple` looks like `Edit`; `Final` and `Original` are previews. */
export const c_oZylDisplayModeInReview = { Edit: 0, Simple: 1, Final: 2, Original: 3 } as const
export type DisplayModeInReview = (typeof c_oZylDisplayModeInReview)[keyof typeof c_oZylDisplayModeInReview]
