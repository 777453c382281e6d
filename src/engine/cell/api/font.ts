import type { CDrawingTheme } from '../../common/drawing/format/theme'
import { ScriptObject } from '../../common/scripting/script-object'
import { areCellColorsEqual, type CellColor } from '../format/cell-colors'
import { type CellFont, CellVertAlign, FontScheme } from '../format/cell-font'
import { ApiColor } from './color'
import { reportApiError } from './script-change'

/** What has a font: letters of a cell, or a condition with what it says about the fonts of cells. */
export interface FontOwner {
  readonly theme: Readonly<CDrawingTheme>
  /** One for each piece of text; none when there is nothing to look at. */
  readonly fonts: readonly Readonly<CellFont>[]
  /** What is not set stays as it is in the cell. So nothing is switched off: it is cleared. */
  readonly isDifferential: boolean
  changeFonts(change: (font: CellFont) => void): void
}

type Value = boolean | number | string | Readonly<CellColor>

/** What a call wants. */
interface Setting {
  /** Undefined for what is off. */
  readonly value: Value | undefined
  put(font: CellFont): void
}

interface Property {
  /** As messages name it. */
  readonly argument: string
  /** Letters have it or not. */
  readonly isSwitch?: boolean
  get(font: Readonly<CellFont>): Value | undefined
  /** Undefined for a wrong argument. */
  read(given: unknown, isDifferential: boolean): Setting | undefined
}

function flag(argument: string, field: 'bold' | 'italic' | 'strike'): Property {
  return {
    ...{ argument, isSwitch: true, get: font => font[field] },
    read: (isOn, isDifferential) =>
      typeof isOn === 'boolean'
        ? { value: isOn || undefined, put: font => (font[field] = isOn || (isDifferential ? undefined : false)) }
        : undefined,
  }
}

function position(argument: string, align: CellVertAlign): Property {
  return {
    ...{ argument, isSwitch: true, get: ({ vertAlign }) => vertAlign === align },
    read(isOn, isDifferential) {
      if (typeof isOn !== 'boolean') return undefined
      const off = isDifferential ? undefined : CellVertAlign.baseline
      return { value: isOn || undefined, put: font => (font.vertAlign = isOn ? align : off) }
    },
  }
}

/** In points. */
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
    // It does not follow the theme any more.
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

/** Has a getter and a setter for each of `properties`. */
export class ApiFont extends ScriptObject {
  private readonly owner: FontOwner

  constructor(owner: FontOwner) {
    super()
    this.owner = owner
  }

  /** Null when the letters differ, or don't have it. */
  get({ get, isSwitch = false }: Property): unknown {
    const { fonts, isDifferential, theme } = this.owner
    const [value, ...others] = fonts.map(get)
    if (value === undefined || others.some(other => !areEqual(value, other))) return null
    if (isSwitch && !isDifferential) return value || null
    return typeof value === 'object' ? new ApiColor(value, theme) : value
  }

  set({ argument, read, get }: Property, given: unknown): void {
    const { owner } = this
    const { isDifferential, fonts } = owner
    const setting = read(given, isDifferential)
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
      value(this: ApiFont, given: unknown): void {
        this.set(property, given)
      },
    },
  })
}
