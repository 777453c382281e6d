/*
 * Builds, once per transition, a list of pieces that each draw themselves at a progress from 0 to
 * 1, and replays that list for each frame. The constructor lays out both slides, pairs their
 * drawings and fixes the list in paint order: what lies behind, then the drawings, then the pen
 * strokes. `makePictures` can run before the first frame to fill the picture cache, which all
 * pieces share through one `MorphTextures`. `free` empties that cache at the end.
 */
import { c_oZylFill } from '../../../common/base/constants/drawing-codes'
import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import { platform } from '../../../common/base/platform'
import { CalculatedGeometry } from '../../../common/drawing/geometry/calculated-geometry'
import { DrawingBounds } from '../../../common/drawing/geometry/drawing-bounds'
import { presetGeometry } from '../../../common/drawing/geometry/preset-geometries'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../../common/drawing/objects/shape/shape'
import { CanvasGraphics } from '../../../common/graphics/canvas-graphics'
import { isVisible } from '../../../common/graphics/shape-painter'
import type { PixelRect } from '../../../common/page/page-pictures'
import { fillSlideBackground } from '../../model/slide-background'
import {
  drawBehindDrawings,
  drawDrawings,
  drawSources,
  paintedDrawings,
  shownOfSource,
  shownSources,
} from '../../model/slide-painting'
import { renewFields } from '../../model/slide-fields'
import type { Slide } from '../../model/slide'
import { transitionOptions } from '../../model/slide-transition'
import type { ShownSlide } from '../slide-images'
import {
  MorphCrossFadePiece,
  MorphGeometryPiece,
  MorphTextures,
  type MorphPiece,
  type PicturedObject,
} from './morph-pieces'
import { pairDrawings } from './object-matching'
import { frameOf, objectState, type MorphObjectState } from './object-state'
import { OutlineMorph } from './outline-morph'
import { fillBetween } from './paint-morph'
import { morphTexts, TextPieceMorph, type MorphedShape } from './text-morph'

/**
 * The state is computed once, while the transition is constructed.
 */
interface MorphedObject {
  readonly drawing: GraphicObjectBase
  readonly state: MorphObjectState
}

/**
 * Transition that turns one slide into the next.
 * Drawings on both slides move, grow and change their colour; all others appear or disappear.
 */
export class MorphTransition {
  private readonly before: ShownSlide
  private readonly after: ShownSlide
  private readonly textures = new MorphTextures()
  /**
   * In paint order, from the bottom to the top.
   */
  private readonly pieces: readonly MorphPiece[]
  /**
   * Set only if the text is to move word by word or letter by letter. Otherwise `morphText` leaves
   * every text to `morphTexts`.
   */
  private readonly textPieces: TextPieceMorph | undefined

  constructor(before: ShownSlide, after: ShownSlide, option?: number) {
    this.before = before
    this.after = after
    // The pieces read places, sizes and outlines of the drawings, so both layouts have to be up to
    // date before any piece is built.
    before.slide.layOut()
    after.slide.layOut()
    const { byWord, byCharacter } = transitionOptions
    if (option === byWord || option === byCharacter) {
      // This must exist before `morphObjects` runs, because `morphText` hands it the shapes from
      // there.
      this.textPieces = new TextPieceMorph(this.textures, option === byWord ? 'word' : 'letter')
    }
    this.pieces = [...this.morphBehind(), ...this.morphObjects(), ...this.morphInk()]
    // Partners are looked for only now, when `morphObjects` has added the shapes of both slides.
    this.textPieces?.findPartners()
  }

  /** Creates the pictures for slides that are shown in `rect`. Yields between the steps. */
  *makePictures(rect: PixelRect): Generator<undefined, void> {
    // Pictures are created when they are first drawn, on any canvas.
    const context = platform.createCanvas(1, 1).getContext('2d')
    // The pixel size comes from `rect`, not from the tiny canvas. The pictures therefore get the
    // scale that `draw` asks for later with a `rect` of the same size.
    const graphics = context && this.createGraphics(context, rect)
    if (!graphics) return
    for (const piece of this.pieces) {
      piece.draw(graphics, 0.5)
      yield
    }
  }

  /**
   * The size in mm is that of the new slide, also for objects of the old one. A `rect` 508 pixels
   * wide over a slide 254 mm wide gives 2 pixels per mm.
   */
  private createGraphics(context: CanvasRenderingContext2D, { width, height }: PixelRect): CanvasGraphics {
    const { size } = this.after.slide
    const pixels = { width, height, widthMm: size.width, heightMm: size.height }
    return new CanvasGraphics(context, pixels, { isThumbnail: true })
  }

