import type { CBlockContainer } from '../../../word/blocks/block-container'
import { forgetLayout } from '../../../word/blocks/container-layout'
import { isTextEmpty } from '../../../word/blocks/text-queries'
import { type ChangedPart, filledBands, joinParts, layOutTyped } from '../../../word/blocks/typed-lines'
import type { Bounds } from '../../../word/text/layout/layout-records'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import { isLineBlank } from '../../../word/text/layout/range-geometry'
import type { TextSurroundings } from '../../../word/text/paragraph/text-surroundings'
import { TextWrap } from '../../base/constants/drawing-codes'
import { Matrix2D, type Point } from '../../graphics/matrix-2d'
import type { CTextBodyProps } from '../format/text-body-properties'
import { DrawingBounds } from '../geometry/drawing-bounds'
import type { GraphicObjectBase } from '../objects/graphic-object-base'
import { hasUprightLetters, isStacked } from './body-props'
import { measureShapeText, type MeasuredText } from './shape-text-measure'
import { freeRoom, placeText } from './text-room'
import type { TextFrame } from './text-frame'
import { getWarpGeometry, WarpedText, warpText } from './text-warp'

/** Transforms of the drawing that contains the text. */
type TextPlace = Pick<GraphicObjectBase, 'localTransform' | 'transform'>

/** Range along one axis of a text, in mm. */
type Stretch = readonly [start: number, end: number]

const leastMove = 0.001

/**
 * Returns how much further a text must be scrolled so that its box shows a range, in mm. `first` is where the visible
 * part begins, `room` the size of the box and `length` that of the text. Text that fits into the box returns to its
 * original position.
 */
function scrollDistance([start, end]: Stretch, first: number, room: number, length: number, scrolled: number): number {
  if (length <= room) return -scrolled
  const limitedFirst = Math.min(Math.max(first, 0), length - room)
  return first - (end - Math.min(start, limitedFirst) > room ? end - room : Math.min(start, limitedFirst))
}

/** Layout of a text in a shape or chart, with its position. */
export class LaidOutText {
  readonly text: CBlockContainer
  measured: MeasuredText = { width: 0, height: 0, fits: true }
  /**
   * Area outside which the text is clipped, in the shape's own coordinates. Undefined if the text may extend beyond the
   * shape.
   */
  clip: Bounds | undefined = undefined
  /** Warped form of the text, which is shown while the text isn't edited. */
  warp: WarpedText | undefined = undefined
  private isWarpStale = true
  private bodyPr: Readonly<CTextBodyProps> | undefined = undefined
  private frame: TextFrame | undefined = undefined
  private surroundings: TextSurroundings | undefined = undefined
  /** Maps the text to the coordinates of the shape's parent. */
  localTransform = new Matrix2D()
  /** Maps the box of the text to the coordinates of the shape's parent. */
  private warpTransform = this.localTransform
  /** Maps the text to the page. */
  transform = this.localTransform
  /** Part that has changed since the last call of `takeChangedPart`, in the text's own coordinates. */
  private changed: ChangedPart | undefined = 'all'
  private isEmpty = true
  /** Distance by which the text is scrolled in its box, along the axes of the text. */
  private scrolled: Point = { x: 0, y: 0 }

  constructor(text: CBlockContainer) {
    this.text = text
  }

