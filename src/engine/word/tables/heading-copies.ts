import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { objectRegistry } from '../../common/base/object-registry'
import type { RGBA } from '../../common/drawing/format/rgba'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import type { CBlockContainer } from '../blocks/block-container'
import { copyContainer } from '../blocks/container-copy'
import { recalculateColumn } from '../blocks/container-layout'
import type { ContainerOwner } from '../blocks/container-owner'
import { paragraphsOf } from '../blocks/container-selection'
import { shiftColumn } from '../blocks/page-moves'
import type { Bounds } from '../text/layout/layout-records'
import type { MarkerNumbers } from '../text/numbering/numbering-calc'
import type { CParagraph } from '../text/paragraph/paragraph'
import type { TextSurroundings } from '../text/paragraph/text-surroundings'
import type { CDocTableCell } from './table-cell'
import { getSurroundings } from './table-formatting'
import { boxInPart } from './table-hit-tests'
import type { CReviewInfo } from '../text/props/review-info'

/** Distance from a heading to the place where it is repeated, in mm. */
interface Distance {
  readonly dx: number
  readonly dy: number
}

/** The text of a heading cell as it is shown on later pages. It belongs to no document and has no undo history. */
class HeadingCopy implements ContainerOwner {
  readonly id: string
  readonly containerKind = 'cell'
  readonly isRepeated = true
  readonly content: CBlockContainer
  /** Whether the text shows page numbers, so that it needs a new layout on each page. */
  private readonly isBoundToPage: boolean
  private readonly cell: CDocTableCell
  private page: number
  private distance: Distance = { dx: 0, dy: 0 }

  constructor(cell: CDocTableCell, page: number) {
    this.id = cell.id
    this.cell = cell
    this.page = page
    this.isBoundToPage = paragraphsOf(cell.content).some(({ lines }) => lines.some(line => line.isBoundToPage))
    const copy = (): CBlockContainer => copyContainer(cell.content, { withReviewInfo: true }, this)
    this.content = objectRegistry.withoutRegistration(() => runWithoutHistory(copy))
    this.layOut()
  }

  get outerContainer(): CBlockContainer | undefined {
    return this.cell.outerContainer
  }

  get surroundings(): TextSurroundings | undefined {
    return getSurroundings(this.cell)
  }

  isLastCellOfRow(): boolean {
    return this.cell.isLastCellOfRow()
  }

  get rowChange(): Readonly<CReviewInfo> | undefined {
    return this.cell.rowChange
  }

  get textBackground(): Readonly<RGBA> | undefined {
    return this.cell.textBackground
  }

  /** Returns the list numbers of the original paragraph, because paragraphs of the copy aren't counted. */
  getNumbers(paragraph: CParagraph, which: keyof MarkerNumbers): readonly number[] | undefined {
    const original = paragraphsOf(this.cell.content)[paragraphsOf(this.content).indexOf(paragraph)]
    return original && this.cell.content.getNumbers(original, which)
  }

  getCellBounds(): readonly Bounds[] {
    const { cell } = this
    const { dx, dy } = this.distance
    const box = cell.table && boxInPart(cell.table, cell, cell.row?.firstPart ?? 0)
    if (!box) return []
    const { left, top, right, bottom } = box
    return [{ left: left + dx, top: top + dy, right: right + dx, bottom: bottom + dy }]
  }

  pageOfColumn(): number {
    return this.page
  }

  onContentChanged(): void {}

  moveTo(page: number, { dx, dy }: Distance): void {
    const isOnOtherPage = this.page !== page
    this.page = page
    this.distance = { dx, dy }
    if (isOnOtherPage && this.isBoundToPage) this.layOut()
    const { content } = this
    const { cellTransform, columns } = this.cell.content
    if (cellTransform) {
      const { a, b, c, d, e, f } = cellTransform
      content.cellTransform = new Matrix2D(a, b, c, d, e + dx, f + dy)
      content.hasUprightLetters = this.cell.content.hasUprightLetters
      return
    }
    // The heading may have moved with its table since the copy was made.
    const [[original], [copy]] = [columns, content.columns]
    if (original && copy) shiftColumn(content, 0, original.x + dx - copy.x, original.y + dy - copy.y)
  }

  private layOut(): void {
    const [shown] = this.cell.content.columns
    if (!shown) return
    const { x, y, xLimit, column } = shown
    recalculateColumn(this.content, 0, { x, y, xLimit, yLimit: Infinity, page: this.page, column })
    this.content.columnClips = this.cell.content.columnClips
  }
}

/** Copies of one table's heading cells. Each is made when it is first shown. */
export class HeadingCopies {
  private readonly copies = new Map<CDocTableCell, HeadingCopy>()

  contentFor(cell: CDocTableCell, page: number, distance: Distance): CBlockContainer {
    let copy = this.copies.get(cell)
    if (!copy) this.copies.set(cell, (copy = new HeadingCopy(cell, page)))
    copy.moveTo(page, distance)
    return copy.content
  }
}
