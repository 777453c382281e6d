/** How equations are typed and written in one line. MathML is only read. */
export const MathInputFormat = { Unicode: 'unicode', LaTeX: 'latex', MathML: 'mathml' } as const
export type MathInputFormat = (typeof MathInputFormat)[keyof typeof MathInputFormat]

/** What the user has chosen, as long as the page lives. While it is LaTeX, nothing is built up as it is typed. */
export const mathInput: { format: MathInputFormat } = { format: MathInputFormat.Unicode }
