import { ReferenceData } from '../../../common/base/external-data-link'
import { groupBy } from '../../../common/base/groups'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { int32, list, nested, string } from '../../../common/base/records/records'
import { scanSheetPrefix } from '../../formula/text/reference-parser'
import { CellRectangle } from '../cell-rectangle'
import { denseRecord } from '../lines/dense-record'
import { registerDataClass } from '../history/data-classes'
import { Workbook } from '../workbook'
import {
  changeLink,
  isExternalReference,
  type LinkedBook,
  type PastedCells,
  type PastedSource,
} from '../book/workbook-links'
import { registerWorkbookSeams } from '../book/workbook-seams'
import { insertSheet } from '../book/workbook-sheets'
import { Worksheet } from '../worksheet'
import { ExternalDefinedName, ExternalSheetData, refreshedCopies, valueOfCopy, withCopies } from './external-cells'
import { fullLocalPath } from './local-document'

/** Stored data of a link to another workbook. */
export class ExternalReferenceData extends denseRecord({
  definedNames: list(nested(ExternalDefinedName)).default([]),
  /** Path of the workbook, or its title. */
  path: string,
  /** Copied cells of each sheet, in the order of `sheetNames`. */
  sheetDataSets: list(nested(ExternalSheetData)).default([]),
  sheetNames: list(string).default([]),
  type: int32,
  referenceData: nested(ReferenceData),
}) {}

type Data = Readonly<ExternalReferenceData>

/**
 * Link to another workbook, with copies of the cells that formulas read. It is immutable: a changed link replaces it in
 * the workbook.
 */
export class ExternalReference implements LinkedBook {
  readonly data: Data
  private builtSheets: ReadonlyMap<string, Worksheet> | undefined

  constructor(data: Data) {
    this.data = data.share()
  }

  get path(): string {
    return this.data.path ?? ''
  }

  /** Sheets with the copied cells, by name. They belong to a separate workbook, which is never shown or written. */
  get localSheets(): ReadonlyMap<string, Worksheet> {
    return (this.builtSheets ??= buildSheets(this.data))
  }

  /** Whether all cells of the range are copied. Empty cells have no copies. */
  hasCopies({ sheetName, range }: { readonly sheetName: string; readonly range: CellRectangle }): boolean {
    let count = 0
    this.localSheets.get(sheetName)?.visitExistingCells(range, () => {
      count++
    })
    return count === range.width * range.height
  }

  withCells(pasted: readonly PastedCells[]): ExternalReference {
    const next = this.data.copy()
    for (const [sheet, cells] of groupBy(pasted, ({ sheet: source }) => source)) {
      const { sheetNames = [], sheetDataSets = [] } = next
      const known = sheetNames.indexOf(sheet.name)
      const index = known < 0 ? sheetNames.length : known
      next.sheetNames = known < 0 ? [...sheetNames, sheet.name] : sheetNames
      const ranges = cells.map(({ range }) => range)
      next.sheetDataSets = sheetDataSets.toSpliced(index, 1, withCopies(sheetDataSets[index], sheet, ranges))
    }
    return new ExternalReference(next)
  }

  /**
   * Returns the link without one sheet and its copied cells. Names defined for that sheet keep their references, and
   * become names of the whole workbook.
   */
  withoutSheet(name: string): ExternalReference {
    const { sheetNames = [], sheetDataSets = [], definedNames = [] } = this.data
    const index = sheetNames.indexOf(name)
    if (index < 0) return this
    return new ExternalReference(
      Object.assign(this.data.copy(), {
        sheetNames: sheetNames.toSpliced(index, 1),
        sheetDataSets: sheetDataSets.toSpliced(index, 1),
        definedNames: definedNames.map(defined => {
          const { sheetIndex = -1 } = defined
          if (sheetIndex < index) return defined
          return Object.assign(defined.copy(), { sheetIndex: sheetIndex === index ? undefined : sheetIndex - 1 })
        }),
      }),
    )
  }

