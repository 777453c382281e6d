/**
 * Animation effects as texts, the form in which other programs of this format keep their presets. The texts are created
 * on request.
 */
import { MemoryStream } from '../../base/memory-stream'
import { createEffect, presetTable } from '../../../slide/model/timing/presets/preset-table'
import { CParallelNode } from '../../../slide/model/timing/time-nodes'
import { CShapeTarget, type TimeNode } from '../../../slide/model/timing/time-node-props'
import { parseTextEnvelope, writeTextEnvelope } from '../text-envelope'
import { storedParallelNode } from './timing-records'

/** Texts by class, number and subtype of the preset. Entries can be missing. */
export type PresetTexts = readonly (readonly (readonly (string | undefined)[] | undefined)[] | undefined)[]

const highestSubtype = 42

/** Returns the text of a preset effect, without a target drawing. Undefined if there is no such preset. */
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

/** Creates the texts of all presets. Subtypes with the same effect as an earlier one are left out. */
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

/** Writes the table to the console as the source of a script, for developers. */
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
