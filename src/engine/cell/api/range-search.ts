/** Finds and replaces texts in the cells of a range for scripts, independently of the search bar. */
import { countScriptStep } from '../../common/base/script-limits'
import { isRecord } from '../../common/scripting/script-values'
import { GeneralFormatter } from '../format/numbers/general-format'
import { CellRectangle } from '../model/cell-rectangle'
import { withoutOverlaps } from '../model/conditional/range-list'
import { replacedText, typeReplacedText } from '../model/search/replaced-text'
import { type SearchOptions, SearchPattern } from '../model/search/search-options'
import { matchesIn } from '../model/search/sheet-search'
import type { CellPosition } from '../model/sheet-selection'
import type { Worksheet } from '../model/worksheet'
import { HeldCells } from './held-cells'
import { change, mayChange, readSheet, refuseUnless, reportApiError } from './script-change'

/** Search that a script has started with `Find`. */
export interface RangeSearch {
  readonly pattern: SearchPattern
  readonly isBackwards: boolean
}

const findKeys = ['What', 'After', 'LookIn', 'LookAt', 'SearchOrder', 'SearchDirection', 'MatchCase'] as const
const replaceKeys = [
  ...(['What', 'Replacement', 'LookAt', 'SearchOrder', 'SearchDirection', 'MatchCase', 'ReplaceAll'] as const),
]

/** Returns the arguments of a call by their names. Scripts give them one by one or in one object. */
function named<Key extends string>(keys: readonly Key[], args: readonly unknown[]): Partial<Record<Key, unknown>> {
  const [options] = args
  const isOne = args.length === 1 && isRecord(options)
  const entries = keys.map((key, i) => [key, isOne ? options[key] : args[i]])
  return Object.fromEntries(entries)
}

/** Reads the arguments of `Find`. Returns undefined if there is no text to search for. */
export function readSearch(args: readonly unknown[]): (RangeSearch & { readonly after: unknown }) | undefined {
  const { What, After, LookIn, LookAt, SearchOrder, SearchDirection, MatchCase } = named(findKeys, args)
  const findText = typeof What === 'number' ? GeneralFormatter.formatExactly(What) : What
  if (typeof findText !== 'string' || findText === '') return undefined
  const options: SearchOptions = {
    findText,
    isCaseSensitive: Boolean(MatchCase),
    isWholeCell: LookAt === 'xlWhole',
    isByRows: SearchOrder !== 'xlByColumns',
    inFormulas: LookIn === 'xlFormulas',
  }
  return { pattern: new SearchPattern(options), isBackwards: SearchDirection === 'xlPrevious', after: After }
}

/**
 * Returns the next cell of the range that contains the text. The search begins next to the cell `after`, continues at
 * the other end of the range and ends with `after`. If `after` is missing, outside the range or several cells, the
 * search begins at the first cell.
 */
export function findInRange(range: HeldCells, search: RangeSearch, after?: unknown): CellPosition | null {
  const { sheet } = range
  const afterRange = after instanceof HeldCells && after.sheet === sheet ? after.rectangle : undefined
  const start = afterRange?.isOneCell() ? afterRange : undefined
  const parts = partsInOrder(withoutOverlaps(range.areas), start, search)
  return readSheet(sheet, () => nextMatch(sheet, parts, search) ?? null)
}

type Parts = readonly CellRectangle[]

/**
 * Returns the parts of the areas in the order in which they are searched. In a backward search, each part is searched
 * from its end.
 */
function partsInOrder(areas: Parts, after: CellRectangle | undefined, { pattern, isBackwards }: RangeSearch): Parts {
  const { isByRows = true } = pattern.options
  const index = after ? areas.findIndex(area => area.contains(after)) : -1
  if (!after || index < 0) {
    const first = areas.slice(0, 1).map(({ c1, r1 }) => new CellRectangle(c1, r1))
    return isBackwards ? [...first, ...areas.toReversed()] : areas
  }
  const [before, behind] = cutAt(areas[index]!, after, isByRows, isBackwards)
  const parts = [...behind, ...areas.slice(index + 1), ...areas.slice(0, index), ...before]
  return isBackwards ? parts.toReversed() : parts
}

/**
 * Returns the parts of a range before and after a cell. The cell itself is at the end of the first parts or, with
 * `cellIsBehind`, at the beginning of the second ones.
 */
