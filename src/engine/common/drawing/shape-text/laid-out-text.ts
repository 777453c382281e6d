import type { CBlockContainer } from '../../../word/blocks/block-container'
import { forgetLayout } from '../../../word/blocks/container-layout'
import { isTextEmpty } from '../../../word/blocks/text-queries'
import { type ChangedPart, filledBands, joinParts, layOutTyped } from '../../../word/blocks/typed-lines'
import type { Bounds } from '../../../word/text/layout/layout-records'
import type { TextSurroundings } from '../../../word/text/paragraph/text-surroundings'
import { TextWrap } from '../../base/constants/drawing-codes'
import { Matrix2D, type Point } from '../../graphics/matrix-2d'
import type { CTextBodyProps } from '../format/text-body-properties'
import type { GraphicObjectBase } from '../objects/graphic-object-base'
import { isStacked } from './body-props'
import { measureShapeText, type MeasuredText } from './shape-text-measure'
import { freeRoom, placeText } from './text-room'
import type { TextFrame } from './text-frame'
import { getWarpGeometry, WarpedText, warpText } from './text-warp'

/** The drawing in which the text stands. */
type TextPlace = Pick<GraphicObjectBase, 'localTransform' | 'transform'>

/** In mm, in one direction of a text. */
type Stretch = readonly [start: number, end: number]

const leastMove = 0.001

/** How far text of a length has to go until the box shows a stretch of it. The box begins at `first`. */
function wayTo([start, end]: Stretch, first: number, room: number, length: number, scrolled: number): number {
  if (length <= room) return -scrolled
  const kept = Math.min(Math.max(first, 0), length - room)
  return first - (end - Math.min(start, kept) > room ? end - room : Math.min(start, kept))
}

/** What layout has made of a text in a shape or a chart, and where that stands. */
export class LaidOutText {
  readonly text: CBlockContainer
  measured: MeasuredText = { width: 0, height: 0, fits: true }
  /** In the shape's own coordinates; undefined when text may reach over the edges. */
  clip: Bounds | undefined = undefined
  /** The text as it follows a form, while nobody writes in it. */
  warp: WarpedText | undefined = undefined
  private isWarpStale = true
  private bodyPr: Readonly<CTextBodyProps> | undefined = undefined
  private frame: TextFrame | undefined = undefined
  private surroundings: TextSurroundings | undefined = undefined
  /** From the text to where the shape's `localTransform` leads. */
  localTransform = new Matrix2D()
  /** The same from the box of the text. */
  private warpTransform = this.localTransform
  /** From the text to the page. */
  transform = this.localTransform
  /** What looks different since somebody has asked, in the text's own coordinates. */
  private changed: ChangedPart | undefined = 'all'
  private isEmpty = true
  /** How far the text has been moved in its box, in its own direction. */
  private scrolled: Point = { x: 0, y: 0 }

  constructor(text: CBlockContainer) {
    this.text = text
  }

  /** Lines are made anew only where the text, its box or its formatting has changed. */
  layOut(bodyPr: Readonly<CTextBodyProps>, frame: TextFrame): void {
    const { text, bodyPr: before, frame: old } = this
    const { surroundings } = text
    const isSameLook = this.surroundings === surroundings
    if (!isSameLook) {
      if (this.surroundings) forgetLayout(text)
      this.surroundings = surroundings
    }
    const isSameFrame = before === bodyPr || before?.isEqual(bodyPr, true) === true
    const isSameBox = isSameFrame && old?.width === frame.width && old.height === frame.height
    if (!isSameBox || !text.isRecalculated) {
      // What asks for text goes with the first letter.
      const wasEmpty = this.isEmpty
      this.isEmpty = isTextEmpty(text)
      const isTyped = isSameLook && isSameBox && wasEmpty === this.isEmpty && this.layOutTyped(bodyPr)
      const measure = (): void => void (this.measured = measureShapeText(text, bodyPr, frame))
      const { floats } = text.document ?? {}
      if (!isTyped && floats) floats.texts.layOutBox(text, frame, measure)
      else if (!isTyped) measure()
      if (!isTyped) this.changed = 'all'
      this.isWarpStale = true
    }
    this.bodyPr = bodyPr
    this.frame = frame
  }

