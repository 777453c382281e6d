/** Reads style records from the elements of spreadsheet XML. */
import type { UnescapeXml, XmlAttributes, XmlRecord } from '../../common/base/package/xml-sax-parser'
import { attributes } from '../../common/base/records/forms'
import { bool, enumeration } from '../../common/base/records/records'
import { CellAlignment, HorizontalAlign } from './cell-alignment'
import { BorderSide, CellBorder, type SideName } from './cell-border'
import { indexedColor, RgbColor, ThemeColor, type CellColor } from './cell-colors'
import { CellFill, CellGradient, CellGradientStop } from './cell-fill'
import { CellFont } from './cell-font'
import { CellNumberFormat } from './cell-format'
import { builtInFormatCode } from './numbers/format-codes'
import { withDifferentialColors } from './format-records'

const themeColorForm = attributes(ThemeColor)

/** Reads a colour from the attributes of an element. Returns undefined for the automatic colour. */
export function readColorAttributes(getAttributes: XmlAttributes): CellColor | undefined {
  const values = getAttributes()
  // A theme colour takes precedence over "rgb" and "indexed" on the same element.
  if (values?.has('theme')) return themeColorForm.read(values)
  // Of eight digits the first two are dropped, so "FF00FF80" gives 00FF80. Any text other than six
  // or eight hexadecimal digits counts as missing, and the index is tried instead.
  const digits = /^(?:[\dA-F]{2})?([\dA-F]{6})$/i.exec(values?.get('rgb') ?? '')?.[1]
  const rgb = digits === undefined ? indexedColor(Number(values?.get('indexed') ?? NaN)) : parseInt(digits, 16)
  return rgb === undefined ? undefined : new RgbColor({ rgb })
}

const { left, center, right, justify } = HorizontalAlign
/**
 * Several names in files share one value here, so "distributed" and "fill" can't be told from
 * "justify" after reading.
 */
const alignNames = { left, center, right, justify, centerContinuous: center, fill: justify, distributed: justify }
const alignmentForm = attributes(CellAlignment, { horizontal: ['horizontal', enumeration(alignNames)] })

/** Reads an alignment from the attributes of an element. Returns undefined if there are none. */
export function readAlignmentAttributes(getAttributes: XmlAttributes): CellAlignment | undefined {
  const values = getAttributes()
  return values && alignmentForm.read(values)
}

/** File format of a font, in which each field is an element with one value. */
const fontForm = attributes(CellFont, {
  bold: 'b',
  italic: 'i',
  size: 'sz',
  underline: 'u',
  color: false,
  skip: false,
  repeat: false,
})
/**
 * An element without `val` switches its property on: `b` alone means bold. A written value goes
 * first, so "0" still switches it off.
 */
const impliedValues = new Map([
  ['b', '1'],
  ['i', '1'],
  ['strike', '1'],
  ['u', 'single'],
])

/** Reads the contents of a `font` element. */
export class FontElement implements XmlRecord {
  /**
   * Values by element name, collected as if they were the attributes of a single element, so that
   * `fontForm` can read them in one go. The colour is kept apart because it is spread over several
   * attributes.
   */
  private readonly values = new Map<string, string>()
  private color: CellColor | undefined

  onStartNode(name: string, getAttributes: XmlAttributes, unescape: UnescapeXml): undefined {
    if (name === 'color') this.color = readColorAttributes(getAttributes)
    const value = getAttributes()?.get('val') ?? impliedValues.get(name)
    // Elements with neither a value nor an implied one are left out. If an element occurs twice,
    // the later value replaces the earlier one.
    if (value !== undefined) this.values.set(name, unescape(value))
  }

  /**
   * Builds a new font at each access from what has been read so far, so ask for it after the
   * parser has finished.
   */
  get font(): CellFont {
    const font = fontForm.read(this.values)
    font.color = this.color
    return font
  }
}

const sideForm = attributes(BorderSide, { color: false })

/**
 * One side of a border. Its style comes from the attributes at the start tag, its colour from a
 * child element that follows, so the side is complete when its element ends.
 */
class SideElement implements XmlRecord {
  readonly side: BorderSide

  constructor(getAttributes: XmlAttributes) {
    this.side = sideForm.read(getAttributes() ?? new Map<string, string>())
  }

  onStartNode(name: string, getAttributes: XmlAttributes): undefined {
    if (name === 'color') this.side.color = readColorAttributes(getAttributes)
  }
}

/**
 * Both pairs of names for the sides lead to the same fields. If a border contains "left" as well
 * as "start", the one that ends later wins.
 */
