import { isNormalRotation } from '../../../common/drawing/format/rotation'
import { bool, double, enumeration, record } from '../../../common/base/records/records'
import type { Bounds } from '../layout/layout-records'

/** References from which the horizontal position of a drawing can be measured. Files use the same names. */
export const DrawingRelationH = {
  character: 0,
  column: 1,
  insideMargin: 2,
  leftMargin: 3,
  margin: 4,
  outsideMargin: 5,
  page: 6,
  rightMargin: 7,
} as const
export type DrawingRelationH = (typeof DrawingRelationH)[keyof typeof DrawingRelationH]

/** References from which the vertical position of a drawing can be measured. Files use the same names. */
export const DrawingRelationV = {
  bottomMargin: 0,
  insideMargin: 1,
  line: 2,
  margin: 3,
  outsideMargin: 4,
  page: 5,
  paragraph: 6,
  topMargin: 7,
} as const
export type DrawingRelationV = (typeof DrawingRelationV)[keyof typeof DrawingRelationV]

export const DrawingAlignH = { center: 0, inside: 1, left: 2, outside: 3, right: 4 } as const
export const DrawingAlignV = { bottom: 0, center: 1, inline: 2, inside: 3, outside: 4, top: 5 } as const

const offsetFields = {
  Align: bool.default(false),
  /** An alignment if `Align` is set, a percentage if `Percent` is set, otherwise an offset in mm. */
  Value: double.default(0),
  Percent: bool.default(false),
}

export class CDrawingPositionH extends record({
  RelativeFrom: enumeration(DrawingRelationH).default(DrawingRelationH.column),
  ...offsetFields,
}) {}

export class CDrawingPositionV extends record({
  RelativeFrom: enumeration(DrawingRelationV).default(DrawingRelationV.paragraph),
  ...offsetFields,
}) {}

/** Place of a drawing's anchor, and the page around it. Lengths are in mm on the page. */
export interface AnchorLayout {
  /** Index of the page, counted from the document's start. */
  readonly page: number
  /** Whether the number that the page shows is even. */
  readonly isEvenPage: boolean
  /** Horizontal position of the character that holds the drawing. */
  readonly x: number
  readonly lineTop: number
  readonly paragraphTop: number
  readonly column: { readonly left: number; readonly right: number }
  /** Area of the text on the page. */
  readonly text: Bounds
  /** Area of the table cell that contains the anchor. */
  readonly cell?: Bounds | undefined
}

export interface PlacedObject {
  readonly width: number
  readonly height: number
  /** Rotation in radians. */
  readonly rotation: number
  readonly effectExtent: Bounds
  /** Whether an object in a table is positioned relative to its cell instead of the page. */
  readonly isInCell: boolean
}

/** Another drawing on the page, which can be in the way. */
export interface Obstacle extends Bounds {
  readonly isWrapped: boolean
  readonly allowsOverlap: boolean
}

/**
 * Largest accepted length in mm, longer than any paper. With enormous lengths, adding 0.001 mm would change nothing,
 * and a drawing could never be moved out of the way of another one.
 */
const longest = 10_000
const gap = 0.001

/** Limits a length from a document, which can be any number. */
function validLength(length: number | undefined): number {
  return length !== undefined && Number.isFinite(length) ? Math.max(-longest, Math.min(length, longest)) : 0
}

interface Stretch {
  readonly from: number
  readonly to: number
}

/** Calculates the position of a drawing on its page. */
export class CDrawingPositionCalc {
  x = 0
  y = 0
  private object: PlacedObject = noObject
  private anchor: AnchorLayout | undefined = undefined
  private page: Bounds = noBounds
  /** Requested horizontal position, before other drawings were in the way. */
  private wantedX = 0

  Set(object: PlacedObject, anchor: AnchorLayout, page: Bounds): void {
    const { width, height, rotation, effectExtent, isInCell } = object
    this.object = {
      width: Math.max(validLength(width), 0),
      height: Math.max(validLength(height), 0),
      rotation: Number.isFinite(rotation) ? rotation : 0,
      effectExtent: validBounds(effectExtent),
      isInCell,
    }
    const cell = isInCell ? anchor.cell : undefined
    this.anchor = cell ? { ...anchor, text: cell, column: cell } : anchor
    this.page = cell ?? page
  }

  /** Calculates the left edge of the object without its rotation. */
  calculateX({
    RelativeFrom: relation = DrawingRelationH.column,
    Align,
    Value,
    Percent,
  }: Readonly<CDrawingPositionH>): number {
    const { width, height, rotation } = this.object
    const shown = isNormalRotation(rotation) ? width : height
    const { center, inside, outside, right } = DrawingAlignH
    const isEven = this.anchor?.isEvenPage === true
    const isAtEnd = Value === right || Value === (isEven ? inside : outside)
    const share = Value === center ? 0.5 : isAtEnd ? 1 : 0
    this.x = placeIn(
      this.acrossOf(relation),
      Align ? { share, shown, size: width } : { value: Value, isPercent: Percent },
    )
    this.wantedX = this.x
    return this.x
  }

  /** Calculates the top edge of the object without its rotation. */
  calculateY({
    RelativeFrom: relation = DrawingRelationV.paragraph,
    Align,
    Value,
    Percent,
  }: Readonly<CDrawingPositionV>): number {
    const { width, height, rotation } = this.object
    const shown = isNormalRotation(rotation) ? height : width
    const { center, bottom, outside } = DrawingAlignV
    const share = Value === center ? 0.5 : Value === bottom || Value === outside ? 1 : 0
    this.y = placeIn(
      this.downOf(relation),
      Align ? { share, shown, size: height } : { value: Value, isPercent: Percent },
    )
    return this.y
  }

