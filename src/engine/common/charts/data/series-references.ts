/**
 * Parses what the user types as the data of a series: references to cells, or the values themselves. Changes no chart.
 */
import { readArrayConstant } from '../../../cell/formula/formula-services'
import { ReferenceParser, splitReferences } from '../../../cell/formula/text/reference-parser'
import { getRangesOfReference } from '../../../cell/formula/text/reference-text'
import { CellValueType } from '../../../cell/model/cells/cell-access'
import type { Range } from '../../../cell/model/range/range'
import type { Worksheet } from '../../../cell/model/worksheet'
import { c_oZylError, type ErrorId } from '../../base/constants/error-ids'
import type { ReferenceParseResult } from '../model/data/data-source'
import { CDataSource } from '../model/parts/records'
import { NumberCache, TextCache } from '../model/data/value-cache'
import { withoutParentheses } from './cell-references'
import { referenceText } from './range-grid'
import { readCategories, readNumbers, readTexts } from './read-cells'

const { ChartLineError, ChartReferenceError, ChartSheetError, DataRangeError, No } = c_oZylError.ID
const shown = { skipsHidden: true }

const withoutSign = (text: string): string => text.trim().replace(/^=/, '').trim()

/**
 * Parses a list of constants, such as "1,2,3", "{1,2,3}" or "={1,2,3}". A text among them counts as 0. With
 * `allowsTexts`, it makes all of them texts instead.
 */
export function parseLiteralValues(text: string, allowsTexts = false): ReferenceParseResult {
  const items = withoutSign(text) === '' ? undefined : readArrayConstant(withoutSign(text))
  if (!items?.length) return { error: DataRangeError }
  if (allowsTexts && items.some(({ value }) => typeof value === 'string')) {
    const cache = TextCache.of(...items.map(item => String(item.toText().value)))
    return { error: No, source: new CDataSource({ cache }) }
  }
  const numbers = items.map(({ value }) => Number(typeof value === 'string' ? 0 : value))
  return { error: No, source: new CDataSource({ cache: NumberCache.of(numbers, { formatCode: 'General' }) }) }
}

/** Parses a reference to one or more rows or columns of numbers. With `allowsTexts`, the cells can contain anything. */
export function parseValuesReference(text: string, sheet: Worksheet, allowsTexts = false): ReferenceParseResult {
  const found = findRanges(text, sheet)
  if (typeof found === 'number') return { error: found }
  if (!found.every(isLine)) return { error: ChartLineError }
  if (!allowsTexts && found.some(holdsText)) return { error: ChartReferenceError }
  return { error: No, source: new CDataSource({ f: referenceText(found), cache: readNumbers(found, shown) }) }
}

/**
 * Parses a reference to categories. An empty text is valid and means no categories. With `allowsArea`, several rows or
 * columns are read as levels.
 */
export function parseCategoryReference(text: string, sheet: Worksheet, allowsArea = true): ReferenceParseResult {
  if (withoutSign(text) === '') return { error: No }
  const found = findRanges(text, sheet)
  if (typeof found === 'number') return { error: found }
  if (!allowsArea && !found.every(isLine)) return { error: ChartLineError }
  return { error: No, source: new CDataSource({ f: referenceText(found), cache: readCategories(found, shown) }) }
}

/** Parses a reference to the cells with the name of a series. */
export function parseNameReference(text: string, sheet: Worksheet): ReferenceParseResult {
  const found = findRanges(text, sheet)
  if (typeof found === 'number') return { error: found }
  if (!found.every(isLine)) return { error: ChartLineError }
  const cache = readTexts(found, { skipsHidden: false })
  return { error: No, source: new CDataSource({ f: referenceText(found), cache }) }
}

const isLine = ({ rectangle: { width, height } }: Range): boolean => width === 1 || height === 1

function holdsText({ sheet, rectangle }: Range): boolean {
  let isFound = false
  sheet.visitExistingCells(rectangle, ({ valueType }) => {
    isFound ||= valueType === CellValueType.String
  })
  return isFound
}

/** Returns the ranges of a list of references, in its order, or the error of the first invalid one. */
function findRanges(text: string, sheet: Worksheet): readonly Range[] | ErrorId {
  const parts = splitReferences(withoutParentheses(withoutSign(text))).map(part => part.trim())
  if (parts.join('') === '') return DataRangeError
  const ranges = parts.map(part => getRangesOfReference(part, sheet))
  const missing = ranges.findIndex(({ length }) => length === 0)
  return missing < 0 ? ranges.flat() : explainReferenceError(parts[missing] ?? '', sheet)
}

/** Returns the error for a text that refers to no cells. */
function explainReferenceError(text: string, { workbook }: Worksheet): ErrorId {
  const { first } = ReferenceParser.parseSheetRange(text) ?? {}
  const isThere = workbook.sheets.some(({ name }) => name.toLowerCase() === first?.toLowerCase())
  return first && !isThere ? ChartSheetError : ChartReferenceError
}
