/** Effects of single paragraphs stay with them while somebody edits the text. */
import { objectRegistry } from '../../../common/base/object-registry'
import { Shape } from '../../../common/drawing/objects/shape'
import type { CParagraph } from '../../../word/text/paragraph/paragraph'
import { withSequences } from './effect-edits'
import { sequencesOf } from './sequences'
import { CTextTarget, type CShapeTarget, type TimeNode } from './time-node-props'
import { TextRangeKind } from './timing-codes'
import type { CSlideTiming } from './timing-tree'
import { changeTargets, drawingOfEffect } from './tree-walks'

type Paragraphs = readonly CParagraph[]

const isAboutParagraphs = ({ txEl }: Readonly<CShapeTarget>): boolean => txEl?.kind === TextRangeKind.pRg

function paragraphsOf(id: string): Paragraphs {
  const shape = objectRegistry.get(id)
  return shape instanceof Shape ? [...shape.getParagraphs()] : []
}

/** The texts of which single paragraphs have effects, by the ids of their shapes. */
function animatedTexts(timing: CSlideTiming): ReadonlyMap<string, Paragraphs> {
  const texts = new Map<string, Paragraphs>()
  for (const effect of timing.effects) {
    const target = drawingOfEffect(effect)
    if (target?.spid === undefined || texts.has(target.spid) || !isAboutParagraphs(target)) continue
    texts.set(target.spid, paragraphsOf(target.spid))
  }
  return texts
}

/** Call this before texts change, and the answer afterwards: that gives the animations that fit, the same ones where nothing is new. */
export function watchTexts(timing: CSlideTiming): () => CSlideTiming | undefined {
  const texts = animatedTexts(timing)
  return () => {
    const changed = new Map<string, TextChange>()
    for (const [id, before] of texts) {
      const now = paragraphsOf(id)
      const isSame = now.length === before.length && now.every((paragraph, index) => paragraph === before[index])
      if (!isSame && now.length > 0) changed.set(id, { before, models: modelsOf(now, new Set(before)) })
    }
    if (changed.size === 0) return timing
    const follow = (effect: TimeNode): readonly TimeNode[] => {
      const target = drawingOfEffect(effect)
      const change = changed.get(target?.spid ?? '')
      return target && change && isAboutParagraphs(target) ? followParagraphs(effect, target, change) : [effect]
    }
    const lists = sequencesOf(timing.root).map(({ trigger, effects }) => ({
      trigger,
      effects: effects.flatMap(follow),
    }))
    return withSequences(timing, lists, new Set()).timing
  }
}

interface TextChange {
  readonly before: Paragraphs
  /** For each paragraph that is there now: itself, or the old one as which it comes. */
  readonly models: readonly (CParagraph | undefined)[]
}

/** New paragraphs come as the one before them does, and at the beginning as the next one. */
function modelsOf(now: Paragraphs, old: ReadonlySet<CParagraph>): TextChange['models'] {
  let model = now.find(paragraph => old.has(paragraph))
  return now.map(paragraph => (model = old.has(paragraph) ? paragraph : model))
}

function followParagraphs(
  effect: TimeNode,
  { txEl }: Readonly<CShapeTarget>,
  { before, models }: TextChange,
): readonly TimeNode[] {
  const { st = 0, end = st } = txEl ?? {}
  const own = new Set<CParagraph | undefined>(before.slice(st, end + 1))
  const places = models.flatMap((model, place) => (model && own.has(model) ? place : []))
  const [first, last] = [places[0], places.at(-1)]
  if (first === undefined || last === undefined) return []
  return end > st ? [aboutParagraphs(effect, first, last)] : places.map(place => aboutParagraphs(effect, place, place))
}

function aboutParagraphs(effect: TimeNode, st: number, end: number): TimeNode {
  return changeTargets(effect, target => {
    const changed = target.copy()
    if (isAboutParagraphs(target)) changed.txEl = new CTextTarget({ kind: TextRangeKind.pRg, st, end })
    return changed
  })
}
