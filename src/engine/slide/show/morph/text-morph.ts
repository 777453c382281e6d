/** Turns the texts of one slide into those of the next. */
import type { PathNumbers } from '../../../common/drawing/geometry/path-numbers'
import type { Shape } from '../../../common/drawing/objects/shape/shape'
import { drawTextBody } from '../../../common/drawing/shape-text/shape-text-drawing'
import type { TextPathItem } from '../../../common/drawing/text-path/text-path-records'
import type { CanvasGraphics } from '../../../common/graphics/canvas-graphics'
import type { Matrix2D } from '../../../common/graphics/matrix-2d'
import { compiledProps, compiledRunProps } from '../../../word/text/paragraph/compiled-props'
import type { CParagraph } from '../../../word/text/paragraph/paragraph'
import { runsOf } from '../../../word/text/paragraph/paragraph-content'
import { recordText, type TextGrain, type TextPieceDrawing } from '../../animation/text-pieces'
import { MorphCrossFadePiece, type MorphPiece, type MorphTextures, type PicturedObject } from './morph-pieces'
import { frameOf, fromFrameTo, type Frame, type MorphObjectState } from './object-state'
import { textOfDrawing } from './object-matching'

/** Shape on the old or the new slide of a morph transition, with its appearance there. */
export interface MorphedShape {
  readonly shape: Shape
  readonly state: MorphObjectState
}

/**
 * Returns the pieces for the texts of two shapes, which move with their shapes.
 * Equal texts move as a whole, and others fade into each other.
 */
export function morphTexts(
  textures: MorphTextures,
  from: MorphedShape | undefined,
  to: MorphedShape | undefined,
): readonly MorphPiece[] {
  const [before, after] = [from, to].map(side => (side?.shape.shownText ? side : undefined))
  if (!before && !after) return []
  const isSame = before !== undefined && after !== undefined && isSameText(before.shape, after.shape)
  const picture = isSame ? picturedText : picturedWithShape
  return [new MorphCrossFadePiece(textures, before && picture(before), after && picture(after), isSame)]
}

const textDrawing = (shape: Shape): PicturedObject['drawing'] => ({
  id: `${shape.id} text`,
  bounds: shape.bounds,
  draw: renderer => drawTextBody(shape, renderer),
})

/** Returns a picture with the frame of the text itself. */
function picturedText({ shape, state }: MorphedShape): PicturedObject {
  const { transform, measured } = shape.shownText ?? { transform: shape.transform, measured: { width: 0, height: 0 } }
  const { width, height } = measured
  const inShape = shape.invertTransform
  const moved = inShape ? transform.copy().multiply(inShape).multiply(state.transform) : transform
  return {
    drawing: textDrawing(shape),
    opacity: state.opacity,
    source: frameOf(transform, width, height),
    frame: { ...frameOf(moved, width, height), carrier: state.frame },
  }
}

/** Returns a picture with the frame of the shape. Letters keep their size when the shape grows or shrinks. */
function picturedWithShape({ shape, state }: MorphedShape): PicturedObject {
  const source = frameOf(shape.transform, shape.extX, shape.extY)
  return {
    drawing: textDrawing(shape),
    opacity: state.opacity,
    source: unsized(source),
    frame: unsized(state.frame),
  }
}

const unsized = (frame: Frame): Frame => ({ ...frame, width: 0, height: 0, isMirrored: false })

function isSameText(one: Shape, other: Shape): boolean {
  const [paragraphs, others] = [one.getParagraphs(), other.getParagraphs()]
  const [width, otherWidth] = [one.shownText?.measured.width ?? 0, other.shownText?.measured.width ?? 0]
  return (
    Math.abs(width - otherWidth) < 1e-3 &&
    paragraphs.length === others.length &&
    textOfDrawing(one) === textOfDrawing(other) &&
    paragraphs.every((paragraph, i) => others[i] !== undefined && isSameFormat(paragraph, others[i]))
  )
}