function cutAt(range: CellRectangle, cell: CellRectangle, isByRows: boolean, cellIsBehind: boolean): [Parts, Parts] {
  const { r1, c1, r2, c2 } = range
  const { r1: row, c1: column } = cell
  const step = cellIsBehind ? 1 : 0
  const parts = isByRows
    ? [
        [new CellRectangle(c1, r1, c2, row - 1), new CellRectangle(c1, row, column - step, row)],
        [new CellRectangle(column - step + 1, row, c2, row), new CellRectangle(c1, row + 1, c2, r2)],
      ]
    : [
        [new CellRectangle(c1, r1, column - 1, r2), new CellRectangle(column, r1, column, row - step)],
        [new CellRectangle(column, row - step + 1, column, r2), new CellRectangle(column + 1, r1, c2, r2)],
      ]
  const [before = [], behind = []] = parts.map(each => each.filter(({ width, height }) => width > 0 && height > 0))
  return [before, behind]
}

function nextMatch(sheet: Worksheet, parts: Parts, search: RangeSearch): CellPosition | undefined {
  const { pattern, isBackwards } = search
  const used = usedCells(sheet)
  for (const part of parts) {
    const cells = used && part.intersection(used)
    if (!cells) continue
    for (const piece of piecesInOrder(cells, search)) {
      let last: CellPosition | undefined
      for (const found of matchesIn(sheet, piece, pattern)) {
        if (found && !isBackwards) return found
        last = found ?? last
      }
      if (last) return last
    }
  }
  return undefined
}

function usedCells({ cellColumnCount, cellRowCount }: Worksheet): CellRectangle | undefined {
  return cellRowCount > 0 ? new CellRectangle(0, 0, cellColumnCount - 1, cellRowCount - 1) : undefined
}

/** Splits cells into pieces of increasing size, because the next match is usually near. */
function* piecesInOrder(cells: CellRectangle, { pattern, isBackwards }: RangeSearch): Iterable<CellRectangle> {
  const { c1, r1, c2, r2, width, height } = cells
  const { isByRows = true } = pattern.options
  for (let i = 0; i < (isByRows ? 1 : width); i++) {
    const column = isBackwards ? c2 - i : c1 + i
    const [first, last] = isByRows ? [c1, c2] : [column, column]
    let done = 0
    for (let size = 1; done < height; size *= 2) {
      const row = isBackwards ? r2 - done - size + 1 : r1 + done
      yield new CellRectangle(first, Math.max(r1, row), last, Math.min(r2, row + size - 1))
      done += size
    }
  }
}

/**
 * Replaces a text in the contents that users see when they edit a cell, such as its formula. Cells that the user can't
 * change are left as they are.
 */
export function replaceInRange(range: HeldCells, args: readonly unknown[]): null | undefined {
  if (args.length === 1 && !isRecord(args[0])) return null
  const { What, Replacement, LookAt, SearchOrder, SearchDirection, MatchCase, ReplaceAll } = named(replaceKeys, args)
  if (typeof What !== 'string' || typeof Replacement !== 'string') {
    reportApiError('Invalid type of parametr "What" or "Replacement".')
    return undefined
  }
  const pattern = new SearchPattern({
    findText: What,
    isCaseSensitive: Boolean(MatchCase),
    isWholeCell: LookAt === 'xlWhole',
    isByRows: SearchOrder === 'xlByRows',
    inFormulas: true,
  })
  const { sheet } = range
  const search = { pattern, isBackwards: SearchDirection === 'xlPrevious' }
  change(sheet, [], [], undefined, () => {
    const used = usedCells(sheet)
    const parts = withoutOverlaps(range.areas).flatMap(area => used?.intersection(area) ?? [])
    const found =
      ReplaceAll === false ? [findInRange(range, search)] : parts.flatMap(part => [...matchesIn(sheet, part, pattern)])
    replaceInCells(
      sheet,
      found.flatMap(cell => cell ?? []),
      ...([pattern, Replacement] as const),
    )
  })
  return undefined
}

function replaceInCells(
  sheet: Worksheet,
  cells: readonly CellPosition[],
  pattern: SearchPattern,
  replacement: string,
): void {
  const open = cells.filter(({ row, column }) => mayChange(sheet, [new CellRectangle(column, row)], ['contents']))
  if (open.length < cells.length) reportApiError('This range is protected.')
  for (const { row, column } of open) {
    countScriptStep()
    sheet.changeCell(row, column, cell => {
      const replaced = replacedText(cell, pattern, replacement)
      if (replaced.text !== undefined) refuseUnless(typeReplacedText(cell, replaced))
    })
  }
}
