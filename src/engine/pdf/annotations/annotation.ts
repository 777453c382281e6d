import { ObjectLock } from '../../common/base/co-editing/object-lock'
import { commentDisplay } from '../../common/base/comment-display'
import { history } from '../../common/base/history/history'
import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import { CFormatObjectBase } from '../../common/drawing/format/format-object-base'
import { leaveDrawings } from '../../common/drawing/control/selection/selection'
import { drawingFields } from '../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { cornersOfRectangle, type Point } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { OwnLine } from '../../common/graphics/shape-painter'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { markingRight } from '../document/history-actions'
import { drawingHolders, type DrawingMode, type PagePress, type PdfPageObject } from '../document/page-object'
import { pageObjectLists, type CPdfPage } from '../document/pdf-page'
import { PdfAnnotationType, PdfDisplay } from '../module/pdf-codes'
import {
  createAnnotationDrawing,
  fillAnnotationDrawing,
  hasDrawing,
  applyDrawing,
} from '../drawings/annotation-drawing'
import { ownLineOf } from '../drawings/annotation-look'
import { hasLineParts, LineParts } from '../drawings/line-drawing'
import { boundsInPoints, layOutOnPage } from '../drawings/page-drawing'
import type { CPdfFile } from '../file/pdf-file'
import type { PointRect } from '../module/rendering-module'
import { paintPictureInFile } from './file-picture'
import { pictureTransform } from './moved-picture'
import { AnnotationDFH } from './annotation-dfh'
import type { AnnotationKind } from './annotation-kind'
import { annotationKind, isMarkup } from './annotation-kinds'
import { CPdfAnnotationProps, type CPdfComment } from './annotation-props'
import { beginMove, type AnnotationMove } from './move-annotation'
import { kindsWithoutPicture } from './symbols'

const noProps = new CPdfAnnotationProps().share()

interface AnnotationSource {
  readonly file: CPdfFile | undefined
  readonly originIndex: number
  /** Whether the page's own picture shows the annotation. */
  readonly hasPicture: boolean
  readonly props: Readonly<CPdfAnnotationProps>
  readonly level: number
}

/**
 * Mark, comment or drawing that users add to a page. Its fields are in `props` and are changed with `annotationFields`.
 */
export class CPdfAnnotation extends CFormatObjectBase<CPdfAnnotationProps> implements PdfPageObject {
  readonly classNumber = AnnotationDFH.Annotation
  readonly layer = 'annotations'
  readonly lock = new ObjectLock()
  level = 0
  isCovered = false
  page: CPdfPage | undefined = undefined
  /** State in the opened file. Undefined for a new annotation. */
  source: AnnotationSource | undefined = undefined
  isSelected = false
  /** Whether the page's own picture shows the annotation, so that it isn't drawn again. */
  isDrawnByFile = false
  /** Whether the picture from the file is shown at a different position. */
  private isPictureMoved = false
  private ownDrawing: GraphicObjectBase | undefined = undefined
  /** Whether the fields have changed since the drawing was last updated from them. */
  private isDrawingOutdated = false
  /** Drawings of a line with a caption or leader lines. Undefined until they are created from the current fields. */
  private lineParts: LineParts | undefined = undefined
  private move: AnnotationMove | undefined = undefined
  /** Comment after the last change, with which the next one is compared. */
  private shownComment: Readonly<CPdfComment> | undefined = undefined

  constructor(props: Readonly<CPdfAnnotationProps> = noProps, id?: string) {
    super(props, id)
  }

  get type(): PdfAnnotationType {
    return this.props.type ?? PdfAnnotationType.Text
  }

  get kind(): AnnotationKind {
    const { type, source } = this
    return (!source?.hasPicture && kindsWithoutPicture.get(type)) || annotationKind(type)
  }

  get marksText(): boolean | undefined {
    return this.kind.marksText
  }

  /** Comment of the annotation, or undefined if its type has none. */
  get comment(): Readonly<CPdfComment> | undefined {
    return isMarkup(this.type) && this.type !== PdfAnnotationType.Redact ? this.props.comment : undefined
  }

  /** Called after each change, also in undo and redo. */
  onChanged(): void {
    this.isDrawingOutdated = true
    this.lineParts = undefined
    const { page, props } = this
    page?.onObjectChanged(this)
    if (props.comment === this.shownComment) return
    this.shownComment = props.comment
    if (page?.document) page.document.commentChanges++
  }

  /**
   * Drawing of the annotation, or undefined if it has none. It is created when it is first needed, and stays the same
   * object.
   */
  get drawing(): GraphicObjectBase | undefined {
    const { page } = this
    if (!this.ownDrawing && page && hasDrawing(this)) {
      this.ownDrawing = createAnnotationDrawing(this)
      drawingHolders.set(this.ownDrawing, this)
      this.isDrawingOutdated = true
      this.bringDrawing()
    }
    return this.ownDrawing
  }

