/** Links of a workbook to other workbooks whose cells its formulas read. */
import type { ReferenceData } from '../../../common/base/external-data-link'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { errorValue } from '../../formula/error-value'
import { recordFormula } from '../../formula/changes/formula-repairs'
import { registerFormulaSeams } from '../../formula/formula-seams'
import type { ParsedFormula } from '../../formula/parsed-formula'
import { UnboundReference } from '../../formula/named-references'
import { OperandType, type StackEntry } from '../../formula/operand-types'
import type { CellRectangle } from '../cell-rectangle'
import type { Cell } from '../cells/cell'
import { getValueData } from '../cells/cell-changes'
import { cellSeams } from '../cells/cell-seams'
import { CellValueData } from '../cells/cell-value'
import { setTypedText, setValueData } from '../cells/cell-values'
import { ZylCH } from '../history/change-kinds'
import { LinkChangedData } from '../history/undo-data'
import type { Workbook } from '../workbook'
import type { Worksheet } from '../worksheet'
import { workbookSeams } from './workbook-seams'
import { insertSheet } from './workbook-sheets'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    zyl_onUpdateExternalReferenceList: []
  }
}

/** A link of another kind, kept as it is stored in the file. */
interface PlainLink {
  readonly type: number
  readonly data: Uint8Array
  /** Data by which the host app identifies the other file. */
  readonly referenceData?: Readonly<ReferenceData> | undefined
}

/** A link to another workbook, with copies of the cells that formulas read. */
export interface LinkedBook {
  /** Path of the other workbook, or its title. */
  readonly path: string
  /**
   * Sheets with copies of the linked cells, by the names of the sheets in the other workbook. They don't belong to any
   * workbook.
   */
  readonly localSheets: ReadonlyMap<string, Worksheet>
  /** Called after the workbook has been opened. */
  init?(): void
  /** Returns the name of the linked sheet that contains the cells of a defined name in the other workbook. */
  sheetOfName?(name: string): string | undefined
  /** Returns a link that also contains copies of these cells. */
  withCells(cells: readonly PastedCells[]): LinkedBook
}

export type WorkbookLink = PlainLink | LinkedBook

/** Cells that were copied in another workbook. */
export interface PastedCells {
  readonly sheet: Worksheet
  readonly range: CellRectangle
}

/** Workbook from which pasted cells come. */
export interface PastedSource {
  readonly title: string
  readonly fileKey?: string
  readonly instanceId?: string
}

export function isExternalReference(link: WorkbookLink | undefined): link is LinkedBook {
  return link !== undefined && 'path' in link
}

registerFormulaSeams({
  findExternalSheet(book, sheetName, { workbook }) {
    const link = workbook.externalReferences[Number(book) - 1]
    if (!isExternalReference(link)) return undefined
    // "[1]!Name" contains no sheet name. Any sheet will do, because each knows the names of its workbook.
    return sheetName === '' ? [...link.localSheets.values()][0] : findLocalSheet(link, sheetName)
  },
})

/** Finds a linked sheet by name. As for the workbook's own sheets, upper and lower case make no difference. */
function findLocalSheet({ localSheets }: LinkedBook, name: string): Worksheet | undefined {
  const key = name.toUpperCase()
  return localSheets.get(name) ?? [...localSheets].find(([other]) => other.toUpperCase() === key)?.[1]
}

/** Returns the folder and the file name of a linked workbook, or undefined for other kinds of links. */
export function getExternalReferenceLocation(
  { externalReferences }: Workbook,
  index: number,
): ReturnType<typeof splitExternalPath> | undefined {
  const link = externalReferences[index]
  return isExternalReference(link) ? splitExternalPath(link.path) : undefined
}

/** Splits the path of a file into its folder and its name. */
function splitExternalPath(text: string): { readonly path: string; readonly name: string } {
  const prefix = text.startsWith('file:///') ? 'file:///' : ''
  const location = text.slice(prefix.length)
  const separators = prefix ? ['\\', ':'] : location.includes(':') ? ['/', ':', '\\'] : ['/', ':']
  const end = Math.max(...separators.map(separator => location.lastIndexOf(separator))) + 1
  return { path: prefix + location.slice(0, end), name: location.slice(end) }
}

/** Removes the links to these workbooks. Formulas that read them are replaced by their current values. */
export function removeExternalReferences(workbook: Workbook, entries: readonly LinkedBook[]): void {
  const { history, externalReferences, eventBus } = workbook
  let hasRemoved = false
  history.runAction(ActionDescription.Unnamed, () => {
    for (const { path } of entries) {
      const position = externalReferences.findIndex(link => isExternalReference(link) && link.path === path)
      const link = externalReferences[position]
      if (!isExternalReference(link)) continue
      hasRemoved = true
      changeReaders(workbook, position, path, cell => setValueData(cell, new CellValueData(getValueData(cell).value)))
      changeLink(workbook, position, link, undefined)
    }
  })
  if (hasRemoved) eventBus.trigger('zyl_onUpdateExternalReferenceList')
}

/**
 * Updates formulas after a linked workbook has moved. Only formulas that contain its path are changed, not those that
 * contain the number of the link.
 */
export function changeExternalReferencePath(workbook: Workbook, from: LinkedBook, to: LinkedBook): void {
  workbook.history.runAction(ActionDescription.Unnamed, () => {
    changeReaders(workbook, -1, from.path, cell => {
      const text = cellSeams.getFormulaText(cell, 'stored').replaceAll(from.path, () => to.path)
      setTypedText(cell, `=${text}`, { isStoredForm: true })
    })
  })
}

