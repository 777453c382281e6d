/** Splits drawings into the parts that animations move separately. */
import { isHidden } from '../../common/drawing/objects/drawing-hit-tests'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { drawTextBody } from '../../common/drawing/shape-text/shape-text-drawing'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { durationOf } from '../model/timing/effect-properties'
import type { CShapeTarget } from '../model/timing/time-node-props'
import { IterateType, PresetClass, TextRangeKind } from '../model/timing/timing-codes'
import { targetOf } from '../model/timing/tree-walks'
import { hasOutline, stepOf } from '../model/timing/words-one-by-one'
import { nameDrawing, type NamedDrawing } from './animation-textures'
import type { AnimationTarget, TargetBehaviour } from './attribute-sheets'
import { attributeOf } from './behaviour-values'
import type { RunningNode } from './running-node'
import { recordText, type RecordedParagraph, type TextGrain, type TextPieceDrawing } from './text-pieces'

/** A part of a drawing that is drawn as one picture. */
export interface AnimatedPart {
  readonly drawing: NamedDrawing
  readonly noText?: boolean
  /** The targets whose animations move this part, from the inside out: a word, its paragraph, the whole drawing. */
  readonly targets: readonly AnimationTarget[]
  /** Words or letters that are drawn instead of this part while any of them is animated. */
  readonly pieces?: readonly AnimatedPart[]
}

export interface AnimatedDrawing {
  readonly drawing: GraphicObjectBase
  /** Parts from back to front. */
  readonly parts: readonly AnimatedPart[]
  /** The drawing with everything in it. */
  readonly whole: AnimationTarget
}

/** The behaviours of each target, by the target's key. */
export type BehavioursByTarget = Map<string, TargetBehaviour[]>

const grains: ReadonlyMap<unknown, TextGrain> = new Map<unknown, TextGrain>([
  [IterateType.lt, 'letter'],
  [IterateType.wd, 'word'],
])

const outlineKey = (id: string): string => `${id} outline`
/** Returns the id of the drawing that shows a paragraph of a shape. It is also the paragraph's key as a target. */
export const paragraphKey = (id: string, paragraph: number): string => `${id} paragraph ${paragraph}`

/** A behaviour with the part of a drawing that it animates. */
interface PartBehaviour {
  readonly node: RunningNode
  readonly target: Readonly<CShapeTarget>
  /** Whether words or letters move one after another. Undefined if the text moves as one. */
  readonly grain: TextGrain | undefined
}

/**
 * Splits each animated drawing into its parts and fills `behaviours`. Hidden drawings are left out. Sets the extra time
 * of nodes that animate words or letters one after another.
 */
export function splitAnimatedDrawings(
  root: RunningNode,
  drawings: readonly GraphicObjectBase[],
  behaviours: BehavioursByTarget,
): AnimatedDrawing[] {
  const byDrawing = new Map<string, PartBehaviour[]>()
  root.some(node => {
    const target = targetOf(node.node)
    if (target?.spid === undefined || !node.node.cBhvr) return false
    const grain = grains.get(node.effect?.props.iterate?.type)
    byDrawing.set(target.spid, [...(byDrawing.get(target.spid) ?? []), { node, target, grain }])
    return false
  })
  return drawings.flatMap(drawing => {
    const partBehaviours = byDrawing.get(drawing.id)
    return partBehaviours && !isHidden(drawing) ? [splitDrawing(drawing, partBehaviours, behaviours)] : []
  })
}

