export const millimetresPerInch = 25.4
/** Number of EMU, the length unit of drawing files, in 1 mm. */
export const emuPerMillimetre = 36_000
export const millimetresPerPoint = millimetresPerInch / 72
/** Size of a layout pixel at zoom 1. */
export const millimetresPerPixel = millimetresPerInch / 96