function isSameFormat(one: CParagraph, other: CParagraph): boolean {
  const [runs, others] = [[...runsOf(one)], [...runsOf(other)]]
  return (
    one.lines.length === other.lines.length &&
    runs.length === others.length &&
    compiledProps(one).ParaPr.isEqual(compiledProps(other).ParaPr) &&
    runs.every((run, i) => others[i] !== undefined && compiledRunProps(run).isEqual(compiledRunProps(others[i])))
  )
}

/** Largest number of words or letters that are moved separately. More would take longer than a frame. */
const mostPieces = 800

interface Piece {
  readonly drawing: TextPieceDrawing
  readonly owner: MorphedShape
  /** Shape on the other slide that the owner becomes, or was before. */
  readonly partner: MorphedShape | undefined
}

/** Texts of two paired shapes, cut into words or letters. One of the texts can be missing. */
class CutTexts implements MorphPiece {
  readonly from: readonly Piece[]
  readonly to: readonly Piece[]
  /** Pieces that are drawn at the place of these shapes in the drawing order. */
  readonly pieces: MorphPiece[] = []

  constructor(from: readonly Piece[], to: readonly Piece[]) {
    this.from = from
    this.to = to
  }

  draw(graphics: CanvasGraphics, progress: number): void {
    for (const piece of this.pieces) piece.draw(graphics, progress)
  }
}

/** Moves words or letters to the same ones on the next slide. */
export class TextPieceMorph {
  private readonly textures: MorphTextures
  private readonly grain: TextGrain
  private readonly texts: CutTexts[] = []
  private count = 0

  constructor(textures: MorphTextures, grain: TextGrain) {
    this.textures = textures
    this.grain = grain
  }

  /**
   * Adds the texts of two paired shapes. Returns undefined if a text can't be cut, for example if it has an equation.
   * The returned piece draws nothing before findPartners() has been called.
   */
  add(from: MorphedShape | undefined, to: MorphedShape | undefined): MorphPiece | undefined {
    const [before, after] = [this.cut(from, to), this.cut(to, from)]
    if (!before || !after) return undefined
    const texts = new CutTexts(before, after)
    this.texts.push(texts)
    return texts
  }

  private cut(owner: MorphedShape | undefined, partner: MorphedShape | undefined): readonly Piece[] | undefined {
    if (!owner?.shape.shownText) return []
    const pieces = recordText(owner.shape)?.cut(this.grain)
    if (!pieces || this.count + pieces.length > mostPieces) return undefined
    this.count += pieces.length
    return pieces.filter(({ text }) => text.trim() !== '').map(drawing => ({ drawing, owner, partner }))
  }

  /**
   * Finds a partner for each word or letter. Paired shapes come first, in the order of their texts.
   * All others take the nearest equal one.
   */
  findPartners(): void {
    const { texts, textures } = this
    const partners = new Map<Piece, Piece>()
    for (const { from, to } of texts) pairInOrder(from, to, partners)
    const pairedPieces = new Set(partners.values())
    const free = new Map<string, Piece[]>()
    for (const piece of texts.flatMap(({ to }) => to)) {
      if (pairedPieces.has(piece)) continue
      const alike = free.get(textOf(piece))
      if (alike) alike.push(piece)
      else free.set(textOf(piece), [piece])
    }
    for (const piece of texts.flatMap(({ from }) => from)) {
      const alike = partners.has(piece) ? undefined : free.get(textOf(piece))
      if (!alike?.length) continue
      const distances = alike.map(other => distanceOf(piece, other))
      const [nearest] = alike.splice(distances.indexOf(Math.min(...distances)), 1)
      if (nearest) partners.set(piece, nearest)
    }
    const gallery = new PieceGallery()
    const origins = new Map(Array.from(partners, ([from, to]) => [to, from]))
    for (const { from, to, pieces } of texts) {
      for (const piece of from) {
        if (!partners.has(piece)) pieces.push(new MorphCrossFadePiece(textures, gallery.picture(piece)))
      }
      for (const piece of to) {
        const origin = origins.get(piece)
        const isSame = origin !== undefined && isSameLook(origin, piece)
        const before = origin && gallery.picture(origin)
        pieces.push(new MorphCrossFadePiece(textures, before, gallery.picture(piece), isSame))
      }
    }
  }
}