  /** Uses `drawing` for this new annotation. The fields are set from it at the end of the undo step. */
  adoptDrawing(drawing: GraphicObjectBase): this {
    this.ownDrawing = drawing
    drawingHolders.set(drawing, this)
    return this
  }

  get ownLine(): OwnLine {
    return ownLineOf(this.props)
  }

  getParagraphs(): readonly CParagraph[] {
    return [...(this.ownDrawing?.getParagraphs?.() ?? []), ...(this.lineParts?.paragraphs ?? [])]
  }

  get shownText(): string | undefined {
    return showsText(this.props) ? this.props.comment.text : undefined
  }

  private bringDrawing(): void {
    const { ownDrawing: drawing, page } = this
    if (!drawing) return
    if (page && drawing.props.parent !== page) drawingFields.parent.put(drawing, page)
    if (this.isDrawingOutdated) {
      fillAnnotationDrawing(this, drawing)
      page?.document?.editor?.needFonts(this.getParagraphs())
    }
    this.isDrawingOutdated = false
    layOutOnPage(drawing, page)
  }

  /** Undo and redo can change the drawing alone. It is then updated from the fields again. */
  onDrawingChanged(): void {
    if (history.inUndoRedo) this.isDrawingOutdated = true
  }

  /** Updates the fields after a step has changed the drawing. Must be called within that step. */
  applyDrawing(): void {
    if (!this.ownDrawing || !this.page) return
    applyDrawing(this, this.ownDrawing)
    // The drawing is updated from the fields again, so that it looks the same after undo and redo.
    this.isDrawingOutdated = true
  }

  // Position

  get rect(): PointRect {
    const [left = 0, top = 0, right = left, bottom = top] = this.props.rect ?? []
    return { left, top, right, bottom }
  }

  get bounds(): PointRect {
    const { rect, ownDrawing } = this
    if (!ownDrawing) return this.kind.bounds?.(this, this.page?.zoom ?? 1) ?? rect
    const { left, top, right, bottom } = boundsInPoints(ownDrawing)
    return {
      left: Math.min(left, rect.left),
      top: Math.min(top, rect.top),
      right: Math.max(right, rect.right),
      bottom: Math.max(bottom, rect.bottom),
    }
  }

  /** Outlines that are marked while the annotation is selected. */
  get outlines(): readonly (readonly Point[])[] {
    const found = this.kind.outlines?.(this) ?? []
    return found.length > 0 ? found : [cornersOfRectangle(this.bounds)]
  }

  /** Whether a press at this point selects the annotation. Areas that are blacked out can't be selected. */
  hitTest(point: Point): boolean {
    if (this.props.redactionId !== undefined) return false
    return this.isShown('screen') && this.outlines.some(outline => isInside(outline, point))
  }

  // Drawing

  /**
   * Whether the annotation is shown on paper or on the screen. On the screen, users can also hide comments: notes and
   * marks of text. Drawings and pictures from the file stay, and so do the symbols that replace missing pictures. If
   * only resolved comments are hidden, marks of text stay, too.
   */
  isShown(mode: DrawingMode): boolean {
    const { display = PdfDisplay.Visible, comment } = this.props
    if (display === PdfDisplay.Hidden) return false
    if (mode === 'print') return display !== PdfDisplay.NoPrint
    if (display === PdfDisplay.NoView) return false
    if (annotationKind(this.type).paint === undefined || !this.comment) return true
    return commentDisplay.admits(this.type === PdfAnnotationType.Text ? comment : { userName: comment.userName })
  }

  draw(renderer: RendererBase, mode: DrawingMode): void {
    if (!this.isShown(mode)) return
    const { paint } = this.kind
    if (paint) paint(this, renderer, mode === 'screen' && !renderer.purpose.hasFixedScale ? (this.page?.zoom ?? 1) : 1)
    else if (this.isPictureAbove) paintPictureInFile(this, renderer)
    else if (!this.isDrawnByFile) this.drawFromFields(renderer)
  }

  /**
   * Whether the picture from the file must be painted over a lower object that hides it.
   * This is for annotations that can't be drawn from their fields with the same result.
   */
  private get isPictureAbove(): boolean {
    return this.isCovered && this.source?.hasPicture === true && !canDrawFromFields(this)
  }

  drawWhole(renderer: RendererBase): void {
    if (this.isDrawnByFile || this.isPictureAbove) paintPictureInFile(this, renderer)
    else this.drawFromFields(renderer)
  }

  /** Draws the annotation from its fields, even if the file has a picture of it. */
  drawFromFields(renderer: RendererBase): void {
    for (const drawing of this.shownDrawings) drawing.draw(renderer)
  }

  private get shownDrawings(): readonly GraphicObjectBase[] {
    const { drawing, props, type } = this
    if (!drawing || type !== PdfAnnotationType.Line || !hasLineParts(props)) return drawing ? [drawing] : []
    this.lineParts ??= new LineParts(this)
    return this.lineParts.drawings
  }

