import { NumberFormatCache } from '../../format/numbers/number-format'
import { DefaultStyles } from '../../format/style-cache'
import { TypedNumberParser } from '../../format/numbers/typed-numbers'
import { errorTextOfKind } from '../../formula/error-value'
import { localWords } from '../../formula/text/formula-language'
import type { CellFormat } from '../../format/cell-format'
import { CellValue, emptyValue, MaxCellTextLength } from './cell-value'

/** Content of a cell for a typed text that is not a formula. */
export interface TypedContent {
  readonly value: CellValue
  /** Number format for a cell that has none of its own, or undefined. */
  readonly code?: string
  /** Whether the typed text began with an apostrophe, which marks the rest as text and is not part of the value. */
  readonly hasApostrophe: boolean
}

/**
 * Converts a typed text to a value. A text that is too long is cut off. `isText` is true for a cell with the text
 * format, in which numbers are also text.
 */
export function readTypedText(typed: string, isText: boolean): TypedContent {
  const hasApostrophe = typed.startsWith("'")
  const text = typed.slice(Number(hasApostrophe), Number(hasApostrophe) + MaxCellTextLength)
  if (hasApostrophe) return { value: CellValue.text(text), hasApostrophe }
  if (text === '') return { value: emptyValue, hasApostrophe }
  if (isText) return { value: CellValue.text(text), hasApostrophe }
  const number = TypedNumberParser.parse(text)
  if (number) return { value: CellValue.number(number.value), code: number.code, hasApostrophe }
  const words = localWords()
  const truth = words.readTruthWord(text)
  if (truth !== undefined) return { value: CellValue.bool(truth), hasApostrophe }
  const error = words.readErrorText(text)
  return { value: error ? CellValue.error(errorTextOfKind(error)) : CellValue.text(text), hasApostrophe }
}

/** Whether everything that is typed into cells with this format becomes text. */
export function isTextFormat(format: Readonly<CellFormat> | undefined): boolean {
  return NumberFormatCache.get(codeOf(format)).isText()
}

/** Returns the number format code of a format, or the default code if it has none. */
export function codeOf(format: Readonly<CellFormat> | undefined): string {
  return format?.num?.code ?? DefaultStyles.num.code ?? ''
}