  /** Returns the names defined for the sheet with this index. */
  namesOfSheet(index: number): readonly Readonly<ExternalDefinedName>[] {
    return (this.data.definedNames ?? []).filter(({ sheetIndex }) => sheetIndex === index)
  }

  sheetOfName(name: string): string | undefined {
    const key = name.toUpperCase()
    const defined = this.data.definedNames?.find(other => other.name?.toUpperCase() === key)
    const [prefix] = scanSheetPrefix(defined?.reference?.replace(/^=/, '') ?? '', 0) ?? []
    return this.data.sheetNames?.find(sheetName => sheetName === prefix?.first)
  }

  /**
   * Returns the link with the current cells of `workbook`, or this link if nothing has changed. Without a workbook, all
   * cells contain the reference error.
   */
  refreshedFrom(workbook: Workbook | undefined): ExternalReference {
    const { sheetNames = [], sheetDataSets = [] } = this.data
    const refreshed = sheetDataSets.map((set, i) =>
      refreshedCopies(set, workbook?.getWorksheetByName(sheetNames[i] ?? '')),
    )
    if (refreshed.every((set, i) => set === sheetDataSets[i])) return this
    return new ExternalReference(Object.assign(this.data.copy(), { sheetDataSets: refreshed }))
  }
}

/** Removes one sheet from a link. Formulas that read its cells then show the reference error. */
export function removeLinkedSheet(workbook: Workbook, link: ExternalReference, sheetName: string): void {
  const position = workbook.externalReferences.indexOf(link)
  const remaining = link.withoutSheet(sheetName)
  if (position < 0 || remaining === link) return
  workbook.history.runAction(ActionDescription.Unnamed, () => changeLink(workbook, position, link, remaining))
}

registerDataClass(90, ExternalReference, { data: nested(ExternalReferenceData) })

function buildSheets({ sheetNames = [], sheetDataSets = [], definedNames = [] }: Data): ReadonlyMap<string, Worksheet> {
  const workbook = new Workbook()
  const sheets = new Map<string, Worksheet>()
  for (const [i, name] of sheetNames.entries()) {
    const sheet = new Worksheet(workbook, i)
    sheet.name = name
    insertSheet(workbook, sheet)
    sheets.set(name, sheet)
    for (const cell of sheetDataSets[i]?.rows?.flatMap(({ cells = [] }) => cells) ?? []) {
      const rectangle = CellRectangle.fromA1(cell.reference ?? '')
      if (rectangle?.isOneCell()) {
        sheet.changeCell(rectangle.r1, rectangle.c1, local => {
          local.value = valueOfCopy(cell)
        })
      }
    }
  }
  const { names } = workbook.dependencyGraph
  for (const { name, reference = '', sheetIndex } of workbook.sheets.length > 0 ? definedNames : []) {
    if (!name) continue
    const sheetId = sheetIndex === undefined ? undefined : workbook.sheets[sheetIndex]?.id
    names.replace(undefined, { name, sheetId, reference: reference.replace(/^=/, ''), isTable: false })
  }
  return sheets
}

// Links for pasted cells

registerWorkbookSeams({
  findLink({ externalReferences }, { title, fileKey, instanceId }) {
    const index = externalReferences.findIndex(link => {
      if (!isExternalReference(link)) return false
      const known = link instanceof ExternalReference ? link.data.referenceData : undefined
      return fileKey !== undefined && known
        ? known.fileKey === fileKey && known.instanceId === instanceId
        : fullLocalPath(link.path) === fullLocalPath(title)
    })
    return index < 0 ? 'new' : index
  },
  createLink({ title, fileKey, instanceId }: PastedSource) {
    const referenceData = fileKey === undefined ? undefined : new ReferenceData({ fileKey, instanceId })
    return new ExternalReference(new ExternalReferenceData({ path: title, referenceData }))
  },
})
