/** Effects as texts: what other programs of this format keep their presets as. They are made when somebody asks. */
import { MemoryStream } from '../../base/memory-stream'
import { createEffect, presetTable } from '../../../slide/model/timing/presets/preset-table'
import { CParallelNode } from '../../../slide/model/timing/time-nodes'
import { CShapeTarget, type TimeNode } from '../../../slide/model/timing/time-node-props'
import { parseTextEnvelope, writeTextEnvelope } from '../text-envelope'
import { storedParallelNode } from './timing-records'

/** By class, number and subtype. Slots may be empty. */
export type PresetTexts = readonly (readonly (readonly (string | undefined)[] | undefined)[] | undefined)[]

const highestSubtype = 42

/** The effect without a drawing. Undefined for a preset that there is not. */
export function findPresetText(presetClass: number, id: number, subtype: number): string | undefined {
  const effect = createEffect({ presetClass, id, subtype }, new CShapeTarget())
  if (!(effect instanceof CParallelNode)) return undefined
  const stream = new MemoryStream()
  stream.writeLengthPrefixed(undefined, () => storedParallelNode.write(stream, effect))
  return new TextDecoder().decode(writeTextEnvelope('PPTY', stream.getData()))
}

export function readPresetText(text: string): TimeNode | undefined {
  const stream = parseTextEnvelope(text)
  return storedParallelNode.read(stream, stream.readUInt32())
}

/** Subtypes that change nothing are left out: another one stands for them. */
export function createPresetTexts(): PresetTexts {
  const classes: (string | undefined)[][][] = []
  for (const [presetClass, presets] of presetTable) {
    const types: (string | undefined)[][] = (classes[presetClass] = [])
    for (const id of presets.keys()) {
      const texts: (string | undefined)[] = (types[id] = [])
      const known = new Set<string>()
      for (let subtype = 0; subtype <= highestSubtype; subtype++) {
        const does = JSON.stringify(childrenAsText(presetClass, id, subtype))
        if (!known.has(does)) texts[subtype] = findPresetText(presetClass, id, subtype)
        known.add(does)
      }
    }
  }
  return classes
}

function childrenAsText(presetClass: number, id: number, subtype: number): unknown {
  return createEffect({ presetClass, id, subtype }, new CShapeTarget())?.cTn?.childTnLst?.map(child => child.toObject())
}

/** For developers: writes the table to the console, as the source of a script. */
export function dumpPresetTable(texts: PresetTexts = createPresetTexts()): void {
  const lines = ['var ANIMATION_PRESET_CLASSES = [];', 'var PRESET_TYPES;', 'var PRESET_SUBTYPES;']
  texts.forEach((types, presetClass) => {
    if (!types) return
    const slot = `ANIMATION_PRESET_CLASSES[${presetClass}] = [];`
    lines.push(slot, `PRESET_TYPES = ${slot}`)
    types.forEach((subtypes, id) => {
      if (!subtypes) return
      lines.push(`PRESET_TYPES[${id}] = [];`, `PRESET_SUBTYPES = PRESET_TYPES[${id}] = [];`)
      subtypes.forEach((text, subtype) => {
        if (text) lines.push(`PRESET_SUBTYPES[${subtype}] = "${text}";`)
      })
    })
  })
  console.log(lines.map(line => `${line}\n`).join(''))
}
