export const millimetresPerInch = 25.4
export const millimetresPerPoint = millimetresPerInch / 72
/** Of a layout pixel at zoom 1. */
export const millimetresPerPixel = millimetresPerInch / 96