/** Calls `change` for every cell whose formula refers to the link by its position or its path. */
function changeReaders(workbook: Workbook, position: number, path: string, change: (cell: Cell) => void): void {
  const readers: ParsedFormula[] = []
  workbook.dependencyGraph.visitCellFormulas(formula => {
    const books = formula.stack.map(bookOf)
    if (books.some(book => book === String(position + 1) || book?.includes(path))) readers.push(formula)
  })
  for (const formula of readers) {
    const { shared, array, sheet } = formula
    const range = (shared ?? array)?.range ?? formula.cell
    sheet.visitExistingCells(range, cell => {
      if (cell.formula === formula) change(cell)
    })
  }
}

/** Whether the entry calls the function that names another workbook by its path, not by the number of its link. */
export function isImportCall(entry: StackEntry): boolean {
  return typeof entry === 'object' && entry.type === OperandType.Function && entry.declaration.name === 'IMPORTRANGE'
}

/**
 * Returns the number of the link in a reference to another workbook, or the workbook's path if the reference contains
 * that. Returns undefined for any other entry.
 */
export function bookOf(entry: StackEntry): string | undefined {
  return entry instanceof UnboundReference ? entry.prefix.book : undefined
}

/**
 * Adds copies of pasted cells to the link to their workbook, which is created if necessary. `scratch` is the workbook
 * in which the pasted sheets were built. Returns the changed link, or undefined if the cells need none.
 */
export function addExternalReferenceFromPaste(
  workbook: Workbook,
  pasted: readonly PastedCells[],
  source: PastedSource,
  scratch: Workbook,
): LinkedBook | undefined {
  for (const { sheet } of pasted) if (!scratch.sheets.includes(sheet)) insertSheet(scratch, sheet)
  const linkIndex = workbookSeams.findLink(workbook, source)
  if (linkIndex === undefined) return undefined
  const isNew = linkIndex === 'new'
  const link = isNew ? workbookSeams.createLink(source) : workbook.externalReferences[linkIndex]
  if (!isExternalReference(link)) return undefined
  const filled = link.withCells(pasted)
  workbook.history.runAction(ActionDescription.Unnamed, () => {
    changeLink(workbook, isNew ? workbook.externalReferences.length : linkIndex, isNew ? undefined : link, filled)
  })
  return filled
}

/** Replaces, adds or removes a link, and records it for undo. `from` is undefined to add a link, `to` to remove one. */
export function changeLink(
  workbook: Workbook,
  position: number,
  from: LinkedBook | undefined,
  to: LinkedBook | undefined,
): void {
  replaceLink(workbook, position, from, to)
  const data = new LinkChangedData({ position, from, to })
  workbook.history.addChange(ZylCH.Workbook.ExternalReferenceChanged, undefined, undefined, data)
}

/**
 * Replaces the link `from` by `to`. Without `from`, inserts `to` in front of the link at `position`; without `to`,
 * removes the link. Formulas contain the positions of links: they are updated, and references through a removed link
 * become errors.
 */
export function replaceLink(
  workbook: Workbook,
  position: number,
  from: WorkbookLink | undefined,
  to: WorkbookLink | undefined,
): void {
  workbook.externalReferences.splice(position, from ? 1 : 0, ...(to ? [to] : []))
  if (!to)
    changeLinkNumbers(workbook, number =>
      number > position + 1 ? number - 1 : number <= position ? number : undefined,
    )
  else if (!from) changeLinkNumbers(workbook, number => (number > position ? number + 1 : number))
  else updateReaders(workbook, position, from, to)
}

/**
 * Updates formulas after the copies of linked cells have changed. If the sheet through which a formula finds a defined
 * name is no longer linked, the formula uses the sheet with the cells of the name instead.
 */
function updateReaders(
  { dependencyGraph: graph }: Workbook,
  position: number,
  from: WorkbookLink,
  to: WorkbookLink,
): void {
  const book = String(position + 1)
  const follow = (entry: StackEntry): StackEntry => {
    if (!(entry instanceof UnboundReference) || typeof entry.target !== 'string' || bookOf(entry) !== book) return entry
    const { first } = entry.prefix
    const isLost = isExternalReference(from) && findLocalSheet(from, first)
    if (!isLost || !isExternalReference(to) || findLocalSheet(to, first)) return entry
    const other = to.sheetOfName?.(entry.target)
    return other === undefined
      ? entry
      : new UnboundReference({ book, first: other, last: other }, entry.target, entry.sheet)
  }
  graph.visitFormulas(formula => {
    if (!formula.stack.some(entry => bookOf(entry) === book || isImportCall(entry))) return
    const stack = formula.stack.map(follow)
    if (stack.some((entry, i) => entry !== formula.stack[i])) {
      recordFormula(graph, formula)
      formula.stack = stack
    }
    graph.markFormulaDirty(formula)
  })
}

/**
 * Changes the link numbers in all formulas. `change` returns the new number of a link, or undefined if it was removed.
 */
function changeLinkNumbers({ dependencyGraph: graph }: Workbook, change: (number: number) => number | undefined): void {
  graph.visitFormulas(formula => {
    let hasLost = false
    const stack = formula.stack.map(entry => {
      const number = Number(bookOf(entry))
      const changed = Number.isNaN(number) ? number : change(number)
      if (!(entry instanceof UnboundReference) || Object.is(changed, number)) return entry
      hasLost ||= changed === undefined
      if (changed === undefined) return errorValue('ref')
      return new UnboundReference({ ...entry.prefix, book: String(changed) }, entry.target, entry.sheet)
    })
    if (hasLost) {
      recordFormula(graph, formula)
      graph.markFormulaDirty(formula)
    }
    if (stack.some((entry, i) => entry !== formula.stack[i])) formula.stack = stack
  })
}
