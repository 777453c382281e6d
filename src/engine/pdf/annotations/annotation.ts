import { ObjectLock } from '../../common/base/co-editing/object-lock'
import { commentDisplay } from '../../common/base/comment-display'
import { millimetresPerPixel } from '../../common/base/constants/units'
import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import { CFormatObjectBase } from '../../common/drawing/format/format-object-base'
import { leaveDrawings } from '../../common/drawing/control/selection'
import { drawingFields } from '../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { Point } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { OwnLine } from '../../common/graphics/shape-painter'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { markingRight } from '../document/history-actions'
import { drawingHolders, type DrawingMode, type PagePress, type PdfPageObject } from '../document/page-object'
import { pageObjectLists, type CPdfPage } from '../document/pdf-page'
import { PdfAnnotationType, PdfDisplay } from '../module/pdf-codes'
import { createAnnotationDrawing, fillAnnotationDrawing, hasDrawing, takeDrawing } from '../drawings/annotation-drawing'
import { ownLineOf } from '../drawings/annotation-look'
import { hasLineParts, LineParts } from '../drawings/line-drawing'
import { boundsInPoints, layOutOnPage } from '../drawings/page-drawing'
import type { CPdfFile } from '../file/pdf-file'
import type { PointRect } from '../module/rendering-module'
import { paintPictureInFile } from './file-picture'
import { pictureWay } from './moved-picture'
import { AnnotationDFH } from './annotation-dfh'
import type { AnnotationKind } from './annotation-kind'
import { annotationKind, isMarkup } from './annotation-kinds'
import { CPdfAnnotationProps, type CPdfComment } from './annotation-props'
import { beginMove, type AnnotationMove } from './move-annotation'

const noProps = new CPdfAnnotationProps().share()

interface AnnotationSource {
  /** Undefined for what was pasted. */
  readonly file: CPdfFile | undefined
  readonly originIndex: number
  /** The page's own picture shows it. */
  readonly hasPicture: boolean
  readonly props: Readonly<CPdfAnnotationProps>
  readonly level: number
}

/** What somebody has marked, written or drawn on a page. What it holds stands in `props`, which `annotationFields` change. */
export class CPdfAnnotation extends CFormatObjectBase<CPdfAnnotationProps> implements PdfPageObject {
  readonly classNumber = AnnotationDFH.Annotation
  readonly layer = 'annotations'
  readonly lock = new ObjectLock()
  level = 0
  isCovered = false
  page: CPdfPage | undefined = undefined
  /** As the opened file has it; undefined for a new one. */
  source: AnnotationSource | undefined = undefined
  isSelected = false
  /** The picture of the page shows it. */
  isDrawnByFile = false
  /** That of the file is shown at another place. */
  private isPictureMoved = false
  private ownDrawing: GraphicObjectBase | undefined = undefined
  /** The fields have changed since it was made of them. */
  private isDrawingOutdated = false
  /** Of a line with a caption or leader lines; undefined until it is drawn as its fields say now. */
  private lineParts: LineParts | undefined = undefined
  private move: AnnotationMove | undefined = undefined
  /** What the screens know of. */
  private shownComment: Readonly<CPdfComment> | undefined = undefined

  constructor(props: Readonly<CPdfAnnotationProps> = noProps, id?: string) {
    super(props, id)
  }

  get type(): PdfAnnotationType {
    return this.props.type ?? PdfAnnotationType.Text
  }

  get kind(): AnnotationKind {
    return annotationKind(this.type)
  }

  /** Undefined for what says nothing. */
  get comment(): Readonly<CPdfComment> | undefined {
    return isMarkup(this.type) && this.type !== PdfAnnotationType.Redact ? this.props.comment : undefined
  }

  /** Also in undo and redo. */
  onChanged(): void {
    this.isDrawingOutdated = true
    this.lineParts = undefined
    const { page, props } = this
    page?.onObjectChanged(this)
    if (props.comment === this.shownComment) return
    this.shownComment = props.comment
    if (page?.document) page.document.commentChanges++
  }

  /** Made when somebody looks for it; from then on always the same. */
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

  /** What was drawn becomes a new annotation; its fields follow at the end of the step. */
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

  /** A step has changed the drawing: the fields follow. Part of that step. */
  takeDrawing(): void {
    if (!this.ownDrawing || !this.page) return
    takeDrawing(this, this.ownDrawing)
    // From now on it is as the fields say, and as it will be after undo and redo.
    this.isDrawingOutdated = true
  }

  // Where it is

  get rect(): PointRect {
    const [left = 0, top = 0, right = left, bottom = top] = this.props.rect ?? []
    return { left, top, right, bottom }
  }

  /** 1 where a point of the page is a point of the screen. */
  private get zoom(): number {
    const { pixelSize } = this.page?.viewPort ?? {}
    return pixelSize ? millimetresPerPixel / pixelSize : 1
  }