const textOf = ({ drawing }: Piece): string => drawing.text.trim()

function pairInOrder(from: readonly Piece[], to: readonly Piece[], partners: Map<Piece, Piece>): void {
  let next = 0
  for (const piece of from) {
    const found = to.findIndex((other, i) => i >= next && textOf(other) === textOf(piece))
    const partner = to[found]
    if (!partner) continue
    partners.set(piece, partner)
    next = found + 1
  }
}

function distanceOf({ drawing: { bounds: one } }: Piece, { drawing: { bounds: other } }: Piece): number {
  return Math.hypot(one.x - other.x, one.y - other.y)
}

const itemsOf = ({ drawing }: Piece): readonly TextPathItem[] => drawing.glyphs.flatMap(({ items }) => items)

/** Whether two words or letters look the same, including the marker of a list, which belongs to the first word. */
function isSameLook(one: Piece, other: Piece): boolean {
  const [items, others] = [itemsOf(one), itemsOf(other)]
  return items.length === others.length && items.every((item, i) => others[i]?.looksLike(item) === true)
}

/** Creates the pictures of words and letters. Equal ones share a picture, because there are few different letters. */
class PieceGallery {
  /** Pieces with a picture of their own, by the outline of their first letter. */
  private readonly models = new Map<PathNumbers, Piece[]>()

  private modelOf(piece: Piece): Piece {
    const first = itemsOf(piece)[0]?.paths[0]?.numbers
    if (!first) return piece
    const models = this.models.get(first) ?? []
    const model = models.find(other => other.drawing.look === piece.drawing.look && isSamePicture(other, piece))
    if (!model) this.models.set(first, [...models, piece])
    return model ?? piece
  }

  /**
   * Returns the picture of a piece. The middle of its frame is the lower right corner of the piece.
   * That way a bullet in front of a word doesn't change the word's position.
   */
  picture(piece: Piece): PicturedObject {
    const { shape, state } = piece.owner
    const { box, look } = piece.drawing
    const { transform } = look
    const frameIn = (matrix: Readonly<Matrix2D>, { right, bottom } = box, carrier = state.frame): Frame => ({
      ...frameOf(matrix, box.h, box.h),
      carrier,
      middle: { x: matrix.mapX(right, bottom), y: matrix.mapY(right, bottom) },
    })
    const inShape = shape.invertTransform
    const moved = inShape ? transform.copy().multiply(inShape).multiply(state.transform) : transform
    const { partner } = piece
    const goal = partner && moved.copy().multiply(fromFrameTo(unsized(state.frame), unsized(partner.state.frame)))
    const model = this.modelOf(piece)
    return {
      drawing: model.drawing,
      opacity: state.opacity,
      source: frameIn(transform, model.drawing.box),
      frame: frameIn(moved),
      goal: goal && frameIn(goal, box, partner.state.frame),
    }
  }
}

/** Whether two words have the same letters at the same distance from their lower right corners, and look the same. */
function isSamePicture(one: Piece, other: Piece): boolean {
  const [paths, others] = [itemsOf(one), itemsOf(other)].map(items => items.flatMap(item => item.paths))
  if (!paths || paths.length !== others?.length || !isSameLook(one, other)) return false
  const [from, to] = [one.drawing.box, other.drawing.box]
  const [right, down] = [to.right - from.right, to.bottom - from.bottom]
  return paths.every(({ numbers, x, y }, i) => {
    const path = others[i]
    return path?.numbers === numbers && Math.hypot(path.x - x - right, path.y - y - down) < 1e-6
  })
}
