/** JSON format for the table styles of slides: fills, borders and text formatting for each part of a table. */
import type { Kind, PlainObject } from '../../base/records/records'
import { styleOfParts } from '../../binary/drawing/table-style-records'
import { CShading, ShdClear } from '../../../word/text/props/shading-border-measure'
import { CTableStylePart, CTableStyleParts, type CWordStyleProps } from '../../../word/text/styles/style-props'
import { WordStyle } from '../../../word/text/styles/word-style'
import { fill } from '../fills'
import { isObject, jsonValue, asText } from '../json-forms'
import type { CJsonReader } from '../json-reader'
import type { CJsonWriter } from '../json-writer'
import { styleRef } from '../style-references'
import { border } from '../text/shared-formats'
import { rPr } from '../text/run-and-paragraph-props'
import { tableStyleParts } from '../text/styles'

const sides = [
  ['bottom', 'Bottom'],
  ['insideH', 'InsideH'],
  ['insideV', 'InsideV'],
  ['left', 'Left'],
  ['right', 'Right'],
  ['top', 'Top'],
] as const

/** Whether a border is between cells. Such borders belong to the table, not to its cells. */
const isInside = (side: string): side is 'InsideH' | 'InsideV' => side.startsWith('Inside')

/** Writes a reference to a theme style, or a fill. */
function writeShading({ FillRef, Unifill }: Readonly<CShading>): PlainObject {
  return FillRef ? { fillRef: styleRef.toPlain(FillRef) } : { fill: Unifill && fill.toPlain(Unifill) }
}

function readShading(plain: Readonly<PlainObject>): CShading | undefined {
  const FillRef = isObject(plain.fillRef) ? styleRef.fromPlain(plain.fillRef) : undefined
  const Unifill = isObject(plain.fill) ? fill.fromPlain(plain.fill) : undefined
  if (FillRef) return new CShading({ FillRef })
  return Unifill && new CShading({ Value: ShdClear, Unifill })
}

const part: Kind<CTableStylePart> = jsonValue<CTableStylePart>(
  ({ TextPr, TableCellPr: { Shd, TableCellBorders }, TablePr: { TableBorders } }) => {
    const lines = sides.flatMap(([name, side]) => {
      const line = (isInside(side) ? undefined : TableCellBorders[side]) ?? TableBorders[side]
      return line ? [[name, border.toPlain(line)]] : []
    })
    return {
      ...(Shd && writeShading(Shd)),
      tcBdr: lines.length > 0 ? Object.fromEntries(lines) : undefined,
      rPr: TextPr.hasAny() ? rPr.toPlain(TextPr) : undefined,
    }
  },
  plain => readTableStylePart(undefined, plain),
)

/**
 * Reads one part of a table style on top of `basePart`. `isOfTable` says whether fill and borders belong to the table
 * instead of its cells.
 */
export function readTableStylePart(
  basePart: Readonly<CTableStylePart> | undefined,
  plain: unknown,
  isOfTable = false,
): CTableStylePart {
  const stylePart = basePart?.copy() ?? new CTableStylePart()
  if (!isObject(plain)) return stylePart
  const [ofCells, ofTable] = [stylePart.TableCellPr.copy(), stylePart.TablePr.copy()]
  const [aroundCells, aroundTable] = [ofCells.TableCellBorders.copy(), ofTable.TableBorders.copy()]
  for (const [name, side] of sides) {
    const line = isObject(plain.tcBdr) && isObject(plain.tcBdr[name]) ? border.fromPlain(plain.tcBdr[name]) : undefined
    if (!line) continue
    if (isOfTable || isInside(side)) aroundTable[side] = line
    else aroundCells[side] = line
  }
  ofCells.TableCellBorders = aroundCells
  ofTable.TableBorders = aroundTable
  const shading = readShading(plain)
  if (shading) (isOfTable ? ofTable : ofCells).Shd = shading
  stylePart.TableCellPr = ofCells
  stylePart.TablePr = ofTable
  stylePart.TextPr = rPr.fromPlain(plain.rPr) ?? stylePart.TextPr
  return stylePart
}

const parts = tableStyleParts(part)

export function writeTableStyle(_writer: CJsonWriter, { id, props }: WordStyle): PlainObject {
  return { styleId: id, ...writeProps(props) }
}

function writeProps({ Name, TextPr, TableCellPr, TablePr, Parts }: Readonly<CWordStyleProps>): PlainObject {
  const all = Parts.copy()
  all.wholeTable = new CTableStylePart({ TextPr, TableCellPr, TablePr })
  return {
    name: Name,
    tblBg: TablePr.Shd && writeShading(TablePr.Shd),
    ...parts.toPlain(all.share()),
    type: 'tableStyle',
  }
}

/**
 * Reads a table style. Returns the existing style with the same name and content, or a new one that is added to the
 * others.
 */
export function readTableStyle(reader: CJsonReader, plain: unknown): WordStyle {
  return reader.run(() => {
    const { styleCollection: collection } = reader
    const { name, tblBg } = isObject(plain) ? plain : {}
    const behind = readTableStylePart(undefined, tblBg, true).TablePr.Shd
    const props = styleOfParts(asText(name), parts.fromPlain(plain) ?? new CTableStyleParts(), behind?.copy()).share()
    // Styles are compared in their written form, because JSON contains rounded lengths.
    const text = JSON.stringify(writeProps(props))
    const known = collection?.items.find(
      style => style.props.Name === props.Name && JSON.stringify(writeProps(style.props)) === text,
    )
    if (known) return known
    const created = new WordStyle(props)
    reader.join(() => collection?.add(created))
    return created
  })
}
