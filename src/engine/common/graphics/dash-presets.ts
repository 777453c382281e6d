import { c_oDashType } from '../base/constants/drawing-codes'

/** Alternating lengths of dashes and gaps, in line widths. Empty for a solid line. */
export const dashPresets: Readonly<Record<c_oDashType, readonly number[]>> = {
  [c_oDashType.solid]: [],
  [c_oDashType.dot]: [1, 3],
  [c_oDashType.dash]: [4, 3],
  [c_oDashType.lgDash]: [8, 3],
  [c_oDashType.dashDot]: [4, 3, 1, 3],
  [c_oDashType.lgDashDot]: [8, 3, 1, 3],
  [c_oDashType.lgDashDotDot]: [8, 3, 1, 3, 1, 3],
  [c_oDashType.sysDot]: [1, 1],
  [c_oDashType.sysDash]: [3, 1],
  [c_oDashType.sysDashDot]: [3, 1, 1, 1],
  [c_oDashType.sysDashDotDot]: [3, 1, 1, 1, 1, 1],
}
