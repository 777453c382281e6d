import { int32, nested, record, string } from '../../base/records/records'
import { filledList } from './field-kinds'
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

/**
 * Converts a colour to RGB and keeps its alpha. With `round`, all channels are rounded, which is necessary if no
 * further calculation follows.
 */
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

/** Modifies the unrounded channels of a colour. `value` is that of the modifier. */
type Transform = (color: RGBA, value: number) => void
/** Returns a new channel value from 0 to 255. `part` is the modifier's value divided by 100,000. */
type ChannelChange = (channel: number, part: number) => number

const whole = 100_000
const mod: ChannelChange = (channel, part) => channel * part
const off: ChannelChange = (channel, part) => channel + 255 * part
const set: ChannelChange = (_channel, part) => 255 * part

const hsl: Hsl = [0, 0, 0]
/** Returns a function that modifies one component in HSL. `change` receives the modifier's value unchanged. */
function onHsl(component: 0 | 1 | 2, change: ChannelChange): Transform {
  return (color, value) => {
    rgbToHsl(color.R, color.G, color.B, hsl)
    const changed = change(hsl[component], value)
    hsl[component] = component === 0 ? changed - 255 * Math.floor(changed / 255) : clamp(changed)
    hslToRgb(hsl, color, false)
  }
}
const onHslPart = (component: 0 | 1 | 2, change: ChannelChange): Transform =>
  onHsl(component, (channel, value) => change(channel, value / whole))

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

/** The sRGB transfer function and its inverse. All values are from 0 to 1. */
const toLinear = (value: number): number => (value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4)
const toGamma = (value: number): number =>
  value <= 0.0031308 ? value * 12.92 : 1.055 * Math.min(value, 1) ** (1 / 2.4) - 0.055
const inLinearLight = (change: ChannelChange): Transform =>
  onEachChannel((channel, part) => 255 * toGamma(change(toLinear(channel / 255), part)))

/** Converts an angle in 1/60,000 degree to a hue from 0 to 255. */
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
  // The values of the next two are from 0 to 255, as in word-processing documents.
  ['wordTint', onHsl(2, (lightness, value) => (lightness * value) / 255 + 255 - value)],
  ['wordShade', onHsl(2, (lightness, value) => (lightness * value) / 255)],
])

function toGray(color: RGBA): void {
  const light = 0.2126 * toLinear(color.R / 255) + 0.7152 * toLinear(color.G / 255) + 0.0722 * toLinear(color.B / 255)
  const channel = clamp(255 * toGamma(light))
  color.set(channel, channel, channel, color.A)
}

/**
 * One modification of a colour. The value is in 1/100,000, for angles in 1/60,000 degree, and from 0 to 255 for
 * "wordTint" and "wordShade". Unknown names are kept but have no effect.
 */
export class CColorModifier extends record({ name: string, val: int32 }) {
  applyTo(color: RGBA): void {
    const { name, val } = this
    if (name !== undefined && val !== undefined && Number.isFinite(val)) transforms.get(name)?.(color, val)
  }
}

/** Modifications of a colour, in the order in which they are applied. */
export class CColorModifierList extends record({ mods: filledList(nested(CColorModifier)) }) {
  static of(...mods: readonly (readonly [name: string, val: number])[]): CColorModifierList {
    return new CColorModifierList({ mods: mods.map(([name, val]) => new CColorModifier({ name, val })) })
  }

  /** Returns a new list with `added` at the end. */
  with(...added: readonly Readonly<CColorModifier>[]): CColorModifierList {
    return new CColorModifierList({ mods: [...(this.mods ?? []), ...added] })
  }

  without(name: string): CColorModifierList {
    return new CColorModifierList({ mods: this.mods?.filter(mod => mod.name !== name) })
  }

  /** Returns the first modifier with this name, or undefined if there is none. */
  find(name: string): Readonly<CColorModifier> | undefined {
    return this.mods?.find(mod => mod.name === name)
  }

  /** Applies all modifiers. The channels are rounded only once, at the end. */
  applyTo(color: RGBA): void {
    const { mods } = this
    if (mods === undefined) return
    for (const mod of mods) mod.applyTo(color)
    roundChannels(color)
  }
}
