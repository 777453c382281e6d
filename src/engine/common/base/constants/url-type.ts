/** What kind of address a link has. Only the first two open without a question. */
export const c_oZylUrlType = { Invalid: 0, Http: 1, Email: 2, Other: 3 } as const

export type UrlType = (typeof c_oZylUrlType)[keyof typeof c_oZylUrlType]