  /** Lays out the text again if the text, its box or its formatting has changed. */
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
      // The first letter hides the prompt, so everything is laid out and drawn again.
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
    text.hasUprightLetters = hasUprightLetters(bodyPr)
  }

  /**
   * Lays out only the lines that typing has changed, which is enough for most letters. Returns false if the whole text
   * must be laid out.
   */
  private layOutTyped(bodyPr: Readonly<CTextBodyProps>): boolean {
    const { text, warp } = this
    const { wrap, anchorCtr, numCol = 1 } = bodyPr
    // In other texts, a changed line can move the rest of the text, or the letters are bent.
    const hasFixedLines = wrap !== TextWrap.none && !anchorCtr && numCol <= 1 && !isStacked(bodyPr) && !warp
    const hasSameParagraphs = text.columns[0]?.contentLength === text.content.length
    if (!hasFixedLines || !hasSameParagraphs || text.document?.floats) return false
    text.updateListNumbers()
    const typed = layOutTyped(text)
    if (!typed) return false
    text.isRecalculated = true
    this.changed = typed.flatMap(filledBands).reduce<ChangedPart | undefined>(joinParts, this.changed)
    return true
  }

  /** Returns the part that has changed since the last call, in mm on the page, or undefined if nothing has changed. */
  takeChangedPart(): ChangedPart | undefined {
    const { changed, transform, measured } = this
    this.changed = undefined
    if (!changed || changed === 'all') return changed
    const { top, bottom } = changed
    const heights = [0, measured.width].flatMap(x => [transform.mapY(x, top), transform.mapY(x, bottom)])
    return { top: Math.min(...heights), bottom: Math.max(...heights) }
  }

  /** Warps the text again if it has changed. */
  private updateWarp(bodyPr: Readonly<CTextBodyProps>, frame: TextFrame): void {
    if (!this.isWarpStale) return
    this.isWarpStale = false
    const { text } = this
    const geometry = getWarpGeometry(bodyPr.prstTxWarp)
    this.warp = geometry && new WarpedText(...warpText(text, geometry, frame), this.transform)
    if (geometry) this.measured = measureShapeText(text, bodyPr, frame)
  }

  /** Updates the position of the text after the shape has been moved, rotated or resized. */
  place(shape: TextPlace): void {
    const { text, bodyPr, frame } = this
    if (!bodyPr || !frame) return
    this.updateWarp(bodyPr, frame)
    this.localTransform = placeText(shape.localTransform, frame, freeRoom(text, bodyPr), this.measured, this.scrolled)
    this.warpTransform = placeText(shape.localTransform, frame, { left: 0, above: 0 }, frame)
    this.follow(shape)
  }

  /** Whether the text extends beyond its box. */
  get isTooLarge(): boolean {
    const { frame, measured } = this
    return frame !== undefined && (measured.width > frame.width || measured.height > frame.height)
  }

  /**
   * Returns whether all letters are inside the box. Only empty lines may be outside, but not the one with the cursor
   * while the text is edited.
   */
  hasRoomForLetters(isEdited: boolean): boolean {
    const { measured, bodyPr, frame, text } = this
    if (measured.fits || !bodyPr || !frame) return measured.fits
    const { content, cursor } = text
    const shift = freeRoom(text, bodyPr).above * (frame.height - measured.height)
    return content.filter(isParagraph).every(paragraph => {
      const isCurrent = isEdited && paragraph === content[cursor.index] && paragraph.isEmpty()
      return paragraph.parts.every(({ y, firstLine, lastLine }) =>
        paragraph.lines.slice(firstLine, lastLine + 1).every(line => {
          const [top, bottom] = [y + line.top + shift, y + line.bottom + shift]
          const isInside = top >= -leastMove && bottom <= frame.height + leastMove
          return isInside || (!isCurrent && isLineBlank(paragraph, line))
        }),
      )
    })
  }

  /** Returns the bounding box on the page. */
  getBounds(): DrawingBounds {
    const { measured, transform } = this
    return new DrawingBounds(0, 0, measured.width, measured.height).transform(transform)
  }

  /** Visible part of the text in its own coordinates. */
  get seen(): Bounds | undefined {
    const { bodyPr, frame, measured, scrolled, text } = this
    if (!bodyPr || !frame) return undefined
    const { left: before, above } = freeRoom(text, bodyPr)
    const left = before * (measured.width - frame.width) - scrolled.x
    const top = above * (measured.height - frame.height) - scrolled.y
    return { left, top, right: left + frame.width, bottom: top + frame.height }
  }

  /**
   * Scrolls text that is larger than its box by the smallest distance that shows the given range. Other text returns to
   * its original position. Returns whether the text has moved.
   */
  showPart(shape: TextPlace, { x, y }: { readonly x?: Stretch; readonly y?: Stretch }): boolean {
    const { seen, frame, measured, scrolled } = this
    if (!seen || !frame) return false
    const next = {
      x: x ? scrolled.x + scrollDistance(x, seen.left, frame.width, measured.width, scrolled.x) : 0,
      y: y ? scrolled.y + scrollDistance(y, seen.top, frame.height, measured.height, scrolled.y) : 0,
    }
    if (Math.abs(next.x - scrolled.x) + Math.abs(next.y - scrolled.y) < leastMove) return false
    this.scrolled = next
    this.place(shape)
    return true
  }

  /** Updates the transforms after the parent of the shape has moved. */
  follow({ localTransform, transform }: TextPlace): void {
    const outwards = localTransform === transform ? undefined : localTransform.inverse()?.multiply(transform)
    const toPage = (local: Matrix2D): Matrix2D => (outwards ? local.copy().multiply(outwards) : local)
    this.transform = toPage(this.localTransform)
    if (this.warp) this.warp.transform = toPage(this.warpTransform)
    this.text.transform = this.transform
  }
}
