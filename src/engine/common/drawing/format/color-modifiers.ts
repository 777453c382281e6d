import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { Kind } from '../../base/records/records'
import type { RGBA } from './rgba'

/** Hue, saturation and lightness, each from 0 to 255. */
export type Hsl = [hue: number, saturation: number, lightness: number]

const clamp = (channel: number): number => (channel < 0 ? 0 : channel > 255 ? 255 : channel)

export function rgbToHsl(red: number, green: number, blue: number, out: Hsl): void {
  const max = Math.max(red, green, blue)
  const min = Math.min(red, green, blue)
  const delta = max - min
  const sum = (max + min) / 255
  let hue = 0
  let saturation = 0
  if (delta !== 0) {
    saturation = delta / 255 / (sum < 1 ? sum : 2 - sum)
    const sextant = 6 * delta
    if (red === max) hue = (green - blue) / sextant
    else if (green === max) hue = 1 / 3 + (blue - red) / sextant
    else hue = 2 / 3 + (red - green) / sextant
    if (hue < 0) hue += 1
  }
  out[0] = clamp(hue * 255)
  out[1] = clamp(saturation * 255)
  out[2] = clamp((sum / 2) * 255)
}

/** Leaves alpha as it is. `round`: whole channels, for a colour that is not calculated with any further. */
export function hslToRgb(hsl: Readonly<Hsl>, out: RGBA, round: boolean): void {
  const hue = hsl[0] / 255
  const saturation = hsl[1] / 255
  const lightness = hsl[2] / 255
  const high = lightness < 0.5 ? lightness * (1 + saturation) : lightness + saturation - saturation * lightness
  const low = 2 * lightness - high
  out.R = clamp(255 * hueToChannel(low, high, hue + 1 / 3))
  out.G = clamp(255 * hueToChannel(low, high, hue))
  out.B = clamp(255 * hueToChannel(low, high, hue - 1 / 3))
  if (round) roundChannels(out)
}

function hueToChannel(low: number, high: number, hue: number): number {
  const turn = hue < 0 ? hue + 1 : hue > 1 ? hue - 1 : hue
  if (turn < 1 / 6) return low + (high - low) * 6 * turn
  if (turn < 1 / 2) return high
  if (turn < 2 / 3) return low + (high - low) * 6 * (2 / 3 - turn)
  return low
}

function roundChannels(color: RGBA): void {
  color.set(Math.round(color.R), Math.round(color.G), Math.round(color.B), Math.round(color.A))
}

/** Changes unrounded channels, `value` being that of the modifier. */
type Transform = (color: RGBA, value: number) => void
/** A new channel from 0 to 255. `part`: the value as a part of the whole, 100,000 being 1. */
type ChannelChange = (channel: number, part: number) => number

const whole = 100_000
const mod: ChannelChange = (channel, part) => channel * part
const off: ChannelChange = (channel, part) => channel + 255 * part
const set: ChannelChange = (_channel, part) => 255 * part

const hsl: Hsl = [0, 0, 0]
/** `change` gets the value as it stands in the modifier. */
function onHsl(place: 0 | 1 | 2, change: ChannelChange): Transform {
  return (color, value) => {
    rgbToHsl(color.R, color.G, color.B, hsl)
    const changed = change(hsl[place], value)
    hsl[place] = place === 0 ? changed - 255 * Math.floor(changed / 255) : clamp(changed)
    hslToRgb(hsl, color, false)
  }
}
const onHslPart = (place: 0 | 1 | 2, change: ChannelChange): Transform =>
  onHsl(place, (channel, value) => change(channel, value / whole))

function onChannel(channel: 'R' | 'G' | 'B' | 'A', change: ChannelChange): Transform {
  return (color, value) => {
    color[channel] = clamp(change(color[channel], value / whole))
  }
}

function onEachChannel(change: ChannelChange): Transform {
  return (color, value) => {
    color.R = clamp(change(color.R, value / whole))
    color.G = clamp(change(color.G, value / whole))
    color.B = clamp(change(color.B, value / whole))
  }
}

/** The transfer function of sRGB and its inverse, from 0 to 1. */
const toLinear = (value: number): number => (value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4)
const toGamma = (value: number): number =>
  value <= 0.0031308 ? value * 12.92 : 1.055 * Math.min(value, 1) ** (1 / 2.4) - 0.055
const inLinearLight = (change: ChannelChange): Transform =>
  onEachChannel((channel, part) => 255 * toGamma(change(toLinear(channel / 255), part)))

/** An angle in 1/60,000 degree as a hue. */
const hueOfAngle = (angle: number): number => (angle / 21_600_000) * 255

