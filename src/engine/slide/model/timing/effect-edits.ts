/** Edits the effects of a slide. Timings are immutable, so each function returns a new one. */
import { objectRegistry } from '../../../common/base/object-registry'
import { Shape } from '../../../common/drawing/objects/shape/shape'
import { CParagraphBuild, type Build } from './builds'
import { effectsIn, rebuildSequences, renumber, sequencesOf, type SequenceList } from './sequences'
import type { TimeNode } from './time-node-props'
import { CSlideTiming, CTimingTree } from './timing-tree'
import { drawingOfEffect, propsOf } from './tree-walks'

export interface TimingChange {
  /** New animations, or undefined if no effect is left. */
  readonly timing: CSlideTiming | undefined
  /** Ids of the edited effects in the new timing. */
  readonly effects: ReadonlySet<number>
}

/** Ids of the selected effects. */
export type Selected = ReadonlySet<number>

/** Returns the id of an effect within the timing of its slide, or 0 if it has none. */
export const numberOf = (effect: TimeNode): number => propsOf(effect).id ?? 0

/** Returns the timing with the sequences in `lists`. `edited` has the ids of the effects whose new ids are returned. */
export function withSequences(
  timing: CSlideTiming | undefined,
  lists: readonly SequenceList[],
  edited: Selected,
): TimingChange {
  const { nodes, ids } = renumber([rebuildSequences(timing?.root, lists)])
  const tree = timing?.tree.copy() ?? new CTimingTree()
  tree.tnLst = nodes
  tree.bldLst = buildsFor(nodes.flatMap(effectsIn), tree.bldLst ?? [])
  const effects = new Set([...edited].flatMap(id => ids.get(id) ?? []))
  const changed = new CSlideTiming(tree)
  const hasNodes = (propsOf(changed.root).childTnLst?.length ?? 0) > 0
  return { timing: hasNodes ? changed : undefined, effects }
}

/**
 * Returns the builds that are still in use, and a new one for each other animated shape with text. Other programs
 * expect a build for each of these shapes. Returns undefined if there are no builds.
 */
function buildsFor(effects: readonly TimeNode[], builds: readonly Readonly<Build>[]): readonly Build[] | undefined {
  const missing = new Map<string, Build>()
  const isUsed = new Set<string>()
  for (const effect of effects) {
    const spid = drawingOfEffect(effect)?.spid
    const { grpId = 0 } = propsOf(effect)
    const key = `${spid} ${grpId}`
    isUsed.add(key)
    const shape = spid === undefined ? undefined : objectRegistry.get(spid)
    if (!(shape instanceof Shape) || !shape.textContent || missing.has(key)) continue
    missing.set(key, new CParagraphBuild({ spid, grpId, animBg: true }))
  }
  const usedBuilds = builds.filter(({ spid, grpId = 0 }) => isUsed.has(`${spid} ${grpId}`))
  for (const { spid, grpId = 0 } of usedBuilds) missing.delete(`${spid} ${grpId}`)
  const all = [...usedBuilds, ...missing.values()]
  return all.length > 0 ? all : undefined
}

/** Replaces each selected effect with the result of `change`, or removes it if the result is undefined. */
export function changeEffects(
  timing: CSlideTiming,
  selected: Selected,
  change: (effect: TimeNode) => TimeNode | undefined,
): TimingChange {
  const lists = sequencesOf(timing.root).map(({ trigger, effects }) => ({
    trigger,
    effects: effects.flatMap(effect => (selected.has(numberOf(effect)) ? (change(effect) ?? []) : [effect])),
  }))
  return withSequences(timing, lists, selected)
}

export function removeEffects(timing: CSlideTiming, selected: Selected): TimingChange {
  return changeEffects(timing, selected, () => undefined)
}

/**
 * Moves the selected effects in front of the effect `before`, or to the end of the last sequence if it is undefined.
 */
export function placeEffects(timing: CSlideTiming, selected: Selected, before: number | undefined): TimingChange {
  const lists = sequencesOf(timing.root)
  const moved = lists.flatMap(({ effects }) => effects.filter(effect => selected.has(numberOf(effect))))
  const goal = lists.findIndex(({ effects }) => effects.some(effect => numberOf(effect) === before))
  const goalIndex = goal < 0 ? lists.length - 1 : goal
  const placed = lists.map(({ trigger, effects }, index) => {
    const others = effects.filter(effect => !selected.has(numberOf(effect)))
    if (index !== goalIndex) return { trigger, effects: others }
    const next = effects.slice(effects.findIndex(effect => numberOf(effect) === before))
    const behind = goal < 0 ? undefined : next.find(effect => !selected.has(numberOf(effect)))
    const position = behind ? others.indexOf(behind) : others.length
    return { trigger, effects: others.toSpliced(position, 0, ...moved) }
  })
  return withSequences(timing, placed, selected)
}

/** Swaps each selected effect with the one before or after it in the same sequence, unless that is selected too. */
export function moveEffects(timing: CSlideTiming, selected: Selected, where: 'earlier' | 'later'): TimingChange {
  const isSelected = (effect: TimeNode | undefined): boolean => effect !== undefined && selected.has(numberOf(effect))
  const lists = sequencesOf(timing.root).map(({ trigger, effects }) => {
    const order = where === 'earlier' ? [...effects] : effects.toReversed()
    for (let i = 1; i < order.length; i++) {
      const [before, effect] = [order[i - 1], order[i]]
      if (before && effect && isSelected(effect) && !isSelected(before)) [order[i - 1], order[i]] = [effect, before]
    }
    return { trigger, effects: where === 'earlier' ? order : order.reverse() }
  })
  return withSequences(timing, lists, selected)
}
