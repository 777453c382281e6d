import type { CDrawingTheme } from '../../common/drawing/format/theme'
import { ScriptObject } from '../../common/scripting/script-object'
import { areCellColorsEqual, type CellColor } from '../format/cell-colors'
import { type CellFont, CellVertAlign, FontScheme } from '../format/cell-font'
import { ApiColor } from './color'
import { reportApiError } from './script-change'

/** Text of a cell or a conditional format, whose fonts scripts can read and change. */
export interface FontOwner {
  readonly theme: Readonly<CDrawingTheme>
  /** Fonts of the pieces of text. Empty if there is no text or no font. */
  readonly fonts: readonly Readonly<CellFont>[]
  /**
   * Whether fonts only contain what differs from the cell. Undefined properties then leave the cell unchanged, so a
   * property is cleared instead of switched off.
   */
  readonly isDifferential: boolean
  changeFonts(change: (font: CellFont) => void): void
}

type Value = boolean | number | string | Readonly<CellColor>

/** New value of a property, as given by a call. */
interface Setting {
  /** Undefined if the property is switched off. */
  readonly value: Value | undefined
  put(font: CellFont): void
}

interface Property {
  /** Name of the argument in messages. */
  readonly argument: string
  /** Whether the property can only be on or off. */
  readonly isSwitch?: boolean
  get(font: Readonly<CellFont>): Value | undefined
  /** Reads the argument of a call. Returns undefined if the argument is wrong. */
  read(newValue: unknown, isDifferential: boolean): Setting | undefined
}

function flag(argument: string, field: 'bold' | 'italic' | 'strike'): Property {
  return {
    argument,
    isSwitch: true,
    get: font => font[field],
    read: (isOn, isDifferential) =>
      typeof isOn === 'boolean'
        ? { value: isOn || undefined, put: font => (font[field] = isOn || (isDifferential ? undefined : false)) }
        : undefined,
  }
}

function position(argument: string, align: CellVertAlign): Property {
  return {
    argument,
    isSwitch: true,
    get: ({ vertAlign }) => vertAlign === align,
    read(isOn, isDifferential) {
      if (typeof isOn !== 'boolean') return undefined
      const off = isDifferential ? undefined : CellVertAlign.baseline
      return { value: isOn || undefined, put: font => (font.vertAlign = isOn ? align : off) }
    },
  }
}

/** Largest font size, in points. */
const largestSize = 409

const properties: Readonly<Record<string, Property>> = {
  Bold: flag('isBold', 'bold'),
  Italic: flag('isItalic', 'italic'),
  Strikethrough: flag('isStrikethrough', 'strike'),
  Subscript: position('isSubscript', CellVertAlign.subscript),
  Superscript: position('isSuperscript', CellVertAlign.superscript),
  Size: {
    argument: 'Size',
    get: ({ size }) => size,
    read: size =>
      typeof size === 'number' && size >= 0 && size <= largestSize
        ? { value: size, put: font => (font.size = size) }
        : undefined,
  },
  Name: {
    argument: 'FontName',
    get: ({ name }) => name,
    // The font no longer follows the theme.
    read: name =>
      typeof name === 'string'
        ? { value: name, put: font => void Object.assign(font, { name, scheme: FontScheme.none }) }
        : undefined,
  },
  Color: {
    argument: 'Color',
    get: ({ color }) => color,
    read: color =>
      color instanceof ApiColor ? { value: color.color, put: font => (font.color = color.color) } : undefined,
  },
}

const areEqual = (one: Value | undefined, other: Value | undefined): boolean =>
  one === other || (typeof one === 'object' && typeof other === 'object' && areCellColorsEqual(one, other))

/**
 * Font of some text or of a conditional format. It has a getter and a setter for each entry of `properties`, such as
 * `GetBold` and `SetBold`.
 */
export class ApiFont extends ScriptObject {
  private readonly owner: FontOwner

  constructor(owner: FontOwner) {
    super()
    this.owner = owner
  }

  /**
   * Returns the value of a property, or null if it is not set or not the same in all pieces of text. For text in a
   * cell, a property that is switched off is also null.
   */
  get({ get, isSwitch = false }: Property): unknown {
    const { fonts, isDifferential, theme } = this.owner
    const [value, ...others] = fonts.map(get)
    if (value === undefined || others.some(other => !areEqual(value, other))) return null
    if (isSwitch && !isDifferential) return value || null
    return typeof value === 'object' ? new ApiColor(value, theme) : value
  }

  set({ argument, read, get }: Property, newValue: unknown): void {
    const { owner } = this
    const { isDifferential, fonts } = owner
    const setting = read(newValue, isDifferential)
    if (!setting) return reportApiError(`Invalid type of parametr "${argument}".`)
    const [present] = fonts
    if (isDifferential && areEqual(present && (get(present) || undefined), setting.value)) return
    owner.changeFonts(setting.put)
  }
}

for (const [name, property] of Object.entries(properties)) {
  Object.defineProperties(ApiFont.prototype, {
    [`Get${name}`]: {
      value(this: ApiFont): unknown {
        return this.get(property)
      },
    },
    [`Set${name}`]: {
      value(this: ApiFont, newValue: unknown): void {
        this.set(property, newValue)
      },
    },
  })
}