function splitDrawing(
  drawing: GraphicObjectBase,
  partBehaviours: readonly PartBehaviour[],
  all: BehavioursByTarget,
): AnimatedDrawing {
  const add = (key: string, node: RunningNode, offset = 0): void => {
    all.set(key, [...(all.get(key) ?? []), { node, offset }])
  }
  const whole: AnimationTarget = { key: drawing.id, drawing, bounds: drawing.bounds }
  const isAboutText = ({ node, target, grain }: PartBehaviour): boolean =>
    target.txEl !== undefined || target.bg === true || grain !== undefined || attributeOf(node.node) === 'style.color'
  const text = drawing instanceof Shape && drawing.shownText && partBehaviours.some(isAboutText) ? drawing : undefined
  if (!text) {
    for (const { node } of withoutSteps(drawing, partBehaviours)) add(whole.key, node)
    return { drawing, parts: [{ drawing, targets: [whole] }], whole }
  }
  const split = new SplitShape(text, whole)
  for (const item of partBehaviours) split.prepare(item)
  for (const { node, target, grain } of partBehaviours) {
    if (target.bg) add(outlineKey(drawing.id), node)
    else if (grain) addPieces(split, { node, target, grain }, add)
    else if (target.txEl) for (const key of split.keysOf(target)) add(key, node)
    else add(whole.key, node)
  }
  return { drawing, parts: split.getParts(), whole }
}

/**
 * Returns the behaviours that are played for a drawing. Charts and diagrams whose parts appear or disappear one by one
 * are always shown whole: they appear with the first effect of a group (`grpId`), and disappear with or after the last
 * one.
 */
function withoutSteps(drawing: GraphicObjectBase, partBehaviours: readonly PartBehaviour[]): readonly PartBehaviour[] {
  if (drawing instanceof Shape) return partBehaviours
  const effects = [...new Set(partBehaviours.flatMap(({ node }) => node.effect ?? []))]
  const isStep = (node: RunningNode): boolean => {
    const effect = node.effect ?? effects.find(({ aftereffects }) => aftereffects.includes(node))
    const { presetClass, grpId } = effect?.props ?? {}
    if (!effect || grpId === undefined) return false
    const steps = effects.filter(({ props }) => props.presetClass === presetClass && props.grpId === grpId)
    if (presetClass === PresetClass.entr && node.effect) return effect !== steps[0]
    return (presetClass === PresetClass.exit || !node.effect) && effect !== steps.at(-1)
  }
  return partBehaviours.filter(({ node }) => !isStep(node))
}

/**
 * Adds the node to each word or letter, one after another. The shape without its text comes first if it has a visible
 * outline.
 */
function addPieces(
  split: SplitShape,
  { node, target }: PartBehaviour,
  add: (key: string, node: RunningNode, offset: number) => void,
): void {
  const { effect } = node
  const duration = effect ? durationOf(effect.node) : 0
  const step = stepOf(effect?.props.iterate, duration)
  const beginsWithShape = target.txEl === undefined && hasOutline(split.shape)
  const keys = split.keysOf(target)
  if (effect?.props.iterate?.backwards) keys.reverse()
  if (beginsWithShape) add(outlineKey(split.shape.id), node, 0)
  const first = beginsWithShape ? duration : 0
  keys.forEach((key, index) => add(key, node, first + index * step))
  node.extraTime = Math.max(0, first + (keys.length - 1) * step)
}

class SplitShape {
  readonly shape: Shape
  private readonly whole: AnimationTarget
  private readonly recorded: ReturnType<typeof recordText>
  /** Paragraphs that move separately, by index. The value says whether they are cut into words or letters. */
  private readonly paragraphs = new Map<number, TextGrain | undefined>()
  /** Animated ranges of characters. The text is also cut at their ends. */
  private readonly ranges: (readonly [first: number, end: number])[] = []
  private readonly pieces = new Map<number, readonly TextPieceDrawing[]>()

  constructor(shape: Shape, whole: AnimationTarget) {
    this.shape = shape
    this.whole = whole
    this.recorded = recordText(shape)
  }

  prepare({ target, grain }: PartBehaviour): void {
    if (target.bg) return
    const { txEl } = target
    if (!txEl && !grain) return
    if (txEl?.kind === TextRangeKind.charRg) this.ranges.push([txEl.st ?? 0, txEl.end ?? Infinity])
    for (const index of this.paragraphsOf(target)) {
      // If some effects need words and others letters, the paragraph is cut into letters.
      const isFine = grain === 'letter' || this.paragraphs.get(index) === 'letter'
      this.paragraphs.set(index, isFine ? 'letter' : (grain ?? this.paragraphs.get(index)))
    }
  }

