/** Format in which equations are typed, and written in one line. MathML is only read. */
export const MathInputFormat = { Unicode: 'unicode', LaTeX: 'latex', MathML: 'mathml' } as const
export type MathInputFormat = (typeof MathInputFormat)[keyof typeof MathInputFormat]

/** Format that the user has chosen, until the page is closed. In LaTeX, typed text is not converted to objects. */
export const mathInput: { format: MathInputFormat } = { format: MathInputFormat.Unicode }
