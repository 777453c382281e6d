/** Cuts drawings into the parts that animations move by themselves. */
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape'
import { drawTextBody } from '../../common/drawing/shape-text/shape-text-drawing'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { durationOf } from '../model/timing/effect-properties'
import type { CShapeTarget } from '../model/timing/time-node-props'
import { IterateType, PresetClass, TextRangeKind } from '../model/timing/timing-codes'
import { targetOf } from '../model/timing/tree-walks'
import { hasOutline, stepOf } from '../model/timing/words-one-by-one'
import { nameDrawing, type NamedDrawing } from './animation-textures'
import type { AnimationTarget, TargetBehaviour } from './attribute-sheets'
import type { RunningNode } from './running-node'
import { recordText, type RecordedParagraph, type TextGrain, type TextPieceDrawing } from './text-pieces'

/** What is drawn as one picture. */
export interface AnimatedPart {
  readonly drawing: NamedDrawing
  readonly noText?: boolean
  /** What moves it, from the inside out: a word, its paragraph, the whole drawing. */
  readonly targets: readonly AnimationTarget[]
  /** Drawn in its place as long as one of them is not where it belongs. */
  readonly pieces?: readonly AnimatedPart[]
}

export interface AnimatedDrawing {
  readonly drawing: GraphicObjectBase
  /** From back to front. */
  readonly parts: readonly AnimatedPart[]
  /** The drawing with all that is in it. */
  readonly whole: AnimationTarget
}

/** Which behaviours each target has, by its key. */
export type BehavioursByTarget = Map<string, TargetBehaviour[]>

const grains: ReadonlyMap<unknown, TextGrain> = new Map<unknown, TextGrain>([
  [IterateType.lt, 'letter'],
  [IterateType.wd, 'word'],
])

const outlineKey = (id: string): string => `${id} outline`
const paragraphKey = (id: string, paragraph: number): string => `${id} paragraph ${paragraph}`

/** A behaviour as the drawing sees it. */
interface Meant {
  readonly node: RunningNode
  readonly target: Readonly<CShapeTarget>
  /** The words or letters of the text come one after the other. */
  readonly grain: TextGrain | undefined
}

/** Finds the parts of each animated drawing. The nodes learn how much longer they take for all words or letters. */
export function splitAnimatedDrawings(
  root: RunningNode,
  drawings: readonly GraphicObjectBase[],
  behaviours: BehavioursByTarget,
): AnimatedDrawing[] {
  const byDrawing = new Map<string, Meant[]>()
  root.some(node => {
    const target = targetOf(node.node)
    if (target?.spid === undefined || !node.node.cBhvr) return false
    const grain = grains.get(node.effect?.props.iterate?.type)
    byDrawing.set(target.spid, [...(byDrawing.get(target.spid) ?? []), { node, target, grain }])
    return false
  })
  return drawings.flatMap(drawing => {
    const meant = byDrawing.get(drawing.id)
    return meant ? [splitDrawing(drawing, meant, behaviours)] : []
  })
}

function splitDrawing(drawing: GraphicObjectBase, meant: readonly Meant[], all: BehavioursByTarget): AnimatedDrawing {
  const add = (key: string, node: RunningNode, offset = 0): void => {
    all.set(key, [...(all.get(key) ?? []), { node, offset }])
  }
  const whole: AnimationTarget = { key: drawing.id, drawing, bounds: drawing.bounds }
  const isAboutText = ({ node, target, grain }: Meant): boolean =>
    target.txEl !== undefined ||
    target.bg === true ||
    grain !== undefined ||
    node.node.cBhvr?.attrNameLst?.[0] === 'style.color'
  const text = drawing instanceof Shape && drawing.shownText && meant.some(isAboutText) ? drawing : undefined
  if (!text) {
    for (const { node } of withoutSteps(drawing, meant)) add(whole.key, node)
    return { drawing, parts: [{ drawing, targets: [whole] }], whole }
  }
  const split = new SplitShape(text, whole)
  for (const item of meant) split.prepare(item)
  for (const { node, target, grain } of meant) {
    if (target.bg) add(outlineKey(drawing.id), node)
    else if (grain) addPieces(split, { node, target, grain }, add)
    else if (target.txEl) for (const key of split.keysOf(target)) add(key, node)
    else add(whole.key, node)
  }
  return { drawing, parts: split.getParts(), whole }
}