const sideOfElement = new Map<string, SideName>([
  ['start', 'start'],
  ['left', 'start'],
  ['end', 'end'],
  ['right', 'end'],
  ['top', 'top'],
  ['bottom', 'bottom'],
  ['diagonal', 'diagonal'],
  ['vertical', 'vertical'],
  ['horizontal', 'horizontal'],
])

/** Reads a `border` element. */
export class BorderElement implements XmlRecord {
  readonly border = new CellBorder()

  readAttributes(getAttributes: XmlAttributes): void {
    const values = getAttributes()
    this.border.diagonalDown = bool.fromPlain(values?.get('diagonalDown'))
    this.border.diagonalUp = bool.fromPlain(values?.get('diagonalUp'))
  }

  onStartNode(name: string, getAttributes: XmlAttributes): XmlRecord | undefined {
    // Other elements get no record of their own, and onEndNode skips them because they have no
    // side.
    return sideOfElement.has(name) ? new SideElement(getAttributes) : undefined
  }

  onEndNode(child: XmlRecord | undefined, name: string): void {
    const side = sideOfElement.get(name)
    if (side !== undefined && child instanceof SideElement) this.border[side] = child.side
  }
}

/**
 * Fields set to false are not read from attributes. The elements below fill them in from child
 * elements.
 */
const patternForm = attributes(CellFill, { fgColor: false, bgColor: false, gradient: false })
const gradientForm = attributes(CellGradient, { stops: false })
const stopForm = attributes(CellGradientStop, { color: false })

class StopElement implements XmlRecord {
  readonly stop: CellGradientStop

  constructor(getAttributes: XmlAttributes) {
    this.stop = stopForm.read(getAttributes() ?? new Map<string, string>())
  }

  onStartNode(name: string, getAttributes: XmlAttributes): undefined {
    if (name === 'color') this.stop.color = readColorAttributes(getAttributes)
  }
}

/** Reads the contents of a `fill` element. */
export class FillElement implements XmlRecord {
  private readonly isDifferential: boolean
  /**
   * Replaced as soon as `patternFill` or `gradientFill` starts. Their colours and stops come as
   * children after that, and so land in the new record.
   */
  private read = new CellFill()

  /**
   * `isDifferential` says that the fill belongs to a differential format, where a solid fill has its two colours
   * swapped.
   */
  constructor({ isDifferential = false } = {}) {
    this.isDifferential = isDifferential
  }

  onStartNode(name: string, getAttributes: XmlAttributes): XmlRecord | undefined {
    const values = getAttributes() ?? new Map<string, string>()
    // A stop has a colour element of its own, so it needs a separate record to collect it.
    if (name === 'stop') return new StopElement(getAttributes)
    if (name === 'fgColor') this.read.fgColor = readColorAttributes(getAttributes)
    else if (name === 'bgColor') this.read.bgColor = readColorAttributes(getAttributes)
    else if (name === 'patternFill') this.read = patternForm.read(values)
    else if (name === 'gradientFill') this.read = new CellFill({ gradient: gradientForm.read(values) })
    else return undefined
    // The same object also receives the children, which is how `fgColor` inside `patternFill` gets
    // to this method.
    return this
  }

  onEndNode(child: XmlRecord | undefined): void {
    const { gradient } = this.read
    // This is also called when `patternFill` and the colours end; there the child is this element
    // itself, and nothing is to be done.
    if (!(child instanceof StopElement) || !gradient) return
    const stops = [...(gradient.stops ?? []), child.stop]
    // Stops are added when they end, with their colour already read, and so keep the order of the
    // document. A copy of the gradient with the longer list takes the place of the former one.
    this.read.gradient = Object.assign(gradient.copy(), { stops })
  }

  get fill(): CellFill {
    const { read } = this
    // Gradients are left out of the swap, which concerns the two colours of a pattern. The copy is
    // made before `normalise`, so that the fill collected during parsing stays as it was read.
    return (this.isDifferential && !read.gradient ? withDifferentialColors(read) : read).copy().normalise()
  }
}

/** Reads a number format. Returns undefined if it has no number, because nothing can refer to it then. */
export function readNumberFormatAttributes(
  getAttributes: XmlAttributes,
  unescape: UnescapeXml,
): { readonly id: number; readonly format: CellNumberFormat } | undefined {
  const values = getAttributes()
  // A missing number becomes NaN, which fails the integer test below just as "1.5" or a word does.
  const id = Number(values?.get('numFmtId') ?? NaN)
  if (!Number.isInteger(id)) return undefined
  const code = values?.get('formatCode')
  // Without a code of its own, the format takes the built-in code for its number.
  return { id, format: new CellNumberFormat({ code: code === undefined ? builtInFormatCode(id) : unescape(code) }) }
}
