/** Links of a workbook to others, whose cells its formulas read. */
import { ActionDescription } from '../../common/base/history/zyl-dfh'
import type { ParsedFormula } from '../formula/parsed-formula'
import type { CellRectangle } from './cell-rectangle'
import type { Cell } from './cells/cell'
import { getValueData } from './cells/cell-changes'
import { cellSeams } from './cells/cell-seams'
import { CellValueData } from './cells/cell-value'
import { setTypedText, setValueData } from './cells/cell-values'
import { ZylCH } from './history/change-kinds'
import { LinkChangedData } from './history/undo-data'
import type { Workbook } from './workbook'
import { workbookSeams } from './workbook-seams'
import { insertSheet } from './workbook-sheets'
import type { Worksheet } from './worksheet'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    zyl_onUpdateExternalReferenceList: []
  }
}

/** A link of another kind, kept as it stands in the file. */
export interface PlainLink {
  readonly type: number
  readonly data: Uint8Array
}

/** The link to another workbook, with copies of the cells that formulas read. */
export interface ExternalReference {
  /** The path of the other workbook, or its title. */
  readonly path: string
  /** The sheets with the copies, by the names of the other workbook's sheets. They stand in no workbook. */
  readonly localSheets: ReadonlyMap<string, Worksheet>
  /** Called after the workbook was opened. */
  init?(): void
  /** The same link with copies of further cells. */
  withCells(cells: readonly PastedCells[]): ExternalReference
}

export type WorkbookLink = PlainLink | ExternalReference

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

export function isExternalReference(link: WorkbookLink | undefined): link is ExternalReference {
  return link !== undefined && 'path' in link
}

/** The folder and the name of the file that a path leads to. */
export function splitExternalPath(text: string): { readonly path: string; readonly name: string } {
  const prefix = text.startsWith('file:///') ? 'file:///' : ''
  const location = text.slice(prefix.length)
  const separators = prefix ? ['\\', ':'] : location.includes(':') ? ['/', ':', '\\'] : ['/', ':']
  const end = Math.max(...separators.map(separator => location.lastIndexOf(separator))) + 1
  return { path: prefix + location.slice(0, end), name: location.slice(end) }
}

/** Formulas that read the workbooks keep the values that they have. */
export function removeExternalReferences(workbook: Workbook, entries: readonly ExternalReference[]): void {
  const { history, externalReferences, eventBus } = workbook
  let hasRemoved = false
  history.runAction(ActionDescription.Unnamed, () => {
    for (const { path } of entries) {
      const position = externalReferences.findIndex(link => isExternalReference(link) && link.path === path)
      const link = externalReferences[position]
      if (!isExternalReference(link)) continue
      hasRemoved = true
      for (const sheet of link.localSheets.values()) {
        changeReaders(workbook, sheet, cell => setValueData(cell, new CellValueData(getValueData(cell).value)))
      }
      changeLink(workbook, position, link, undefined)
    }
  })
  if (hasRemoved) eventBus.trigger('zyl_onUpdateExternalReferenceList')
}

/** The other workbook lies somewhere else now: formulas that name its path follow. */
export function changeExternalReferencePath(workbook: Workbook, from: ExternalReference, to: ExternalReference): void {
  workbook.history.runAction(ActionDescription.Unnamed, () => {
    for (const sheet of to.localSheets.values()) {
      changeReaders(workbook, sheet, cell => {
        const text = cellSeams.getFormulaText(cell, 'stored')
        const followed = text.replaceAll(from.path, () => to.path)
        if (followed !== text) setTypedText(cell, `=${followed}`, { isStoredForm: true })
      })
    }
  })
}

/** Visits every cell whose formula reads the sheet. */
function changeReaders(workbook: Workbook, sheet: Worksheet, change: (cell: Cell) => void): void {
  for (const formula of [...workbook.dependencyGraph.formulasReadingSheet(sheet.id)]) {
    const range = rangeOf(formula)
    if (!range) continue
    formula.sheet.visitExistingCells(range, cell => {
      if (cell.formula === formula) change(cell)
    })
  }
}

function rangeOf({ shared, array, owner }: ParsedFormula): CellRectangle | undefined {
  return shared?.range ?? array?.range ?? owner?.getCell()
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
): ExternalReference | undefined {
  for (const { sheet } of pasted) if (!scratch.sheets.includes(sheet)) insertSheet(scratch, sheet)
  const places = pasted.map(({ sheet }) => workbookSeams.findLink(workbook, source, sheet))
  const known = places.find(place => typeof place === 'number')
  const link =
    known === undefined
      ? places.includes('new') && workbookSeams.createLink(source)
      : workbook.externalReferences[known]
  if (!link || !isExternalReference(link)) return undefined
  const filled = link.withCells(pasted)
  workbook.history.runAction(ActionDescription.Unnamed, () => {
    const position = known ?? workbook.externalReferences.length
    changeLink(workbook, position, known === undefined ? undefined : link, filled)
  })
  return filled
}

function changeLink(
  workbook: Workbook,
  position: number,
  from: ExternalReference | undefined,
  to: ExternalReference | undefined,
): void {
  const data = new LinkChangedData({ position, from, to })
  workbook.history.addChange(ZylCH.Workbook.ExternalReferenceChanged, undefined, undefined, data)
  replaceLink(workbook, position, from, to)
}

/** Puts `to` in the place of `from`. Without `from` it comes in front of the link that has the position. */
export function replaceLink(
  { externalReferences }: Workbook,
  position: number,
  from: WorkbookLink | undefined,
  to: WorkbookLink | undefined,
): void {
  externalReferences.splice(position, from ? 1 : 0, ...(to ? [to] : []))
}
