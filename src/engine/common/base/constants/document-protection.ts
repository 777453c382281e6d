/** What users may still change in a protected document. */
export const c_oZylEDocProtect = { None: 0, ReadOnly: 1, Comments: 2, Forms: 3, TrackedChanges: 4 } as const

export type DocumentProtectionType = (typeof c_oZylEDocProtect)[keyof typeof c_oZylEDocProtect]
