/**
 * Flags for the scroll bars whose range has changed. With `WithCorrection`, the part of the first line that is scrolled
 * away counts too.
 */
export const ScrollUpdate = { Vertical: 1, Horizontal: 2, WithCorrection: 4 } as const
