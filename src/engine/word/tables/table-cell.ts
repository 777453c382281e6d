import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry, type RecordedObject } from '../../common/base/object-registry'
import type { RGBA } from '../../common/drawing/format/rgba'
import type { Matrix2D } from '../../common/graphics/matrix-2d'
import { CBlockContainer } from '../blocks/block-container'
import type { ContainerOwner, PageFrame } from '../blocks/container-owner'
import { setCurrentElement } from '../blocks/container-selection'
import type { BlockElement } from '../text/block-element'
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
import { boxInPart } from './table-hit-tests'
import type { CDocTableRow } from './table-row'
import { mergedCells, updateStructure } from './table-structure'

/** Widths that a cell needs, in mm. See `getMinMaxWidth`. */
export interface CellWidth extends ContentWidth {
  /** Smallest width of the content, without the cell's stated width. */
  readonly minimumContent: number
  /** Largest width of the content, without the cell's stated width. */
  readonly maximumContent: number
}

/** A cell of a table, with its text. */
export class CDocTableCell implements ContainerOwner, RecordedObject {
  readonly classNumber = TableDFH.Cell
  readonly containerKind = 'cell'
  readonly id: string
  /** The row that holds the cell. Undefined while the cell isn't in a table. */
  row: CDocTableRow | undefined
  index = 0
  /** The cell's own formatting. The record is shared and never changed: the recorded setters replace it. */
  pr: Readonly<CTableCellProps> = noCellProps
  content: CBlockContainer

  // Position in the grid. Valid while the structure of the table is up to date.

  /** First grid column that the cell covers. */
  column = 0
  /** Number of grid columns that the cell covers. */
  span = 1
  /** The first cell of the merged cell that this one continues, or undefined. */
  start: CDocTableCell | undefined = undefined
  /** Index of the last row that the cell covers. */
  lastRow = 0

  /** Formatting that the cell gets from the table's style. */
  look: CellLook | undefined = undefined
  /** Version of the table's layout for which `look` was computed. */
  lookVersion = -1

  margins: Bounds | undefined = undefined
  marginsVersion: number | undefined = undefined

  /** Cached widths of the text in the direction of its lines. See `getMinMaxWidth`. */
  widths: ContentWidth | undefined = undefined
  /** Cached widths of the text across its lines. */
  turnedWidths: ContentWidth | undefined = undefined
  /** Version of the fonts for which the widths were cached, or -1 if they are out of date. */
  widthsVersion = -1
  /** Formatting for which the widths were cached. */
  widthsFor: TextSurroundings | undefined = undefined
  /** Formatting around the text that its last layout used. */
  laidOutWith: TextSurroundings | undefined = undefined
  /** Distance by which a column of the text was moved down for vertical alignment, in mm. */
  alignment = 0
  /** Index of the text's column that was moved by `alignment`. */
  alignedColumn = 0
  /** Box on the page for rotated text. Only set while that text is being laid out. */
  turnedBox: PageFrame | undefined = undefined

  /** Creates a cell with an optional width in mm. With an `id`, the cell gets its text later. */
  constructor(row?: CDocTableRow, width?: number, id?: string) {
    this.id = id ?? objectRegistry.newId()
    this.row = row
    objectRegistry.register(this)
    if (width !== undefined) this.pr = propsOfWidth(width)
    this.content = id === undefined ? this.createContent() : objectRegistry.withoutRegistration(noContent)
  }

  private createContent(elements: readonly BlockElement[] = []): CBlockContainer {
    const presentation = this.table?.presentation === true
    const content = new CBlockContainer(this, { frame: emptyFrame, presentation, isEmpty: elements.length > 0 })
    content.putIn(0, elements)
    return content
  }

  /** Gives a cell that has no text yet these elements, or an empty paragraph if there are none. */
  fill(elements: readonly BlockElement[]): void {
    this.content = this.createContent(elements)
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

  /** Returns the transform from rotated text to the page, or undefined if the text isn't rotated. */
  getTextTransform(): Matrix2D | undefined {
    return this.content.transform
  }

  // Members that the text of the cell uses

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
    if (!info || info.Type === ReviewType.Common) return undefined
    if (this.table) updateStructure(this.table)
    // The text of a merged cell stays if only some of its rows go.
    const isShared = this.start || mergedCells(this).every(({ row }) => row?.reviewInfo?.Type === info.Type)
    return isShared ? info : undefined
  }

  get textBackground(): Readonly<RGBA> | undefined {
    return shadingColor(getCellProps(this).Shd, this.surroundings?.colorContext ?? {})
  }

  getCellMargins(): Bounds {
    return getMargins(this)
  }

  /**
   * Returns the boxes of the cell on a page. There are several if the table continues in another column of the page.
   */
  getCellBounds(page: number): readonly Bounds[] {
    const { table } = this
    if (!table) return []
    return table.layout.parts.flatMap((shown, index) =>
      shown.page === page ? (boxInPart(table, this, index) ?? []) : [],
    )
  }

  pageOfColumn(column: number): number {
    return this.content.columns[column]?.page ?? this.content.startPage + column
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

  /** Sets a text that was created or loaded after its cell. */
  claimContent(content: CBlockContainer): void {
    content.owner = this
    this.content = content
  }

  // Data of a new cell for other users

  writeRecord(stream: MemoryStream): void {
    this.pr.write(stream)
    objectRegistry.writeReference(stream, this.content)
  }

  readRecord(stream: BinaryStreamReader): void {
    this.pr = new CTableCellProps().read(stream).share()
    const content = objectRegistry.readReference(stream)
    if (content instanceof CBlockContainer && !content.owner) this.claimContent(content)
    else if (this.content.owner !== this) this.content = this.createContent()
  }
}

type Merge = (typeof CellMerge)[keyof typeof CellMerge]

const ofWidths = new Map<number, Readonly<CTableCellProps>>()
const mostWidths = 100

/**
 * Returns the formatting of a new cell. Cells of the same width share one record, and with it everything computed from
 * it.
 */
function propsOfWidth(width: number): Readonly<CTableCellProps> {
  let props = ofWidths.get(width)
  if (!props) {
    if (ofWidths.size === mostWidths) ofWidths.clear()
    ofWidths.set(width, (props = new CTableCellProps({ TableCellW: millimetres(width) }).share()))
  }
  return props
}

/** Returns a placeholder for the text of a cell that isn't loaded yet. */
function noContent(): CBlockContainer {
  return new CBlockContainer(undefined, { id: '' })
}

const emptyFrame: PageFrame = { x: 0, y: 0, xLimit: 0, yLimit: 0 }

registerObjectClass(TableDFH.Cell, id => new CDocTableCell(undefined, undefined, id))