  /**
   * Progress 0 shows the old slide and 1 the next one. Nothing is kept between calls except cached
   * pictures, so frames can be drawn in any order.
   */
  draw(context: CanvasRenderingContext2D, rect: PixelRect, progress: number): void {
    const { width, height } = rect
    const graphics = this.createGraphics(context, rect)
    graphics.setOrigin(rect.x, rect.y)
    context.save()
    context.beginPath()
    context.rect(rect.x, rect.y, width, height)
    // Objects may reach beyond the edge of the slide. The clip keeps them off the rest of the
    // canvas.
    context.clip()
    // White hides the previous frame, which would otherwise show through a background that is not
    // opaque.
    context.fillStyle = '#fff'
    context.fillRect(rect.x, rect.y, width, height)
    for (const piece of this.pieces) piece.draw(graphics, progress)
    context.restore()
    // `restore` has dropped the clip and brought back the matrix from the time of `save`. This
    // sets the identity instead, whatever the caller used before.
    context.setTransform(1, 0, 0, 1, 0, 0)
  }

  free(): void {
    this.textures.free()
  }

  /** Returns the pieces for everything behind the drawings. The new background covers the old one while it appears. */
  private morphBehind(): readonly MorphPiece[] {
    const [from, to] = [this.before.slide, this.after.slide]
    // One standing background serves both slides then, and nothing has to fade.
    if (isSameBehind(from, to)) return this.backgroundPieces(to)
    return [...this.backgroundPieces(from), new MorphCrossFadePiece(this.textures, undefined, pictureBehind(to))]
  }

  /**
   * Returns the pieces for the background of a slide, which stays fully visible during the transition. A plain colour
   * is painted without a picture, because pictures of whole slides need much time and memory.
   */
  private backgroundPieces(slide: Slide): readonly MorphPiece[] {
    const { backgroundFill, size } = slide
    const isColor = backgroundFill.fill?.type === c_oZylFill.FILL_TYPE_SOLID
    // For a plain colour, the picture holds only what `drawSources` paints, and the colour itself
    // is filled in by the first piece below. For other fills, the picture holds everything behind
    // the drawings.
    const picture = isColor
      ? pictureOver(slide, 'sources', renderer => drawSources(renderer, slide))
      : pictureBehind(slide)
    // Without a second picture, the piece would fade out. It is therefore always drawn at progress
    // 0 below, where its alpha is 1 - 0 = 1.
    const standing = new MorphCrossFadePiece(this.textures, picture)
    return [
      { draw: graphics => isColor && fillSlideBackground(graphics, backgroundFill, size.width, size.height) },
      { draw: graphics => standing.draw(graphics, 0) },
    ]
  }

  /** Returns the pieces for the pen strokes, which appear and disappear with their slides. */
  private morphInk(): readonly MorphPiece[] {
    // If only one slide has strokes, they fade in or out. If both have some, the two pictures are
    // mixed.
    const [before, after] = [pictureOfInk(this.before), pictureOfInk(this.after)]
    return before || after ? [new MorphCrossFadePiece(this.textures, before, after)] : []
  }

  /**
   * Pieces follow the paint order of the new slide, with the disappearing drawings put in between.
   * Take A, B, C before and X, C after, where only C has a partner. X comes first. C was at index
   * 2, so `letGo(2)` adds A and B, and then C follows. The result is X, A, B, C.
   */
  private morphObjects(): readonly MorphPiece[] {
    // Invisible drawings are left out before pairing, so they cannot take a partner. A drawing
    // that is visible on one slide only appears or disappears.
    const [before, after] = [this.before, this.after].map(({ slide, playback }) =>
      paintedDrawings(slide)
        .map(drawing => ({ drawing, state: objectState(drawing, playback) }))
        .filter(({ state }) => state.isVisible),
    )
    if (!before || !after) return []
    const pairs = pairDrawings(
      before.map(({ drawing }) => drawing),
      after.map(({ drawing }) => drawing),
    )
    // The keys of `pairs` are drawings of the new slide, the values their partners on the old one.
    const staying = new Set(pairs.values())
    // A disappearing drawing stays between the same neighbours until it is gone.
    const going = before.filter(({ drawing }) => !staying.has(drawing))
    // The index is the place in the old paint order, which `letGo` compares with.
    const entries = new Map(before.map((object, index) => [object.drawing, { object, index }]))
    const pieces: MorphPiece[] = []
    // Adds the disappearing drawings that were painted before index `end` on the old slide.
    // `going` keeps the old order and loses each one added, so none is added twice and a smaller
    // `end` later adds nothing.
    const letGo = (end: number): void => {
      for (let [next] = going; next && (entries.get(next.drawing)?.index ?? 0) < end; [next] = going) {
        going.shift()
        pieces.push(...this.pair(next, undefined))
      }
    }
    for (const object of after) {
      const partner = pairs.get(object.drawing)
      const from = partner && entries.get(partner)
      if (from) letGo(from.index)
      pieces.push(...this.pair(from?.object, object))
    }
    // Those that lay above the last partner met so far are still left, and they end up on top.
    letGo(before.length)
    return pieces
  }

