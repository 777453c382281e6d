/** Which scroll bars have another range. `WithCorrection`: what is scrolled of the first line counts too. */
export const ScrollUpdate = { Vertical: 1, Horizontal: 2, WithCorrection: 4 } as const
