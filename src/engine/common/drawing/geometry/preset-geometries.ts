import { codeOfName } from '../../base/constants/drawing-codes'
import { lazy } from '../../base/lazy'
import { Geometry, GeometryBuilder, GuideFormula } from './geometry'
import { presetShapeData } from './preset-shape-data'
import { textWarpData } from './text-warp-data'

/** Definitions of the preset shapes and text warps as text, by name. Each is parsed when it is first needed. */
const getSources = lazy((): ReadonlyMap<string, string> => {
  const blocks = `${presetShapeData.trimEnd()}\n\n${textWarpData.trimEnd()}`.split('\n\n')
  return new Map(blocks.map(block => [block.slice(0, block.indexOf('\n')), block]))
})
const definitions = new Map<string, Readonly<Geometry>>()

/** Returns the names of all preset shapes, followed by those of the text warps. */
export function getPresetNames(): readonly string[] {
  return [...getSources().keys()]
}

/** Returns the definition of a preset shape or text warp, or undefined if the name is unknown. */
export function presetDefinition(name: string): Readonly<Geometry> | undefined {
  const known = definitions.get(name)
  if (known) return known
  const source = getSources().get(name === 'textRect' ? 'rect' : name)
  if (source === undefined) return undefined
  const definition = readDefinition(source)
  definitions.set(name, definition)
  return definition
}

/** Letters of the path commands in the data, with the kind for `addPathCommand` and the number of values. */
const commandSigns: ReadonlyMap<string, readonly [kind: number, valueCount: number]> = new Map([
  ['M', [1, 2]],
  ['L', [2, 2]],
  ['A', [3, 4]],
  ['Q', [4, 4]],
  ['C', [5, 6]],
  ['Z', [6, 0]],
])

function readDefinition(source: string): Readonly<Geometry> {
  const builder = new GeometryBuilder()
  for (const line of source.split('\n').slice(1)) {
    const [first = '', ...words] = line.split(' ')
    const [a = '', b = '', c = '', d = ''] = words
    if (a === '=') builder.addGuide(first, codeOfName(GuideFormula, b), ...words.slice(2))
    else if (first === 'adj') builder.setAdjValue(a, b)
    else if (first === 'site') builder.addCnx(a, b, c)
    else if (first === 'text') builder.addRect(a, b, c, d)
    else if (first === 'path') readPath(builder, words)
    else {
      const [guide1, least1, most1, guide2, least2, most2, x, y] = words.map(word => (word === '-' ? undefined : word))
      if (first === 'xy') builder.addHandleXY(guide1, least1, most1, guide2, least2, most2, x, y)
      else builder.addHandlePolar(guide1, least1, most1, guide2, least2, most2, x, y)
    }
  }
  return builder.build()
}

function readPath(builder: GeometryBuilder, words: readonly string[]): void {
  const options = new Map<string | undefined, string | undefined>()
  let at = 0
  for (; !commandSigns.has(words[at] ?? ''); at += 2) options.set(words[at], words[at + 1])
  builder.startPath({
    pathW: sizeOf(options.get('w')),
    pathH: sizeOf(options.get('h')),
    fill: options.get('fill'),
    stroke: !options.has('stroke'),
    extrusionOk: options.has('extrude'),
  })
  while (at < words.length) {
    const [kind, valueCount] = commandSigns.get(words[at] ?? '') ?? [0, 0]
    builder.addPathCommand(kind, ...words.slice(at + 1, at + 1 + valueCount))
    at += 1 + valueCount
  }
}

const sizeOf = (text: string | undefined): number | undefined => (text === undefined ? undefined : Number(text))

const plainPresets = new Map<string, Readonly<Geometry>>()

/**
 * Returns the geometry of a preset shape. Without a name, the outline is empty. An unknown name is kept but drawn as
 * `rect`. All drawings with the same unchanged preset share one geometry.
 */
export function presetGeometry(name = ''): Readonly<Geometry> {
  const known = plainPresets.get(name)
  if (known) return known
  const geometry = new Geometry({ preset: name === '' ? undefined : name }).share()
  if (getSources().has(name)) plainPresets.set(name, geometry)
  return geometry
}

/** Returns the geometry with all lists, both its own and those of its preset. */
export function wholeGeometry(geometry: Readonly<Geometry>): Readonly<Geometry> {
  const { preset, adjustments = [] } = geometry
  if (preset === undefined) return geometry
  const definition = presetDefinition(preset) ?? presetDefinition('rect')
  if (!definition) return geometry
  const whole = definition.copy().merge(geometry)
  const values = new Map(
    [...(definition.adjustments ?? []), ...adjustments].map(adjustment => [adjustment.name, adjustment]),
  )
  whole.adjustments = values.size > 0 ? [...values.values()] : undefined
  return whole.share()
}
