/** File formats of lengths that are millimetres in the model and have different units in files. */
import { millimetresPerInch, millimetresPerPoint } from '../../base/constants/units'
import { int32, scaled } from '../../base/records/records'

export const twipsPerMillimetre = 1440 / millimetresPerInch

/** A length in twentieths of a point. */
export const twips = scaled(int32, twipsPerMillimetre)
/** The space between table cells. Files have half of it, in twentieths of a point. */
export const halfTwips = scaled(int32, twipsPerMillimetre / 2)
export const points = scaled(int32, 1 / millimetresPerPoint)
/** The width of a line, in eighths of a point. */
export const eighthsOfPoint = scaled(int32, 8 / millimetresPerPoint)