  get fileNumbers(): readonly number[] {
    const { comment } = this.props
    const all = [comment, ...(comment.replies ?? [])].flatMap(({ objectNumber, stateNumbers = [] }) => [
      objectNumber,
      ...stateNumbers,
    ])
    return all.filter(number => number !== undefined)
  }

  get covers(): 'all' | 'little' | undefined {
    if (!this.page || this.isDrawnByFile || !this.isShown('screen')) return undefined
    return this.kind.paint ? 'little' : canDrawFromFields(this) || this.isPictureAbove ? 'all' : undefined
  }

  /** Whether the picture from the file can be shown as it is. */
  private get isAsInFile(): boolean {
    const { source, props, kind } = this
    if (!source?.hasPicture || kind.paint || !isSameLook(props, source.props)) return false
    return !this.isCovered
  }

  layOut(): void {
    this.bringDrawing()
    const { source, props } = this
    const { objectNumber } = source?.props.comment ?? {}
    const isAsInFile = this.page !== undefined && this.isAsInFile
    const isHidden = this.isCovered || !this.isShown('screen')
    const isMoved = this.page !== undefined && !isAsInFile && source?.hasPicture === true && !isHidden
    const transform = isMoved ? pictureTransform(source.props, props) : undefined
    const isDrawnByFile = isAsInFile || transform !== undefined
    if (!source || objectNumber === undefined) return
    if (isDrawnByFile === this.isDrawnByFile && !transform && !this.isPictureMoved) return
    this.isDrawnByFile = isDrawnByFile
    this.isPictureMoved = transform !== undefined
    source.file?.showAnnotation(source.originIndex, objectNumber, isDrawnByFile, transform)
  }

  // Selection and input

  get isMovable(): boolean {
    const { document } = this.page ?? {}
    return this.kind.isMovable === true && document?.editor?.permits(markingRight(document)) !== false
  }

  activate(): void {
    this.isSelected = true
    this.page?.onObjectChanged(this)
  }

  deactivate(): void {
    this.isSelected = false
    this.page?.onObjectChanged(this)
    const { pageDrawings: drawings } = this.page?.document ?? {}
    if (drawings && this.ownDrawing) leaveDrawings(drawings.controller)
  }

  press(press: PagePress): void {
    const { page, drawing } = this
    if (drawing && page) page.document?.pageDrawings.press(page, press)
    else if (this.isMovable) this.move = beginMove(this, press)
  }

  drag(point: Point): void {
    if (this.ownDrawing && this.page) this.page.document?.pageDrawings.drag(this.page, point)
    else this.move?.to(point)
  }

  release(point: Point): void {
    if (this.ownDrawing && this.page) this.page.document?.pageDrawings.release(this.page, point)
    this.move?.end()
    this.move = undefined
  }

  remove(): void {
    const { page, ownDrawing } = this
    if (!page) return
    if (ownDrawing?.selected && page.document) leaveDrawings(page.document.pageDrawings.controller)
    pageObjectLists.annotations.remove(page, page.objects.annotations.indexOf(this))
  }
}

/** Whether the annotation can be drawn from its fields and still look as in the file. */
const canDrawFromFields = (annotation: CPdfAnnotation): boolean =>
  hasDrawing(annotation) && annotation.type !== PdfAnnotationType.Stamp

/** Whether this is a stamp with a picture in the file. That picture is kept, and shown wherever the stamp is. */
export function isStampOfFile({ type, source }: CPdfAnnotation): boolean {
  return type === PdfAnnotationType.Stamp && source?.hasPicture === true
}

/** Whether saving keeps the picture in the file, even if the annotation was moved. */
export function keepsPicture({ source, props }: CPdfAnnotation): boolean {
  return source?.hasPicture === true && pictureTransform(source.props, props) !== undefined
}

/** Whether the page shows the text of the comment, as in free texts and captions. */
export const showsText = ({ type, isCaptionShown }: Readonly<CPdfAnnotationProps>): boolean =>
  type === PdfAnnotationType.FreeText || isCaptionShown === true

/**
 * Whether annotations with these fields look the same. Comments are only compared if they are visible.
 */
export function isSameLook(one: Readonly<CPdfAnnotationProps>, other: Readonly<CPdfAnnotationProps>): boolean {
  if (one === other) return true
  if (showsText(one) && (one.comment.text ?? '') !== (other.comment.text ?? '')) return false
  const compared = one.copy()
  compared.comment = other.comment
  if (!showsText(one)) compared.richContents = other.richContents
  return compared.isEqual(other)
}

registerObjectClass(AnnotationDFH.Annotation, id => new CPdfAnnotation(undefined, id))

/** Whether a point is inside an outline. Counts how often a ray from the point crosses the outline. */
function isInside(outline: readonly Point[], { x, y }: Point): boolean {
  let isIn = false
  outline.forEach((a, index) => {
    const b = outline.at(index - 1)!
    if (a.y > y !== b.y > y && x < ((b.x - a.x) * (y - a.y)) / (b.y - a.y) + a.x) isIn = !isIn
  })
  return isIn
}
