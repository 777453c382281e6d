/** Names the fields of a pivot cache after the headings of its source. */
import { builtInFormatCode, builtInFormatId } from '../../format/numbers/format-codes'
import { allLocales, type LocaleInfo } from '../../format/numbers/locales'
import { NumberFormatCache } from '../../format/numbers/number-format'
import { type CellAccess, CellValueType } from '../../model/cells/cell-access'
import { codeOf } from '../../model/cells/typed-value'
import { headerText } from '../../model/tables/table-column-names'
import { uniqueFieldName } from './field-names'
import type { SourceCells } from './source'

interface Heading {
  readonly text: string
  /** Value and format code of a date or another number. Undefined for texts. */
  readonly number?: { readonly value: number; readonly code: string } | undefined
}

function headingOf(cell: CellAccess | undefined): Heading {
  const text = headerText(cell)
  if (cell?.valueType !== CellValueType.Number) return { text }
  return { text, number: { value: cell.number ?? 0, code: codeOf(cell.format) } }
}

/**
 * Returns unique names for the fields, or undefined if a column has no heading. `known` has the current names of the
 * fields: they stay if they are the same dates in another language.
 */
export function fieldNames(
  { sheet, range, columnNames }: SourceCells,
  known: readonly string[],
): readonly string[] | undefined {
  const headings = Array.from({ length: range.width }, (_, index): Heading => {
    const text = columnNames?.[index]
    return text === undefined ? sheet.visitCell(range.r1 - 1, range.c1 + index, headingOf) : { text }
  })
  if (headings.some(({ text }) => text.trim() === '')) return undefined
  const translated = namesInOtherLanguage(headings, known)
  const names: string[] = []
  for (const heading of headings) {
    const others = names.map(name => ({ name }))
    names.push(uniqueFieldName(others, translated.get(heading) ?? heading.text))
  }
  return names
}

/**
 * Finds the language in which most of the unknown headings with numbers have a known name, and returns these names. The
 * map is empty if there is none.
 */
function namesInOtherLanguage(headings: readonly Heading[], known: readonly string[]): ReadonlyMap<Heading, string> {
  const [shown, missing] = [new Set(headings.map(({ text }) => text)), new Set(known)]
  for (const text of shown) missing.delete(text)
  const unknown = headings.filter(({ text, number }) => number && !known.includes(text))
  let best: ReadonlyMap<Heading, string> = new Map()
  if (missing.size === 0 || unknown.length === 0) return best
  for (const locale of allLocales()) {
    const found = new Map<Heading, string>()
    for (const heading of unknown) {
      const text = textIn(locale, heading)
      if (missing.has(text)) found.set(heading, text)
    }
    if (found.size > best.size) best = found
    if (best.size === unknown.length) break
  }
  return best
}

function textIn(locale: LocaleInfo, { text, number }: Heading): string {
  if (!number) return text
  const id = builtInFormatId(number.code)
  const code = id === undefined ? number.code : builtInFormatCode(id, locale)
  return NumberFormatCache.get(code).formatToText(number.value, { locale, withoutCache: true })
}
