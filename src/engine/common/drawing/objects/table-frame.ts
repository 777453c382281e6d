import { CBlockContainer } from '../../../word/blocks/block-container'
import { drawColumn, showSelection } from '../../../word/blocks/container-drawing'
import { showCursor } from '../../../word/blocks/container-cursor'
import { forgetLayout, recalculateColumn } from '../../../word/blocks/container-layout'
import type { ContainerDocument, ContainerOwner } from '../../../word/blocks/container-owner'
import { isSelectionEmpty, paragraphsOf } from '../../../word/blocks/container-selection'
import { PointerSelection, type TextPress } from '../../../word/blocks/pointer-selection'
import type { Table } from '../../../word/tables/table'
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { registerObjectClass } from '../../base/history/zyl-dfh'
import { objectRegistry } from '../../base/object-registry'
import type { RendererBase } from '../../graphics/renderer-base'
import type { ViewPort } from '../../page/view-port'
import '../../../word/tables/table-block-element'
import { copyTable } from '../../../word/tables/table-content'
import { getBorderAtPoint } from '../../../word/tables/table-hit-tests'
import type { CParagraph } from '../../../word/text/paragraph/paragraph'
import type { TextSurroundings } from '../../../word/text/paragraph/text-surroundings'
import { getTextSurroundings } from '../shape-text/shape-text-styles'
import { copyDrawingProps, type DrawingCopyOptions } from './copy-options'
import { drawInPlace } from './shape/draw-shape'
import { DrawingObjectDFH } from './drawing-object-dfh'
import { Stale, StaleAfter } from './drawing-staleness'
import { frameTransform, updateTransform } from './drawing-transform'
import { GraphicObjectBase, type DrawingKind } from './graphic-object-base'

/** Press on a table. */
interface TablePress extends TextPress {
  readonly isRightButton?: boolean
  /** Whether a press on a line between columns or rows may move that line. Otherwise such a press is ignored. */
  readonly mayResize?: boolean
}

/** Height that no table reaches, in mm. Rows below it would not be laid out. */
const endless = 1e9

/** Drawing that shows one table and has its size. */
export class CTableFrame extends GraphicObjectBase implements ContainerOwner {
  get kind(): DrawingKind {
    return 'tableFrame'
  }

  get classNumber(): number {
    return DrawingObjectDFH.TableFrame
  }

  get containerKind(): 'shape' {
    return 'shape'
  }

  /** Container that holds only the table. Commands for editing text need it, but it isn't part of the document. */
  readonly content: CBlockContainer
  /** Whether the last press was made with the right button. */
  wasRightPressed = false
  private knownSurroundings: TextSurroundings | undefined = undefined
  /** Surroundings for which the text was last laid out. After a change of theme it must be laid out again. */
  private laidOutIn: TextSurroundings | undefined = undefined

  constructor(id?: string) {
    super(id)
    const frame = { x: 0, y: 0, xLimit: 0, yLimit: endless }
    this.content = objectRegistry.withoutRegistration(
      () => new CBlockContainer(this, { frame, presentation: true, id: `${this.id} text` }),
    )
  }

  get table(): Table | undefined {
    return this.props.table
  }

  /** Puts the table into `content`, so that it has this frame as its parent. */
  adoptTable(): void {
    const { content, table } = this
    if (content.content[0] === table) return
    if (content.content.length > 0) content.takeOut(0, content.content.length)
    if (table) content.putIn(0, [table])
    content.markChanged(0)
  }

  override onTextReplaced(): void {
    this.adoptTable()
    super.onTextReplaced()
  }

  override readRecord(stream: BinaryStreamReader): void {
    super.readRecord(stream)
    this.adoptTable()
  }

  override getParagraphs(): readonly CParagraph[] {
    return paragraphsOf(this.content)
  }

  // Information for the text

  get viewPort(): ViewPort | undefined {
    return this.parent?.viewPort
  }

  get document(): ContainerDocument | undefined {
    return this.parent?.document
  }

  get outerContainer(): CBlockContainer | undefined {
    return this.parent?.outerContainer
  }

  get surroundings(): TextSurroundings {
    return (this.knownSurroundings ??= getTextSurroundings(this))
  }

  pageOfColumn(): number {
    return this.page
  }