  /** Most letters change their own line only. False where everything has to be laid out. */
  private layOutTyped(bodyPr: Readonly<CTextBodyProps>): boolean {
    const { text, warp } = this
    const { wrap, anchorCtr, numCol = 1 } = bodyPr
    // Other texts are as wide as their lines, or follow a form.
    const hasFixedLines = wrap !== TextWrap.none && !anchorCtr && numCol <= 1 && !isStacked(bodyPr) && !warp
    const hasSameParagraphs = text.pages[0]?.contentLength === text.content.length
    if (!hasFixedLines || !hasSameParagraphs || text.document?.floats) return false
    text.updateListNumbers()
    const typed = layOutTyped(text)
    if (!typed) return false
    text.isRecalculated = true
    this.changed = typed.flatMap(filledBands).reduce<ChangedPart | undefined>(joinParts, this.changed)
    return true
  }

  /** What looks different since the last time, in mm on the page. */
  takeChangedPart(): ChangedPart | undefined {
    const { changed, transform, measured } = this
    this.changed = undefined
    if (!changed || changed === 'all') return changed
    const { top, bottom } = changed
    const heights = [0, measured.width].flatMap(x => [transform.mapY(x, top), transform.mapY(x, bottom)])
    return { top: Math.min(...heights), bottom: Math.max(...heights) }
  }

  /** Bends the text anew where it has changed. */
  private updateWarp(bodyPr: Readonly<CTextBodyProps>, frame: TextFrame): void {
    if (!this.isWarpStale) return
    this.isWarpStale = false
    const { text } = this
    const geometry = getWarpGeometry(bodyPr.prstTxWarp)
    this.warp = geometry && new WarpedText(...warpText(text, geometry, frame), this.transform)
    if (geometry) this.measured = measureShapeText(text, bodyPr, frame)
  }

  /** What holds the text stands elsewhere, or in another direction. */
  place(shape: TextPlace): void {
    const { text, bodyPr, frame } = this
    if (!bodyPr || !frame) return
    this.updateWarp(bodyPr, frame)
    this.localTransform = placeText(shape.localTransform, frame, freeRoom(text, bodyPr), this.measured, this.scrolled)
    this.warpTransform = placeText(shape.localTransform, frame, { left: 0, above: 0 }, frame)
    this.follow(shape)
  }

  /** What of the text its box shows, in the text's own coordinates. */
  get seen(): Bounds | undefined {
    const { bodyPr, frame, measured, scrolled, text } = this
    if (!bodyPr || !frame) return undefined
    const { left: before, above } = freeRoom(text, bodyPr)
    const left = before * (measured.width - frame.width) - scrolled.x
    const top = above * (measured.height - frame.height) - scrolled.y
    return { left, top, right: left + frame.width, bottom: top + frame.height }
  }

  /**
   * Text that is larger than its box moves there until a part of it is seen, as little as it can; other text goes back to its place.
   * Answers whether it has moved.
   */
  showPart(shape: TextPlace, { x, y }: { readonly x?: Stretch; readonly y?: Stretch }): boolean {
    const { seen, frame, measured, scrolled } = this
    if (!seen || !frame) return false
    const next = {
      x: x ? scrolled.x + wayTo(x, seen.left, frame.width, measured.width, scrolled.x) : 0,
      y: y ? scrolled.y + wayTo(y, seen.top, frame.height, measured.height, scrolled.y) : 0,
    }
    if (Math.abs(next.x - scrolled.x) + Math.abs(next.y - scrolled.y) < leastMove) return false
    this.scrolled = next
    this.place(shape)
    return true
  }

  /** What the shape stands in has moved. */
  follow({ localTransform, transform }: TextPlace): void {
    const outwards = localTransform === transform ? undefined : localTransform.inverse()?.multiply(transform)
    const toPage = (local: Matrix2D): Matrix2D => (outwards ? local.copy().multiply(outwards) : local)
    this.transform = toPage(this.localTransform)
    if (this.warp) this.warp.transform = toPage(this.warpTransform)
    this.text.transform = this.transform
  }
}
