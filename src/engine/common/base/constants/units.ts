export const millimetresPerInch = 25.4
/** The unit of lengths in files of drawings. */
export const emuPerMillimetre = 36_000
export const millimetresPerPoint = millimetresPerInch / 72
/** Of a layout pixel at zoom 1. */
export const millimetresPerPixel = millimetresPerInch / 96
