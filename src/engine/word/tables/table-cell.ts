import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry, type RecordedObject } from '../../common/base/object-registry'
import type { RGBA } from '../../common/drawing/format/rgba'
import type { Matrix2D } from '../../common/graphics/matrix-2d'
import { CBlockContainer } from '../blocks/block-container'
import type { ContainerOwner, PageFrame } from '../blocks/container-owner'
import { setCurrentElement } from '../blocks/container-selection'
import { shadingColor } from '../text/drawing/text-colors'
import type { Bounds } from '../text/layout/layout-records'
import type { ContentWidth } from '../text/paragraph/content-bounds'
import { containerOf } from '../text/paragraph/paragraph-commands'
import type { TextSurroundings } from '../text/paragraph/text-surroundings'
import { CellMerge, CTableCellProps } from '../text/props/cell-props'
import { type CReviewInfo, ReviewType } from '../text/props/review-info'
import { millimetres, type CTableMeasure } from '../text/props/shading-border-measure'
import { getMargins } from './cell-edges'
import { cellFields, noCellProps } from './row-cell-changes'
import type { Table } from './table'
import { TableDFH } from './table-dfh'
import { getCellProps, getSurroundings, type CellLook } from './table-formatting'
import { boxOnPage } from './table-hit-tests'
import type { CDocTableRow } from './table-row'

/** What a cell's text needs, in mm: see `getMinMaxWidth`. */
export interface CellWidth extends ContentWidth {
  /** The narrowest, before the stated width of the cell. */
  readonly minimumContent: number
  readonly maximumContent: number
}

/** A cell of a table, which holds a text. */
export class CDocTableCell implements ContainerOwner, RecordedObject {
  readonly classNumber = TableDFH.Cell
  readonly containerKind = 'cell'
  readonly id: string
  /** Undefined while the cell stands nowhere. */
  row: CDocTableRow | undefined
  index = 0
  /** The cell's own formatting. The recorded setters put another record here. */
  pr: Readonly<CTableCellProps> = noCellProps
  content: CBlockContainer

  // What is known of the place in the grid while the table's structure is.

  /** The first column of the grid that the cell covers, and how many. */
  column = 0
  span = 1
  /** Of a cell that continues a merged one: where that starts. */
  start: CDocTableCell | undefined = undefined
  /** The last row that the cell reaches down to. */
  lastRow = 0

  /** What the table's style gives, and for which version of the table's layout. */
  look: CellLook | undefined = undefined
  lookVersion = -1

  margins: Bounds | undefined = undefined
  marginsVersion: number | undefined = undefined

  /** What the text needs along its lines and across them, and for which fonts and formatting: see `getMinMaxWidth`. */
  widths: ContentWidth | undefined = undefined
  turnedWidths: ContentWidth | undefined = undefined
  widthsVersion = -1
  widthsFor: TextSurroundings | undefined = undefined
  /** What the last layout found around the text. */
  laidOutWith: TextSurroundings | undefined = undefined
  /** By how much a page of the text was moved down from the top of the cell, in mm. */
  alignment = 0
  alignedPage = 0
  /** Only while turned text is laid out. */
  turnedBox: PageFrame | undefined = undefined

  /** The width is in mm. One with an id is read, and gets its text then. */
  constructor(row?: CDocTableRow, width?: number, id?: string) {
    this.id = id ?? objectRegistry.newId()
    this.row = row
    objectRegistry.register(this)
    if (width !== undefined) this.pr = propsOfWidth(width)
    this.content = id === undefined ? this.createContent() : objectRegistry.withoutRegistration(noContent)
  }

  private createContent(): CBlockContainer {
    return new CBlockContainer(this, { frame: emptyFrame, presentation: this.table?.presentation === true })
  }

  get table(): Table | undefined {
    return this.row?.table
  }

  getGridSpan(): number {
    return this.pr.GridSpan ?? 1
  }

  setGridSpan(span: number): void {
    cellFields.GridSpan.set(this, span === 1 ? undefined : span)
  }

  getVMerge(): Merge {
    return this.pr.VMerge ?? CellMerge.Restart
  }

  setVMerge(merge: Merge): void {
    cellFields.VMerge.set(this, merge === CellMerge.Continue ? merge : undefined)
  }

  getWidth(): Readonly<CTableMeasure> | undefined {
    return this.pr.TableCellW
  }

  setWidth(width: Readonly<CTableMeasure> | undefined): void {
    cellFields.TableCellW.set(this, width)
  }

  /** Leads from turned text to the page. */
  getTextTransform(): Matrix2D | undefined {
    return this.content.transform
  }

  // What the text asks

  get outerContainer(): CBlockContainer | undefined {
    return containerOf(this.table?.parent)
  }

  get surroundings(): TextSurroundings | undefined {
    return getSurroundings(this)
  }

  isLastCellOfRow(): boolean {
    return this.index === (this.row?.cells.length ?? 0) - 1
  }

  get rowChange(): Readonly<CReviewInfo> | undefined {
    const info = this.row?.reviewInfo
    return info?.Type === ReviewType.Common ? undefined : info
  }

  get textBackground(): Readonly<RGBA> | undefined {
    return shadingColor(getCellProps(this).Shd, this.surroundings?.colorContext ?? {})
  }

  getCellMargins(): Bounds {
    return getMargins(this)
  }

  /** In each column of that page, if the table goes on from one to the next. */
  getCellBounds(page: number): readonly Bounds[] {
    const { table } = this
    if (!table) return []
    return table.layout.pages.flatMap((shown, index) =>
      shown.page === page ? (boxOnPage(table, this, index) ?? []) : [],
    )
  }

  absolutePage(page: number): number {
    return this.content.pages[page]?.page ?? this.content.startPage + page
  }

  onContentChanged(): void {
    this.widthsVersion = -1
    this.table?.onTextChanged(this)
  }

  makeCurrent(_container: CBlockContainer, updatesStates: boolean): void {
    const { table } = this
    const outer = this.outerContainer
    if (!table) return
    table.currentCell = this
    if (outer?.content[table.index]?.id === table.id) setCurrentElement(outer, table.index, updatesStates)
  }

  /** A text that was read after its cell. */
  takeContent(content: CBlockContainer): void {
    content.owner = this
    this.content = content
  }

  // What other instances get of a new cell

  writeRecord(stream: MemoryStream): void {
    this.pr.write(stream)
    objectRegistry.writeReference(stream, this.content)
  }

  readRecord(stream: BinaryStreamReader): void {
    this.pr = new CTableCellProps().read(stream).share()
    const content = objectRegistry.readReference(stream)
    if (content instanceof CBlockContainer && !content.owner) this.takeContent(content)
    else if (this.content.owner !== this) this.content = this.createContent()
  }
}

type Merge = (typeof CellMerge)[keyof typeof CellMerge]

const ofWidths = new Map<number, Readonly<CTableCellProps>>()
const mostWidths = 100

/** The cells of a column share their record, and with it what is compiled for it. */
function propsOfWidth(width: number): Readonly<CTableCellProps> {
  let props = ofWidths.get(width)
  if (!props) {
    if (ofWidths.size === mostWidths) ofWidths.clear()
    ofWidths.set(width, (props = new CTableCellProps({ TableCellW: millimetres(width) }).share()))
  }
  return props
}

/** Until the text of a cell is read. */
function noContent(): CBlockContainer {
  return new CBlockContainer(undefined, { id: '' })
}

const emptyFrame: PageFrame = { x: 0, y: 0, xLimit: 0, yLimit: 0 }

registerObjectClass(TableDFH.Cell, id => new CDocTableCell(undefined, undefined, id))
