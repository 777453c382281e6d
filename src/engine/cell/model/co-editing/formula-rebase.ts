/**
 * Two users change a workbook at the same time: one types formulas, the other moves what they refer to. Whoever gets the changes
 * of the other has to find in them what he would have typed into the workbook as it is by then.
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
 * Both lists were recorded in the workbook of the snapshot: the first here, the second by others, whose changes are about to be
 * made here. Each gets the formulas that it would have after the other. Own sheets give way to those of others with their name.
 */
export function rebaseFormulaChanges(workbook: Workbook, base: WorkbookSnapshot, own: Items, others: Items): void {
  workbook.history.withoutRecording(() => {
    const ownTexts = computeFormulaRebase(base, others, own)
    const othersTexts = computeFormulaRebase(base, own, others).filter(({ isSheetName }) => !isSheetName)
    for (const { item, place, text } of [...ownTexts, ...othersTexts]) item.data = place.with(item.data, text)
    for (const { item, isSheetName, before, text } of ownTexts) {
      if (!item.isLocalOnly) writeItem(workbook.history.stream, item)
      const sheet = isSheetName ? workbook.getWorksheetByName(before) : undefined
      if (sheet) applySheetName(sheet, text)
    }
  })
}

/** A text in the data of an item that has to be another one. */
interface Followed {
  readonly item: SheetChangeItem
  readonly place: TextInData
  readonly isSheetName: boolean
  readonly before: string
  readonly text: string
}

/** What changes in `items` when those of `moving` come before them. */
function computeFormulaRebase(base: WorkbookSnapshot, moving: Items, items: Items): readonly Followed[] {
  const moves = moving.filter(item => rulesOf(item.kind).movesFormulas)
  if (moves.length === 0) return []
  const followed: Followed[] = []
  const made: SheetChangeItem[] = []
  let waiting: SheetChangeItem[] = []
  const follow = (): void => {
    if (waiting.length > 0) followed.push(...applyRebaseBatch(scratchWorkbook(base, made), moves, waiting))
    waiting = []
  }
  for (const item of items) {
    const { formula, sheetName, movesFormulas } = rulesOf(item.kind)
    if (formula ?? sheetName) waiting.push(item)
    if (!movesFormulas) continue
    // What was typed before it refers to other cells than what comes now.
    follow()
    made.push(item)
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

/** The sheets and names of the snapshot, without cells, after these changes. */
function scratchWorkbook({ sheets, names }: WorkbookSnapshot, made: Items): Workbook {
  return objectRegistry.withoutRegistration(() => {
    const workbook = new Workbook()
    for (const { id, name } of sheets) {
      const sheet = new Worksheet(workbook, workbook.sheets.length, id)
      sheet.name = name
      insertSheet(workbook, sheet)
    }
    for (const name of names) workbook.dependencyGraph.names.replace(undefined, name)
    makeChanges(workbook, made)
    return workbook
  })
}

/** Takes the changes as others get them: without the objects of the workbook that they were made in. */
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