/**
 * Charts and diagrams can come and go part by part. They are shown whole: with their first part they come, and with their last
 * one they go. What belongs together has the same group.
 */
function withoutSteps(drawing: GraphicObjectBase, meant: readonly Meant[]): readonly Meant[] {
  if (drawing instanceof Shape) return meant
  const effects = [...new Set(meant.flatMap(({ node }) => node.effect ?? []))]
  const isStep = (effect: RunningNode | undefined): boolean => {
    const { presetClass, grpId } = effect?.props ?? {}
    if (!effect || grpId === undefined) return false
    const steps = effects.filter(({ props }) => props.presetClass === presetClass && props.grpId === grpId)
    if (presetClass === PresetClass.entr) return effect !== steps[0]
    return presetClass === PresetClass.exit && effect !== steps.at(-1)
  }
  return meant.filter(({ node }) => !isStep(node.effect))
}

/** The shape without its text comes first, where there is anything to see of it. */
function addPieces(
  split: SplitShape,
  { node, target }: Meant,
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
  /** Those that move by themselves, and how finely they are cut. */
  private readonly paragraphs = new Map<number, TextGrain | undefined>()
  /** The ends of ranges of characters: pieces are cut there as well. */
  private readonly ranges: (readonly [first: number, end: number])[] = []
  private readonly pieces = new Map<number, readonly TextPieceDrawing[]>()

  constructor(shape: Shape, whole: AnimationTarget) {
    this.shape = shape
    this.whole = whole
    this.recorded = recordText(shape)
  }

  prepare({ target, grain }: Meant): void {
    if (target.bg) return
    const { txEl } = target
    if (!txEl && !grain) return
    if (txEl?.kind === TextRangeKind.charRg) this.ranges.push([txEl.st ?? 0, txEl.end ?? Infinity])
    for (const index of this.paragraphsOf(target)) {
      // Where some want words and others letters, there are letters.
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

  /** Nothing for a paragraph that moves as one. */
  private cut(index: number): readonly TextPieceDrawing[] {
    const { recorded, ranges } = this
    const paragraph = recorded?.paragraphs.find(held => held.index === index)
    const grain = this.paragraphs.get(index)
    if (!recorded || !paragraph) return []
    if (grain) return recorded.cut(grain, [paragraph])
    const characters = paragraph.lines.flatMap(line => line.glyphs.map(glyph => glyph.index))
    const [first = 0, last = 0] = [characters[0], characters.at(-1)]
    const isInside = (place: number): boolean => place > first && place <= last
    const isMeant = ranges.some(([from, end]) => from <= last && end > first)
    if (!isMeant) return []
    const cuts = [...new Set([first, ...ranges.flat().filter(isInside), last + 1])].sort((a, b) => a - b)
    return cuts.slice(1).flatMap((end, place) => recorded.range(cuts[place] ?? first, end))
  }

  /** Of the paragraphs, words or letters that the target means, in their order. */
  keysOf(target: Readonly<CShapeTarget>): string[] {
    const { txEl } = target
    const hasCharacters = txEl?.kind === TextRangeKind.charRg
    const { st = 0, end = Infinity } = txEl ?? {}
    return this.paragraphsOf(target).flatMap(index => {
      const pieces = this.piecesOf(index)
      const isMeant = ({ glyphs }: TextPieceDrawing): boolean =>
        !hasCharacters || glyphs.some(glyph => glyph.index >= st && glyph.index < end)
      const isWhole = pieces.length === 0 || (txEl !== undefined && !hasCharacters)
      return isWhole ? [paragraphKey(this.shape.id, index)] : pieces.filter(isMeant).map(({ id }) => id)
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
        const own: AnimationTarget = { key: piece.id, drawing: shape, bounds: piece.bounds }
        return { drawing: piece, targets: [own, target, whole] }
      })
      parts.push({ drawing: text, targets: [target, whole], pieces })
    }
    return parts
  }
}

/** The text without its shape. Undefined where nothing is to be seen. */
export function textOf(shape: Shape, id: string, shows?: (paragraph: number) => boolean): NamedDrawing | undefined {
  const draw = (renderer: RendererBase): void => {
    renderer.saveState()
    drawTextBody(shape, renderer, shows)
    renderer.restoreState()
  }
  return nameDrawing(id, draw)
}
