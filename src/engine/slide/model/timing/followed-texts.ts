/** Keeps the effects of single paragraphs attached to them while the text is edited. */
import { objectRegistry } from '../../../common/base/object-registry'
import { hasSameItems } from '../../../common/base/same-items'
import { Shape } from '../../../common/drawing/objects/shape/shape'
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

interface AnimatedText {
  readonly paragraphs: Paragraphs
  /** Paragraphs with text or an effect. An empty paragraph counts as new when text is entered in it. */
  readonly known: Set<CParagraph | undefined>
}

/** Returns the texts in which single paragraphs have effects, by the ids of their shapes. */
function animatedTexts(timing: CSlideTiming): ReadonlyMap<string, AnimatedText> {
  const texts = new Map<string, AnimatedText>()
  for (const effect of timing.effects) {
    const target = drawingOfEffect(effect)
    if (target?.spid === undefined || !isAboutParagraphs(target)) continue
    let text = texts.get(target.spid)
    if (!text) {
      const paragraphs = paragraphsOf(target.spid)
      text = { paragraphs, known: new Set(paragraphs.filter(paragraph => !paragraph.isEmpty())) }
      texts.set(target.spid, text)
    }
    for (const paragraph of targetParagraphs(target, text.paragraphs)) text.known.add(paragraph)
  }
  return texts
}

function targetParagraphs({ txEl }: Readonly<CShapeTarget>, paragraphs: Paragraphs): Paragraphs {
  const { st = 0, end = st } = txEl ?? {}
  return paragraphs.slice(st, end + 1)
}

/**
 * Remembers the animated texts of a slide. Must be called before texts change.
 * Call the returned function after the change: it returns the adapted timing, or the same one if nothing has to change.
 */
export function watchTexts(timing: CSlideTiming): () => CSlideTiming | undefined {
  const texts = animatedTexts(timing)
  return () => {
    const changed = new Map<string, TextChange>()
    for (const [id, { paragraphs: before, known }] of texts) {
      const now = paragraphsOf(id)
      const isNew = (paragraph: CParagraph): boolean => !known.has(paragraph) && !paragraph.isEmpty()
      const isSame = hasSameItems(now, before)
      if (now.length > 0 && (!isSame || now.some(isNew))) changed.set(id, { before, models: modelsOf(now, known) })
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
  /** For each current paragraph, the known paragraph whose effects it gets, which can be itself. Undefined for none. */
  readonly models: readonly (CParagraph | undefined)[]
}

/**
 * Returns the model of each paragraph. A new paragraph gets the effects of the one before it.
 * At the beginning of the text it gets those of the next known paragraph.
 */
function modelsOf(now: Paragraphs, known: AnimatedText['known']): TextChange['models'] {
  let model = now.find(paragraph => known.has(paragraph))
  return now.map(paragraph => {
    if (known.has(paragraph)) return (model = paragraph)
    return paragraph.isEmpty() ? undefined : model
  })
}

function followParagraphs(
  effect: TimeNode,
  target: Readonly<CShapeTarget>,
  { before, models }: TextChange,
): readonly TimeNode[] {
  const paragraphs = new Set<CParagraph | undefined>(targetParagraphs(target, before))
  const indexes = models.flatMap((model, index) => (model && paragraphs.has(model) ? index : []))
  const [first, last] = [indexes[0], indexes.at(-1)]
  if (first === undefined || last === undefined) return []
  return paragraphs.size > 1
    ? [aboutParagraphs(effect, first, last)]
    : indexes.map(index => aboutParagraphs(effect, index, index))
}

function aboutParagraphs(effect: TimeNode, st: number, end: number): TimeNode {
  return changeTargets(effect, target => {
    const changed = target.copy()
    if (isAboutParagraphs(target)) changed.txEl = new CTextTarget({ kind: TextRangeKind.pRg, st, end })
    return changed
  })
}
