/** Type of a link address. Web and mail addresses are opened without asking the user. */
export const c_oZylUrlType = { Invalid: 0, Http: 1, Email: 2, Other: 3 } as const

export type UrlType = (typeof c_oZylUrlType)[keyof typeof c_oZylUrlType]