  onContentChanged(): void {
    this.invalidate(StaleAfter.Text | Stale.Bounds)
  }

  override markStale(stale: number): void {
    const isLaidOut = (stale & Stale.Content) !== 0
    if (isLaidOut) this.knownSurroundings = undefined
    // Restores the stored width, because the table is laid out for that width and not for the result of the last
    // layout.
    super.markStale(isLaidOut ? stale | Stale.Transform : stale)
  }

  // Derived values

  protected override recalculateColors(): void {}

  /** Lays out the table and gives the frame its size immediately, so that hit tests are right. */
  protected override recalculateText(): void {
    const { content, extX, table, surroundings } = this
    if (!table || table.rows.length === 0) return
    if (this.laidOutIn && this.laidOutIn !== surroundings) {
      forgetLayout(content)
      table.layout.forget()
      for (const { cells } of table.rows) for (const cell of cells) forgetLayout(cell.content)
    }
    this.laidOutIn = surroundings
    recalculateColumn(content, 0, { x: 0, y: 0, xLimit: extX, yLimit: endless, page: this.page, column: 0 })
    const { right, bottom } = table.getPartBounds(0)
    if (right !== extX || bottom !== this.extY) {
      if (this.rot !== 0) {
        // The first corner stays where it is, not the centre.
        const matrix = frameTransform(this)
        this.x = matrix.mapX(right / 2, bottom / 2) - right / 2
        this.y = matrix.mapY(right / 2, bottom / 2) - bottom / 2
      }
      this.extX = right
      this.extY = bottom
      updateTransform(this)
    }
    content.transform = this.transform.copy()
  }

  override updateTransformMatrix(): void {
    super.updateTransformMatrix()
    this.content.transform = this.transform.copy()
  }

  draw(renderer: RendererBase): void {
    if (!this.table || this.table.rows.length === 0) return
    drawInPlace(this, renderer, () => {
      renderer.setIntegerGrid(true)
      drawColumn(this.content, 0, renderer)
    })
  }

  /** Returns a new frame with copies of the table and of all other properties. */
  copyFrame(options?: DrawingCopyOptions): CTableFrame {
    const copy = new CTableFrame()
    copyDrawingProps(this, copy, options)
    const props = copy.props.copy()
    props.deleted = false
    props.table = this.table && copyTable(this.table)
    copy.props = props.share()
    copy.adoptTable()
    return copy
  }

  copy(options?: DrawingCopyOptions): CTableFrame {
    return this.copyFrame(options)
  }

  // Selection

  /**
   * Sets the cursor at a point of the page, in mm, or extends the selection to it. Returns the selection that follows
   * the pointer from there, or undefined if the press selects nothing.
   */
  startTableSelection(
    { isRightButton = false, ...press }: TablePress,
    x: number,
    y: number,
  ): PointerSelection | undefined {
    this.wasRightPressed = isRightButton
    const { table, invertTransform, content } = this
    if (isRightButton || !table || !invertTransform) return undefined
    const isOnLine = getBorderAtPoint(table, invertTransform.mapX(x, y), invertTransform.mapY(x, y), 0).side !== -1
    if (isOnLine && !press.mayResize) return undefined
    const selection = new PointerSelection(content)
    selection.press(x, y, 0, press)
    return selection
  }

  /** Selects the frame. In a group, its text becomes the target of commands. */
  selectFrame(): void {
    const { group, page } = this
    if (group) {
      group.selection.clear()
      group.selection.selectedDrawings = [this]
      group.selection.activeText = this
    }
    outermostOf(this).select(page)
  }

  /** Shows the cursor or the selection. */
  updateCaretDisplay(): void {
    const { content, table, viewPort } = this
    if (!viewPort) return
    viewPort.clearSelection()
    if (!table) viewPort.setCaret(undefined)
    else if (isSelectionEmpty(content)) showCursor(content)
    else {
      viewPort.setCaret(undefined)
      showSelection(content)
    }
  }
}

function outermostOf(drawing: GraphicObjectBase): GraphicObjectBase {
  return drawing.group ? outermostOf(drawing.group) : drawing
}

registerObjectClass(DrawingObjectDFH.TableFrame, id => new CTableFrame(id))
