export const millimetresPerPoint = 25.4 / 72