const transforms: ReadonlyMap<string, Transform> = new Map([
  ['tint', inLinearLight((light, part) => light * part + (1 - part))],
  ['shade', inLinearLight(mod)],
  ['hueMod', onHslPart(0, mod)],
  ['hueOff', onHsl(0, (hue, angle) => hue + hueOfAngle(angle))],
  ['hue', onHsl(0, (_hue, angle) => hueOfAngle(angle))],
  ['satMod', onHslPart(1, mod)],
  ['satOff', onHslPart(1, off)],
  ['sat', onHslPart(1, set)],
  ['lumMod', onHslPart(2, mod)],
  ['lumOff', onHslPart(2, off)],
  ['lum', onHslPart(2, set)],
  ['red', onChannel('R', set)],
  ['redMod', onChannel('R', mod)],
  ['redOff', onChannel('R', off)],
  ['green', onChannel('G', set)],
  ['greenMod', onChannel('G', mod)],
  ['greenOff', onChannel('G', off)],
  ['blue', onChannel('B', set)],
  ['blueMod', onChannel('B', mod)],
  ['blueOff', onChannel('B', off)],
  ['alpha', onChannel('A', set)],
  ['alphaMod', onChannel('A', mod)],
  ['alphaOff', onChannel('A', off)],
  ['comp', onHsl(0, hue => hue + 127.5)],
  ['inv', onEachChannel(channel => 255 - channel)],
  ['gray', toGray],
  ['gamma', onEachChannel(channel => 255 * toGamma(channel / 255))],
  ['invGamma', onEachChannel(channel => 255 * toLinear(channel / 255))],
  // These two have values from 0 to 255, as word-processing documents store them.
  ['wordTint', onHsl(2, (lightness, value) => (lightness * value) / 255 + 255 - value)],
  ['wordShade', onHsl(2, (lightness, value) => (lightness * value) / 255)],
])

function toGray(color: RGBA): void {
  const light = 0.2126 * toLinear(color.R / 255) + 0.7152 * toLinear(color.G / 255) + 0.0722 * toLinear(color.B / 255)
  const channel = clamp(255 * toGamma(light))
  color.set(channel, channel, channel, color.A)
}

/** One change of a colour. An unknown name is kept and changes nothing. */
export class CColorModifier {
  readonly name: string
  /** In 1/100,000; angles in 1/60,000 degree; 0 to 255 for the two transforms of word-processing documents. */
  readonly val: number
  private readonly transform: Transform | undefined

  constructor(name: string, val: number) {
    this.name = name
    this.val = val
    this.transform = Number.isFinite(val) ? transforms.get(name) : undefined
  }

  applyTo(color: RGBA): void {
    this.transform?.(color, this.val)
  }

  isEqual(other: CColorModifier): boolean {
    return this.name === other.name && this.val === other.val
  }
}

/** The changes of a colour in the order in which they apply. A value: who wants another list makes one. */
export class CColorModifierList {
  readonly mods: readonly CColorModifier[]

  constructor(mods: readonly CColorModifier[] = []) {
    this.mods = mods
  }

  static of(...mods: readonly (readonly [name: string, val: number])[]): CColorModifierList {
    return new CColorModifierList(mods.map(([name, val]) => new CColorModifier(name, val)))
  }

  with(...mods: readonly CColorModifier[]): CColorModifierList {
    return new CColorModifierList([...this.mods, ...mods])
  }

  without(name: string): CColorModifierList {
    return new CColorModifierList(this.mods.filter(mod => mod.name !== name))
  }

  /** The first of that name. */
  find(name: string): CColorModifier | undefined {
    return this.mods.find(mod => mod.name === name)
  }

  /** Every change works on unrounded channels; they are rounded once, at the end. */
  applyTo(color: RGBA): void {
    for (const mod of this.mods) mod.applyTo(color)
    roundChannels(color)
  }

  isEqual(other: CColorModifierList): boolean {
    return (
      this.mods.length === other.mods.length &&
      this.mods.every((mod, i) => {
        const theirs = other.mods[i]
        return theirs !== undefined && mod.isEqual(theirs)
      })
    )
  }
}

class ModifierListKind extends Kind<CColorModifierList> {
  write(stream: MemoryStream, { mods }: CColorModifierList): void {
    stream.writeInt32(mods.length)
    for (const { name, val } of mods) {
      stream.writeString(name)
      stream.writeInt32(val)
    }
  }
  read(stream: BinaryStreamReader): CColorModifierList {
    const mods: CColorModifier[] = []
    let count = stream.readUInt32()
    for (; count > 0 && stream.left > 0; count--) {
      mods.push(new CColorModifier(stream.readString(), stream.readInt32()))
    }
    if (count > 0) stream.damaged = true
    return new CColorModifierList(mods)
  }
  override isSame(a: CColorModifierList, b: CColorModifierList): boolean {
    return a.isEqual(b)
  }
}
export const modifierList = new ModifierListKind()
