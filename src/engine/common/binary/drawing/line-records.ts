import { c_oDashType } from '../../base/constants/drawing-codes'
import { attributeBlock } from '../../base/records/forms'
import { converted, int32, type Kind } from '../../base/records/records'
import { CLineEndSpec, CLineJoin, CLineSpec } from '../../drawing/format/lines'
import { storedFill } from './fill-records'
import { oneAttribute, whole } from './kind-records'

const lineEnd = attributeBlock(CLineEndSpec, { type: 0, w: 1, len: 2 })

const line = attributeBlock(
  CLineSpec,
  { algn: 0, cap: 1, cmpd: 2, w: [3, whole] },
  {
    fill: [0, storedFill],
    prstDash: [1, oneAttribute(int32)],
    lineJoin: [2, attributeBlock(CLineJoin, { type: 0, limit: 1 })],
    headEnd: [3, lineEnd],
    tailEnd: [4, lineEnd],
  },
)

/**
 * File format of a line. An explicitly solid line is stored with a dash code, because a line without one gets the dash
 * of its style.
 */
export const storedLine: Kind<CLineSpec> = converted<CLineSpec, CLineSpec>(
  line,
  lineSpec => {
    if (lineSpec.prstDash !== null) return lineSpec
    const solid = lineSpec.copy()
    solid.prstDash = c_oDashType.solid
    return solid
  },
  stored => stored,
)
