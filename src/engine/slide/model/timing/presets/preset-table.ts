import { CParallelNode } from '../time-nodes'
import { CTimeCondition, CTimeNodeProps, type CShapeTarget, type TimeNode } from '../time-node-props'
import { PresetClass, TimeNodeFill, TimeNodeType } from '../timing-codes'
import { changeTargets } from '../tree-walks'
import { emphases } from './emphasis'
import { entrances, exits } from './entrances-and-exits'
import { motionPaths } from './motion-paths'
import type { PresetBuilder, PresetOption } from './preset-parts'

/** Stands for no effect: choosing it removes those that are there. */
export const noPreset = -1

/** An effect as users choose it, with the numbers that files have for it. */
export interface Preset {
  readonly presetClass: number
  readonly id: number
  readonly subtype: number
  readonly option?: PresetOption | undefined
}

/** By class, then by number. */
export const presetTable: ReadonlyMap<number, ReadonlyMap<number, PresetBuilder>> = new Map([
  [PresetClass.emph, emphases],
  [PresetClass.entr, entrances],
  [PresetClass.exit, exits],
  [PresetClass.path, motionPaths],
])

const classes: ReadonlySet<unknown> = new Set(Object.values(PresetClass))
const isPresetClass = (value: number): value is PresetClass => classes.has(value)

/** An effect that starts with a click. Undefined for a preset that there is not. */
export function createEffect(preset: Preset, target: Readonly<CShapeTarget>): TimeNode | undefined {
  const { presetClass, id, subtype, option } = preset
  const build = presetTable.get(presetClass)?.get(id)
  if (!build || !isPresetClass(presetClass)) return undefined
  const effect = new CParallelNode({
    cTn: new CTimeNodeProps({
      fill: TimeNodeFill.hold,
      nodeType: TimeNodeType.clickEffect,
      presetClass,
      grpId: 0,
      presetID: id,
      presetSubtype: subtype,
      stCondLst: [new CTimeCondition({ delay: '0' })],
      childTnLst: build({ subtype, option }),
    }),
  })
  return changeTargets(effect, () => target.copy())
}
