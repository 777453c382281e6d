/** What the protection of a document leaves its readers to do. */
export const c_oZylEDocProtect = { None: 0, ReadOnly: 1, Comments: 2, Forms: 3, TrackedChanges: 4 } as const

export type DocumentProtectionType = (typeof c_oZylEDocProtect)[keyof typeof c_oZylEDocProtect]
