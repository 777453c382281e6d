/** Alphabet for the letters of an equation. */
export const MathScript = { Roman: 0, Script: 1, Fraktur: 2, DoubleStruck: 3, SansSerif: 4, Monospace: 5 } as const
export type MathScript = (typeof MathScript)[keyof typeof MathScript]

export const MathStyle = { Plain: 0, Bold: 1, Italic: 2, BoldItalic: 3 } as const
export type MathStyle = (typeof MathStyle)[keyof typeof MathStyle]
