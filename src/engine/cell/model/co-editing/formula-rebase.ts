/**
 * Adapts formulas when two users change a workbook at the same time: one types formulas while the other moves the cells
 * that they refer to. Both users must receive the formulas in the form in which they would have been typed into the
 * current workbook.
 */
import { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { MemoryStream } from '../../../common/base/memory-stream'
import { objectRegistry } from '../../../common/base/object-registry'
import { ParsedFormula } from '../../formula/parsed-formula'
import { CellRectangle } from '../cell-rectangle'
import { CellFormulaParent } from '../cells/cell-formula-parent'
import { readItem, SheetChangeItem, writeItem } from '../history/change-item'
import { rulesOf, type TextInData } from '../history/undo-handlers'
import { replayItem } from '../history/undo-run'
import { makeUniqueSheetName } from '../sheet-names'
import { applySheetName } from '../sheet-settings'
import { Workbook } from '../workbook'
import { insertSheet } from '../book/workbook-sheets'
import type { WorkbookSnapshot } from '../book/workbook-snapshot'
import { Worksheet } from '../worksheet'

type Items = readonly SheetChangeItem[]

/**
 * Adapts two lists of changes that both start from the state `base`: `ownChanges` were recorded here, and those of
 * `others` are about to be applied here. The formulas in each list are rewritten as if they had been typed after the
 * other list. A sheet that was added here is renamed if others have added one with the same name.
 */
export function rebaseFormulaChanges(
  workbook: Workbook,
  base: WorkbookSnapshot,
  ownChanges: Items,
  others: Items,
): void {
  workbook.history.withoutRecording(() => {
    const ownTexts = computeFormulaRebase(base, others, ownChanges)
    const othersTexts = computeFormulaRebase(base, ownChanges, others).filter(({ isSheetName }) => !isSheetName)
    for (const { item, place, text } of [...ownTexts, ...othersTexts]) item.data = place.with(item.data, text)
    for (const { item, isSheetName, before, text } of ownTexts) {
      if (!item.isLocalOnly) writeItem(workbook.history.stream, item)
      const sheet = isSheetName ? workbook.getWorksheetByName(before) : undefined
      if (sheet) applySheetName(sheet, text)
    }
  })
}

/** A text in the data of a change that has to be replaced. */
interface Followed {
  readonly item: SheetChangeItem
  readonly place: TextInData
  readonly isSheetName: boolean
  readonly before: string
  readonly text: string
}

/** Returns the texts that change in `items` if the changes in `moving` are made first. */
function computeFormulaRebase(base: WorkbookSnapshot, moving: Items, items: Items): readonly Followed[] {
  const moves = moving.filter(item => rulesOf(item.kind).movesFormulas)
  if (moves.length === 0) return []
  const followed: Followed[] = []
  const earlierMoves: SheetChangeItem[] = []
  let waiting: SheetChangeItem[] = []
  const follow = (): void => {
    if (waiting.length > 0) followed.push(...applyRebaseBatch(scratchWorkbook(base, earlierMoves), moves, waiting))
    waiting = []
  }
  for (const item of items) {
    const { formula, sheetName, movesFormulas } = rulesOf(item.kind)
    if (formula ?? sheetName) waiting.push(item)
    if (!movesFormulas) continue
    // Formulas typed before this change refer to different cells than those typed after it.
    follow()
    earlierMoves.push(item)
  }
  follow()
  return followed
}

function applyRebaseBatch(scratch: Workbook, moves: Items, items: Items): readonly Followed[] {
  const graph = scratch.dependencyGraph
  const formulas = items.flatMap(item => {
    const { formula: place } = rulesOf(item.kind)
    const text = place?.get(item.data)
    const sheet = scratch.sheetsById.get(item.sheetId ?? '') ?? scratch.sheets[0]
    if (!place || text === undefined || !sheet) return []
    const { r1, c1 } = item.range ?? new CellRectangle(0, 0)
    const formula = new ParsedFormula(text, new CellFormulaParent(sheet, r1, c1), sheet)
    formula.parse()
    graph.register(formula)
    return [{ item, place, isSheetName: false, before: formula.text, formula }]
  })
  makeChanges(scratch, moves)
  const changed = formulas.map(({ formula, ...others }) => ({ ...others, text: formula.text }))
  const renamed = items.flatMap(item => {
    const { sheetName: place } = rulesOf(item.kind)
    const before = place?.get(item.data)
    if (!place || before === undefined || !scratch.getWorksheetByName(before)) return []
    const text = makeUniqueSheetName(scratch, before, { inParentheses: true })
    return [{ item, place, isSheetName: true, before, text }]
  })
  return [...changed, ...renamed].filter(({ before, text }) => text !== before)
}

/** Creates a workbook with the sheets and names of the snapshot, but without cells, and applies these changes to it. */
function scratchWorkbook({ sheets, names }: WorkbookSnapshot, changes: Items): Workbook {
  return objectRegistry.withoutRegistration(() => {
    const workbook = new Workbook()
    for (const { id, name } of sheets) {
      const sheet = new Worksheet(workbook, workbook.sheets.length, id)
      sheet.name = name
      insertSheet(workbook, sheet)
    }
    for (const name of names) workbook.dependencyGraph.names.replace(undefined, name)
    makeChanges(workbook, changes)
    return workbook
  })
}

/**
 * Applies changes in the form in which other users receive them, without references to the objects of the original
 * workbook.
 */
function makeChanges(scratch: Workbook, items: Items): void {
  objectRegistry.withoutRegistration(() => {
    scratch.history.withoutRecording(() => {
      for (const { kind, sheetId, range, data } of items) {
        const stream = new MemoryStream()
        writeItem(stream, new SheetChangeItem(kind, sheetId, range, data))
        const copy = readItem(new BinaryStreamReader(stream.getData()))
        if (copy instanceof SheetChangeItem) replayItem(scratch, copy, 'redo')
      }
    })
  })
}