  private paragraphsOf({ txEl }: Readonly<CShapeTarget>): number[] {
    const last = this.shape.getParagraphs().length - 1
    const all = Array.from({ length: last + 1 }, (_, index) => index)
    if (!txEl) return all
    const { st = 0, end = st } = txEl
    if (txEl.kind !== TextRangeKind.charRg) {
      const [from, to] = [Math.max(0, Math.min(st, last)), Math.min(end, last)]
      return all.filter(index => index >= from && index <= to)
    }
    const isReached = ({ lines }: RecordedParagraph): boolean =>
      lines.some(line => line.glyphs.some(({ index }) => index >= st && index < end))
    return (this.recorded?.paragraphs ?? []).filter(isReached).map(({ index }) => index)
  }

  private piecesOf(paragraph: number): readonly TextPieceDrawing[] {
    let pieces = this.pieces.get(paragraph)
    if (!pieces) this.pieces.set(paragraph, (pieces = this.cut(paragraph)))
    return pieces
  }

  /** Returns the pieces of a paragraph, or none if it moves as one. */
  private cut(index: number): readonly TextPieceDrawing[] {
    const { recorded, ranges } = this
    const paragraph = recorded?.paragraphs.find(paragraph => paragraph.index === index)
    const grain = this.paragraphs.get(index)
    if (!recorded || !paragraph) return []
    if (grain) return recorded.cut(grain, [paragraph])
    const characters = paragraph.lines.flatMap(line => line.glyphs.map(glyph => glyph.index))
    const [first = 0, last = 0] = [characters[0], characters.at(-1)]
    const isInside = (character: number): boolean => character > first && character <= last
    const matches = ranges.some(([from, end]) => from <= last && end > first)
    if (!matches) return []
    const cuts = [...new Set([first, ...ranges.flat().filter(isInside), last + 1])].sort((a, b) => a - b)
    return cuts.slice(1).flatMap((end, cutIndex) => recorded.range(cuts[cutIndex] ?? first, end))
  }

  /** Returns the keys of the paragraphs, words or letters that a target refers to, in text order. */
  keysOf(target: Readonly<CShapeTarget>): string[] {
    const { txEl } = target
    const hasCharacters = txEl?.kind === TextRangeKind.charRg
    const { st = 0, end = Infinity } = txEl ?? {}
    return this.paragraphsOf(target).flatMap(index => {
      const pieces = this.piecesOf(index)
      const matches = ({ glyphs }: TextPieceDrawing): boolean =>
        !hasCharacters || glyphs.some(glyph => glyph.index >= st && glyph.index < end)
      const isWhole = pieces.length === 0 || (txEl !== undefined && !hasCharacters)
      return isWhole ? [paragraphKey(this.shape.id, index)] : pieces.filter(matches).map(({ id }) => id)
    })
  }

  getParts(): AnimatedPart[] {
    const { shape, whole, paragraphs } = this
    const { id } = shape
    const outline = { ...whole, key: outlineKey(id) }
    const parts: AnimatedPart[] = [{ drawing: shape, noText: true, targets: [outline, whole] }]
    const rest = textOf(shape, `${id} text`, index => !paragraphs.has(index))
    if (rest) parts.push({ drawing: rest, targets: [whole] })
    for (const index of [...paragraphs.keys()].sort((a, b) => a - b)) {
      const text = textOf(shape, paragraphKey(id, index), paragraph => paragraph === index)
      if (!text) continue
      const target: AnimationTarget = { key: text.id, drawing: shape, bounds: text.bounds }
      const pieces = this.piecesOf(index).map(piece => {
        const pieceTarget: AnimationTarget = { key: piece.id, drawing: shape, bounds: piece.bounds }
        return { drawing: piece, targets: [pieceTarget, target, whole] }
      })
      parts.push({ drawing: text, targets: [target, whole], pieces })
    }
    return parts
  }
}

/** Returns the text of a shape as a drawing of its own, or undefined if nothing of it is visible. */
export function textOf(shape: Shape, id: string, shows?: (paragraph: number) => boolean): NamedDrawing | undefined {
  const draw = (renderer: RendererBase): void => {
    renderer.saveState()
    drawTextBody(shape, renderer, shows)
    renderer.restoreState()
  }
  return nameDrawing(id, draw)
}
