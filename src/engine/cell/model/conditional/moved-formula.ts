/** Rewrites the formulas of rules when the rule's cells, or cells that the formulas refer to, have moved. */
import { followGroup } from '../../formula/changes/group-references'
import { type RowGrowth, withNewRows } from '../../formula/changes/new-rows'
import { copyReferences } from '../../formula/changes/sheet-references'
import type { StackEntry } from '../../formula/operand-types'
import { ParsedFormula, textOfStack } from '../../formula/parsed-formula'
import {
  isCellReference,
  referencedCells,
  placeReferences,
  referencesOf,
  replaceCells,
  type Movement,
} from '../../formula/changes/reference-shift'
import { cellsWithinEdges, referenceAround } from '../../formula/changes/rule-references'
import { CellRectangle } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'
import { baseOf, boundsOf, type RangeList } from './range-list'

function parse(text: string, sheet: Worksheet): ParsedFormula | undefined {
  const formula = new ParsedFormula(text, undefined, sheet)
  const { isFormula } = formula.parse({ isFromFile: true })
  return isFormula && formula.stack.some(entry => referencedCells(entry) !== undefined) ? formula : undefined
}

const seenFrom = (stack: readonly StackEntry[], base: CellRectangle, { r1, c1 }: CellRectangle): StackEntry[] =>
  stack.map(entry => replaceCells(entry, range => referenceAround(range, base, r1, c1)))

/** Returns the formula of a rule rewritten for other cells, because it is relative to the first cell. */
export function rebasedFormula(text: string, sheet: Worksheet, from: RangeList, to: RangeList): string {
  const [before, after] = [baseOf(from), baseOf(to)]
  const formula = before.isEqual(after) ? undefined : parse(text, sheet)
  return formula ? textOfStack(seenFrom(formula.stack, before, after), sheet) : text
}

/** Returns the formula after rows have been added to a table. */
export function grownFormula(text: string, sheet: Worksheet, growth: RowGrowth): string {
  const { stack = [] } = parse(text, sheet) ?? {}
  const grown = withNewRows(stack, growth, false)
  return grown === stack ? text : textOfStack(grown, sheet)
}

/**
 * Returns the formula for a copy of its sheet. References to the sheet itself then refer to the copy. `tables` contains
 * the new names of the copied tables by their old names.
 */
export function copiedFormula(
  text: string,
  from: Worksheet,
  to: Worksheet,
  tables: ReadonlyMap<string, string>,
): string {
  const formula = new ParsedFormula(text, undefined, from)
  if (!formula.parse({ isFromFile: true }).isFormula) return text
  const tableNames = new Map([...tables].map(([oldName, newName]) => [oldName.toUpperCase(), newName]))
  const stack = copyReferences(formula.stack, { sheets: { from, to }, tableNames })
  return stack.every((entry, i) => entry === formula.stack[i]) ? text : textOfStack(stack, to)
}

/**
 * Returns the formula of a rule on `sheet` after a movement of cells. The rule covered the cells `before`, and now
 * covers `after` on `targetSheet`. References change as they do for most cells of the rule. Cells that lose a reference
 * don't count, and neither do those that read around the edge of the sheet.
 */
export function movedFormula(
  text: string,
  sheet: Worksheet,
  before: RangeList,
  after: RangeList,
  movement: Movement,
  targetSheet = sheet,
): string {
  const formula = parse(text, sheet)
  if (!formula || before.length === 0 || after.length === 0) return text
  const base = baseOf(before)
  const cells = cellsWithinEdges(
    formula.stack.flatMap(entry => referencedCells(entry) ?? []),
    { range: boundsOf(before), base },
  )
  const seen = seenFrom(formula.stack, base, cells)
  const group = { range: cells, base: new CellRectangle(cells.c1, cells.r1) }
  const parts = followGroup(sheet.id, group, referencesOf(seen), movement).filter(
    ({ sheetId }) => sheetId === targetSheet.id,
  )
  const part = parts.find(each => each.references.every(reference => reference !== undefined)) ?? parts[0]
  if (!part) return text
  const sheets = { ownSheet: targetSheet, find: (id: string) => sheet.workbook.sheetsById.get(id) }
  const rebased = seenFrom(placeReferences(seen, part.references, sheets), part.base, baseOf(after))
  const isSame = rebased.every((entry, i) => entry === formula.stack[i] || sameCells(entry, formula.stack[i]!))
  return isSame && sheet === targetSheet ? text : textOfStack(rebased, targetSheet)
}

function sameCells(one: StackEntry, other: StackEntry): boolean {
  const [cells, others] = [referencedCells(one), referencedCells(other)]
  const isSameSheet = !isCellReference(one) || (isCellReference(other) && one.sheet === other.sheet)
  return cells !== undefined && others !== undefined && cells.isEqual(others) && isSameSheet
}
