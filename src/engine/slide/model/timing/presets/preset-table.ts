import { CParallelNode } from '../time-nodes'
import { CTimeCondition, CTimeNodeProps, type CShapeTarget, type TimeNode } from '../time-node-props'
import { PresetClass, TimeNodeFill, TimeNodeType } from '../timing-codes'
import { changeTargets } from '../tree-walks'
import { emphases } from './emphasis'
import { entrances, exits } from './entrances-and-exits'
import { motionPaths } from './motion-paths'
import type { PresetBuilder, PresetOption } from './preset-parts'

/** Effect number that means "no effect". Choosing it removes the existing effects. */
export const noPreset = -1

/** Effect that users can choose, with its numbers in files. */
export interface Preset {
  readonly presetClass: number
  readonly id: number
  readonly subtype: number
  readonly option?: PresetOption | undefined
}

/** Builders of effects by class, then by number. */
export const presetTable: ReadonlyMap<number, ReadonlyMap<number, PresetBuilder>> = new Map([
  [PresetClass.emph, emphases],
  [PresetClass.entr, entrances],
  [PresetClass.exit, exits],
  [PresetClass.path, motionPaths],
])

const classes: ReadonlySet<unknown> = new Set(Object.values(PresetClass))
const isPresetClass = (value: number): value is PresetClass => classes.has(value)

/** Returns an effect that starts with a click, or undefined if the preset is unknown. */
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
