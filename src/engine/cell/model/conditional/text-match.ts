/*
 * Decides whether a cell meets a text condition of a rule by comparing both values as lower-case
 * text.
 */
import { CondFormatOperator } from '../../format/format-names'
import { OperandType } from '../../formula/operand-types'
import { emptyOperand, type ValueOperand } from '../../formula/value-operands'

/** Case does not count. An error matches nothing, so it does not contain the text either. */
export function textOperatorMatches(
  operator: CondFormatOperator | undefined,
  cellValue: ValueOperand,
  ruleValue: ValueOperand = emptyOperand,
): boolean {
  const { beginsWith, containsText, endsWith, notContains } = CondFormatOperator
  // Negated before the check for errors, so an error or an empty cell counts as not containing the
  // text.
  if (operator === notContains) return !textOperatorMatches(containsText, cellValue, ruleValue)
  if (cellValue.type === OperandType.Error || ruleValue.type === OperandType.Error) return false
  const cellText = cellValue.toText().value.toLowerCase()
  const ruleText = ruleValue.toText().value.toLowerCase()
  // An empty text would include an empty rule text, so empty cells are excluded explicitly.
  if (operator === containsText) return cellText !== '' && cellText.includes(ruleText)
  if (operator !== beginsWith && operator !== endsWith) return false
  if (ruleText === '') return true
  // Numbers can contain a text but not begin or end with it: 12 contains "1" but does not begin
  // with it.
  if (ruleValue.type !== OperandType.String || cellValue.type !== OperandType.String) return false
  return operator === beginsWith ? cellText.startsWith(ruleText) : cellText.endsWith(ruleText)
}
