import { NumberFormatCache } from '../../format/numbers/number-format'
import { DefaultStyles } from '../../format/style-cache'
import { TypedNumberParser } from '../../format/numbers/typed-numbers'
import { errorTextOfKind } from '../../formula/error-value'
import { localWords } from '../../formula/text/formula-language'
import type { CellFormat } from '../../format/cell-format'
import { CellValue, emptyValue, MaxCellTextLength } from './cell-value'

/** What a text that is no formula puts into a cell. */
export interface TypedContent {
  readonly value: CellValue
  /** The number format that a cell takes over which has none. */
  readonly code?: string
  /** An apostrophe stood in front, which says that the rest is a text; it is no part of the value. */
  readonly hasApostrophe: boolean
}

/** A text that is too long is cut. `isText`: the cell has the text format, where numbers are texts too. */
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

/** Whether what is typed into cells with this format stays a text. */
export function isTextFormat(format: Readonly<CellFormat> | undefined): boolean {
  return NumberFormatCache.get(codeOf(format)).isText()
}

/** The code of its number format; without a format, that of cells that have none. */
export function codeOf(format: Readonly<CellFormat> | undefined): string {
  return format?.num?.code ?? DefaultStyles.num.code ?? ''
}
