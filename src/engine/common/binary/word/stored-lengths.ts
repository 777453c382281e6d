/** The kinds in which files have lengths, whose fields hold millimetres. */
import { millimetresPerInch, millimetresPerPoint } from '../../base/constants/units'
import { int32, scaled } from '../../base/records/records'

export const twipsPerMillimetre = 1440 / millimetresPerInch

/** Twentieths of a point. */
export const twips = scaled(int32, twipsPerMillimetre)
/** Files have half of the space between cells. */
export const halfTwips = scaled(int32, twipsPerMillimetre / 2)
export const points = scaled(int32, 1 / millimetresPerPoint)
/** The widths of lines. */
export const eighthsOfPoint = scaled(int32, 8 / millimetresPerPoint)