  /**
   * A missing side means that the object appears or disappears. Body and text are morphed
   * separately only if each side present is a `Shape`; a shape paired with another kind of drawing
   * is faded as a whole.
   */
  private pair(from: MorphedObject | undefined, to: MorphedObject | undefined): readonly MorphPiece[] {
    const { textures } = this
    const [before, after] = [shapeOf(from), shapeOf(to)]
    const isShape = (before ?? after) !== undefined && (!from || before !== undefined) && (!to || after !== undefined)
    if (isShape) return [...this.morphBodies(before, after), ...this.morphText(before, after)]
    const isSame = from !== undefined && to !== undefined && isSamePicture(from.drawing, to.drawing)
    return [new MorphCrossFadePiece(textures, from && picturedObject(from), to && picturedObject(to), isSame)]
  }

  /** Returns the pieces for two shapes without their texts. */
  private morphBodies(from: MorphedShape | undefined, to: MorphedShape | undefined): readonly MorphPiece[] {
    const states = [from?.state, to?.state]
    // With neither a visible fill nor a visible line on either side, there is only text to morph.
    if (!states.some(state => isVisible(state?.fill) || isVisible(state?.line?.fill))) return []
    // The fill halfway is a probe: without a result, the two fills cannot be blended and the
    // pictures are faded instead. The result 'none' counts as a blend, for shapes without fill.
    if (from && to && fillBetween(from.state.fill, to.state.fill, 0.5)) {
      const outline = OutlineMorph.create(
        ...([outlineOf(from.shape), from.state.frame] as const),
        ...([outlineOf(to.shape), to.state.frame] as const),
      )
      if (outline) return [new MorphGeometryPiece(outline, [from.state, from.shape], [to.state, to.shape])]
    }
    // The text has pieces of its own from `morphText` and would be drawn twice if it were in these
    // pictures too.
    const [before, after] = [from, to].map(
      side => side && { ...picturedObject({ drawing: side.shape, state: side.state }), noText: true },
    )
    return [new MorphCrossFadePiece(this.textures, before, after)]
  }

  /**
   * A result from `add` replaces the morph of the whole text.
   */
  private morphText(from: MorphedShape | undefined, to: MorphedShape | undefined): readonly MorphPiece[] {
    const cut = this.textPieces?.add(from, to)
    if (cut) return [cut]
    return morphTexts(this.textures, from, to)
  }
}

function shapeOf(object: MorphedObject | undefined): MorphedShape | undefined {
  return object?.drawing instanceof Shape ? { shape: object.drawing, state: object.state } : undefined
}

function picturedObject({ drawing, state }: MorphedObject): PicturedObject {
  const { transform, extX, extY } = drawing
  return { drawing, source: frameOf(transform, extX, extY), frame: state.frame, opacity: state.opacity }
}

/**
 * A shape without calculated geometry counts as a rectangle of its own size.
 */
const outlineOf = ({ calculatedGeometry, extX, extY }: Shape): CalculatedGeometry =>
  calculatedGeometry ?? new CalculatedGeometry(presetGeometry('rect'), extX, extY)

/**
 * Sizes may differ slightly: 0.6 in both directions gives about 0.85 and passes, 0.8 in both gives
 * about 1.13 and does not. Pens are compared by reference, so two equal but separate pens lead to
 * a cross-fade.
 */
function isSamePicture(one: GraphicObjectBase, other: GraphicObjectBase): boolean {
  if (one.kind !== 'picture' || !one.brush || !other.brush) return false
  const isSameSize = Math.hypot(one.extX - other.extX, one.extY - other.extY) < 1
  return isSameSize && one.brush.isEqual(other.brush) && one.pen === other.pen
}

type Draw = GraphicObjectBase['draw']

const pictureBehind = (slide: Slide): PicturedObject =>
  pictureOver(slide, 'behind', renderer => drawBehindDrawings(renderer, slide))

/**
 * The size comes from the slide, the strokes from its ink page. Without such a page there is no
 * picture.
 */
const pictureOfInk = ({ slide, ink }: ShownSlide): PicturedObject | undefined =>
  ink && pictureOver(slide, 'ink', renderer => runWithoutHistory(() => drawDrawings(renderer, ink)))

/** Returns a picture that covers the whole slide. */
function pictureOver(slide: Slide, name: string, draw: Draw): PicturedObject {
  // Source and target frame are the same, so the picture is shown unmoved and unscaled. The name
  // in the id keeps several pictures of one slide apart.
  const { width, height } = slide.size
  const frame = { middle: { x: width / 2, y: height / 2 }, width, height, angle: 0, isMirrored: false }
  const drawing = { id: `${slide.id} ${name}`, bounds: new DrawingBounds(0, 0, width, height), draw }
  return { drawing, source: frame, frame, opacity: 1 }
}

function isSameBehind(one: Slide, other: Slide): boolean {
  if (one.layout !== other.layout || one.props.showMasterSp !== other.props.showMasterSp) return false
  // Fills that are not the same object can still be equal in value.
  if (one.backgroundFill !== other.backgroundFill && !one.backgroundFill.isEqual(other.backgroundFill)) return false
  // The slides look different behind their drawings if the slide number is shown there.
  return !shownSources(other).some(source => source.derive(() => renewFields(shownOfSource(source), other.number)))
}
