import { errorValue } from '../error-value'
import { OperandType } from '../operand-types'
import { NumberOperand, type ValueOperand } from '../value-operands'
import { findFirstEqual, type Line, lineIndexOf } from './line-index'
import { hasPattern, lookupCache } from './lookup-cache'

/** Positions of values in a line, from 1, as MATCH and XMATCH answer them; the error "#N/A" for none. */
export const MatchCache = {
  /**
   * Type 0 finds an equal value or a text that matches. Type 1 goes on to the last one in front of a greater value, type -1 to
   * the last one in front of a smaller value.
   */
  find(line: Line, value: ValueOperand, matchType: number): ValueOperand {
    const wanted = value.type === OperandType.Empty ? value.toNumber() : value
    if (matchType !== 0) return positionResult(lineIndexOf(line).findBeforeExcess(wanted, matchType > 0 ? 1 : -1))
    return positionResult(
      hasPattern(wanted) ? lineIndexOf(line).findPattern(wanted.value) : findFirstEqual(line, wanted),
    )
  },

  findByMode(line: Line, value: ValueOperand, matchMode: number, searchMode: number): ValueOperand {
    return positionResult(lookupCache.findByMode(line, value, matchMode, searchMode))
  },
}

function positionResult(position: number): ValueOperand {
  return position < 0 ? errorValue('na') : new NumberOperand(position + 1)
}
