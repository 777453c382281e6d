/*
 * Turns a chosen preset into edits of a slide's timing: adding effects, replacing the selected
 * ones, changing one option or removing effects. `addPresetEffects` picks the route in a fixed
 * order: presets with NaN numbers are rejected first, then come removal, replacement and, last,
 * adding. Added effects get fresh ids and go to the end of the main sequence, while replacements
 * take over the id, group, start and delay of the old effects.
 */
import { delayOf, startOf, withDelay, withLengthOf, withStart } from './effect-properties'
import { changeEffects, numberOf, removeEffects, withSequences, type Selected, type TimingChange } from './effect-edits'
import { createEffect, noPreset, type Preset } from './presets/preset-table'
import { sequencesOf } from './sequences'
import { CShapeTarget, type TimeNode } from './time-node-props'
import type { CSlideTiming } from './timing-tree'
import { changeProps, childrenOf, drawingOfEffect, propsOf } from './tree-walks'

interface AddedEffects {
  /** Ids of the selected effects. */
  readonly selected: Selected
  /** Ids of the selected drawings. */
  readonly drawings: readonly string[]
  /** Whether the new effects replace the selected ones. */
  readonly replaces?: boolean
}

/**
 * Adds an effect for each drawing of the selected effects, or for each selected drawing if no effect is selected. With
 * `noPreset`, removes the selected effects instead, or else all effects of the selected drawings.
 */
export function addPresetEffects(
  timing: CSlideTiming | undefined,
  preset: Preset,
  { selected, drawings, replaces = false }: AddedEffects,
): TimingChange {
  const unchanged = { timing, effects: new Set<number>() }
  if (Number.isNaN(preset.presetClass) || Number.isNaN(preset.id)) return unchanged
  if (preset.id === noPreset) return timing ? removeFor(timing, selected, drawings) : unchanged
  if (timing && replaces && selected.size > 0) return replaceEffects(timing, preset, selected, drawings.length > 0)
  // Selected effects win over selected drawings: their targets are used and `drawings` is ignored
  // here.
  const targets = timing && selected.size > 0 ? targetsOfEffects(timing, selected) : drawings.map(wholeDrawing)
  const created = targets.flatMap(target => createEffect(preset, target) ?? [])
  if (created.length === 0) return unchanged
  const lists = sequencesOf(timing?.root)
  // `sequencesOf` sorts the main sequence to the front, so checking the first list is enough. If
  // there are only interactive sequences, they all stay in `others` and the new effects form a new
  // main sequence.
  const [main, others] = lists[0] && lists[0].trigger === undefined ? [lists[0], lists.slice(1)] : [undefined, lists]
  // With a highest id of 12 in the tree, the new effects get 13, 14 and so on. Without a timing
  // they start at 1.
  const first = 1 + highestNumber(timing?.root)
  const added = created.map((effect, index) => {
    const group = freeGroup(timing, effect)
    // `createEffect` makes effects that start with a click. Only the first keeps that, so one
    // click plays the whole batch.
    return changeProps(index === 0 ? effect : withStart(effect, 'withPrevious'), props => {
      props.id = first + index
      props.grpId = group
    })
  })
  const all = [{ effects: [...(main?.effects ?? []), ...added] }, ...others]
  return withSequences(timing, all, new Set(added.map(numberOf)))
}

function highestNumber(node: TimeNode | undefined): number {
  // `subTnLst` is searched as well as the children, because nodes there have ids that a new effect
  // must not repeat.
  const { id = 0, subTnLst = [] } = propsOf(node)
  return Math.max(id, ...[...childrenOf(node), ...subTnLst].map(highestNumber))
}

const wholeDrawing = (spid: string): CShapeTarget => new CShapeTarget({ spid })

function removeFor(timing: CSlideTiming, selected: Selected, drawings: readonly string[]): TimingChange {
  if (selected.size > 0) return removeEffects(timing, selected)
  const about = timing.effects.filter(effect => drawings.includes(drawingOfEffect(effect)?.spid ?? ''))
  return removeEffects(timing, new Set(about.map(numberOf)))
}

/** Returns an unused group number, which distinguishes the effects of one drawing. */
function freeGroup(timing: CSlideTiming | undefined, effect: TimeNode): number {
  const spid = drawingOfEffect(effect)?.spid
  const groups = (timing?.effects ?? [])
    .filter(other => drawingOfEffect(other)?.spid === spid)
    .map(other => propsOf(other).grpId ?? 0)
  // Gaps are not filled: groups 0 and 2 give 3. An effect without a group counts as 0, so the next
  // one gets 1.
  return groups.length > 0 ? Math.max(...groups) + 1 : 0
}

function targetsOfEffects(timing: CSlideTiming, selected: Selected): Readonly<CShapeTarget>[] {
  const targets: Readonly<CShapeTarget>[] = []
  for (const effect of timing.effects) {
    const target = selected.has(numberOf(effect)) ? drawingOfEffect(effect) : undefined
    // Two selected effects with equal targets lead to one new effect, not two.
    if (target && !targets.some(other => other.isEqual(target))) targets.push(target)
  }
  return targets
}

/**
 * Replaces the selected effects. A preset with an option changes only that option of the existing effects.
 * `onlyOnce` keeps one effect for each drawing.
 */
function replaceEffects(timing: CSlideTiming, preset: Preset, selected: Selected, onlyOnce: boolean): TimingChange {
  const done = new Set<string | undefined>()
  return changeEffects(timing, selected, effect => {
    const target = drawingOfEffect(effect)
    if (!target) return effect
    // This comes before the check for repeated drawings, so an option change reaches every
    // selected effect that has a drawing, even several on the same one.
    if (preset.option !== undefined) return withOption(effect, preset, target)
    if (onlyOnce && done.has(target.spid)) return undefined
    done.add(target.spid)
    const created = createEffect(preset, target)
    return created && withDelay(inPlaceOf(created, effect), delayOf(effect))
  })
}

function inPlaceOf(effect: TimeNode, before: TimeNode): TimeNode {
  // Conditions in the tree can refer to an effect by its id, so the replacement must keep it.
  const { id, grpId } = propsOf(before)
  return withStart(
    changeProps(effect, props => Object.assign(props, { id, grpId })),
    startOf(before) ?? 'onClick',
  )
}

function withOption(effect: TimeNode, { option }: Preset, target: Readonly<CShapeTarget>): TimeNode {
  // Class, number and subtype come from the existing effect, and only the option comes from the
  // preset. A missing class or number becomes NaN, which finds no builder, so the effect is
  // returned as it was.
  const { presetClass = NaN, presetID: id = NaN, presetSubtype: subtype = 0 } = propsOf(effect)
  const created = createEffect({ presetClass, id, subtype, option }, target)
  if (!created) return effect
  const placed = withDelay(inPlaceOf(created, effect), delayOf(effect))
  return withLengthOf(placed, effect)
}
