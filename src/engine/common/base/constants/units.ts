export const millimetresPerInch = 25.4
/** Length unit in drawing files, per mm. */
export const emuPerMillimetre = 36_000
export const millimetresPerPoint = millimetresPerInch / 72
/** Size of a layout pixel at zoom 1. */
export const millimetresPerPixel = millimetresPerInch / 96
