import { c_oZylError, type ErrorId } from '../../common/base/constants/error-ids'
import { TypedNumberParser } from '../format/numbers/typed-numbers'

const plainNumber = /^\s*[+-]?(?:\d+\.?\d*|\.\d+)\s*$/

/** Parses a number typed into a settings field. The value is undefined if the field is empty or there is an error. */
export function checkNumberInput(input: string | number): [error: ErrorId, value: number | undefined] {
  const { No, InvalidNumberError } = c_oZylError.ID
  if (typeof input === 'number') return Number.isFinite(input) ? [No, input] : [InvalidNumberError, undefined]
  const text = input.split(',').length === 2 ? input.replace(',', '.') : input
  if (text === '') return [No, undefined]
  if (plainNumber.test(text)) return [No, Number(text)]
  const typed = TypedNumberParser.parse(text)
  return typed ? [No, typed.value] : [InvalidNumberError, undefined]
}
