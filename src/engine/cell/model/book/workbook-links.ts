/** Links of a workbook to others, whose cells its formulas read. */
import type { ReferenceData } from '../../../common/base/external-data-link'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { errorValue } from '../../formula/error-value'
import { recordFormula } from '../../formula/changes/formula-repairs'
import { registerFormulaSeams } from '../../formula/formula-seams'
import type { ParsedFormula } from '../../formula/parsed-formula'
import { UnboundReference } from '../../formula/named-references'
import type { StackEntry } from '../../formula/operand-types'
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

/** A link of another kind, kept as it stands in the file. */
interface PlainLink {
  readonly type: number
  readonly data: Uint8Array
  /** How the host knows the other file. */
  readonly referenceData?: Readonly<ReferenceData> | undefined
}

/** The link to another workbook, with copies of the cells that formulas read. */
export interface LinkedBook {
  /** The path of the other workbook, or its title. */
  readonly path: string
  /** The sheets with the copies, by the names of the other workbook's sheets. They stand in no workbook. */
  readonly localSheets: ReadonlyMap<string, Worksheet>
  /** Called after the workbook was opened. */
  init?(): void
  /** The linked sheet with the cells that a name of the other workbook stands for. */
  sheetOfName?(name: string): string | undefined
  /** The same link with copies of further cells. */
  withCells(cells: readonly PastedCells[]): LinkedBook
}

export type WorkbookLink = PlainLink | LinkedBook

/** Cells that were copied in another workbook. */
export interface PastedCells {
  readonly sheet: Worksheet
  readonly range: CellRectangle
}

/** The workbook that pasted cells come from. */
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
    // "[1]!Name" names no sheet: any knows the names of its workbook.
    return sheetName === '' ? [...link.localSheets.values()][0] : findLocalSheet(link, sheetName)
  },
})

/** In any case, as sheets of the own workbook are found. */
function findLocalSheet({ localSheets }: LinkedBook, name: string): Worksheet | undefined {
  const key = name.toUpperCase()
  return localSheets.get(name) ?? [...localSheets].find(([other]) => other.toUpperCase() === key)?.[1]
}

/** The cells that formulas read through the link at this place, by the names of their sheets. */
export function cellsReadThroughLink(
  { dependencyGraph }: Workbook,
  position: number,
): ReadonlyMap<string, readonly CellRectangle[]> {
  const read = new Map<string, Map<string, CellRectangle>>()
  dependencyGraph.visitFormulas(({ stack }) => {
    for (const entry of stack) {
      if (!(entry instanceof UnboundReference) || bookOf(entry) !== String(position + 1)) continue
      const { target, prefix } = entry
      if (typeof target === 'string') continue
      const ranges = read.get(prefix.first) ?? new Map<string, CellRectangle>()
      read.set(prefix.first, ranges.set(target.toA1(), target))
    }
  })
  return new Map([...read].map(([name, ranges]) => [name, [...ranges.values()]]))
}

/** Where the workbook of the link at this place lies; undefined for other links. */
export function getExternalReferenceLocation(
  { externalReferences }: Workbook,
  index: number,
): ReturnType<typeof splitExternalPath> | undefined {
  const link = externalReferences[index]
  return isExternalReference(link) ? splitExternalPath(link.path) : undefined
}

/** The folder and the name of the file that a path leads to. */
function splitExternalPath(text: string): { readonly path: string; readonly name: string } {
  const prefix = text.startsWith('file:///') ? 'file:///' : ''
  const location = text.slice(prefix.length)
  const separators = prefix ? ['\\', ':'] : location.includes(':') ? ['/', ':', '\\'] : ['/', ':']
  const end = Math.max(...separators.map(separator => location.lastIndexOf(separator))) + 1
  return { path: prefix + location.slice(0, end), name: location.slice(end) }
}

/** Formulas that read these workbooks keep the values that they have. */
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

/** The other workbook lies somewhere else now: formulas that name its path follow. Those that name its number need not. */
export function changeExternalReferencePath(workbook: Workbook, from: LinkedBook, to: LinkedBook): void {
  workbook.history.runAction(ActionDescription.Unnamed, () => {
    changeReaders(workbook, -1, from.path, cell => {
      const text = cellSeams.getFormulaText(cell, 'stored').replaceAll(from.path, () => to.path)
      setTypedText(cell, `=${text}`, { isStoredForm: true })
    })
  })
}

/** Visits every cell whose formula names the link, by its position or by its path. */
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

function bookOf(entry: StackEntry): string | undefined {
  return entry instanceof UnboundReference ? entry.prefix.book : undefined
}

/**
 * Cells were pasted as links to their workbook: its link keeps copies of them, a new one if there is none. `scratch` is the
 * workbook in which the pasted sheets were built. Undefined when the cells need no link.
 */
export function addExternalReferenceFromPaste(
  workbook: Workbook,
  pasted: readonly PastedCells[],
  source: PastedSource,
  scratch: Workbook,
): LinkedBook | undefined {
  for (const { sheet } of pasted) if (!scratch.sheets.includes(sheet)) insertSheet(scratch, sheet)
  const place = workbookSeams.findLink(workbook, source)
  if (place === undefined) return undefined
  const isNew = place === 'new'
  const link = isNew ? workbookSeams.createLink(source) : workbook.externalReferences[place]
  if (!isExternalReference(link)) return undefined
  const filled = link.withCells(pasted)
  workbook.history.runAction(ActionDescription.Unnamed, () => {
    changeLink(workbook, isNew ? workbook.externalReferences.length : place, isNew ? undefined : link, filled)
  })
  return filled
}

/** Puts one link in place of another, or adds or removes one; recorded. */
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
 * Puts `to` in the place of `from`. Without `from` it comes in front of the link that has the position. Formulas name links by
 * their places: they follow those that move, and lose the one that goes.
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
 * The copies of cells may be others. Formulas that found a name by way of a sheet that is no longer linked find it by way of the
 * sheet whose cells it stands for.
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
    if (!formula.stack.some(entry => bookOf(entry) === book)) return
    const stack = formula.stack.map(follow)
    if (stack.some((entry, i) => entry !== formula.stack[i])) {
      recordFormula(graph, formula)
      formula.stack = stack
    }
    graph.markFormulaDirty(formula)
  })
}

/** `change` gives a link its new number, undefined to one that has gone. */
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