  /** Moves the object to an allowed position: first next to other drawings or below them, then inside the limits. */
  clampPosition(
    limits: Bounds,
    {
      allowsOverlap,
      isWrapped,
      isFree = false,
    }: { readonly allowsOverlap: boolean; readonly isWrapped: boolean; readonly isFree?: boolean },
    others: readonly Obstacle[] = [],
  ): void {
    const bounds = validBounds(limits)
    const isInWay = (other: Obstacle): boolean => other.isWrapped && !(allowsOverlap && other.allowsOverlap)
    if (isWrapped) this.avoid(others.filter(isInWay).map(validBounds), bounds)
    if (!isFree) this.moveInto(bounds)
  }

  /**
   * Moves the object until no other is in the way. Each step goes to the right, or back to the left and further down,
   * so this ends below the last one at the latest.
   */
  private avoid(others: readonly Bounds[], limits: Bounds): void {
    const { width, height } = this.object
    for (;;) {
      const other = others.find(
        ({ left, top, right, bottom }) =>
          this.x <= right && this.x + width >= left && this.y <= bottom && this.y + height >= top,
      )
      if (!other) return
      if (other.right < limits.right - width - gap) {
        this.x = other.right + gap
      } else {
        this.x = this.wantedX
        this.y = other.bottom + gap
      }
    }
  }

  private moveInto({ left, top, right, bottom }: Bounds): void {
    const { width, height, rotation, effectExtent: effect } = this.object
    // A box that stands on its side keeps its centre, so its edges move.
    const edgeShift = isNormalRotation(rotation) ? 0 : (height - width) / 2
    const [x, y] = [this.x - edgeShift, this.y + edgeShift]
    const [shownWidth, shownHeight] = edgeShift === 0 ? [width, height] : [height, width]
    this.x -= Math.max(x + shownWidth + effect.right - right, 0)
    this.x += Math.max(left - (this.x - edgeShift - effect.left), 0)
    this.y -= Math.max(y + shownHeight + effect.bottom - bottom, 0)
    this.y += Math.max(top - (this.y + edgeShift - effect.top), 0)
  }

  /** Returns the offset from the reference to the calculated horizontal position. */
  getHorizontalOffset(relation: DrawingRelationH): number {
    return this.x - this.acrossOf(relation).from
  }

  /** Returns the offset from the reference to the calculated vertical position. */
  getVerticalOffset(relation: DrawingRelationV, { marginsAreText = false } = {}): number {
    const { line, page, paragraph, margin } = DrawingRelationV
    const isOfMargin = relation !== line && relation !== page && relation !== paragraph
    return this.y - this.downOf(marginsAreText && isOfMargin ? margin : relation).from
  }

  private acrossOf(relation: DrawingRelationH): Stretch {
    const { anchor, page } = this
    if (!anchor) return { from: 0, to: 0 }
    const { text, column, isEvenPage } = anchor
    const leftMargin = { from: page.left, to: text.left }
    const rightMargin = { from: text.right, to: page.right }
    switch (relation) {
      case DrawingRelationH.character:
        return { from: anchor.x, to: anchor.x }
      case DrawingRelationH.column:
        return { from: column.left, to: column.right }
      case DrawingRelationH.margin:
        return { from: text.left, to: text.right }
      case DrawingRelationH.page:
        return { from: page.left, to: page.right }
      case DrawingRelationH.leftMargin:
        return leftMargin
      case DrawingRelationH.rightMargin:
        return rightMargin
      case DrawingRelationH.insideMargin:
        return isEvenPage ? rightMargin : leftMargin
      case DrawingRelationH.outsideMargin:
        return isEvenPage ? leftMargin : rightMargin
    }
  }

  private downOf(relation: DrawingRelationV): Stretch {
    const { anchor, page } = this
    if (!anchor) return { from: 0, to: 0 }
    const { text, lineTop, paragraphTop } = anchor
    switch (relation) {
      case DrawingRelationV.line:
        return { from: lineTop, to: lineTop }
      case DrawingRelationV.paragraph:
        return { from: paragraphTop, to: paragraphTop }
      case DrawingRelationV.margin:
        return { from: text.top, to: text.bottom }
      case DrawingRelationV.page:
        return { from: page.top, to: page.bottom }
      case DrawingRelationV.topMargin:
        return { from: page.top, to: text.top }
      case DrawingRelationV.bottomMargin:
      case DrawingRelationV.insideMargin:
      case DrawingRelationV.outsideMargin:
        return { from: text.bottom, to: page.bottom }
    }
  }
}

type PlaceRequest =
  | { readonly share: number; readonly shown: number; readonly size: number }
  | { readonly value: number | undefined; readonly isPercent: boolean | undefined }

/** Returns a position in a range. `shown` is the size of the rotated box, which has the same centre as the object. */
function placeIn({ from, to }: Stretch, request: PlaceRequest): number {
  if ('share' in request) {
    const { share, shown, size } = request
    return validLength(from + share * (to - from - shown) + (shown - size) / 2)
  }
  const value = validLength(request.value)
  return validLength(from + (request.isPercent ? ((to - from) * value) / 100 : value))
}

function validBounds({ left, top, right, bottom }: Bounds): Bounds {
  return { left: validLength(left), top: validLength(top), right: validLength(right), bottom: validLength(bottom) }
}

const noBounds: Bounds = { left: 0, top: 0, right: 0, bottom: 0 }
const noObject: PlacedObject = { width: 0, height: 0, rotation: 0, effectExtent: noBounds, isInCell: false }
