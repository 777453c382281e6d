/*
 * Converts drawing colours to JSON and back. The kind of colour and its value lie in the same
 * object as the list of modifiers, so reading takes them apart again. RGB values are six
 * hexadecimal digits without a prefix, and text in another form counts as no value.
 */
import { DrawingColorKind, ThemeColorSlot } from '../base/constants/drawing-codes'
import { enumeration, int32, list, type Kind, type PlainObject } from '../base/records/records'
import { storedModifiers } from '../binary/drawing/color-records'
import { CColorModifier, CColorModifierList } from '../drawing/format/color-modifiers'
import {
  CDrawingColor,
  CDrawingRgbColor,
  CPresetColor,
  CSchemeColorRef,
  CStyleColor,
  CSystemColor,
  type ColorKind,
} from '../drawing/format/colors'
import { isObject, jsonObject, jsonValue, asText } from './json-forms'

const slot = enumeration(ThemeColorSlot)
const modifiers = list(jsonObject(CColorModifier, {}))
const automatic = 'auto'

/** A colour as a JSON object with its kind, its value and its modifiers, such as { type: "srgbClr", val: "FF0000" }. */
export const color: Kind<CDrawingColor> = jsonValue(writeColor, readColor)

/**
 * A colour without a kind adds no type, and an empty list of modifiers is left out.
 */
function writeColor(drawingColor: Readonly<CDrawingColor>): PlainObject {
  const mods = storedModifiers(drawingColor)
  return {
    ...(drawingColor.color && writeKind(drawingColor.color)),
    ...(mods.length > 0 && { mods: modifiers.toPlain(mods) }),
  }
}

function writeKind(kind: Readonly<ColorKind>): PlainObject {
  // There is no default case, so a new kind of colour without a case here shows up as a type
  // error.
  switch (kind.type) {
    case DrawingColorKind.rgb:
      return { type: 'srgbClr', val: toHex(kind) }
    case DrawingColorKind.preset:
      return { type: 'prstClr', val: kind.id }
    case DrawingColorKind.scheme:
      return { type: 'schemeClr', val: kind.id === undefined ? undefined : slot.toPlain(kind.id) }
    case DrawingColorKind.system:
      // Here toHex would turn missing channels into black, so lastClr is written only if R is set.
      return { type: 'sysClr', val: kind.id, lastClr: kind.R === undefined ? undefined : toHex(kind) }
    case DrawingColorKind.style:
      return { type: 'styleClr', val: kind.auto ? automatic : kind.val }
  }
}

function readColor(plain: unknown): CDrawingColor | undefined {
  if (!isObject(plain)) return undefined
  const modifierList = modifiers.fromPlain(plain.mods) ?? []
  const mods = modifierList.length > 0 ? new CColorModifierList({ mods: modifierList }) : undefined
  const result = new CDrawingColor({ color: readKind(plain), mods })
  // The model thus has no colour object at all if nothing usable was in the JSON.
  return result.hasAny() ? result : undefined
}

function readKind({ type, val, lastClr }: Readonly<PlainObject>): ColorKind | undefined {
  switch (type) {
    case 'srgbClr': {
      const channels = fromHex(val)
      // A wrong value gives no colour kind, unlike the preset case below, which creates its object
      // even without an id.
      return channels && new CDrawingRgbColor(channels)
    }
    case 'prstClr':
      return new CPresetColor({ id: asText(val) })
    case 'schemeClr':
      return new CSchemeColorRef({ id: slot.fromPlain(val) })
    case 'sysClr':
      // Spreading undefined adds nothing, so without a valid lastClr the channels stay unset.
      return new CSystemColor({ id: asText(val), ...fromHex(lastClr) })
    case 'styleClr':
      // The word "auto" takes the place of the number, so auto and val are never both set here.
      return new CStyleColor(val === automatic ? { auto: true } : { val: int32.fromPlain(val) })
    default:
      return undefined
  }
}

interface Channels {
  readonly R?: number | undefined
  readonly G?: number | undefined
  readonly B?: number | undefined
}

/** Returns the colour as six hexadecimal digits. */
function toHex({ R = 0, G = 0, B = 0 }: Channels): string {
  // The extra bit 24 keeps leading zeros, and slice removes its digit: 0, 128, 255 gives "10080ff"
  // and then "0080FF". Channels must be from 0 to 255, or they would run into their neighbours.
  return ((1 << 24) | (R << 16) | (G << 8) | B).toString(16).slice(1).toUpperCase()
}

function fromHex(plain: unknown): Channels | undefined {
  const text = asText(plain)
  // The length is fixed, so short forms such as "F00" are refused. Upper and lower case are both
  // accepted.
  if (text === undefined || !/^[\da-f]{6}$/i.test(text)) return undefined
  const value = Number.parseInt(text, 16)
  // For "0080FF" the shifts give 0, 128 and 255.
  return { R: value >> 16, G: (value >> 8) & 255, B: value & 255 }
}