  get bounds(): PointRect {
    const { rect, ownDrawing } = this
    if (!ownDrawing) return this.kind.bounds?.(this, this.zoom) ?? rect
    const { left, top, right, bottom } = boundsInPoints(ownDrawing)
    return {
      ...{ left: Math.min(left, rect.left), top: Math.min(top, rect.top) },
      ...{ right: Math.max(right, rect.right), bottom: Math.max(bottom, rect.bottom) },
    }
  }

  /** What is marked while it is selected. */
  get outlines(): readonly (readonly Point[])[] {
    const { left, top, right, bottom } = this.bounds
    const found = this.kind.outlines?.(this) ?? []
    if (found.length > 0) return found
    return [
      [
        { x: left, y: top },
        { x: right, y: top },
        { x: right, y: bottom },
        { x: left, y: bottom },
      ],
    ]
  }

  hitTest(point: Point): boolean {
    return this.isShown('screen') && this.outlines.some(outline => isInside(outline, point))
  }

  // What is seen

  /** On paper, on the screen, and as the user wants to see comments. */
  isShown(mode: DrawingMode): boolean {
    const { display = PdfDisplay.Visible, comment } = this.props
    if (display === PdfDisplay.Hidden) return false
    if (mode === 'print') return display !== PdfDisplay.NoPrint
    if (display === PdfDisplay.NoView) return false
    return this.kind.paint === undefined || !this.comment || commentDisplay.admits(comment)
  }

  draw(renderer: RendererBase, mode: DrawingMode): void {
    if (!this.isShown(mode)) return
    const { paint } = this.kind
    if (paint) paint(this, renderer, mode === 'screen' && !renderer.purpose.hasFixedScale ? this.zoom : 1)
    else if (this.isPictureAbove) paintPictureInFile(this, renderer)
    else if (!this.isDrawnByFile) this.drawAnew(renderer)
  }

  /** That of the file is painted over what lies below, since nothing else could draw the same. */
  private get isPictureAbove(): boolean {
    return this.isCovered && this.source?.hasPicture === true && !isDrawnAnew(this)
  }

  /** As its fields say, also where the file has a picture of it. */
  drawAnew(renderer: RendererBase): void {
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
    const all = [comment, ...(comment.replies ?? [])].flatMap(({ objectNumber, stateNumber }) => [
      objectNumber,
      stateNumber,
    ])
    return all.filter(number => number !== undefined)
  }

  get covers(): 'all' | 'little' | undefined {
    if (!this.page || this.isDrawnByFile || !this.isShown('screen')) return undefined
    return this.kind.paint ? 'little' : isDrawnAnew(this) || this.isPictureAbove ? 'all' : undefined
  }

  /** The file's own picture of it will do. */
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
    const way = isMoved ? pictureWay(source.props, props) : undefined
    const isDrawnByFile = isAsInFile || way !== undefined
    if (!source || objectNumber === undefined) return
    if (isDrawnByFile === this.isDrawnByFile && !way && !this.isPictureMoved) return
    this.isDrawnByFile = isDrawnByFile
    this.isPictureMoved = way !== undefined
    source.file?.showAnnotation(source.originIndex, objectNumber, isDrawnByFile, way)
  }

  // What is done with it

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
    const { page } = this
    if (page) pageObjectLists.annotations.remove(page, page.objects.annotations.indexOf(this))
  }
}

/** It can look the same without the picture of its file. */
const isDrawnAnew = (annotation: CPdfAnnotation): boolean =>
  hasDrawing(annotation) && annotation.type !== PdfAnnotationType.Stamp

/** Its picture is kept, and shown wherever the stamp is. */
export function isStampOfFile({ type, source }: CPdfAnnotation): boolean {
  return type === PdfAnnotationType.Stamp && source?.hasPicture === true
}

/** Saving leaves that of the file as it is, though the annotation may stand elsewhere. */
export function keepsPicture({ source, props }: CPdfAnnotation): boolean {
  return source?.hasPicture === true && pictureWay(source.props, props) !== undefined
}

/** But for what is written about it. Free texts and captions show that. */
export function isSameLook(one: Readonly<CPdfAnnotationProps>, other: Readonly<CPdfAnnotationProps>): boolean {
  if (one === other) return true
  const showsText = one.type === PdfAnnotationType.FreeText || one.isCaptionShown
  if (showsText && (one.comment.text ?? '') !== (other.comment.text ?? '')) return false
  const compared = one.copy()
  compared.comment = other.comment
  return compared.isEqual(other)
}

registerObjectClass(AnnotationDFH.Annotation, id => new CPdfAnnotation(undefined, id))

/** By how often a ray from there crosses the outline. */
function isInside(outline: readonly Point[], { x, y }: Point): boolean {
  let isIn = false
  outline.forEach((a, index) => {
    const b = outline.at(index - 1)!
    if (a.y > y !== b.y > y && x < ((b.x - a.x) * (y - a.y)) / (b.y - a.y) + a.x) isIn = !isIn
  })
  return isIn
}
