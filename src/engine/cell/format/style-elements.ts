/** Reads the elements that style records have in spreadsheet XML. */
import type { UnescapeXml, XmlAttributes, XmlRecord } from '../../common/base/package/xml-sax-parser'
import { attributes } from '../../common/base/records/forms'
import { bool, enumeration } from '../../common/base/records/records'
import { CellAlignment, HorizontalAlign } from './cell-alignment'
import { BorderSide, CellBorder, type SideName } from './cell-border'
import { indexedColor, RgbColor, ThemeColor, type CellColor } from './cell-colors'
import { CellFont } from './cell-font'

const themeColorForm = attributes(ThemeColor)

/** Undefined for the automatic colour. */
export function readColorAttributes(given: XmlAttributes): CellColor | undefined {
  const values = given()
  if (values?.has('theme')) return themeColorForm.read(values)
  const digits = /^(?:[\dA-F]{2})?([\dA-F]{6})$/i.exec(values?.get('rgb') ?? '')?.[1]
  const rgb = digits === undefined ? indexedColor(Number(values?.get('indexed') ?? NaN)) : parseInt(digits, 16)
  return rgb === undefined ? undefined : new RgbColor({ rgb })
}

const { left, center, right, justify } = HorizontalAlign
const alignNames = { left, center, right, justify, centerContinuous: center, fill: justify, distributed: justify }
const alignmentForm = attributes(CellAlignment, { horizontal: ['horizontal', enumeration(alignNames)] })

/** Undefined when the element has no attributes. */
export function readAlignmentAttributes(given: XmlAttributes): CellAlignment | undefined {
  const values = given()
  return values && alignmentForm.read(values)
}

/** Every field is an element with one value. */
const fontForm = attributes(CellFont, {
  bold: 'b',
  italic: 'i',
  size: 'sz',
  underline: 'u',
  color: false,
  skip: false,
  repeat: false,
})
const impliedValues = new Map([
  ['b', '1'],
  ['i', '1'],
  ['strike', '1'],
  ['u', 'single'],
])

/** Reads the inside of a `font` element. */
export class FontElement implements XmlRecord {
  private readonly values = new Map<string, string>()
  private color: CellColor | undefined

  onStartNode(name: string, given: XmlAttributes, unescape: UnescapeXml): undefined {
    if (name === 'color') this.color = readColorAttributes(given)
    const value = given()?.get('val') ?? impliedValues.get(name)
    if (value !== undefined) this.values.set(name, unescape(value))
  }

  get font(): CellFont {
    const font = fontForm.read(this.values)
    font.color = this.color
    return font
  }
}

const sideForm = attributes(BorderSide, { color: false })

class SideElement implements XmlRecord {
  readonly side: BorderSide

  constructor(given: XmlAttributes) {
    this.side = sideForm.read(given() ?? new Map<string, string>())
  }

  onStartNode(name: string, given: XmlAttributes): undefined {
    if (name === 'color') this.side.color = readColorAttributes(given)
  }
}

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

  readAttributes(given: XmlAttributes): void {
    const values = given()
    this.border.diagonalDown = bool.fromPlain(values?.get('diagonalDown'))
    this.border.diagonalUp = bool.fromPlain(values?.get('diagonalUp'))
  }

  onStartNode(name: string, given: XmlAttributes): XmlRecord | undefined {
    return sideOfElement.has(name) ? new SideElement(given) : undefined
  }

  onEndNode(child: XmlRecord | undefined, name: string): void {
    const side = sideOfElement.get(name)
    if (side !== undefined && child instanceof SideElement) this.border[side] = child.side
  }
}
