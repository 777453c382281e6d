/** Updates the copied cells of links to other workbooks. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { onResetEngine } from '../../../common/base/reset-engine'
import { spreadReference } from '../../formula/changes/group-references'
import { UnboundReference } from '../../formula/named-references'
import type { StackEntry } from '../../formula/operand-types'
import type { ParsedFormula } from '../../formula/parsed-formula'
import { ReferenceParser } from '../../formula/text/reference-parser'
import { StringOperand } from '../../formula/value-operands'
import { bookOf, changeLink, isImportCall } from '../book/workbook-links'
import type { CellRectangle } from '../cell-rectangle'
import { visitFormulaCells } from '../cells/formula-cells'
import type { Workbook } from '../workbook'
import { ExternalReference, type ExternalReferenceData } from './external-reference'

/**
 * Opens the workbook of a link for reading. Returns 'deleted' if it no longer exists, and undefined if it isn't
 * available now.
 */
type BookSource = (link: Readonly<ExternalReferenceData>) => Promise<Workbook | 'deleted' | undefined>

let openBook: BookSource | undefined
onResetEngine(() => (openBook = undefined))

/** Sets how linked workbooks are opened. Without `source`, links can't be updated. */
export function registerBookSource(source: BookSource | undefined): void {
  openBook = source
}

export function canUpdateLinks(): boolean {
  return openBook !== undefined
}

/** Returns the links to other workbooks, without other kinds of links. */
export const linksToWorkbooks = ({ externalReferences }: Workbook): readonly ExternalReference[] =>
  externalReferences.filter(link => link instanceof ExternalReference)

/**
 * Returns the link with the current cells of the other workbook, including cells that formulas have begun to read. If
 * that workbook no longer exists, all cells contain the reference error. Returns undefined if it isn't available now.
 */
export async function refreshLink(workbook: Workbook, link: ExternalReference): Promise<ExternalReference | undefined> {
  const opened = await openBook?.(link.data)
  if (!opened) return undefined
  if (opened === 'deleted') return link.refreshedFrom(undefined)
  const cells = rangesReadThrough(workbook, link).flatMap(({ sheetName, range }) => {
    const sheet = opened.getWorksheetByName(sheetName)
    return sheet ? [{ sheet, range }] : []
  })
  const refreshed = link.refreshedFrom(opened)
  return cells.length > 0 ? refreshed.withCells(cells) : refreshed
}

/** Replaces links by refreshed ones in one undo step, and recalculates the formulas that read them. */
export function replaceLinks(workbook: Workbook, refreshed: ReadonlyMap<ExternalReference, ExternalReference>): void {
  workbook.history.runAction(ActionDescription.Unnamed, () => {
    for (const [link, next] of refreshed) {
      const position = workbook.externalReferences.indexOf(link)
      if (position >= 0 && !next.data.isEqual(link.data)) changeLink(workbook, position, link, next)
    }
  })
}

interface LinkedRange {
  readonly sheetName: string
  readonly range: CellRectangle
}

/** Returns the ranges that formulas read through a link, without duplicates. */
function rangesReadThrough(workbook: Workbook, link: ExternalReference): readonly LinkedRange[] {
  const ranges = new Map<string, LinkedRange>()
  workbook.dependencyGraph.visitFormulas(formula => {
    for (const linked of linkedRanges(formula, link)) ranges.set(`${linked.sheetName}!${linked.range.toA1()}`, linked)
  })
  return [...ranges.values()]
}

/** Returns the ranges that a formula reads through a link. */
function linkedRanges({ stack, shared, sheet }: ParsedFormula, link: ExternalReference): readonly LinkedRange[] {
  const book = String(sheet.workbook.externalReferences.indexOf(link) + 1)
  return stack.flatMap((entry, index): readonly LinkedRange[] => {
    if (entry instanceof UnboundReference && bookOf(entry) === book && typeof entry.target !== 'string') {
      const range = shared ? spreadReference(entry.target, shared) : entry.target
      return range ? [{ sheetName: entry.prefix.first, range }] : []
    }
    const imported = isImportCall(entry) ? importedRange(stack, index, link.path) : undefined
    return imported ? [{ sheetName: imported.first, range: imported.range }] : []
  })
}

/** Returns the range that a call of IMPORTRANGE reads, if its arguments are texts and name the workbook at `path`. */
function importedRange(
  stack: readonly StackEntry[],
  call: number,
  path: string,
): ReturnType<typeof ReferenceParser.parseSheetRange> {
  // The number of arguments is between the arguments and the call.
  const [address, written] = stack.slice(Math.max(call - 3, 0), call)
  if (!(address instanceof StringOperand) || address.value !== path || !(written instanceof StringOperand)) return
  return ReferenceParser.runWithStyle('A1', () => ReferenceParser.parseSheetRange(written.value.trim()))
}

/** Ranges for which an update was already offered, because the other workbook can have empty cells there. */
const offeredRanges = new WeakMap<Workbook, LinkedRange[]>()

/** Remembers which cells the formulas of an opened workbook read through its links. */
export function noteLinkedRanges(workbook: Workbook): void {
  const ranges = linksToWorkbooks(workbook).flatMap(link => rangesReadThrough(workbook, link))
  offeredRanges.set(workbook, ranges)
}

/**
 * Whether formulas in the changed cells have begun to read cells of other workbooks that are not copied yet, but can
 * be. Returns true only once for the same cells.
 */
export function needsNewCopies(workbook: Workbook, sheetId: string, changed: readonly CellRectangle[]): boolean {
  const links = linksToWorkbooks(workbook)
  const sheet = workbook.sheetsById.get(sheetId)
  if (!sheet || links.length === 0 || !canUpdateLinks()) return false
  const formulas = new Set<ParsedFormula>()
  for (const range of changed) visitFormulaCells(sheet, range, formula => void formulas.add(formula))
  const offered = offeredRanges.get(workbook) ?? []
  const added: LinkedRange[] = []
  for (const formula of formulas) {
    for (const link of links) {
      for (const linked of linkedRanges(formula, link)) {
        const { sheetName, range } = linked
        if (link.hasCopies(linked)) continue
        if (!offered.some(each => each.sheetName === sheetName && each.range.contains(range))) added.push(linked)
      }
    }
  }
  if (added.length > 0) offeredRanges.set(workbook, [...offered, ...added])
  return added.length > 0
}
