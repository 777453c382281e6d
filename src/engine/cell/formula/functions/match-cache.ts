import { errorValue } from '../error-value'
import { OperandType } from '../operand-types'
import { NumberOperand, type ValueOperand } from '../value-operands'
import { findFirstEqual, type Line, lineIndexOf } from './line-index'
import { hasPattern, lookupCache } from './lookup-cache'

/** Results of MATCH and XMATCH: positions in a line, counted from 1, or the #N/A error. */
export const MatchCache = {
  /**
   * Returns the position that MATCH finds. Type 0 finds an equal value or a text that matches a pattern. Type 1 finds
   * the last value before a greater one, and type -1 the last value before a smaller one.
   */
  find(line: Line, value: ValueOperand, matchType: number): ValueOperand {
    const lookupValue = value.type === OperandType.Empty ? value.toNumber() : value
    if (matchType !== 0) return positionResult(lineIndexOf(line).findBeforeExcess(lookupValue, matchType > 0 ? 1 : -1))
    return positionResult(
      hasPattern(lookupValue) ? lineIndexOf(line).findPattern(lookupValue.value) : findFirstEqual(line, lookupValue),
    )
  },

  findByMode(line: Line, value: ValueOperand, matchMode: number, searchMode: number): ValueOperand {
    return positionResult(lookupCache.findByMode(line, value, matchMode, searchMode))
  },
}

function positionResult(position: number): ValueOperand {
  return position < 0 ? errorValue('na') : new NumberOperand(position + 1)
}
