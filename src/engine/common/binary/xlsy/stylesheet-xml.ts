/** Reads the styles part of spreadsheet packages, except for its cell formats and cell styles. */
import type { CellBorder } from '../../../cell/format/cell-border'
import type { CellFill } from '../../../cell/format/cell-fill'
import type { CellFont } from '../../../cell/format/cell-font'
import { CellFormat, type CellNumberFormat } from '../../../cell/format/cell-format'
import {
  BorderElement,
  FillElement,
  FontElement,
  readAlignmentAttributes,
  readNumberFormatAttributes,
} from '../../../cell/format/style-elements'
import { TableStyle, TableStyleElement } from '../../../cell/model/tables/table-styles'
import type { UnescapeXml, XmlAttributes, XmlRecord } from '../../base/package/xml-sax-parser'
import { bool } from '../../base/records/records'

/** Reads a `dxf` element. */
class DxfXmlReader implements XmlRecord {
  readonly format = new CellFormat()

  onStartNode(name: string, attributes: XmlAttributes, unescape: UnescapeXml): XmlRecord | undefined {
    switch (name) {
      case 'font':
        return new FontElement()
      case 'fill':
        return new FillElement({ isDifferential: true })
      case 'border':
        return startBorder(attributes)
      case 'numFmt':
        this.format.num = readNumberFormatAttributes(attributes, unescape)?.format
        return undefined
      case 'alignment':
        this.format.align = readAlignmentAttributes(attributes)
        return undefined
      default:
        return undefined
    }
  }

  onEndNode(child: XmlRecord | undefined): void {
    if (child instanceof FontElement) this.format.font = child.font
    else if (child instanceof FillElement) this.format.fill = child.fill
    else if (child instanceof BorderElement) this.format.border = child.border
  }
}

function startBorder(attributes: XmlAttributes): BorderElement {
  const element = new BorderElement()
  element.readAttributes(attributes)
  return element
}

const elementNames = new Set(
  TableStyle.fields.map(({ name }) => name).filter(name => !['name', 'displayName', 'pivot', 'table'].includes(name)),
)

/** Reads a `tableStyle` element. */
class TableStyleReader implements XmlRecord {
  readonly style: TableStyle
  private readonly formats: readonly CellFormat[]

  constructor(attributes: XmlAttributes, unescape: UnescapeXml, formats: readonly CellFormat[]) {
    const values = attributes()
    const name = unescape(values?.get('name') ?? '')
    this.formats = formats
    this.style = new TableStyle({
      name,
      displayName: unescape(values?.get('displayName') ?? name),
      pivot: bool.fromPlain(values?.get('pivot')) ?? true,
      table: bool.fromPlain(values?.get('table')) ?? true,
    })
  }

  onStartNode(name: string, attributes: XmlAttributes): undefined {
    const values = attributes()
    const type = values?.get('type') ?? ''
    const field = elementNames.has(type) ? TableStyle.fields.find(each => each.name === type) : undefined
    if (name !== 'tableStyleElement' || !field) return
    const dxf = this.formats[Number(values?.get('dxfId') ?? NaN)]
    const size = Number(values?.get('size') ?? 1)
    field.set(this.style, new TableStyleElement({ dxf, size: Number.isInteger(size) && size > 0 ? size : 1 }))
  }
}

const containers = new Set(['numFmts', 'fonts', 'fills', 'borders', 'dxfs'])

/** Reads a `styleSheet` element. Differential formats must come before the table styles that refer to them. */
export class StylesheetXmlReader implements XmlRecord {
  readonly numberFormats = new Map<number, CellNumberFormat>()
  readonly fonts: CellFont[] = []
  readonly fills: CellFill[] = []
  readonly borders: CellBorder[] = []
  readonly differentialFormats: CellFormat[] = []
  readonly tableStyles: TableStyle[] = []
  defaultTableStyle: string | undefined
  defaultPivotStyle: string | undefined

  onStartNode(name: string, attributes: XmlAttributes, unescape: UnescapeXml): XmlRecord | undefined {
    switch (name) {
      case 'font':
        return new FontElement()
      case 'fill':
        return new FillElement()
      case 'border':
        return startBorder(attributes)
      case 'dxf':
        return new DxfXmlReader()
      case 'numFmt': {
        const numberFormat = readNumberFormatAttributes(attributes, unescape)
        if (numberFormat) this.numberFormats.set(numberFormat.id, numberFormat.format)
        return undefined
      }
      case 'tableStyles':
        this.defaultTableStyle = attributes()?.get('defaultTableStyle')
        this.defaultPivotStyle = attributes()?.get('defaultPivotStyle')
        return this
      case 'tableStyle':
        return new TableStyleReader(attributes, unescape, this.differentialFormats)
      default:
        return containers.has(name) ? this : undefined
    }
  }

  onEndNode(child: XmlRecord | undefined): void {
    if (child instanceof FontElement) this.fonts.push(child.font)
    else if (child instanceof FillElement) this.fills.push(child.fill)
    else if (child instanceof BorderElement) this.borders.push(child.border)
    else if (child instanceof DxfXmlReader) this.differentialFormats.push(child.format)
    else if (child instanceof TableStyleReader) this.tableStyles.push(child.style)
  }
}
